// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/ThreeBandEqualiser.h"

namespace halcyne
{

namespace
{
constexpr double glideSeconds = 0.005;
constexpr double lowestFrequency = 20.0;
constexpr double highestFrequencyInRate = 0.49; // as a share of the sample rate
constexpr double lowestQ = 0.1;
constexpr double flatShelfQ = 0.707;
} // namespace

// Both startRun() and gainAt() come through here, so the reported curve keeps the same limits and
// shelf split as the sound. For a shelf the result describes just one of its two sections.
BiquadCoefficients ThreeBandEqualiser::makeCoefficients (size_t index, const Band& band, double rate) noexcept
{
    // At 48 kHz the upper limit is 23520 Hz, which stays below half the rate.
    const double frequency = std::clamp ((double) band.frequency, lowestFrequency, highestFrequencyInRate * rate);
    const double q = std::max (lowestQ, (double) band.q);

    if (index == 1)
        return BiquadCoefficients::peak (frequency, q, band.gain, rate);

    // The resonances of a shelf's two sections multiply, so each gets the root of what lies above a flat one.
    const auto makeShelf = index == 0 ? BiquadCoefficients::lowShelf : BiquadCoefficients::highShelf;
    // A q of 2.828 gives each section 1.414, twice the flat 0.707, and the two together four
    // times, just as 2.828 is to 0.707. Gains in dB add up, so 6 dB becomes 3 dB for each.
    return makeShelf (frequency, std::sqrt (flatShelfQ * q), 0.5 * band.gain, rate);
}

//==============================================================================
void ThreeBandEqualiser::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;

    for (auto& band : bands)
        for (auto* glide : { &band.octaves, &band.q, &band.gain })
            glide->prepare (glideSeconds, sampleRate, ControlClock::interval);

    reset();
}

void ThreeBandEqualiser::reset() noexcept
{
    clock.reset();
    sections = {};
    isStarting = true;

    for (auto& band : bands)
        for (auto* glide : { &band.octaves, &band.q, &band.gain })
            glide->reset();
}

void ThreeBandEqualiser::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    auto inOctaves = settings;

    // Without the limit, a frequency of 0 would become minus infinity here. The upper limit
    // follows in makeCoefficients().
    for (auto& band : inOctaves)
        band.frequency = std::log2 (std::max (band.frequency, (float) lowestFrequency));

    const auto render = [&] (int start, int count) {
        for (int i = start; i < start + count; ++i)
        {
            if (numGlidingSamples > 0)
                approachTargets();

            auto sample = makePreciseStereo (left[i], right[i]);

            for (auto& section : sections)
                sample = section.process (sample);

            left[i] = (float) leftOf (sample);
            right[i] = (float) rightOf (sample);
        }
    };

    clock.run (
        numSamples, [&] { startRun (inOctaves); }, render);
}

/** The frequencies come as their binary logarithms. */
void ThreeBandEqualiser::startRun (const Settings& settings) noexcept
{
    for (size_t i = 0; i < bands.size(); ++i)
    {
        const auto& [octaves, q, gain] = settings[i];
        auto& band = bands[i];

        // A band at rest keeps its old target, which saves working out its coefficients again.
        if (band.octaves.restsAt (octaves) && band.q.restsAt (q) && band.gain.restsAt (gain))
            continue;

        band.target = makeCoefficients (i, { std::exp2 (band.octaves.next (octaves)), band.q.next (q), band.gain.next (gain) }, sampleRate);
        // At the start a single step with a share of 1 leads to the target, as there is no earlier
        // sound to glide from.
        numGlidingSamples = isStarting ? 1 : ControlClock::interval;
    }

    isStarting = false;
}

void ThreeBandEqualiser::approachTargets() noexcept
{
    // With four samples left the shares are 1/4, 1/3, 1/2 and 1. Taken of the distance that
    // remains, these are equal steps, and the last one arrives. The count must be above 0, which
    // process() checks.
    const double share = 1.0 / numGlidingSamples--;

    for (auto& band : bands)
        band.coefficients.approach (band.target, share);

    for (size_t s = 0; s < sections.size(); ++s)
        sections[s].setCoefficients (bands[bandOfSection[s]].coefficients);
}

//==============================================================================
double ThreeBandEqualiser::gainAt (double frequency, const Settings& settings, double rate) noexcept
{
    double gain = 1.0;

    // Sections in series multiply their gains. bandOfSection names each shelf twice, so its halves
    // are both counted.
    for (const auto band : bandOfSection)
        gain *= std::abs (makeCoefficients (band, settings[band], rate).responseAt (frequency, rate));

    return gain;
}

} // namespace halcyne
