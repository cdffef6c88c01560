// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/saving/PatchRestorer.h"

#include "plugin/services/StateValues.h"
#include "processor/ParticleTableKeeper.h"
#include "processor/saving/PatchBuilder.h"
#include "processor/TransformerProcessor.h"
#include "state/LegacyState.h"
#include "state/ModulatorState.h"
#include "state/RouteState.h"
#include "state/StateFormat.h"
#include "state/TopologyDocument.h"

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
        // This goes up before the wait, since the wait is reckoned from here.
        blocks.setRestoring (true);

        // Before playback is prepared the sample rate is 0: there is no block length to reckon
        // with, and the division must not run.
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

        // Blocks of 512 at 48 kHz last 10.7 ms, which with the fade makes a sleep of 16 ms; blocks
        // of 64 would give 7 ms and are raised to 12.
        juce::Thread::sleep (juce::jmax (shortestWait, (int) std::ceil (blockMilliseconds + fadeLength)));

        // Ends after 200 naps even if the fade never reports its end, so a restore can't hang when
        // the audio stops meanwhile.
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

    // Already converted to 0..1, so that apply() only has to set them.
    std::vector<HostValue> hostValues;
    PoolValues slots; // where one has two values, the later one holds
    std::vector<ModulationRoute> routes;
};

PatchRestorer::PatchRestorer (TransformerProcessor& p) : processor (p) {}

// All reading and building is done before the fade begins, which keeps the silence short. Only the
// installation and apply() happen inside it.
bool PatchRestorer::restore (const juce::ValueTree& state)
{
    const auto topology = readTopology (state);

    if (topology.isVoid())
        return false;

    const PatchEdit edit (processor.getNotifier());
    const TransformerProcessor::DirtySuspension suspension (processor);
    const auto version = state[stateFormat::savedWithVersion].toString();

    PatchBuilder builder (processor.getPatchEditor(),
                          topology,
                          state.getChildWithName (PoolPlaces::elementType),
                          needsLegacyMixLevelConversion (version));
    // build() has to run before getValues() is asked, and the routes are read against the new
    // patch, so both come before the patch is moved away below.
    auto patch = builder.build();
    auto values = readValues (state);
    values.slots.insert (values.slots.end(), builder.getValues().begin(), builder.getValues().end());
    values.routes = readModRouting (state.getChildWithName (stateFormat::routing), patch, processor.getModulation());

    {
        // The inner scope lets the sound return as soon as the patch is in, before the particle
        // tables are looked after.
        const FadeOut fade (processor);
        processor.getPatchEditor().install (std::move (patch), [&] { apply (values); });
    }

    // A particle layer may name a file that has only come with a later synthesiser.
    ParticleTableKeeper (processor.getPatch(), processor.getHostParameters()).restore (processor.getNotifier());
    // Comes after the last change, and while the suspension above still holds.
    processor.markClean();
    return true;
}

// Gathers slot values in rising order of precedence: defaults, then values from old pool
// parameters, then the modulators' own element. Nothing is set here.
PatchRestorer::Values PatchRestorer::readValues (const juce::ValueTree& state) const
{
    Values values;
    const auto& modulation = processor.getModulation();
    const auto modulators = state.getChildWithName (stateFormat::modulators);
    // Pool ids count only if the state has no modulators element and its version kept them in the
    // pool; otherwise they are ignored below.
    const bool readsModulatorsFromPool = ! modulators.isValid()
                                         && hasModulatorsInPool (state[stateFormat::savedWithVersion].toString());

    const auto addSlots = [&] (const PoolValues& more) { values.slots.insert (values.slots.end(), more.begin(), more.end()); };

    // Without these, a modulator that the state doesn't mention would keep the setting it had in
    // the former patch.
    for (int i = 0; i < numModulators; ++i)
        addSlots (defaultPoolValues (modulation.getBinding (i).allocation));

    for (const auto& element : state)
    {
        const auto id = element["id"].toString();
        const auto value = readFloat (element["value"]);

        if (! element.hasType (stateFormat::parameter) || ! value.has_value())
            continue;

        // Old pool values are taken as 0..1 and merely clamped, while host parameters were saved
        // in their own unit and need converting. An id that fits neither case, or that no
        // parameter has, is dropped.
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

    // Must keep the order of the list: a slot listed with its default 0.5 and then with a saved
    // 0.8 ends at 0.8.
    for (const auto& [slot, value] : values.slots)
        notifier.setParameter (processor.getHostParameters().pool (slot), value);

    // Routes aim at slot numbers, which may belong to other knobs in the new patch, so none of the
    // old ones may stay.
    modulation.clearRoutes();

    for (const auto& route : values.routes)
        modulation.addRoute (route);
}

} // namespace halcyne
