// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PoolPlaces.h"
#include "state/PresetFiles.h"
#include "state/RouteState.h"
#include "state/TopologyDocument.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestEngine.h"
#include "tests/support/TestSource.h"

#include <thread>

using namespace halcyne;

namespace
{
// Checks that a patch survives every way of saving it, that unknown or impossible input is reduced
// to something valid, and that pool slots are found again. The helpers fill a patch, then turn it
// into text, sound and a list of pool positions, so that two processors can be compared from
// outside. The fixture swaps in test sources before a test's body creates its processors, and the
// helpers' casts depend on that. The last test saves, restores, edits and plays on separate
// threads at once.
float valueOf (TransformerProcessor& processor, const PoolAllocation& allocation, const juce::String& id)
{
    const int slot = allocation.slotOf (id);
    // Slots are numbered across the whole pool, while descriptors count from the allocation's
    // start. An id that the allocation lacks gives -1, which lets describe() ask any engine for
    // both gain and cutoff.
    return slot < 0 ? -1.0f
                    : allocation.descriptors[(size_t) (slot - allocation.start)].fromNormalised (
                        processor.getHostParameters().poolValue (slot));
}

const PoolAllocation& sourceSlots (TransformerProcessor& processor, int layer)
{
    return processor.getPatch().getLayer (layer).source.allocation;
}

/** Two layers that use everything a patch can hold, with a gap in the pool before the second layer's engines. */
void fill (PlayingProcessor& processor)
{
    processor.setEngines (0, { "test_engine", "test_modifier_engine", "lpf" });
    processor->addLayer();
    processor->setLayerSource (1, { SourceType::noise });
    processor.setEngines (1, { "test_engine", "test_modifier_engine" });
    // Must come after the second layer has its slots, or there would be no gap. The engines of
    // layer 0 move up: test_modifier_engine is now 0 and lpf is 1, as the calls below assume.
    processor->removeEngine (0, 0);

    processor->setEngineModifierLayer (0, 0, 1);
    processor->setEngineModifierSource (1, 1, ModifierType::sample);
    processor->setEngineMuted (1, 0, true);
    // These casts are to references, so an engine or source of another type throws instead of
    // being skipped.
    dynamic_cast<TestEngine&> (*processor->getEngine (0, 0)).customState = "kept";
    // Four characters repeated 5000 times make 20000. describeAudio() prints the first four and
    // the length divided by four, so a cut text would show.
    dynamic_cast<TestSource&> (*processor->getPatch().getLayer (1).source.object).audio = juce::String::repeatedString ("bm9p", 5000);
    dynamic_cast<TestSource&> (*processor->getPatch().findSlot (1, 1)->modifier.sample).audio = juce::String::repeatedString ("c2Ft", 5000);

    processor.setEngineParameter (0, 0, "gain", 0.6f);
    processor.setEngineParameter (0, 1, "cutoff", 900.0f);
    processor.set (sourceSlots (*processor, 1).slotOf ("level"), 0.4f);
    processor.set (poolSlotFromId (processor->getEngineMixParamId (0, 1)), 0.7f);

    auto& modulation = processor->getModulation();
    processor.set (modulation.getBinding (8).allocation.start, 0.3f);
    // The route is stored with a pool slot as its target. It therefore has to be added after the
    // engines have their final places.
    modulation.addRoute ({ .sourceKind = ModulationKind::macro, .targetSlot = processor.slotOf (0, 1, "cutoff"), .depth = 0.2f });

    auto& parameters = processor->getHostParameters();
    // Pan and output level are set through their own parameters, not through pool slots, so they
    // need a separate check.
    parameters.layer (1).pan->setValueNotifyingHost (0.25f);
    processor->getParameterTree().getParameter ("global_outputLevel")->setValueNotifyingHost (0.9f);
}

juce::String describeAudio (const std::unique_ptr<AudioSource>& source)
{
    // A null source and one of another type both give a null pointer here, and then an empty text.
    // Layers without audio of their own can thus be described the same way.
    const auto* sample = dynamic_cast<TestSource*> (source.get());
    return sample != nullptr ? " audio " + sample->audio.substring (0, 4) + " x " + juce::String (sample->audio.length() / 4)
                             : juce::String();
}

/** All that fill() has set, as text. */
juce::String describe (PlayingProcessor& processor)
{
    const auto& patch = processor->getPatch();
    const auto& modulation = processor->getModulation();
    juce::String text;

    for (int layer = 0; layer < patch.getNumLayers(); ++layer)
    {
        const auto& source = patch.getLayer (layer).source;
        text << "source " << (int) source.from.type << " level " << valueOf (*processor, source.allocation, "level")
             << describeAudio (source.object) << "\n";

        for (int slot = 0; slot < patch.getLayer (layer).numEngines; ++slot)
        {
            const auto& engine = *patch.findSlot (layer, slot);
            // The custom state is written on one line. Cutoff is rounded because converting 900 to
            // a normalised value and back may not return it exactly.
            text << engine.engine->getId() << (engine.muted ? " muted" : "") << " modifier " << (int) engine.modifier.type << " "
                 << engine.modifier.layer << describeAudio (engine.modifier.sample) << " state "
                 << juce::JSON::toString (engine.engine->getCustomState(), true) << " gain "
                 << valueOf (*processor, engine.parameterSlots, "gain") << " cutoff "
                 << juce::roundToInt (valueOf (*processor, engine.parameterSlots, "cutoff")) << " mix "
                 << processor->getHostParameters().poolValue (engine.mixSlot) << "\n";
        }
    }

    for (const auto& route : modulation.copyRoutes())
    {
        // Names the target by layer, slot and parameter, so the text shows what the route acts on
        // and not a bare slot number.
        const auto target = describeRouteTarget (patch, modulation, route.targetSlot);
        text << "route " << (int) route.sourceKind << " to " << target.layer << target.slot << target.parameter << " by "
             << route.depth << "\n";
    }

    return text << "macro " << processor->getHostParameters().poolValue (modulation.getBinding (8).allocation.start) << " pan "
                << processor->getHostParameters().layer (1).pan->get() << " output "
                << processor->getHostParameters().global (GlobalParameter::outputLevel);
}

/** What the patch makes of a saw after its start. */
std::vector<float> listen (PlayingProcessor& processor)
{
    std::vector<float> input ((size_t) processor.blockSize), output;

    // A ramp that repeats every 64 samples, from -0.5 to just under 0.5.
    for (size_t i = 0; i < input.size(); ++i)
        input[i] = (float) (i % 64) / 64.0f - 0.5f;

    // Without the reset, the sound would depend on what the processor had played before. The undo
    // check listens to the same processor twice.
    processor->requestEnginesReset();

    for (int block = 0; block < 20; ++block)
    {
        const auto audio = processor.play (input);
        // assign replaces the block before, so only the first channel of the twentieth block is
        // compared and anything that settles earlier does not count.
        output.assign (audio.getReadPointer (0), audio.getReadPointer (0) + audio.getNumSamples());
    }

    return output;
}

std::vector<int> findPlaces (PlayingProcessor& processor)
{
    std::vector<int> starts;

    for (const auto& allocation : processor->getPatch().getAllocator().allocations)
        starts.push_back (allocation.start);

    // Sorted, so that the comparison is about which places are taken and not the order in which
    // the allocations are listed.
    std::sort (starts.begin(), starts.end());
    return starts;
}

void passHostChunk (TransformerProcessor& from, TransformerProcessor& to)
{
    // Takes the same path as a host saving a project. Both arguments may be the same processor, as
    // in the threaded test.
    juce::MemoryBlock chunk;
    from.getStateInformation (chunk);
    to.setStateInformation (chunk.getData(), (int) chunk.getSize());
}

/** A processor whose layers can have a noise source and samples. */
struct PatchState : testing::Test
{
    PatchState()
    {
        TestSource::replace (SourceType::noise);
        TestSource::replace (SourceType::sample);
    }
};
} // namespace

