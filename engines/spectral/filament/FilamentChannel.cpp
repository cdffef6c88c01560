// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/filament/FilamentChannel.h"

#include "dsp/SpectrumMath.h"

#include <numbers>

namespace halcyne
{

namespace
{
// Moves the components of one channel's spectrum to new frequencies and gives them phases that
// carry on from hop to hop. analyse has to see the frames in turn, because the frequencies are
// measured with the phases of the frame before. retune then works in a fixed order: moveComponents
// fills outputMagnitudes and origins, turnPhases advances synthesisPhases by those origins, and
// lockPhasesToPeaks aligns the bins around a peak with it. synthesisPhases and lastPhases live on
// between frames, until reset.
constexpr size_t numBins = std::tuple_size_v<BinValues>;
constexpr float leastMove = 0.003f; // 5 cents; the fundamental wavers by less around what was found
} // namespace

float FilamentLaw::move (float frequency) const noexcept
{
    constexpr float stiffnessAtFullStretch = 0.02f, leastTension = 0.05f;

    if (frequency <= fundamental)
        return frequency;

    // Partial n of a stiff string lies sqrt (1 + B n^2) too high (Fletcher, 1964); here the first one stays.
    const float stiffness = stretch * stiffnessAtFullStretch, number = frequency / fundamental;
    // Dividing by 1 + stiffness keeps the first partial in place. At full stretch the tenth goes
    // up by sqrt (3 / 1.02) = 1.71. With a stretch of -1 the sum would drop below zero past the
    // seventh partial, and leastTension keeps the root real.
    const float stiff = frequency * std::sqrt (std::max (1.0f + stiffness * number * number, leastTension) / (1.0f + stiffness));
    // With a fundamental of 10 and a stretch of 0.5, 30 moves to 40; at -1 everything above the
    // fundamental falls onto it.
    const float even = frequency + (frequency - fundamental) * stretch;
    return std::max (fundamental, even + (stiff - even) * curve);
}

float FilamentLaw::gainAt (float frequency) const noexcept
{
    const float number = frequency / fundamental;
    const int harmonic = (int) (number + 0.5f);

    if (harmonic < 2 || (harmonic % 2 == 0) != (order > 0.0f))
        return 1.0f;

    // Full at the harmonic and gone a quarter of the spacing away: at 4.1 with an order of 0.8,
    // the nearness is 0.6 and the gain 0.52.
    const float nearness = std::max (0.0f, 1.0f - 4.0f * std::abs (number - (float) harmonic));
    return 1.0f - std::abs (order) * nearness;
}

//==============================================================================
void FilamentChannel::analyse (std::span<const Bin> bins) noexcept
{
    spectrum::magnitudes (bins, magnitudes.data());
    spectrum::phases (bins, phases.data());
    spectrum::trueBins (phases, lastPhases.data(), frameSize, hopSize, frequencies.data());
}

void FilamentChannel::retune (const FilamentLaw& law, const BinValues& tonalWeights, std::span<Bin> output) noexcept
{
    moveComponents (law, tonalWeights);
    turnPhases();
    lockPhasesToPeaks();
    // The phases are added to in every hop, so they are wrapped before they grow too large for a
    // float to resolve.
    spectrum::wrapPhases (synthesisPhases);
    spectrum::fromPolar (outputMagnitudes.data(), synthesisPhases.data(), output);
}

void FilamentChannel::moveComponents (const FilamentLaw& law, const BinValues& tonalWeights) noexcept
{
    outputMagnitudes = {};
    origins.fill ({});

    for (size_t k = 0; k < numBins; ++k)
    {
        const float magnitude = magnitudes[k], frequency = frequencies[k];

        if (magnitude <= 0.0f)
            continue;

        const float staying = magnitude * law.focus * (1.0f - tonalWeights[k]);
        outputMagnitudes[k] += staying;

        // The bin decides its own phase, unless something from a lower bin has already been moved
        // here.
        if (origins[k].bin < 0)
            origins[k] = { (int) k, frequency, 1.0f };

        if (! (staying < magnitude && frequency > 0.0f))
            continue;

        const float moving = (magnitude - staying) * law.gainAt (frequency);
        const float newFrequency = law.move (frequency), ratio = newFrequency / frequency;
        const float position = (float) k * ratio + 0.5f;

        // A component that would land at or beyond half the sample rate is dropped. The negation
        // drops NaN as well.
        if (! (moving > 0.0f && newFrequency < frameSize / 2 && position < numBins))
            continue;

        auto& origin = origins[(size_t) position];
        outputMagnitudes[(size_t) position] += moving;

        // A newcomer takes over the phase if it has more than half the magnitude of the bin that
        // decided it so far: 0.6 wins over 1.0, 0.4 doesn't.
        if (origin.bin < 0 || magnitudes[(size_t) origin.bin] < 2.0f * moving)
            origin = { (int) k, newFrequency, ratio };
    }
}

/** What stays in its place gets back in phase with the input, whatever was moved before: in some hops, as a leap would be a dip. */
void FilamentChannel::turnPhases() noexcept
{
    constexpr float radiansPerBin = 2.0f * std::numbers::pi_v<float> * hopSize / frameSize, shareOfWay = 0.25f;
    BinValues ways;

    for (size_t k = 0; k < numBins; ++k)
    {
        // A hop is a quarter of a frame, so each bin of frequency is a quarter turn: 10.1 bins
        // make 2.525 turns.
        synthesisPhases[k] += origins[k].frequency * radiansPerBin;
        ways[k] = phases[k] - synthesisPhases[k];
    }

    spectrum::wrapPhases (ways);

    for (size_t k = 0; k < numBins; ++k)
    {
        const auto& [bin, frequency, ratio] = origins[k];
        const bool isSilent = bin < 0, stays = bin == (int) k && std::abs (ratio - 1.0f) < leastMove;
        // A silent bin takes the input's phase at once, as nothing is heard there. What stays goes
        // a quarter of the way per hop, so about 0.32 of the gap is left after four. Moved bins
        // get no correction.
        synthesisPhases[k] += isSilent || stays ? ways[k] * (isSilent ? 1.0f : shareOfWay) : 0.0f;
    }
}

/** The bins around a peak keep the phases that they had against it (Laroche and Dolson's scaled phase locking). */
void FilamentChannel::lockPhasesToPeaks() noexcept
{
    constexpr float lowestPeak = 0.5e-9f;

    const auto findPeakFrom = [this] (size_t k) {
        while (k < numBins - 2 && ! (outputMagnitudes[k] > lowestPeak && standsOut (outputMagnitudes, k)))
            ++k;

        return k < numBins - 2 ? k : numBins;
    };

    for (size_t first = 0, peak = findPeakFrom (2); peak < numBins;)
    {
        // Peaks at 10 and 15 split at (10 + 15) / 2 + 1 = 13, the first bin of the later one. The
        // last peak takes all the bins that remain.
        const size_t next = findPeakFrom (peak + 1), end = next < numBins ? (peak + next) / 2 + 1 : numBins;
        const auto& leader = origins[peak];

        // The differences grow with the leader's ratio: 0.2 radians in the input become 0.3 at a
        // ratio of 1.5.
        for (size_t k = first; k < end && leader.bin >= 0; ++k)
            if (k != peak && origins[k].bin >= 0)
                synthesisPhases[k] = synthesisPhases[peak] + (phases[(size_t) origins[k].bin] - phases[(size_t) leader.bin]) * leader.ratio;

        first = end;
        peak = next;
    }
}

} // namespace halcyne
