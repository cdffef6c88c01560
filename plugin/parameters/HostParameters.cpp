// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/HostParameters.h"

namespace halcyne
{

namespace
{
// Declares the plug-in's fixed parameters to the host and then links to them. createLayout() adds
// the global rows, three parameters for each layer and the pool, in that order. The constructor
// looks the same ids up in the finished tree and keeps raw pointers, so the tree must be built
// from that layout and must outlive this object. Both passes take their ids from the same rows and
// id functions, which keeps them in step.
struct GlobalRow
{
    const char* id;
    const char* name;
    float minValue, maxValue, defaultValue;
};

// Row i belongs to GlobalParameter value i: the constructor fills globals in row order and
// global() indexes them by the enum. Move a row only together with its enumerator.
constexpr std::array<GlobalRow, numGlobalParameters> globalRows { {
    { "global_inputGain", "Input Gain", -24.0f, 24.0f, 0.0f },
    { "global_outputLevel", "Output Level", -24.0f, 24.0f, 0.0f },
    { "global_compThreshold", "Comp Threshold", -60.0f, 0.0f, 0.0f },
    { "global_compRatio", "Comp Ratio", 0.0f, 100.0f, 0.0f },
    { "global_compKnee", "Comp Knee", 0.0f, 12.0f, 6.0f },
    { "global_compAttack", "Comp Attack", 0.1f, 500.0f, 100.0f },
    { "global_compRelease", "Comp Release", 10.0f, 2000.0f, 300.0f },
} };

constexpr float globalInterval = 0.1f;
constexpr float layerInterval = 0.01f;

// Hosts that order parameters by version hint see the later ones last.
constexpr int globalVersionHint = 1;
constexpr int layerLevelVersionHint = 22;
// One above the levels' hint, so a host that sorts by hint lists the pans after all layer levels,
// although createLayout() interleaves them.
constexpr int layerPanVersionHint = 23;

std::unique_ptr<juce::AudioParameterFloat> makeLayerParameter (const juce::String& id, const juce::String& name, float value, int hint)
{
    return std::make_unique<juce::AudioParameterFloat> (
        juce::ParameterID { id, hint }, name, juce::NormalisableRange<float> { 0.0f, 100.0f, layerInterval }, value);
}

juce::AudioParameterFloat* findFloat (juce::AudioProcessorValueTreeState& tree, const juce::String& id)
{
    // Null for an unknown id and for a parameter of another type alike.
    auto* parameter = dynamic_cast<juce::AudioParameterFloat*> (tree.getParameter (id));
    jassert (parameter != nullptr); // createLayout() makes them all
    return parameter;
}
} // namespace

// Layers count from 0 in code but from 1 in ids: layer 0 gives "L1_inputLevel".
juce::String layerInputLevelId (int layer) { return "L" + juce::String (layer + 1) + "_inputLevel"; }
juce::String layerOutputLevelId (int layer) { return "L" + juce::String (layer + 1) + "_outputLevel"; }
juce::String layerPanId (int layer) { return "L" + juce::String (layer + 1) + "_pan"; }

juce::AudioProcessorValueTreeState::ParameterLayout HostParameters::createLayout()
{
    juce::AudioProcessorValueTreeState::ParameterLayout layout;

    for (const auto& row : globalRows)
        layout.add (std::make_unique<juce::AudioParameterFloat> (
            juce::ParameterID { row.id, globalVersionHint },
            row.name,
            juce::NormalisableRange<float> { row.minValue, row.maxValue, globalInterval },
            row.defaultValue));

    for (int layer = 0; layer < maxLayers; ++layer)
    {
        const auto prefix = "Layer " + juce::String (layer + 1);
        layout.add (makeLayerParameter (layerInputLevelId (layer), prefix + " Input Level", 100.0f, layerLevelVersionHint));
        layout.add (makeLayerParameter (layerOutputLevelId (layer), prefix + " Output Level", 100.0f, layerLevelVersionHint));
        layout.add (makeLayerParameter (layerPanId (layer), prefix + " Pan", 50.0f, layerPanVersionHint));
    }

    // The total is 7 global + 8 * 3 layer + 1024 pool = 1055 parameters.
    createPoolParameters (layout);
    return layout;
}

HostParameters::HostParameters (juce::AudioProcessorValueTreeState& tree)
{
    for (size_t i = 0; i < globalRows.size(); ++i)
        globals[i] = findFloat (tree, globalRows[i].id);

    for (int i = 0; i < maxLayers; ++i)
        layers[(size_t) i] = { findFloat (tree, layerInputLevelId (i)),
                               findFloat (tree, layerOutputLevelId (i)),
                               findFloat (tree, layerPanId (i)) };

    // The cast reaches describe() and the generation, which the base class lacks. pool()
    // dereferences these entries unchecked.
    for (int slot = 0; slot < numPoolSlots; ++slot)
        poolParameters[(size_t) slot] = dynamic_cast<PoolParameter*> (tree.getParameter (makePoolParameterId (slot)));
}

} // namespace halcyne
