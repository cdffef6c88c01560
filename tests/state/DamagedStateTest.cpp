// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/TransformerProcessor.h"
#include "state/PresetFiles.h"
#include "state/TopologyDocument.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/TestEngine.h"
#include "tests/support/TestSource.h"

using namespace halcyne;

namespace
{
/** Cuts, flips and swaps, again the same for the same seed. */
class Damage
{
public:
    explicit Damage (juce::MemoryBlock original) : bytes (std::move (original)) {}

    juce::MemoryBlock makeCopy()
    {
        auto copy = bytes;
        const int kind = random.nextInt (8);

        if (kind == 0)
            copy.setSize ((size_t) random.nextInt ((int) copy.getSize()));
        else if (kind == 1)
            copy[random.nextInt ((int) copy.getSize())] ^= (char) (1 << random.nextInt (8));
        else
            for (int i = 0; i < kind; ++i)
                swapNumber (copy);

        return copy;
    }

private:
    /** Puts a number that nobody expects in place of one that stands somewhere in the text. */
    void swapNumber (juce::MemoryBlock& text)
    {
        static constexpr const char* numbers[] { "-1",         "8",     "1024", "99999999999999999999", "1e999", "-0.0001",
                                                 "2147483647", "\"x\"", "[]",   "{}",                   "null" };
        const auto isDigit = [&] (size_t i) { return i < text.getSize() && juce::CharacterFunctions::isDigit (text[(int) i]); };
        auto start = (size_t) random.nextInt ((int) text.getSize());

        while (start < text.getSize() && ! isDigit (start))
            ++start;

        auto end = start;

        while (isDigit (end))
            ++end;

        const char* number = numbers[random.nextInt (juce::numElementsInArray (numbers))];
        text.removeSection (start, end - start);
        text.insert (number, std::strlen (number), start);
    }

    const juce::MemoryBlock bytes;
    juce::Random random { 1 };
};

juce::ValueTree makeState()
{
    TestSource::replace (SourceType::noise);
    TestSource::replace (SourceType::sample);
    juce::ValueTree state ("TRANSFORMER_STATE");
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
        const int version = processor.getTopologyVersion();
        processor.setStateInformation (copy.getData(), (int) copy.getSize());

        if (processor.getTopologyVersion() != version && ++numRestored % 8 == 0)
            expectConsistent (processor);
    }

    EXPECT_GT (numRestored, 200);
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
        file.replaceWithData (copy.getData(), copy.getSize());

        if (loadPresetFile (manager, 0, state))
        {
            EXPECT_TRUE (processor.restoreStateTree (state));

            if (++numRestored % 8 == 0)
                expectConsistent (processor);
        }
    }

    EXPECT_GT (numRestored, 100);
}
