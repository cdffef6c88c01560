// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/PlayingProcessor.h"
#include "tests/support/TestEngine.h"

#include <future>

using namespace halcyne;

namespace
{
// The cast to a reference throws if the slot holds another kind of engine, so a wrong set-up fails
// at once instead of reading foreign memory.
TestEngine& testEngine (TransformerProcessor& processor, int layer, int slot)
{
    return dynamic_cast<TestEngine&> (*processor.getEngine (layer, slot));
}

juce::String nameOf (TransformerProcessor& processor, int slot)
{
    return processor.getHostParameters().pool (slot).getName (100);
}
} // namespace

TEST (PatchEditor, movesEnginesWithTheirSlots)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine", "test_engine", "test_engine", "test_engine" });
    // The list holds the addresses of the engines, so the comparisons below show that the same
    // objects moved and were not rebuilt in a new place.
    const auto engines = [&] {
        std::vector<AudioTransformer*> list;
        for (int i = 0; i < 4; ++i)
            list.push_back (processor->getEngine (0, i));
        return list;
    };
    const auto before = engines();
    const int slot = processor->getEngineParamRun (0, 2).start;

    EXPECT_TRUE (processor->moveEngine (0, 2, 0));
    EXPECT_EQ (engines(), (std::vector { before[2], before[0], before[1], before[3] }));
    // The engine takes its pool slots with it, so whatever refers to them by number still reaches
    // the same parameters.
    EXPECT_EQ (processor->getEngineParamRun (0, 0).start, slot);
    EXPECT_GT (testEngine (*processor, 0, 3).numResets, 0);

    // The target is the index that the engine has afterwards. Taking the first of [2, 0, 1, 3] to
    // index 3 gives [0, 1, 3, 2].
    EXPECT_TRUE (processor->moveEngine (0, 0, 3));
    EXPECT_EQ (engines(), (std::vector { before[0], before[1], before[3], before[2] }));
    // A move to the same place is refused, and so is index 4, one past the last of four engines.
    EXPECT_FALSE (processor->moveEngine (0, 1, 1));
    EXPECT_FALSE (processor->moveEngine (0, 0, 4));
}

TEST (PatchEditor, namesSlotsAfterTheirOwnersAndFreesThem)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine", "test_engine" });
    const int slot = processor->getEngineParamRun (0, 1).start;
    EXPECT_EQ (nameOf (*processor, slot), "L1 Test Gain");
    EXPECT_EQ (nameOf (*processor, slot + 4), "L1 Test Level");

    // The generation tells one use of a slot from the next, so it has to change when the slot is
    // freed even though the number stays the same.
    const auto generation = processor->getHostParameters().pool (slot).getGeneration();
    processor->getModulation().addRoute ({ .targetSlot = slot, .depth = 1.0f });
    EXPECT_TRUE (processor->removeEngine (0, 1));
    EXPECT_EQ (nameOf (*processor, slot), "(unused) " + juce::String (slot));
    EXPECT_NE (processor->getHostParameters().pool (slot).getGeneration(), generation);
    // The route aimed at the freed slot must go with the engine, or it would modulate whatever
    // gets that slot next.
    EXPECT_TRUE (processor->getModulation().copyRoutes().empty());
    EXPECT_FALSE (processor->removeEngine (0, 0)) << "the effect keeps its last engine";
}

TEST (PatchEditor, replacesAnEngineOnlyWhenTheNewOneFits)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    const int slot = processor->getEngineParamRun (0, 0).start;
    processor->getModulation().addRoute ({ .targetSlot = slot, .depth = 1.0f });

    EXPECT_FALSE (processor->replaceEngine (0, 0, "no such engine"));
    // A failed replacement must leave everything as it was, so the route into the old engine is
    // still there.
    EXPECT_EQ (processor->getModulation().copyRoutes().size(), 1u);

    EXPECT_TRUE (processor->replaceEngine (0, 0, "test_modifier_engine"));
    // The new engine's stretch must start elsewhere, and the old route must not be carried over to
    // it.
    EXPECT_NE (processor->getEngineParamRun (0, 0).start, slot);
    EXPECT_TRUE (processor->getModulation().copyRoutes().empty());
    // The mix parameter is known by its pool id, which has to be turned back into a slot number
    // before its value can be read.
    EXPECT_FLOAT_EQ (processor->getHostParameters().poolValue (poolSlotFromId (processor->getEngineMixParamId (0, 0))), 0.5f);
}

