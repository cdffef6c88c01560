// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/Oversampler.h"

#include "dsp/Avx2.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

namespace
{
/** Adds the signal, filtered with every stride-th tap from the first on. The length is rounded up to whole chunks. */
HALCYNE_ALSO_FOR_AVX2 void addFiltered (
    float* sum, const float* signal, size_t length, const float* taps, size_t numTaps, size_t first, size_t stride, float gain) noexcept
{
    constexpr size_t chunk = 32; // whose sums stay in registers
    static_assert (Oversampler::longestRun % chunk == 0);

    for (size_t start = 0; start < length; start += chunk)
    {
        float sums[chunk] {};
        const float* from = signal + start;

        for (size_t tap = first; tap < numTaps; tap += stride, --from)
            for (size_t i = 0; i < chunk; ++i)
                sums[i] += from[i] * taps[tap];

        for (size_t i = 0; i < chunk; ++i)
            sum[start + i] += sums[i] * gain;
    }
}
} // namespace

void Oversampler::prepare (std::span<const float> lowPassTaps, int newFactor)
{
    jassert (newFactor >= 1 && ! lowPassTaps.empty());
    taps = lowPassTaps;
    factor = (size_t) newFactor;
    pastLength = (taps.size() + factor - 2) / factor;
    jassert (pastLength <= longestPast);
    pasts.assign ((factor + 1) * pastLength, 0.0f);
}

void Oversampler::reset() noexcept
{
    std::ranges::fill (pasts, 0.0f);
}

void Oversampler::joinWithPast (Run& run, size_t row, size_t length) noexcept
{
    float* const past = pasts.data() + row * pastLength;
    std::copy_n (past, pastLength, run.now() - pastLength);
    std::copy_n (run.now() + length - pastLength, pastLength, past);
}

void Oversampler::raise (const Run& input, size_t phase, Run& raised, size_t length) const noexcept
{
    addFiltered (raised.now(), input.now(), length, taps.data(), taps.size(), phase, factor, (float) factor);
}

void Oversampler::lower (const Run& raised, size_t phase, Run& sum, size_t length) const noexcept
{
    // The output is taken at phase 0, so the later phases are heard from the next sample on.
    const size_t delay = phase == 0 ? 0 : 1;
    addFiltered (sum.now(), raised.now() - delay, length, taps.data(), taps.size(), delay * factor - phase, factor, 1.0f);
}

} // namespace halcyne