TEST_F (PatchState, comesBackWholeFromProjectsPresetsAndUndo)
{
    PlayingProcessor original;
    fill (original);
    // Text, sound and places are all taken before anything is restored. The undo check needs them
    // too, since it changes the original itself.
    const auto text = describe (original);
    const auto sound = listen (original);
    const auto places = findPlaces (original);

    const auto expectSame = [&] (PlayingProcessor& restored, const char* road) {
        EXPECT_EQ (describe (restored), text) << road;
        // The text must match exactly, but samples may differ by 0.0001. Pointwise also fails if
        // the lengths differ.
        EXPECT_THAT (listen (restored), testing::Pointwise (testing::FloatNear (1.0e-4f), sound)) << road;
    };

    {
        PlayingProcessor restored;
        passHostChunk (*original, *restored);
        expectSame (restored, "project");
        EXPECT_EQ (findPlaces (restored), places) << "automation lanes drive the same knobs";
    }

    {
        const PresetFixture presets;
        PresetManager manager (Edition::effect, presets.folders);
        PlayingProcessor restored;
        juce::ValueTree state;
        ASSERT_TRUE (savePresetFile (manager, { .name = "Test" }, original->buildStateTree()));
        // The order matters: loading fills the state that the second call restores.
        ASSERT_TRUE (loadPresetFile (manager, 0, state) && restored->restoreStateTree (state));
        expectSame (restored, "preset");
        EXPECT_EQ (findPlaces (restored), places) << "what fits in one instance fits in the next";
    }

    // Undo returns to the pushed state, so the push has to come before the reset. The inequality
    // below proves that the reset really changed the patch.
    original->pushUndoState();
    original->resetToInit();
    EXPECT_NE (describe (original), text);
    EXPECT_TRUE (original->undo());
    expectSame (original, "undo");
    EXPECT_EQ (findPlaces (original), places);
    EXPECT_TRUE (original->isDirty()) << "other unsaved edits are still in it";
}

