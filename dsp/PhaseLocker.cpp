// SPDX-License-Identifier: AGPL-3.0-or-later
// CMakeLists.txt gives this file the options that turn its loops into vector instructions.
#include "dsp/PhaseLocker.h"

#include "dsp/Avx2.h"
#include "dsp/SpectrumMath.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <numbers>
#include <numeric>

namespace halcyne
{

namespace
{
constexpr int maxBins = PhaseLocker::maxBins, maxPeaks = maxBins / 2 + 1, stride = PhaseLocker::stride;

// An attack is a frame whose magnitudes rise by much more than they have lately, and by more than those of a steady tone
// waver with its phase.
constexpr float attackOverAverage = 3.0f;
constexpr float smallestAttack = 0.001f;
constexpr float waveringShare = 0.05f;
constexpr float fluxAveraging = 0.1f;
constexpr int framesBeforeAttacks = 3;

/** Room for bins on the stack, where an array of them would be cleared first. */
template <size_t count>
struct BinSpace
{
    Bin* data() noexcept { return reinterpret_cast<Bin*> (parts); }

    alignas (32) float parts[2 * count];
};

/** In several partial sums, so that no addition waits for the one before. */
HALCYNE_ALSO_FOR_AVX2 float sumOf (std::span<const float> values) noexcept
{
    std::array<float, 8> sums {};
    const float* value = values.data();

    for (size_t group = 0; group < values.size() / sums.size(); ++group, value += sums.size())
        for (size_t i = 0; i < sums.size(); ++i)
            sums[i] += value[i];

    return std::accumulate (value, values.data() + values.size(), std::accumulate (sums.begin(), sums.end(), 0.0f));
}

/** Puts the new magnitudes in the place of the kept ones, and in their own place by how much they have risen. */
HALCYNE_ALSO_FOR_AVX2 void exchangeForRises (float* __restrict values, float* __restrict kept, size_t count) noexcept
{
    for (size_t k = 0; k < count; ++k)
    {
        const float rise = values[k] - kept[k];
        kept[k] = values[k];
        values[k] = rise > 0.0f ? rise : 0.0f;
    }
}

HALCYNE_ALSO_FOR_AVX2 void takeMean (float* __restrict values, const float* __restrict others, size_t count) noexcept
{
    for (size_t k = 0; k < count; ++k)
        values[k] = 0.5f * (values[k] + others[k]);
}

/** Finds one at least. It has no branches, which noise would make unpredictable. */
HALCYNE_ALSO_FOR_AVX2 size_t findPeaks (const float* magnitudes, int numBins, int* peaks) noexcept
{
    const auto last = (size_t) numBins - 1;
    int marks[maxBins]; // a peak's own number, or 0
    marks[0] = 0;

    for (size_t k = 1; k < last; ++k)
        marks[k] = magnitudes[k] > std::max (magnitudes[k - 1], magnitudes[k + 1]) ? (int) k : 0;

    size_t numPeaks = magnitudes[0] >= magnitudes[1] ? 1 : 0;
    peaks[0] = 0;

    for (size_t k = 0; k < last; k += 2)
    {
        const int peak = marks[k] + marks[k + 1]; // of two neighbours only one can be a peak
        peaks[numPeaks] = peak;
        numPeaks += peak != 0 ? 1 : 0;
    }

    return std::max (numPeaks, (size_t) 1);
}

/** Gives each bin the turn and the rotation of the nearest peak. Whole strides are written, so that the length of a region
    seldom takes a branch: the next region overwrites what was too much. */
HALCYNE_ALSO_FOR_AVX2 void spreadOverRegions (std::span<const int> peaks,
                                              const float* peakTurns,
                                              const Bin* peakRotations,
                                              int numBins,
                                              float* __restrict turns,
                                              Bin* __restrict rotations) noexcept
{
    for (size_t i = 0, start = 0; i < peaks.size(); ++i)
    {
        const auto end = i + 1 < peaks.size() ? (size_t) (peaks[i] + peaks[i + 1]) / 2 + 1 : (size_t) numBins;
        std::array<float, stride> turn;
        std::array<double, stride> rotation; // both parts of a bin as one lane
        turn.fill (peakTurns[i]);
        rotation.fill (std::bit_cast<double> (peakRotations[i]));

        for (size_t k = start; k < end; k += stride)
        {
            std::copy_n (turn.begin(), stride, turns + k);
            std::memcpy (static_cast<void*> (rotations + k), rotation.data(), sizeof (rotation));
        }

        start = end;
    }
}

/** The phase by which a bin's own frequency turns in so many samples. */
inline float phaseOver (int bin, int samples, int size) noexcept
{
    return (float) ((bin * samples) & (size - 1)) * (2.0f * std::numbers::pi_v<float> / (float) size);
}

/** From how far each peak has turned to how far that is from its bin's own frequency. */
HALCYNE_ALSO_FOR_AVX2 void findDeviations (std::span<const int> peaks, int hop, int size, float* __restrict phases) noexcept
{
    for (size_t i = 0; i < peaks.size(); ++i)
        phases[i] -= phaseOver (peaks.data()[i], hop, size);
}

/** Adds what each peak's true frequency comes to over a difference between the hops. A constant has no phase to turn. */
HALCYNE_ALSO_FOR_AVX2 void advanceTurns (
    std::span<const int> peaks, const float* deviations, int hop, int difference, int size, float* __restrict turns) noexcept
{
    const float deviationFactor = (float) difference / (float) hop;

    for (size_t i = 0; i < peaks.size(); ++i)
        turns[i] = turns[i] + phaseOver (peaks.data()[i], difference, size) + deviations[i] * deviationFactor;

    if (peaks.front() == 0)
        turns[0] = 0.0f;
}
} // namespace

void PhaseLocker::reset (int frameSize) noexcept
{
    size = frameSize;
    frameCount = 0;
    averageFlux = 0.0f;
    std::fill_n (magnitudes.begin(), getNumBins(), 0.0f);
}

void PhaseLocker::process (Channels channels, int analysisHop, int outputHop) noexcept
{
    if (const bool isAttack = measure (channels); isAttack || frameCount == 0)
    {
        std::fill_n (turns.begin(), getNumBins(), 0.0f);
        keep (channels);
    }
    else
    {
        lockPhases (channels, analysisHop, outputHop);
    }

    frameCount = std::min (frameCount + 1, framesBeforeAttacks);
}

void PhaseLocker::jumpTo (Channels channels) noexcept
{
    lockPhases (channels, size, 0); // where the output stands still, any way of the source comes to the same
}

/** Its phase is how far a bin has turned since the last spectra. The louder channel counts for more. */
inline Bin PhaseLocker::findChange (Channels channels, size_t bin) const noexcept
{
    float real = 0.0f, imaginary = 0.0f;

    for (size_t channel = 0; channel < channels.size(); ++channel)
    {
        const Bin now = channels[channel][bin], before = previous[channel][bin];
        real += now.real() * before.real() + now.imag() * before.imag();
        imaginary += now.imag() * before.real() - now.real() * before.imag();
    }

    return { real, imaginary };
}

void PhaseLocker::keep (Channels channels) noexcept
{
    for (size_t channel = 0; channel < channels.size(); ++channel)
        std::copy_n (channels[channel], getNumBins(), previous[channel].begin());
}

/** Keeps the magnitudes; true for an attack. */
bool PhaseLocker::measure (Channels channels) noexcept
{
    alignas (32) float values[maxBins];
    spectrum::magnitudes ({ channels.front(), getNumBins() }, values);

    if (channels.size() == 2)
    {
        alignas (32) float others[maxBins];
        spectrum::magnitudes ({ channels.back(), getNumBins() }, others);
        takeMean (values, others, getNumBins());
    }

    const float total = sumOf ({ values, getNumBins() });
    exchangeForRises (values, magnitudes.data(), getNumBins());

    const float flux = sumOf ({ values, getNumBins() });
    const float threshold = std::max (averageFlux * attackOverAverage + smallestAttack, total * waveringShare);
    averageFlux += (flux - averageFlux) * fluxAveraging;
    return frameCount >= framesBeforeAttacks && flux > threshold;
}

/** Turns each peak so that it goes on where it was in the last frame, and the bins that are nearest to it along with it. */
void PhaseLocker::lockPhases (Channels channels, int analysisHop, int outputHop) noexcept
{
    int found[maxPeaks + 1];
    const std::span<const int> peaks (found, findPeaks (magnitudes.data(), (int) getNumBins(), found));

    float peakTurns[maxPeaks];
    BinSpace<maxPeaks> peakRotations;
    turnPeaks (peaks, channels, analysisHop, outputHop, peakTurns);
    spectrum::rotations (peakTurns, { peakRotations.data(), peaks.size() });

    BinSpace<maxBins + stride> rotations;
    spreadOverRegions (peaks, peakTurns, peakRotations.data(), (int) getNumBins(), turns.data(), rotations.data());
    keep (channels);

    for (auto* bins : channels)
        spectrum::multiply ({ bins, getNumBins() }, rotations.data());
}

/** The output moves on by one hop and the source by another: a peak's true frequency, over the difference, adds to its turn. */
void PhaseLocker::turnPeaks (std::span<const int> peaks, Channels channels, int analysisHop, int outputHop, float* result) const noexcept
{
    BinSpace<maxPeaks> changes;
    float deviations[maxPeaks];

    for (size_t i = 0; i < peaks.size(); ++i)
    {
        const auto k = (size_t) peaks[i];
        changes.data()[i] = findChange (channels, k);
        result[i] = turns[k];
    }

    spectrum::phases ({ changes.data(), peaks.size() }, deviations);
    findDeviations (peaks, analysisHop, size, deviations);
    spectrum::wrapPhases ({ deviations, peaks.size() });
    advanceTurns (peaks, deviations, analysisHop, outputHop - analysisHop, size, result);
    spectrum::wrapPhases ({ result, peaks.size() });
}

} // namespace halcyne
