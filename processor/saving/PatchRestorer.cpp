// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/saving/PatchRestorer.h"

#include "plugin/services/SavedPaths.h"
#include "plugin/services/StateValues.h"
#include "processor/saving/PatchBuilder.h"
#include "processor/TransformerProcessor.h"
#include "state/LegacyState.h"
#include "state/ModulatorState.h"
#include "state/RouteState.h"
#include "state/StateFormat.h"
#include "state/TopologyDocument.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"

namespace halcyne
{

namespace
{
/** Keeps the output silent while it lives. */
class FadeOut
{
public:
    explicit FadeOut (TransformerProcessor& processor) : blocks (processor.getBlocks())
    {
        blocks.setRestoring (true);

        if (processor.getSampleRate() > 0.0)
            waitForSilence (1000.0 * processor.getBlockSize() / processor.getSampleRate());
    }

    ~FadeOut() { blocks.setRestoring (false); }

private:
    /** The block that plays now doesn't know of the fade yet; the next one does, unless no audio runs. */
    void waitForSilence (double blockMilliseconds)
    {
        constexpr int shortestWait = 12;
        constexpr double fadeLength = 5.0;
        constexpr int longestExtraWait = 200; // for hosts whose blocks come late

        juce::Thread::sleep (juce::jmax (shortestWait, (int) std::ceil (blockMilliseconds + fadeLength)));

        for (int i = 0; i < longestExtraWait && blocks.isFadingOut(); ++i)
            juce::Thread::sleep (1);
    }

    BlockProcessor& blocks;
};

/** The parameters of the whole plug-in and of the layers keep their ids; those of the pool belong to the patch. */
bool isOutsideThePool (const juce::String& id)
{
    return id.startsWith ("global_") || id.startsWithChar ('L');
}

/** Every instance lists the wavetables for itself, and knows nothing of those that another has imported or unpacked since. */
bool namesUnlistedWaveTable (const juce::var& topology, WaveTableLibrary& library)
{
    const auto isUnlisted = [&] (const juce::String& name)
    { return name.isNotEmpty() && library.indexOf (name) < 0 && savedPaths::within (getUserWaveTableFolder(), name).existsAsFile(); };

    const auto usesUnlisted = [&] (const juce::var& layer)
    {
        const auto& names = layer["sourceSynthWaveTables"];
        return std::ranges::any_of (std::array { names["osc1"], names["osc2"], names["osc3"], layer["sourceParticleTablePath"] },
                                    isUnlisted,
                                    &juce::var::toString);
    };

    const auto* layers = topology["layers"].getArray();
    return layers != nullptr && std::ranges::any_of (*layers, usesUnlisted);
}
} // namespace

//==============================================================================
/** Everything but the patch itself that changes at once. */
struct PatchRestorer::Values
{
    struct HostValue
    {
        juce::AudioProcessorParameter* parameter;
        float value;
    };

    std::vector<HostValue> hostValues;
    PoolValues slots; // where one has two values, the later one holds
    std::vector<ModulationRoute> routes;
};

PatchRestorer::PatchRestorer (TransformerProcessor& p) : processor (p) {}

bool PatchRestorer::restore (const juce::ValueTree& state)
{
    const auto topology = readTopology (state);

    if (topology.isVoid())
        return false;

    if (processor.getPresetManager().takeWaveTablesWrittenFlag()
        || namesUnlistedWaveTable (topology, processor.getSourceServices().waveTables))
        processor.resolveSynthWaveTables();

    const PatchEdit edit (processor.getNotifier());
    const TransformerProcessor::DirtySuspension suspension (processor);
    const auto version = state[stateFormat::savedWithVersion].toString();

    PatchBuilder builder (processor.getPatchEditor(),
                          topology,
                          state.getChildWithName (PoolPlaces::elementType),
                          needsLegacyMixLevelConversion (version));
    auto patch = builder.build();
    auto values = readValues (state);
    values.slots.insert (values.slots.end(), builder.getValues().begin(), builder.getValues().end());
    values.routes = readModRouting (state.getChildWithName (stateFormat::routing), patch, processor.getModulation());

    {
        const FadeOut fade (processor);
        processor.getPatchEditor().install (std::move (patch), [&] { apply (values); });
    }

    processor.markClean();
    return true;
}

PatchRestorer::Values PatchRestorer::readValues (const juce::ValueTree& state) const
{
    Values values;
    const auto& modulation = processor.getModulation();
    const auto modulators = state.getChildWithName (stateFormat::modulators);
    const bool readsModulatorsFromPool = ! modulators.isValid()
                                         && hasModulatorsInPool (state[stateFormat::savedWithVersion].toString());

    const auto addSlots = [&] (const PoolValues& more) { values.slots.insert (values.slots.end(), more.begin(), more.end()); };

    for (int i = 0; i < numModulators; ++i)
        addSlots (defaultPoolValues (modulation.getBinding (i).allocation));

    for (const auto& element : state)
    {
        const auto id = element["id"].toString();
        const auto value = readFloat (element["value"]);

        if (! element.hasType (stateFormat::parameter) || ! value.has_value())
            continue;

        if (const int slot = poolSlotFromId (id); readsModulatorsFromPool && modulation.isModulatorParameterSlot (slot))
            values.slots.push_back ({ slot, juce::jlimit (0.0f, 1.0f, *value) });
        else if (auto* parameter = isOutsideThePool (id) ? processor.getParameterTree().getParameter (id) : nullptr)
            values.hostValues.push_back ({ parameter, parameter->convertTo0to1 (*value) });
    }

    addSlots (readModulators (modulators, modulation));
    return values;
}

void PatchRestorer::apply (const Values& values)
{
    auto& notifier = processor.getNotifier();
    auto& modulation = processor.getModulation();

    for (const auto& [parameter, value] : values.hostValues)
        notifier.setParameter (*parameter, value);

    for (const auto& [slot, value] : values.slots)
        notifier.setParameter (processor.getHostParameters().pool (slot), value);

    modulation.clearRoutes();

    for (const auto& route : values.routes)
        modulation.addRoute (route);
}

} // namespace halcyne