TEST (PatchEditor, keepsReferencesRightWhenALayerGoes)
{
    PlayingProcessor processor;

    for (int i = 1; i < 4; ++i)
        EXPECT_EQ (processor->addLayer(), i);

    processor.setEngines (3, { "test_modifier_engine", "test_modifier_engine" });
    // The last layer now refers to each of the others: its sound comes from layer 2, and its
    // modifiers are layers 1 and 0. Removing layer 1 then shows all three cases: a reference that
    // shifts, one that is lost and one that stays.
    EXPECT_TRUE (processor->setLayerSource (3, { SourceType::layerOutput, 2 }));
    EXPECT_TRUE (processor->setEngineModifierLayer (3, 0, 1));
    EXPECT_TRUE (processor->setEngineModifierLayer (3, 1, 0));
    processor->setLayerMuted (2, true);
    processor->getParameterTree().getParameter (layerPanId (2))->setValueNotifyingHost (0.25f);

    EXPECT_TRUE (processor->removeLayer (1));
    // Layer 3 has become layer 2, and its source, once layer 2, has become layer 1.
    EXPECT_EQ (processor->getLayerSource (2), (LayerSource { SourceType::layerOutput, 1 }));
    // This modifier pointed at the removed layer, so it is switched off instead of sliding on to
    // the layer that took the index.
    EXPECT_EQ (processor->getEngineModifierSourceType (2, 0), ModifierType::none);
    EXPECT_EQ (processor->getEngineModifierSourceLayer (2, 0), -1);
    EXPECT_EQ (processor->getEngineModifierSourceLayer (2, 1), 0);
    // Mute and pan belong to the layer and not to its index. They move from 2 to 1, and index 2
    // now shows the untouched state of the former layer 3.
    EXPECT_TRUE (processor->isLayerMuted (1));
    EXPECT_FALSE (processor->isLayerMuted (2));
    EXPECT_FLOAT_EQ (processor->getParameterTree().getParameter (layerPanId (1))->getValue(), 0.25f);
    EXPECT_FLOAT_EQ (processor->getParameterTree().getParameter (layerPanId (2))->getValue(), 0.5f);

    while (processor->getNumLayers() > 1)
        EXPECT_TRUE (processor->removeLayer (0));

    // One layer has to remain, so the last removal is refused.
    EXPECT_FALSE (processor->removeLayer (0));
}

TEST (PatchEditor, refusesIndicesAndKindsOutOfRange)
{
    PlayingProcessor processor;
    // The casts make values outside the enumerations, as a damaged patch could contain. They must
    // be refused and not stored.
    EXPECT_FALSE (processor->setLayerSource (0, { (SourceType) 8 }));
    EXPECT_FALSE (processor->setLayerSource (0, { SourceType::layerOutput, 3 }));
    EXPECT_FALSE (processor->setLayerSource (0, { SourceType::synthOscillator, 0, 3 }));
    EXPECT_FALSE (processor->setLayerSource (-1, {}));
    EXPECT_EQ (processor->addEngine (8, "test_engine"), -1);
    EXPECT_FALSE (processor->setEngineModifierSource (0, 0, (ModifierType) 9));

    // One engine is there already, so the loop starts at 1 and fills the layer up to its limit.
    // The next one gets -1 instead of an index.
    processor.setEngines (0, { "test_engine" });
    for (int i = 1; i < maxEnginesPerLayer; ++i)
        EXPECT_EQ (processor->addEngine (0, "test_engine"), i);
    EXPECT_EQ (processor->addEngine (0, "test_engine"), -1);
}

TEST (PatchEditor, preparesANewEngineForTheRateThatTheHostSetsMeanwhile)
{
    PlayingProcessor processor;
    std::thread host;
    std::promise<void> hostIsDone;

    // The hook runs in the middle of the edit, while the new engine is being prepared, and lets a
    // host thread change the sample rate at just that moment.
    TestEngine::whilePreparing = [&] {
        host = std::thread (
            [&] {
                processor->setRateAndBufferSizeDetails (96000.0, 512);
                processor->prepareToPlay (96000.0, 512);
                hostIsDone.set_value();
            });
        // The wait has a limit because the host is expected to be held up by this very edit.
        // Waiting without end would lock both threads for good.
        hostIsDone.get_future().wait_for (std::chrono::milliseconds (100)); // it should wait for the edit
    };

    const int slot = processor->addEngine (0, "test_engine");
    // The host can finish only after the edit. Without this join the rate could be read before the
    // new one has arrived.
    host.join();
    EXPECT_EQ (testEngine (*processor, 0, slot).sampleRate, 96000.0);
}

TEST (PatchEditor, keepsWhatTheEditorMayStillShow)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine", "test_engine" });
    const std::unique_ptr<juce::AudioProcessorEditor> editor (processor->createEditorAndMakeActive());
    // This plain pointer does not keep the engine alive. If polling the deferred work freed it,
    // the check below would read freed memory.
    auto* shown = &testEngine (*processor, 0, 1);
    shown->noteOn (60, 1.0f, 0);

    processor->removeEngine (0, 1);
    processor->getDeferredWork().poll();
    EXPECT_EQ (shown->notes.size(), 1u) << "the engine must live on until the editor has rebuilt";

    // The editor reports the version it has rebuilt for, and from then on it no longer holds back
    // the removed engine.
    processor->editorHasRebuiltFor (processor->getTopologyVersion());
}

