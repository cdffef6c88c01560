// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/EnvelopeFollower.h"

#include "modulation/ui/EnvelopeFollowerPanel.h"
#include "modulation/ui/EnvelopeFollowerVisualiser.h"

namespace halcyne
{

namespace
{
// Tracks the level of one chosen audio source as an envelope of 0..1. For each block, advance()
// gets the samples from findAudio(), turns the release and attack times into per-sample steps with
// stepFor(), and moves the envelope towards the gated and amplified input. The envelope and the
// input peak are stored in relaxed atomics at the end of the block, so readers on other threads
// see finished blocks only, but the two values may come from different ones.
constexpr float shortestAttackMs = 0.1f;
constexpr float shortestReleaseMs = 10.0f;
// Per percent of sensitivity: 5 % is unity gain, the default of 50 % is a gain of 10 and 100 % is
// 20.
constexpr float gainPerSensitivity = 0.2f;

// The entries follow the Parameter enum, and the places of the source choices are the numbers that
// findAudio() tests: IN is 0, L1 to L8 are 1 to 8, SC is 9.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        { .id = "source",
          .name = "Source",
          .description = "Audio source for detection",
          .maxValue = 9.0f,
          .isChoice = true,
          .choices = { "IN", "L1", "L2", "L3", "L4", "L5", "L6", "L7", "L8", "SC" },
          .modulatable = false },
        { .id = "sensitivity",
          .name = "Sensitivity",
          .description = "Input sensitivity",
          .maxValue = 100.0f,
          .defaultValue = 50.0f,
          .unit = "%" },
        { .id = "attack",
          .name = "Attack",
          .description = "Attack time",
          .minValue = shortestAttackMs,
          .maxValue = 2000.0f,
          .defaultValue = 5.0f,
          .skew = 0.3f,
          .unit = "ms" },
        { .id = "release",
          .name = "Release",
          .description = "Release time",
          .minValue = shortestReleaseMs,
          .maxValue = 5000.0f,
          .defaultValue = 200.0f,
          .skew = 0.3f,
          .unit = "ms" },
        { .id = "gate",
          .name = "Gate",
          .description = "Gate threshold",
          .minValue = -96.0f,
          .maxValue = 0.0f,
          .defaultValue = -60.0f,
          .unit = "dB" },
    };
}
} // namespace

EnvelopeFollower::EnvelopeFollower() : AudioModulator (makeDescriptors()) {}

std::unique_ptr<ModulatorPanel> EnvelopeFollower::createPanel (DesignSystem& theme,
                                                               juce::AudioProcessorValueTreeState& tree,
                                                               const ParameterBindings& bindings)
{
    return std::make_unique<EnvelopeFollowerPanel> (theme, *this, tree, bindings);
}

std::unique_ptr<ModulatorVisualiserPanel> EnvelopeFollower::createVisualiser (DesignSystem& theme)
{
    auto visualiser = std::make_unique<EnvelopeFollowerVisualiser> (theme, *this);
    // Lets isWatched() take account of this visualiser.
    watchers.add (*visualiser);
    return visualiser;
}

//==============================================================================
void EnvelopeFollower::reset()
{
    envelope.store (0.0f, std::memory_order_relaxed);
    inputPeak.store (0.0f, std::memory_order_relaxed);
}

// Keeps the numbers for the getters only; findAudio() goes by the block's context instead.
void EnvelopeFollower::setLayers (int numLayers, bool hasSidechain) noexcept
{
    layerCount.store (numLayers, std::memory_order_relaxed);
    sidechainAvailable.store (hasSidechain, std::memory_order_relaxed);
}

// Turns decibels into amplitude: -60 dB gives 0.001 and -20 dB gives 0.1.
float EnvelopeFollower::getGateLevel() const noexcept
{
    return std::pow (10.0f, parameters[Parameter::gate] / 20.0f);
}

EnvelopeFollower::Audio EnvelopeFollower::findAudio (const ModulatorBlockContext& context) const noexcept
{
    const int source = parameters.getInt (Parameter::source);

    if (source == inputSource)
        return { context.inputLeft, context.inputRight, context.inputSamples };

    if (source == sidechainSource)
        return { context.sidechainLeft, context.sidechainRight, context.sidechainSamples };

    // Layers count from 1 in the parameter and from 0 in the arrays, so L3 reads index 2. A layer
    // above the context's count falls through to the empty result, which advance() handles like a
    // lost source.
    if (const auto layer = (size_t) (source - 1); source > 0 && source <= context.numLayers && layer < context.layerLeft.size())
        return { context.layerLeft[layer], context.layerRight[layer], context.layerSamples[layer] };

    return {};
}

/** How much of the way to its target the envelope goes in one sample. */
float EnvelopeFollower::stepFor (float milliseconds) const noexcept
{
    // This is 1 - exp (-1 / samples): 10 ms at 48 kHz are 480 samples and give a step of about
    // 0.0021, which covers some 63 % of the way in those 10 ms. expm1 keeps its precision where
    // long times make the step tiny. The time must be above zero, which the callers' lower limits
    // ensure.
    return (float) -std::expm1 (-1.0 / (milliseconds * 0.001 * sampleRate));
}

void EnvelopeFollower::advance (const ModulatorBlockContext& context)
{
    const auto audio = findAudio (context);
    const float fall = stepFor (juce::jmax (shortestReleaseMs, parameters[Parameter::release]));
    float level = envelope.load (std::memory_order_relaxed);
    float peak = 0.0f;

    if (audio.left == nullptr || audio.numSamples == 0)
    {
        // A source that has gone away fades very slowly: by one sample's step for each block.
        level -= level * fall;
    }
    else
    {
        const float rise = stepFor (juce::jmax (shortestAttackMs, parameters[Parameter::attack]));
        const float gateLevel = getGateLevel();
        const float gain = parameters[Parameter::sensitivity] * gainPerSensitivity;
        // A source with only a left channel is compared with itself.
        const float* right = audio.right != nullptr ? audio.right : audio.left;

        for (int i = 0; i < audio.numSamples; ++i)
        {
            const float input = juce::jmax (std::abs (audio.left[i]), std::abs (right[i]));
            // The gate looks at the input before the gain, so sensitivity does not move the
            // threshold. NaN fails the comparison and an infinite product fails isfinite; both
            // count as silence, because a NaN that got into the level would stay there.
            const float target = input >= gateLevel && std::isfinite (input * gain) ? input * gain : 0.0f;

            peak = juce::jmax (peak, input);
            // Targets may exceed 1, and only the level is limited. An input of 0.5 at a gain of 10
            // aims for 5, so the envelope reaches 1 well before the attack time is over.
            level = juce::jlimit (0.0f, 1.0f, level + (target - level) * (target > level ? rise : fall));
        }
    }

    envelope.store (level, std::memory_order_relaxed);
    inputPeak.store (peak, std::memory_order_relaxed);
}

} // namespace halcyne
