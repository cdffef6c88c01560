// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/StftPhaseVocoderStretcher.h"

#include "dsp/CubicDelayLine.h"
#include "dsp/SpectrumMath.h"

#include <numeric>

namespace halcyne
{

namespace
{
constexpr int hopsPerFrame = 4;
constexpr float overlapGain = 2.0f / 3.0f; // four squared Hann windows add up to 1.5
constexpr float twoPi = juce::MathConstants<float>::twoPi;

// An attack is a frame whose magnitudes rise by much more than they have lately, and by more than those of a steady tone
// waver with its phase.
constexpr float attackOverAverage = 3.0f;
constexpr float smallestAttack = 0.001f;
constexpr float waveringShare = 0.05f;
constexpr float fluxAveraging = 0.1f;
constexpr int framesBeforeAttacks = 3;

/** The operator of std::complex would check for infinities in a library call. */
Bin times (Bin a, Bin b) noexcept
{
    return { a.real() * b.real() - a.imag() * b.imag(), a.real() * b.imag() + a.imag() * b.real() };
}

/** In several partial sums, so that no addition waits for the one before. */
float sumOf (std::span<const float> values) noexcept
{
    std::array<float, 8> sums {};

    for (; values.size() >= sums.size(); values = values.subspan (sums.size()))
        for (size_t i = 0; i < sums.size(); ++i)
            sums[i] += values[i];

    return std::accumulate (values.begin(), values.end(), std::accumulate (sums.begin(), sums.end(), 0.0f));
}

/** How many frames from here on a cursor reads forwards without meeting an edge or a crossfade. */
int countPlainFrames (const SampleCursor& cursor, std::span<const float> source, const SampleLoop& loop, int limit) noexcept
{
    const bool loops = loop.kind != SampleLoop::Kind::none;
    const bool mayFade = loops && cursor.wrapped && cursor.position < loop.start + loop.crossfade;

    if (cursor.direction < 0 || loop.kind == SampleLoop::Kind::backwards || cursor.position < 0.0 || mayFade)
        return 0;

    const double end = std::min ((double) (std::ssize (source) - 1), loops ? loop.end : HUGE_VAL);
    return (int) std::clamp (end - cursor.position, 0.0, (double) limit);
}
} // namespace

StftPhaseVocoderStretcher::StftPhaseVocoderStretcher()
{
    reset();
}

void StftPhaseVocoderStretcher::setFftSize (int index) noexcept
{
    nextOrder = lowestOrder + std::clamp (index, 0, numFftSizes - 1);
}

int StftPhaseVocoderStretcher::getHop() const noexcept
{
    return fft.getSize() / hopsPerFrame;
}

void StftPhaseVocoderStretcher::reset (SampleCursor from) noexcept
{
    fft.setOrder (nextOrder);
    cursor = from;
    hopRemainder = 0.0;
    averageFlux = 0.0f;
    frameCount = 0;
    readPosition = getHop() + history - 1; // a hop before the first frame's first sample
}

void StftPhaseVocoderStretcher::process (std::span<const float> source,
                                         std::span<float> output,
                                         const Stretch& stretch,
                                         const SampleLoop& loop) noexcept
{
    const double step = stretch.resamplingStep(), hop = getHop();

    for (auto& sample : output)
    {
        for (; readPosition >= hop; readPosition -= hop)
            makeFrame (source, stretch.lengthening(), loop);

        const int whole = (int) readPosition;
        const float* at = overlap.data() + whole;
        sample = interpolateCubic (at[0], at[1], at[2], at[3], (float) (readPosition - whole));
        readPosition += step;
    }
}

void StftPhaseVocoderStretcher::makeFrame (std::span<const float> source, double lengthening, const SampleLoop& loop) noexcept
{
    const int size = fft.getSize(), hop = getHop();

    if (frameCount == 0)
    {
        readSource (source, size, loop);
        startOutput();
        return processFrame (hop);
    }

    hopRemainder += hop / lengthening;
    const int analysisHop = std::clamp (juce::roundToInt (hopRemainder), 1, size);
    hopRemainder -= analysisHop;
    readSource (source, analysisHop, loop);

    const auto end = overlap.begin() + history + size;
    std::fill (std::copy (overlap.begin() + hop, end, overlap.begin()), end, 0.0f);
    processFrame (analysisHop);
}

/** The recording itself stands in for the frames before the first one, so that an attack at the start keeps its edge. */
void StftPhaseVocoderStretcher::startOutput() noexcept
{
    const auto size = (size_t) fft.getSize(), hop = (size_t) getHop();
    const float* window = fft.getWindow();
    std::fill_n (overlap.begin(), history + size, 0.0f);
    std::fill_n (magnitudes.begin(), fft.getNumBins(), 0.0f);

    for (size_t earlier = hop; earlier < size; earlier += hop)
        for (size_t i = 0; i + earlier < size; ++i)
            overlap[history + i] += analysis[i] * juce::square (window[i + earlier]) * overlapGain;
}

void StftPhaseVocoderStretcher::readSource (std::span<const float> source, int count, const SampleLoop& loop) noexcept
{
    const auto end = analysis.begin() + fft.getSize();
    auto place = cursor;

    for (auto sample = std::copy (analysis.begin() + count, end, analysis.begin()); sample != end;)
    {
        const int numPlain = countPlainFrames (place, source, loop, (int) (end - sample));

        if (numPlain > 0)
        {
            const float* at = source.data() + (std::ptrdiff_t) place.position;
            const auto t = (float) (place.position - std::floor (place.position));
            sample = std::transform (at, at + numPlain, at + 1, sample, [t] (float a, float b) { return a + (b - a) * t; });
        }
        else
        {
            *sample++ = place.read (source, loop);
        }

        place.advance (std::max (numPlain, 1), loop);
    }

    cursor = place;
}

void StftPhaseVocoderStretcher::processFrame (int analysisHop) noexcept
{
    float space[2 * maxBins]; // an array of Bins would be cleared first
    const std::span bins (reinterpret_cast<Bin*> (space), (size_t) fft.getNumBins());
    fft.forwardWindowed (analysis.data(), bins.data());

    if (const bool isAttack = measure (bins); isAttack || frameCount == 0)
    {
        std::fill_n (turns.begin(), bins.size(), 0.0f);
        std::ranges::copy (bins, previous.begin());
    }
    else
    {
        lockPhases (bins, analysisHop);
    }

    frameCount = std::min (frameCount + 1, framesBeforeAttacks);
    fft.addInverseWindowed (bins.data(), overlap.data() + history, overlapGain);
}

/** Keeps the magnitudes; true for an attack. */
bool StftPhaseVocoderStretcher::measure (std::span<const Bin> bins) noexcept
{
    float now[maxBins], rises[maxBins];
    spectrum::magnitudes (bins, now);

    for (size_t k = 0; k < bins.size(); ++k)
        rises[k] = std::max (now[k] - std::exchange (magnitudes[k], now[k]), 0.0f);

    const float flux = sumOf ({ rises, bins.size() }), total = sumOf ({ now, bins.size() });
    const float threshold = std::max (averageFlux * attackOverAverage + smallestAttack, total * waveringShare);
    averageFlux += (flux - averageFlux) * fluxAveraging;
    return frameCount >= framesBeforeAttacks && flux > threshold;
}

/** Turns each peak so that it goes on where it was in the last frame, and the bins that are nearest to it along with it. */
void StftPhaseVocoderStretcher::lockPhases (std::span<Bin> bins, int analysisHop) noexcept
{
    int peaks[maxBins];
    float peakTurns[maxBins], ones[maxBins], space[2 * maxBins];
    const auto numPeaks = (size_t) findPeaks (peaks);
    const std::span rotations (reinterpret_cast<Bin*> (space), numPeaks);

    turnPeaks ({ peaks, numPeaks }, bins.data(), analysisHop, peakTurns);
    std::fill_n (ones, numPeaks, 1.0f);
    spectrum::fromPolar (ones, peakTurns, rotations);
    std::ranges::copy (bins, previous.begin());

    // Counting the borders between peaks takes no branches, which noise would make unpredictable.
    bool startsRegion[maxBins];
    std::fill_n (startsRegion, bins.size(), false);

    for (size_t i = 1; i < numPeaks; ++i)
        startsRegion[(peaks[i - 1] + peaks[i]) / 2 + 1] = true;

    float binSpace[2 * maxBins];
    auto* binRotations = reinterpret_cast<Bin*> (binSpace);

    for (size_t k = 0, region = 0; k < bins.size(); ++k)
    {
        region += startsRegion[k] ? 1u : 0u;
        turns[k] = peakTurns[region];
        binRotations[k] = rotations[region];
    }

    spectrum::multiply (bins, binRotations);
}

/** Finds one at least. */
int StftPhaseVocoderStretcher::findPeaks (int* peaks) const noexcept
{
    int numPeaks = magnitudes[0] >= magnitudes[1] ? 1 : 0;
    const auto last = (size_t) fft.getNumBins() - 1;
    peaks[0] = 0;
    int isPeak[maxBins];

    for (size_t k = 1; k < last; ++k) // on its own, this loop becomes vector instructions
        isPeak[k] = magnitudes[k] > std::max (magnitudes[k - 1], magnitudes[k + 1]) ? 1 : 0;

    for (size_t k = 1; k < last; ++k)
    {
        peaks[numPeaks] = (int) k;
        numPeaks += isPeak[k];
    }

    return std::max (numPeaks, 1);
}

/** The output moves on by one hop and the source by another: a peak's true frequency, over the difference, adds to its turn. */
void StftPhaseVocoderStretcher::turnPeaks (std::span<const int> peaks, const Bin* bins, int analysisHop, float* result) const noexcept
{
    const int size = fft.getSize(), difference = getHop() - analysisHop;
    const float phasePerStep = twoPi / (float) size, deviationFactor = (float) difference / (float) analysisHop;
    const auto phaseOver = [=] (int bin, int frames) { return (float) ((bin * frames) & (size - 1)) * phasePerStep; };

    float space[2 * maxBins];
    const std::span changes (reinterpret_cast<Bin*> (space), peaks.size());

    for (size_t i = 0; i < peaks.size(); ++i)
        changes[i] = times (bins[peaks[i]], std::conj (previous[(size_t) peaks[i]]));

    spectrum::phases (changes, result);

    for (size_t i = 0; i < peaks.size(); ++i)
        result[i] -= phaseOver (peaks[i], analysisHop);

    spectrum::wrapPhases ({ result, peaks.size() });

    for (size_t i = 0; i < peaks.size(); ++i) // a constant has no phase to turn
        result[i] = peaks[i] > 0 ? turns[(size_t) peaks[i]] + phaseOver (peaks[i], difference) + result[i] * deviationFactor : 0.0f;

    spectrum::wrapPhases ({ result, peaks.size() });
}

} // namespace halcyne
