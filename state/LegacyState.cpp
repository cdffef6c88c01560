// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/LegacyState.h"

#include "plugin/services/StateValues.h"

namespace halcyne
{

namespace
{
using Version = std::array<int, 3>;

// Settles what a state saved by an older program needs before its values can be used. The two
// questions about versions turn the text into three integers and compare them from left to right,
// so 2.12.9 comes before 2.12.10. A text that can't be parsed counts as older than every
// threshold: its mix levels are converted and its pool is taken to hold no modulators. The
// conversion itself doesn't look at the version, so the caller has to ask first.
constexpr Version firstWithModulatorsInPool { 1, 1, 26 };
constexpr Version firstWithNewMixLevels { 2, 12, 10 };
constexpr Version branchWithOldMixLevels { 2, 13, 0 };
constexpr Version branchWithNewMixLevels { 2, 13, 5 };

constexpr std::array mixLevels { "synth_mix_osc1_level",
                                 "synth_mix_osc2_level",
                                 "synth_mix_osc3_level",
                                 "synth_mix_noise_level",
                                 "synth_mix_output_level" };

/** Nothing for a text of fewer than three parts. */
std::optional<Version> parseVersion (const juce::String& text)
{
    const auto parts = juce::StringArray::fromTokens (text, ".", {});
    // Parts after the third are ignored, and a part that doesn't begin with a number counts as 0.
    return parts.size() >= 3 ? std::optional (Version { parts[0].getIntValue(), parts[1].getIntValue(), parts[2].getIntValue() })
                             : std::nullopt;
}
} // namespace

bool needsLegacyMixLevelConversion (const juce::String& savedWithVersion)
{
    const auto version = parseVersion (savedWithVersion);
    // Two ranges are old: 2.12.9 and 2.13.4 need converting, 2.12.10 and 2.13.5 don't.
    return ! version.has_value() || *version < firstWithNewMixLevels
           || (*version >= branchWithOldMixLevels && *version < branchWithNewMixLevels);
}

void convertLegacyMixLevels (ParameterValues& values)
{
    // Ids that are missing are skipped, not added. 25 becomes 50, while 0 and 100 stay. A second
    // run would turn that 50 into about 70.7, so convert a state only once.
    for (const auto* id : mixLevels)
        if (const auto found = values.find (id); found != values.end())
            found->second = 100.0 * std::sqrt (juce::jlimit (0.0, 1.0, found->second / 100.0));
}

bool hasModulatorsInPool (const juce::String& savedWithVersion)
{
    const auto version = parseVersion (savedWithVersion);
    return version.has_value() && *version >= firstWithModulatorsInPool;
}

SourceType readSourceType (const juce::var& layer)
{
    const int type = readInt (layer["source"], 0);

    if (! juce::isPositiveAndBelow (type, numSourceTypes))
        return SourceType::pluginInput;

    // The number alone is ambiguous. Only particle settings together with no oscillator index of 0
    // or more mark the old meaning.
    const bool isOldParticleLayer = type == (int) SourceType::synthOscillator && layer.hasProperty ("sourceParticleParams")
                                    && readInt (layer["sourceOsc"], -1) < 0;
    return isOldParticleLayer ? SourceType::particles : (SourceType) type;
}

} // namespace halcyne
