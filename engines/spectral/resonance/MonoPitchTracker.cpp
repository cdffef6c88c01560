// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/MonoPitchTracker.h"

#include "engines/spectral/shared/BinValues.h"

#include <numeric>

namespace halcyne
{

namespace
{
// Finds the pitch of a mono mix by the YIN method: it looks for the lag at which the signal
// differs least from itself. push fills a ring buffer, and detectPitch, once enough samples have
// come in, reads it, computes the differences, chooses a lag and passes the pitch through a
// median. In between, and when a result is too uncertain, the last pitch stays; confidence tells
// how far to rely on it.
constexpr int samplesBetweenDetections = 512;
constexpr float lowestPitch = 30.0f, highestPitch = 1200.0f;
// As an RMS level, this is -80 dB.
constexpr float silentBelow = 0.0001f;
constexpr float clearDifference = 0.12f, leastConfidence = 0.55f;
} // namespace

void MonoPitchTracker::reset() noexcept
{
    history = {};
    position = numPitches = 0;
    samplesUntilDue = 0;
    heldPitch = confidence = 0.0f;
}

void MonoPitchTracker::push (const float* left, const float* right, int numSamples) noexcept
{
    for (int i = 0; i < numSamples; ++i)
    {
        history[position] = 0.5f * (left[i] + right[i]);
        position = (position + 1) % historyLength;
    }

    samplesUntilDue = std::max (0, samplesUntilDue - numSamples);
}

float MonoPitchTracker::detectPitch() noexcept
{
    if (samplesUntilDue > 0)
        return heldPitch;

    samplesUntilDue = samplesBetweenDetections;
    Signal signal;

    if (! readHistory (signal))
    {
        // Silence empties the median, so the next note doesn't have to outvote the old one.
        numPitches = 0;
        return heldPitch = confidence = 0.0f;
    }

    // The highest pitch gives the shortest lag: with a halfRate of 22050, the lags run from 18 to
    // 735.
    const size_t minLag = std::max<size_t> ((size_t) (halfRate / highestPitch), 2);
    const size_t maxLag = std::min ((size_t) (halfRate / lowestPitch), longestLag);

    if (maxLag <= minLag + 2)
        return heldPitch;

    findDifferences (signal, maxLag);
    const size_t lag = chooseLag (minLag, maxLag);
    confidence = 1.0f - differences[lag];

    if (confidence >= leastConfidence)
    {
        // Whole lags are coarse: at a halfRate of 22050, 50 and 51 are 441 and 432 Hz. A parabola
        // through the neighbours finds the place between them, but needs one on either side.
        const bool isInside = lag > minLag && lag + 1 < maxLag;
        accept (halfRate / ((float) lag + (isInside ? vertexOffset (differences[lag - 1], differences[lag], differences[lag + 1]) : 0.0f)));
    }

    return heldPitch;
}

/** At half the rate and without its offset, which would only cost precision. False for silence. */
bool MonoPitchTracker::readHistory (Signal& signal) const noexcept
{
    double energy = 0.0, sum = 0.0;

    for (size_t i = 0; i < length; ++i)
    {
        // The ring's position is where the oldest sample lies, so this reads forwards in time.
        const float first = history[(position + 2 * i) % historyLength], second = history[(position + 2 * i + 1) % historyLength];
        signal[i] = 0.5f * (first + second);
        energy += first * first + second * second;
        sum += signal[i];
    }

    for (auto& sample : signal)
        sample -= (float) (sum / length);

    return std::sqrt (energy / historyLength) >= silentBelow;
}

/** The sum of (x[i] - x[i + lag])^2 over a window is two energies less twice a correlation, which the FFT finds for all lags. */
void MonoPitchTracker::findDifferences (const Signal& signal, size_t maxLag) noexcept
{
    // Leaves room for the longest lag, so that the shifted window ends within the signal and the
    // FFT's circular correlation doesn't wrap around.
    const size_t window = length - maxLag;
    Signal work {};
    std::copy_n (signal.begin(), window, work.begin());

    std::array<Bin, length / 2 + 1> whole, windowed;
    fft.forward (signal.data(), whole.data());
    fft.forward (work.data(), windowed.data());

    for (size_t k = 0; k < whole.size(); ++k)
        whole[k] *= std::conj (windowed[k]);

    auto& correlation = work;
    fft.inverse (whole.data(), correlation.data());

    const auto square = [] (float sample) { return (double) sample * sample; };
    const double firstEnergy = std::transform_reduce (signal.data(), signal.data() + window, 0.0, std::plus<double>(), square);
    // Rounding in the correlation can push a difference near 0 below it; this floor keeps the sum
    // from shrinking.
    const double roundingNoise = 1.0e-5 * firstEnergy;
    double energy = firstEnergy, sum = 0.0;

    for (size_t lag = 1; lag <= maxLag; ++lag)
    {
        // Moves the window on by one sample: one enters at its end, one leaves at its start.
        energy += square (signal[lag + window - 1]) - square (signal[lag - 1]);
        const double difference = std::max (roundingNoise, firstEnergy + energy - 2.0 * correlation[lag]);
        sum += difference;
        // Divides by the mean of the differences so far, which keeps short lags from looking like
        // dips: 4, 2 and 0.3 become 1, 0.67 and 0.14. The sum therefore has to start at lag 1, not
        // at the shortest lag searched.
        differences[lag] = sum > 0.0 ? (float) ((double) lag * difference / sum) : 1.0f;
    }
}

/** The bottom of the first clear dip, or else of the deepest. */
size_t MonoPitchTracker::chooseLag (size_t minLag, size_t maxLag) const noexcept
{
    const float *first = differences.data() + minLag, *end = differences.data() + maxLag;
    // Twice the period fits just as well, so the deepest dip could lie an octave too low; the
    // first clear one doesn't have that ambiguity.
    const float* dip = std::find_if (first, end, [] (float difference) { return difference < clearDifference; });

    if (dip == end)
        dip = std::min_element (first, end);

    while (dip + 1 < end && dip[1] < dip[0])
        ++dip;

    return (size_t) (dip - differences.data());
}

/** The median of three keeps single slips out. Where a new note begins, it stays with the old one for a moment, in which
    nothing is certain. */
void MonoPitchTracker::accept (float pitch) noexcept
{
    constexpr float quarterSemitone = 0.015f;

    lastPitches[numPitches++ % lastPitches.size()] = pitch;
    const auto [a, b, c] = lastPitches;
    // Clamping the third between the other two gives the median. After 220, 220 and 440 the pitch
    // stays at 220, and a second 440 moves it.
    heldPitch = numPitches < lastPitches.size() ? pitch : std::clamp (c, std::min (a, b), std::max (a, b));

    // This has to come after detectPitch has set the confidence, which it overrules.
    if (std::abs (heldPitch - pitch) > quarterSemitone * pitch)
        confidence = 0.0f;
}

} // namespace halcyne