TEST_F (PatchState, goesBackAndForwardTwelveSteps)
{
    PlayingProcessor processor;
    // Turns the gain back into its step number: 0.7 gives 7. Rounding absorbs the float error.
    const auto gain = [&] { return juce::roundToInt (valueOf (*processor, processor->getEngineParamRun (0, 0), "gain") * 10.0f); };
    EXPECT_FALSE (processor->undo() || processor->redo());
    processor.setEngines (0, { "test_engine" });

    for (int step = 1; step <= 13; ++step)
    {
        // Pushed before the edit, so each entry holds the gain of the step before. Thirteen pushes
        // store the untouched patch and steps 1 to 12.
        processor->pushUndoState();
        processor.setEngineParameter (0, 0, "gain", (float) step * 0.1f);
    }

    // Twelve undos lead from 13 back to 1. The untouched patch was the oldest entry and has been
    // dropped, so a thirteenth undo fails.
    for (int step = 12; step >= 1; --step)
    {
        EXPECT_TRUE (processor->undo());
        EXPECT_EQ (gain(), step);
    }

    EXPECT_FALSE (processor->undo());

    // Step 13 was never pushed, yet the last redo reaches it, so undo must keep the state it
    // leaves.
    for (int step = 2; step <= 13; ++step)
    {
        EXPECT_TRUE (processor->redo());
        EXPECT_EQ (gain(), step);
    }

    EXPECT_FALSE (processor->redo());
    // One undo opens a way forward again, which the push then has to close.
    processor->undo();
    processor->pushUndoState();
    EXPECT_FALSE (processor->canRedo()) << "a new edit ends the way forward";
}

