// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterPool.h"

namespace halcyne
{

inline constexpr int maxLayers = 8;
inline constexpr int maxEnginesPerLayer = 8;

/** The seven parameters of the whole plug-in, in the order of the parameter tree. */
enum class GlobalParameter
{
    inputGain,
    outputLevel,
    compThreshold,
    compRatio,
    compKnee,
    compAttack,
    compRelease
};

inline constexpr int numGlobalParameters = 7;

juce::String layerInputLevelId (int layer);
juce::String layerOutputLevelId (int layer);
juce::String layerPanId (int layer);

/** All 1055 host parameters, with direct links that the audio thread reads without a look-up.

    Values are read from the parameters themselves, so a change made under the callback lock is heard in the
    next block even though the host is told of it later.
*/
class HostParameters
{
public:
    static juce::AudioProcessorValueTreeState::ParameterLayout createLayout();

    explicit HostParameters (juce::AudioProcessorValueTreeState&);

    PoolParameter& pool (int slot) const noexcept { return *poolParameters[(size_t) slot]; }

    /** A slot's value in 0..1; 0 for a slot that does not exist. */
    float poolValue (int slot) const noexcept
    {
        return juce::isPositiveAndBelow (slot, numPoolSlots) ? poolParameters[(size_t) slot]->get() : 0.0f;
    }

    float global (GlobalParameter which) const noexcept { return globals[(size_t) which]->get(); }

    /** A layer's own three parameters; its levels are percentages, its pan is centred at 50. */
    struct LayerParameters
    {
        juce::AudioParameterFloat* inputLevel = nullptr;
        juce::AudioParameterFloat* outputLevel = nullptr;
        juce::AudioParameterFloat* pan = nullptr;
    };

    const LayerParameters& layer (int index) const noexcept { return layers[(size_t) index]; }

private:
    std::array<PoolParameter*, numPoolSlots> poolParameters {};
    std::array<juce::AudioParameterFloat*, numGlobalParameters> globals {};
    std::array<LayerParameters, maxLayers> layers {};
};

} // namespace halcyne
