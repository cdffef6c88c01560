// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/TransformerProcessor.h"
#include "state/PresetFiles.h"
#include "state/TopologyDocument.h"
#include "tests/state/Damage.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/TestEngine.h"
#include "tests/support/TestSource.h"

using namespace halcyne;

namespace
{
// Damages copies of a saved patch and checks that each copy is either refused or yields a working
// patch. The small patch built here seeds both tests: one sends it through the host's state chunk,
// the other through a preset file on disk. Every eighth accepted copy is played, saved and
// restored again.
juce::ValueTree makeState()
{
    TestSource::replace (SourceType::noise);
    TestSource::replace (SourceType::sample);
    juce::ValueTree state ("TRANSFORMER_STATE");
    // The second and third layers refer back to layer 0, so damage can break references between
    // layers as well as plain values.
    setTopology (state, R"({"layers": [
        {"source": 4, "sourceNoiseParams": {"level": 0.5, "table": 3}, "engines": [
            {"type": "lpf", "params": {"cutoff": 900}, "mix": 0.5, "level": 0.5},
            {"type": "test_modifier_engine", "params": {"gain": 0.5, "latency": 3}, "modifierSource": 3, "sampleParams": {"level": 1}, "sampleAudio": "c2FtcGxl"}]},
        {"source": 3, "sourceLayer": 0, "sourceOsc": -1, "engines": [{"type": "test_modifier_engine", "modifierSource": 4, "modifierSourceLayer": 0}]},
        {"source": 6, "sourceLayer": 0, "sourceOsc": 1}]})");
    return state;
}

/** Whatever the patch has become, it plays and can be saved and restored. */
void expectConsistent (TransformerProcessor& processor)
{
    juce::AudioBuffer<float> audio (processor.getTotalNumInputChannels(), 64);
    juce::MidiBuffer midi;
    audio.clear();
    processor.processBlock (audio, midi);

    const auto state = processor.buildStateTree();
    // The comparison starts from what the processor made of the damaged state, not from the
    // damaged input, since restoring may have corrected values.
    const auto text = juce::JSON::toString (readTopology (state));
    EXPECT_TRUE (processor.restoreStateTree (state));
    EXPECT_EQ (juce::JSON::toString (readTopology (processor.buildStateTree())), text);
    processor.getDeferredWork().poll();
}
} // namespace

TEST (DamagedState, isRefusedOrBecomesAPatchThatWorks)
{
    TransformerProcessor processor (Edition::effect);
    ASSERT_TRUE (processor.restoreStateTree (makeState()));
    processor.getModulation().addRoute ({ .targetSlot = processor.getEngineParamRun (0, 0).start, .depth = 0.5f });
    juce::MemoryBlock chunk;
    processor.getStateInformation (chunk);
    Damage damage (chunk);
    int numRestored = 0;

    for (int i = 0; i < 2000; ++i)
    {
        auto copy = damage.makeCopy();
        // setStateInformation returns nothing, so a changed topology version is the only sign that
        // a copy was accepted.
        const int version = processor.getTopologyVersion();
        processor.setStateInformation (copy.getData(), (int) copy.getSize());

        // The counter moves only for accepted copies because && stops early. The 8th, 16th and so
        // on get the slower check.
        if (processor.getTopologyVersion() != version && ++numRestored % 8 == 0)
            expectConsistent (processor);
    }

    EXPECT_GT (numRestored, 50) << "too few get past the door to tell anything";
}

TEST (DamagedState, ofAPresetIsRefusedOrBecomesAPatchThatWorks)
{
    const PresetFixture presets;
    TransformerProcessor processor (Edition::effect);
    PresetManager manager (Edition::effect, presets.folders);
    ASSERT_TRUE (savePresetFile (manager, { .name = "Test" }, makeState()));
    const auto file = manager.getCurrent().file;
    juce::MemoryBlock bytes;
    file.loadFileAsData (bytes);
    Damage damage (bytes);
    int numRestored = 0;

    for (int i = 0; i < 2000; ++i)
    {
        const auto copy = damage.makeCopy();
        juce::ValueTree state;
        // Overwrites the same file each round, so preset 0 of the manager is always the newest
        // damaged copy.
        file.replaceWithData (copy.getData(), copy.getSize());

        if (loadPresetFile (manager, 0, state))
        {
            // Whatever the preset loader lets through must also be accepted by the processor.
            EXPECT_TRUE (processor.restoreStateTree (state));

            if (++numRestored % 8 == 0)
                expectConsistent (processor);
        }
    }

    EXPECT_GT (numRestored, 50) << "too few get past the door to tell anything";
}
