// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterRun.h"

#include "dsp/Avx2.h"

namespace halcyne
{

namespace
{
// Filters and delays a run of stereo samples at a time. RunFilter works recursively in double
// precision, while RunHistory keeps float samples in one contiguous buffer, where a delay or a
// convolution is just a read from further back. Writing comes first, since reads count from the
// start of the run written last.
constexpr size_t floatsInRun = std::tuple_size_v<InterleavedRun>;

HALCYNE_ALSO_FOR_AVX2 void addConvolution (const float* run, std::span<const float> taps, InterleavedRun& result) noexcept
{
    // A local copy cannot overlap the taps or the samples, so it can stay in registers throughout
    // the loops.
    auto sum = result;

    size_t delay = 0;

    // Taps that lie four samples apart read the same registers of eight floats, so they go in pairs.
    for (; delay + 8 <= taps.size(); delay += 8)
        for (size_t first = delay; first < delay + 4; ++first)
            for (size_t i = 0; i < floatsInRun; ++i)
                sum[i] += taps[first] * (run - 2 * first)[i] + taps[first + 4] * (run - 2 * first - 8)[i];

    // What is left of a count that eight does not divide: of 70 taps, the last six.
    for (; delay < taps.size(); ++delay)
        for (size_t i = 0; i < floatsInRun; ++i)
            sum[i] += taps[delay] * (run - 2 * delay)[i];

    result = sum;
}
} // namespace

InterleavedRun toInterleaved (const ExciterRun& run) noexcept
{
    // This compiles only while a sample is exactly two doubles in size.
    const auto precise = std::bit_cast<std::array<double, floatsInRun>> (run);
    InterleavedRun result;
    std::ranges::transform (precise, result.begin(), [] (double sample) { return (float) sample; });
    return result;
}

ExciterRun toPrecise (const InterleavedRun& run) noexcept
{
    std::array<double, floatsInRun> precise;
    std::ranges::copy (run, precise.begin());
    return std::bit_cast<ExciterRun> (precise);
}

void RunFilter::process (const ExciterRun& input, ExciterRun& output, size_t length) noexcept
{
    const auto [b0, b1, b2, a1, a2] = coefficients;
    auto x1 = past[0], x2 = past[1], y1 = past[2], y2 = past[3];

    for (size_t i = 0; i < length; ++i)
    {
        // The input is read before the output is written, which lets both be the same run.
        const auto x = input[i], y = x * b0 + x1 * b1 + x2 * b2 - y2 * a2 - y1 * a1;
        x2 = std::exchange (x1, x);
        y2 = std::exchange (y1, y);
        output[i] = y;
    }

    past = { x1, x2, y1, y2 };
}

void RunHistory::setMaximumDelay (int numSamples)
{
    constexpr size_t runsBetweenMoves = 8;
    longest = (size_t) numSamples;
    samples.resize (2 * longest + runsBetweenMoves * floatsInRun);
    reset();
}

void RunHistory::reset() noexcept
{
    std::ranges::fill (samples, 0.0f);
    start = end = 2 * longest;
}

void RunHistory::write (const InterleavedRun& run, size_t length) noexcept
{
    // The whole run is copied even when length is shorter, so there must be room for all of it.
    // The move keeps the newest samples that the longest delay can reach.
    if (end + floatsInRun > samples.size())
    {
        std::copy (samples.data() + end - 2 * longest, samples.data() + end, samples.data());
        end = 2 * longest;
    }

    std::ranges::copy (run, samples.data() + end);
    // The end advances by the used part alone, and the next write covers the rest.
    start = std::exchange (end, end + 2 * length);
}

ExciterRun RunHistory::delay (const ExciterRun& run, size_t length) noexcept
{
    write (toInterleaved (run), length);

    InterleavedRun older;
    // The start is never below twice the longest delay, so this stays inside the buffer. A delay
    // shorter than the run reads on into the new samples.
    std::copy_n (samples.data() + start - 2 * longest, floatsInRun, older.begin());
    return toPrecise (older);
}

void RunHistory::addFiltered (std::span<const float> taps, InterleavedRun& sum) const noexcept
{
    jassert (taps.size() <= longest + 1);
    addConvolution (samples.data() + start, taps, sum);
}

} // namespace halcyne