TEST (PatchEditor, tellsTheHostAfterTheEdit)
{
    struct Listener final : juce::AudioProcessorListener
    {
        // The listener signs on and off by itself, so it must be destroyed before the processor.
        // Declaring it after the processor ensures that.
        explicit Listener (TransformerProcessor& p) : processor (p) { processor.addListener (this); }
        ~Listener() override { processor.removeListener (this); }

        void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override { check(); }

        void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails& details) override
        {
            check();
            // The flags are added as 0 or 1, so each call counts once at most.
            numNameChanges += details.parameterInfoChanged;
            numLatencyChanges += details.latencyChanged;
        }

        /** An audio thread that the host stops inside the call must be able to finish its block. */
        void check()
        {
            bool couldPlay = false;
            // The attempt needs a thread of its own because the lock is re-entrant: the thread
            // that holds it could always enter again, and the check would prove nothing. Joining
            // at once keeps the captured flag valid.
            std::thread ([&] {
                couldPlay = processor.getCallbackLock().tryEnter();
                if (couldPlay)
                    processor.getCallbackLock().exit();
            }).join();
            EXPECT_TRUE (couldPlay);
        }

        TransformerProcessor& processor;
        int numNameChanges = 0, numLatencyChanges = 0;
    };

    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    // The listener comes after the set-up, so only the edits below are counted. Each edit may
    // announce its names once, however many slots it renames.
    Listener listener (*processor);
    processor->addEngine (0, "test_engine");
    EXPECT_EQ (listener.numNameChanges, 1);
    EXPECT_EQ (listener.numLatencyChanges, 0);

    processor->resetToInit();
    EXPECT_EQ (listener.numNameChanges, 2);
}

TEST (PatchEditor, marksThePatchOnce)
{
    struct Listener final : TransformerProcessor::DirtyListener
    {
        void dirtyStateChanged() override { ++calls; }
        int calls = 0;
    };

    PlayingProcessor processor;
    Listener listener;
    processor->addDirtyListener (&listener);
    EXPECT_FALSE (processor->isDirty());

    auto* parameter = processor->getParameterTree().getParameter ("global_inputGain");
    // Only the step from clean to changed is reported, so the second gesture must not call the
    // listener again.
    for (int i = 0; i < 2; ++i)
    {
        parameter->beginChangeGesture();
        parameter->setValueNotifyingHost (0.3f);
        parameter->endChangeGesture();
    }

    EXPECT_TRUE (processor->isDirty());
    EXPECT_EQ (listener.calls, 1);

    processor->resetToInit();
    EXPECT_FALSE (processor->isDirty());
    EXPECT_EQ (listener.calls, 2);
    EXPECT_FLOAT_EQ (parameter->getValue(), parameter->getDefaultValue());
    // The listener is destroyed before the processor, so it has to be taken off the list first.
    processor->removeDirtyListener (&listener);
}

TEST (PatchEditor, keepsFollowersAndGatesAtTheirLayersWhenOneGoes)
{
    PlayingProcessor processor;
    // Each pair is a source number before and after layer 1 goes. Number 1 stays, 2 meant the
    // removed layer and falls back to the input, 3 moves down to 2, and 9 is left alone.
    const std::pair<int, int> beforeAndAfter[] { { 1, 1 }, { 2, EnvelopeFollower::inputSource }, { 3, 2 }, { 9, 9 } };
    processor->addLayer();
    processor->addLayer();
    processor.setEngines (2, { "noisegate", "noisegate", "noisegate", "noisegate" });

    // The followers' bindings start after the first numModulatorsOfAKind ones.
    const auto followerSlot = [&] (int i) { return processor->getModulation().getBinding (numModulatorsOfAKind + i).allocation.start; };
    const auto gateSlot = [&] (int layer, int i) { return processor.slotOf (layer, i, "detectorSource"); };
    // The slot holds a share from 0 to 1, and the source numbers run up to 9. Rounding takes away
    // the small error of dividing by 9 and multiplying again.
    const auto read = [&] (int slot) { return juce::roundToInt (9.0f * processor->getHostParameters().poolValue (slot)); };

    for (int i = 0; i < 4; ++i)
        for (const int slot : { followerSlot (i), gateSlot (2, i) })
            processor.set (slot, (float) beforeAndAfter[i].first / 9.0f);

    processor->pushUndoState();
    processor->removeLayer (1);

    // The gates sat in layer 2, which is layer 1 now, so they are read from there.
    for (int i = 0; i < 4; ++i)
        EXPECT_TRUE (read (followerSlot (i)) == beforeAndAfter[i].second && read (gateSlot (1, i)) == beforeAndAfter[i].second) << i;

    // Undoing brings the layer back, so the gates are in layer 2 again, and even the reference
    // that was lost must return.
    processor->undo();

    for (int i = 0; i < 4; ++i)
        EXPECT_TRUE (read (followerSlot (i)) == beforeAndAfter[i].first && read (gateSlot (2, i)) == beforeAndAfter[i].first) << i;
}
