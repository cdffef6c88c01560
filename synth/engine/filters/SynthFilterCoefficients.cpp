// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/filters/SynthFilterCoefficients.h"

#include "synth/engine/filters/Vowels.h"

namespace halcyne
{

using namespace synthMath;

namespace
{
// Turns what a voice wants of one filter into the numbers that its circuit runs on, and moves
// those numbers smoothly from tick to tick. computeSynthFilterCoefficients fills the members of
// the chosen model and leaves the others at their defaults. SynthFilterGlide::aim calls it when
// the settings change and keeps both ends of the present glide; blendSynthFilterCoefficients finds
// where a glide stands when it is cut short.
struct Poles
{
    int lowPass, highPass;
};

Poles polesOf (const SynthFilterSettings::Structure& structure) noexcept
{
    switch (structure.type)
    {
        case SynthFilterType::lowPass:
            return { 4, 0 };
        case SynthFilterType::bandPass:
            return { 2, 2 };
        case SynthFilterType::highPass:
            return { 0, 4 };
        case SynthFilterType::multi:
            break;
    }

    // The low-pass poles go first and the high-pass poles get what is left of four stages, so 3
    // and 3 become 3 and 1. That keeps the index into tapWeights within its five entries.
    const int low = std::clamp (structure.lpPoles, 0, 4), high = std::clamp (structure.hpPoles, 0, 4 - low);
    return { low + high == 0 ? 4 : low, high };
}

/** After Huovilainen's model of the transistor ladder, at twice the rate. */
void fillLadder (SynthFilterCoefficients& c, const SynthFilterSettings& settings, float cutoffShare) noexcept
{
    const auto& structure = settings.structure;
    const auto [lowPoles, highPoles] = polesOf (structure);

    // Each high-pass pole is the input less one more stage, so the weights are binomial coefficients.
    constexpr float binomials[5][5] { { 1 }, { 1, -1 }, { 1, -2, 1 }, { 1, -3, 3, -1 }, { 1, -4, 6, -4, 1 } };
    // At the cutoff each of the four poles passes about 0.707, together 1/4, so 4 brings the
    // centre back to about 1.
    const float level = structure.type == SynthFilterType::bandPass ? 4.0f : 1.0f;
    c.tapWeights = {};

    for (int i = 0; i <= highPoles; ++i)
        c.tapWeights[(size_t) (lowPoles + i)] = level * binomials[highPoles][i];

    const bool isLowPass =
        structure.type == SynthFilterType::lowPass || (structure.type == SynthFilterType::multi && structure.hpPoles == 0);
    const float tuningCorrection = 1.0f + 1.6f * cutoffShare - 3.0f * cutoffShare * cutoffShare;
    const float driveGain = 1.0f + 15.0f * clamp01 (settings.drive);

    c.bias = isLowPass ? 0.06f : 0.0f;
    // At twice the rate the angle per sample is 2 pi cutoff / (2 rate), hence a single pi.
    c.stageCoefficient = 1.0f - std::exp (-pi * cutoffShare);
    // A four-stage ladder starts to oscillate by itself at a feedback of 4; with 1.12, low cutoffs
    // get there at a resonance of about 0.89.
    c.feedback = tuningCorrection * 4.0f * 1.12f * clamp01 (settings.resonance);
    c.driveMakeup = driveGain > 1.0f ? std::pow (driveGain, -0.55f) : 1.0f;
    // Feedback lowers the ladder's bass to 1 / (1 + feedback), which the last factor undoes.
    // High-pass poles leave no bass to restore.
    c.inputGain = driveGain * juce::Decibels::decibelsToGain (settings.trimDecibels)
                  * (settings.bassCompensation && highPoles == 0 ? 1.0f + c.feedback : 1.0f);
}
} // namespace

SynthFilterCoefficients computeSynthFilterCoefficients (const SynthFilterSettings& settings, double sampleRate) noexcept
{
    const auto rate = (float) sampleRate;
    // The cap of 0.49 keeps the tangents below finite; at 0.5 they would go to infinity.
    const float cutoffShare = std::min (std::max (settings.cutoff, 20.0f) / rate, 0.49f);
    const float resonance = clamp01 (settings.resonance);
    SynthFilterCoefficients c { .structure = settings.structure };

    switch (settings.structure.model)
    {
        case SynthFilterModel::ladder:
            fillLadder (c, settings, cutoffShare);
            break;

        case SynthFilterModel::zdf:
            c.tuning = std::tan (pi * cutoffShare);
            c.damping = 1.0f / (0.5f + 49.5f * resonance); // a Q of 0.5 to 50
            break;

        case SynthFilterModel::comb:
            c.combDelay = 1.0f / cutoffShare - 0.5f; // the comb's low-pass, a mean of two samples, is the rest
            c.combFeedback = 0.99f * resonance;
            break;

        case SynthFilterModel::lpg:
            c.tuning = std::tan (pi * cutoffShare);
            c.damping = 2.0f - 1.96f * resonance;
            c.lpgDecay = std::exp (-1.0f / (settings.lpgFall * 0.001f * rate));
            break;

        case SynthFilterModel::shift:
            c.shiftIncrement = std::clamp (settings.shiftHz / rate, -0.5f, 0.5f);
            c.shiftMix = clamp01 (settings.shiftMix);
            break;

        case SynthFilterModel::vowel:
            vowels::fillFormants (c, settings, rate);
            c.vowelGain = vowels::findGain (settings);
            break;
    }

    return c;
}

SynthFilterCoefficients
blendSynthFilterCoefficients (const SynthFilterCoefficients& from, const SynthFilterCoefficients& to, float share) noexcept
{
    using C = SynthFilterCoefficients;
    // What is not listed below comes from the new set at once. The bias and the tap weights follow
    // from the structure alone, so they do not differ between sets of one structure.
    auto c = to;

    for (auto member : { &C::inputGain,
                         &C::stageCoefficient,
                         &C::feedback,
                         &C::driveMakeup,
                         &C::tuning,
                         &C::damping,
                         &C::combDelay,
                         &C::combFeedback,
                         &C::shiftIncrement,
                         &C::shiftMix,
                         &C::vowelGain })
        c.*member = mix (from.*member, to.*member, share);

    // A mix of two stable resonators is stable too, so their coefficients may glide directly.
    for (auto member : { &C::formantB0, &C::formantA1, &C::formantA2, &C::formantGain })
        for (size_t i = 0; i < C::numFormants; ++i)
            (c.*member)[i] = mix ((from.*member)[i], (to.*member)[i], share);

    return c;
}

bool SynthFilterGlide::aim (const SynthFilterSettings& wanted, double sampleRate, SynthTick tick) noexcept
{
    const bool jumps = tick.isFirst || wanted.structure != settings.structure;
    const bool isCutShort = isMoving && tick.elapsed < SynthTick::length;

    // A glide that is cut short goes on from where it has got to: after a quarter of the tick, a
    // quarter of the way. One that ran its full length starts from its goal.
    if (isMoving)
        from = isCutShort ? blendSynthFilterCoefficients (from, to, (float) tick.elapsed / SynthTick::length) : to;

    isMoving = isCutShort;

    if (jumps || wanted != settings)
    {
        settings = wanted;
        to = computeSynthFilterCoefficients (settings, sampleRate);
        isMoving = ! jumps;
    }

    // Sets of different structures must not be blended, so both ends become the new set.
    if (jumps)
        from = to;

    return jumps && ! tick.isFirst;
}

} // namespace halcyne