TEST_F (PatchState, takesOnlyWhatItKnows)
{
    TransformerProcessor processor (Edition::instrument);
    juce::ValueTree state ("TRANSFORMER_STATE");
    // Puts new layers into the same tree each time and returns whether the processor accepted
    // them.
    const auto restore = [&] (const juce::String& layers) {
        setTopology (state, juce::JSON::parse ("{\"layers\": [" + layers + "]}"));
        return processor.restoreStateTree (state);
    };

    const juce::String noise ("{\"source\": 4}, ");
    // Ten entries, of which the last is not even an object. The first eight are kept and the
    // surplus does not cause a refusal.
    EXPECT_TRUE (restore (juce::String::repeatedString (noise, 8) + "{}, 3"));
    EXPECT_EQ (processor.getNumLayers(), 8);

    // Nearly every entry is wrong in its own way: a gain above its range, a level too large for a
    // number, an engine and a source of unknown type, and references to layers or oscillators that
    // do not exist.
    EXPECT_TRUE (restore (R"({"source": 4, "sourceNoiseParams": {"level": 1e999, "table": 3}, "tableName": "seven",
                              "engines": [{"type": "test_engine", "params": {"gain": 9}}, {"type": "unknown"},
                                          {"type": "test_modifier_engine", "modifierSource": 4, "modifierSourceLayer": 5, "muted": true, "level": 0.2}]},
                             {"source": 6, "sourceLayer": 0, "sourceOsc": 9}, {"source": 77}, {"source": 3, "sourceLayer": -4})"));
    // The unknown engine is left out and the next one moves up, so the modifier engine is found at
    // index 1 below.
    EXPECT_EQ (processor.getNumEngines (0), 2);
    EXPECT_EQ (processor.getEngine (0, 0)->getParameter ("gain"), 2.0f) << "the highest value";
    EXPECT_TRUE (processor.isEngineMuted (0, 1));
    // The modifier pointed at layer 5, but there are only four layers, so it falls back to none.
    EXPECT_EQ (processor.getEngineModifierSourceType (0, 1), ModifierType::none);
    EXPECT_EQ (processor.getHostParameters().poolValue (poolSlotFromId (processor.getEngineMixParamId (0, 1))), 0.0f);
    EXPECT_EQ (valueOf (processor, sourceSlots (processor, 0), "level"), 0.25f) << "the default for a value that is no number";
    // The saved number was 3, so the table's name takes precedence over it.
    EXPECT_EQ (valueOf (processor, sourceSlots (processor, 0), "table"), 7.0f) << "the source has found it by name";
    EXPECT_TRUE (processor.layerHasSource (0, SourceType::noise) && ! processor.layerHasSource (1, SourceType::synthOscillator));
    EXPECT_EQ (processor.getLayerSourceLevelParamId (0), makePoolParameterId (sourceSlots (processor, 0).slotOf ("level")));
    // Joining the two ids checks both at once: layer 1 has no level of its own and layer 9 does
    // not exist.
    EXPECT_EQ (processor.getLayerSourceLevelParamId (1) + processor.getLayerSourceLevelParamId (9), "");
    // Oscillator 9 does not exist. The layer keeps its source type but loses both references.
    EXPECT_EQ (processor.getLayerSource (1), (LayerSource { SourceType::synthOscillator, -1, -1 }));
    // Type 77 is unknown and becomes the plugin input.
    EXPECT_EQ (processor.getLayerSource (2).type, SourceType::pluginInput);
    EXPECT_EQ (processor.getLayerSource (3).layer, -1);

    // Neither a tree without a topology nor layers that are no array may touch the running patch.
    // The version and the four layers from the last restore must remain.
    const int version = processor.getTopologyVersion();
    EXPECT_FALSE (processor.restoreStateTree (juce::ValueTree ("TRANSFORMER_STATE")));
    setTopology (state, "{\"layers\": 3}");
    EXPECT_FALSE (processor.restoreStateTree (state));
    EXPECT_EQ (processor.getTopologyVersion(), version);
    EXPECT_EQ (processor.getNumLayers(), 4);
}

TEST_F (PatchState, keepsWhatASourceOfALaterVersionHasSaved)
{
    // With neither a maker nor a table, the processor cannot build this source, as if the state
    // came from a version that knows more.
    SourceRegistry::instance().setMaker (SourceType::particles, nullptr);
    SourceRegistry::instance().setTable (SourceType::particles, nullptr, {});
    TransformerProcessor processor (Edition::effect);
    juce::ValueTree state ("TRANSFORMER_STATE");
    setTopology (
        state,
        R"({"layers": [{"source": 7, "sourceParticleParams": {"max": 5}, "sourceParticleTablePath": "a/b", "engines": []}]})");
    ASSERT_TRUE (processor.restoreStateTree (state));

    // Reads a newly built state, so the values must have been carried through the processor
    // although no source object could hold them.
    const auto layer = readTopology (processor.buildStateTree())["layers"][0];
    EXPECT_EQ (layer["sourceParticleTablePath"], juce::var ("a/b"));
    EXPECT_EQ (layer["sourceParticleParams"]["max"], juce::var (5));
}

TEST_F (PatchState, fitsLargeSourcesBetweenSmallOnes)
{
    // The modulators' slots split the pool, and each part holds one synthesiser only if nothing else came first.
    TransformerProcessor processor (Edition::instrument);
    juce::ValueTree state ("TRANSFORMER_STATE");
    setTopology (state, R"({"layers": [{"source": 4, "engines": [{"type": "test_engine"}]}, {"source": 5}, {"source": 5}]})");
    ASSERT_TRUE (processor.restoreStateTree (state));

    // The small source counts as well: making room for the large ones must not cost it its slots.
    for (int layer = 0; layer < 3; ++layer)
        EXPECT_TRUE (sourceSlots (processor, layer).isValid()) << layer;
}

