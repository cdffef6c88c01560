// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/blackhole/ResonantCutFilter.h"

#include "engines/shared/CoreTools.h"

namespace halcyne
{

namespace
{
// Works out the settings of a low cut and a high cut in series, and a level that turns the pair
// down as far as its loudest frequency would rise above unity. tune() does the costly search and
// returns plain values. aim() passes these to the glides once a run, and process() then reads the
// glides sample by sample. The damping is shared by both cuts, so one resonance shapes them alike.
constexpr float lowCutOffUpTo = 25.0f, highCutOffFrom = 18000.0f; // Hz

/** The largest gain of the two cuts together, sought among frequencies at even musical steps. */
float findPeak (const ResonantCutFilter::Tuning& tuning, float sampleRate) noexcept
{
    constexpr int numPoints = 160;
    constexpr float lowest = 15.0f;
    // At 48 kHz the 159 steps lead from 15 Hz to 23040 Hz, so each point lies about 4.7 % above
    // the last.
    const float step = std::pow (0.48f * sampleRate / lowest, 1.0f / (numPoints - 1));

    // A two-pole low-pass passes this much power at x times its warped cutoff, and a high-pass at 1 / x.
    const auto powerAt = [&] (float x) { return 1.0f / (juce::square (1.0f - x * x) + juce::square (tuning.damping * x)); };
    float frequency = lowest, peakPower = 0.0f;

    for (int i = 0; i < numPoints; ++i, frequency *= step)
    {
        const float warped = StateVariableCoefficients::gainFor (frequency, sampleRate);
        const float ofLowCut = tuning.cutsLows ? powerAt (tuning.lowCutGain / warped) : 1.0f;
        const float ofHighCut = tuning.cutsHighs ? powerAt (warped / tuning.highCutGain) : 1.0f;
        peakPower = std::max (peakPower, ofLowCut * ofHighCut);
    }

    return std::sqrt (peakPower);
}
} // namespace

ResonantCutFilter::Tuning ResonantCutFilter::tune (const Settings& settings, float sampleRate) noexcept
{
    // Resonance 0 gives a damping of 2, which halves the amplitude at a cutoff; resonance 1 gives
    // 1/3, which triples it.
    constexpr float margin = 1.02f; // for a peak between two points of the search
    const float highCutoff = std::min (settings.highCut, 0.45f * sampleRate);

    Tuning tuning { .lowCutGain = StateVariableCoefficients::gainFor (settings.lowCut, sampleRate),
                    .highCutGain = StateVariableCoefficients::gainFor (highCutoff, sampleRate),
                    .damping = 1.0f / (0.5f + 2.5f * settings.resonance),
                    .cutsLows = settings.lowCut > lowCutOffUpTo,
                    .cutsHighs = highCutoff < highCutOffFrom };

    // The floor of 1 means that the level can only turn down: a peak of 3 gives 1 / 3.06, a peak
    // of 0.9 leaves it at 1.
    if (tuning.cutsLows || tuning.cutsHighs)
        tuning.level = 1.0f / std::max (margin * findPeak (tuning, sampleRate), 1.0f);

    return tuning;
}

void ResonantCutFilter::prepare (double sampleRate) noexcept
{
    prepareGlides (sampleRate, lowCut.gain, lowCut.share, highCut.gain, highCut.share, damping, level);
}

void ResonantCutFilter::reset() noexcept
{
    resetAll (lowCut.filter, lowCut.gain, lowCut.share, highCut.filter, highCut.gain, highCut.share, damping, level);
}

void ResonantCutFilter::aim (const Tuning& tuning) noexcept
{
    // The damping has to be aimed before the stages, which take its latest value into their
    // coefficients.
    damping.aim (tuning.damping);
    level.aim (tuning.level);
    lowCut.aim (tuning.lowCutGain, damping.getLast(), tuning.cutsLows);
    highCut.aim (tuning.highCutGain, damping.getLast(), tuning.cutsHighs);
}

void ResonantCutFilter::Stage::aim (float integratorGain, float dampingNow, bool isOn) noexcept
{
    gain.aim (integratorGain);
    share.aim (isOn ? 1.0f : 0.0f);
    coefficients = { gain.getLast(), dampingNow };
}

} // namespace halcyne
