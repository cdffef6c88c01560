// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"
#include "plugin/patch/EngineTopology.h"
#include "plugin/patch/HostNotifier.h"

namespace halcyne
{

struct TransformerInfo;

/** Answers what others ask of the live patch.

    Each answer is taken under the structure lock, since a host may be putting another patch in place on a thread of its
    own. Bad indices get nullptr, an empty text or a neutral value.
*/
class PatchQueries
{
public:
    bool canAddLayer() const;
    bool canAddEngineSlot (int layer) const;
    bool canAddEngine (int layer, const juce::String& id) const;
    bool canAddModifierSample() const;

    /** True when a source of this kind would find room in place of the layer's present one. */
    bool canSetLayerSource (int layer, SourceType) const;

    int getNumLayers() const;
    int getNumEngines (int layer) const;
    LayerSource getLayerSource (int layer) const;

    /** True when the layer takes its audio from a source of this kind that can play and has its parameters. */
    bool layerHasSource (int layer, SourceType) const;
    juce::String getLayerSourceLevelParamId (int layer) const;

    AudioTransformer* getEngine (int layer, int slot) const;
    juce::String getEngineId (int layer, int slot) const;
    juce::String getEngineName (int layer, int slot) const;
    juce::Colour getEngineColour (int layer, int slot) const;
    bool engineAcceptsModifier (int layer, int slot) const;
    bool engineWantsFullVisualiser (int layer, int slot) const;
    bool isEngineMuted (int layer, int slot) const;
    ModifierType getEngineModifierSourceType (int layer, int slot) const;
    int getEngineModifierSourceLayer (int layer, int slot) const;
    bool engineHasModifierSample (int layer, int slot) const;
    juce::String getEngineMixParamId (int layer, int slot) const;
    juce::String getEngineLevelParamId (int layer, int slot) const;
    PoolAllocation getEngineParamRun (int layer, int slot) const;
    const std::vector<TransformerInfo>& getAvailableTransformers() const;

    /** True when saving has to embed audio. */
    bool hasLoadedSampleAudio() const;

protected:
    PatchQueries (const EngineTopology&, const HostNotifier&, Edition);
    ~PatchQueries() = default;

private:
    template <typename Result, typename Query>
    Result askSlot (int layer, int slot, Result fallback, Query&&) const;

    const EngineTopology& patch;
    const HostNotifier& notifier; // has the structure lock
    const Edition edition;
};

} // namespace halcyne