TEST (PoolPlaces, findsRoomWheneverThereIsAny)
{
    PoolAllocator taken;
    // Starts with a full pool and frees slots 5 to 14 and 900 to 911. The four sizes add up to
    // exactly these 22 slots, so the only solution is 5 + 5 in the first stretch and 6 + 6 in the
    // second.
    taken.used.fill (true);
    std::fill_n (taken.used.begin() + 5, 10, false);
    std::fill_n (taken.used.begin() + 900, 12, false);

    // Neither their own order nor the largest first fills both stretches.
    for (const auto& [former, isKept] : { std::pair (-1, false), { 8, false }, { 5, true } })
    {
        PoolPlaces places (taken, juce::ValueTree (PoolPlaces::elementType, { { "d", former } }));
        const std::pair<const char*, int> sizes[] { { "a", 6 }, { "b", 5 }, { "c", 6 }, { "d", 5 } };
        auto used = taken.used;

        for (const auto& [key, size] : sizes)
            places.add (key, size);

        places.arrange();

        // exchange marks the slot as used and returns what it was, so an overlap or a slot outside
        // the gaps fails. The test for a negative slot comes first to protect the index.
        for (const auto& [key, size] : sizes)
            for (int slot = places.getStart (key); slot < places.getStart (key) + size; ++slot)
                EXPECT_FALSE (slot < 0 || std::exchange (used[(size_t) slot], true)) << key << " " << slot;

        // No free slot may be left over, since the sizes fill both gaps exactly.
        EXPECT_TRUE (std::ranges::all_of (used, std::identity()));
        EXPECT_TRUE (places.getStart ("d") == former || ! isKept);
    }
}

TEST_F (PatchState, readsModulatorsOfOldStatesFromThePool)
{
    TransformerProcessor processor (Edition::effect);
    const int macro = processor.getModulation().getBinding (8).allocation.start;
    juce::ValueTree state ("TRANSFORMER_STATE", { { "savedWithVersion", "1.1.26" } });
    setTopology (state, R"({"layers": []})");

    // Gives a value of 0.5 to the macro's slot and to the very last slot of the pool.
    for (int slot : { macro, numPoolSlots - 1 })
        state.appendChild (juce::ValueTree ("PARAM", { { "id", makePoolParameterId (slot) }, { "value", 0.5 } }), nullptr);

    // Only the version changes between calls, so any difference in the macro's value comes from
    // it.
    const auto restore = [&] (const char* version) {
        state.setProperty ("savedWithVersion", version, nullptr);
        processor.restoreStateTree (state);
        return processor.getHostParameters().poolValue (macro);
    };

    EXPECT_EQ (restore ("1.1.26"), 0.5f);
    // The call before left 0.5 in the slot. Reading 0 here shows that a restore also clears values
    // which the state does not supply.
    EXPECT_EQ (restore ("1.1.25"), 0.0f);
    EXPECT_EQ (processor.getHostParameters().poolValue (numPoolSlots - 1), 0.0f);
}

//==============================================================================
TEST_F (PatchState, isSavedAndRestoredWhileItPlaysAndIsEdited)
{
    PlayingProcessor processor;
    fill (processor);
    std::atomic<bool> finished { false };
    // Written only by the audio thread and read after it has been joined, so it needs no lock.
    std::string violations;

    std::thread audio (
        [&] {
            juce::AudioBuffer<float> buffer (processor->getTotalNumInputChannels(), processor.blockSize);
            juce::MidiBuffer midi;

            while (! finished)
            {
                buffer.clear();
                // The lock is taken before the guard starts, so waiting for it is not reported as
                // a violation. On leaving, the guard ends first.
                const juce::ScopedLock lock (processor->getCallbackLock());
                const RealtimeGuard guard (RealtimeGuard::withWorkers);
                processor->processBlock (buffer, midi);

                // Keeps the first report, which later blocks do not overwrite.
                if (violations.empty())
                    violations = guard.violations();
            }
        });

    std::thread host (
        [&] {
            // Saves and restores the processor onto itself twenty times, then ends the other two
            // loops.
            for (int i = 0; i < 20; ++i)
                passHostChunk (*processor, *processor);

            finished = true;
        });

    while (! finished)
    {
        // Adds an engine and removes the last one, so the chain does not keep growing while the
        // loop runs.
        processor->addEngine (0, "test_engine");
        processor->removeEngine (0, processor->getNumEngines (0) - 1);
        processor->pushUndoState();
        processor->getDeferredWork().poll();
    }

    // Both threads must be joined before the results are read. A std::thread that is still
    // joinable would end the program when destroyed.
    host.join();
    audio.join();
    EXPECT_EQ (violations, "");
    EXPECT_EQ (processor->getNumLayers(), 2);
}
