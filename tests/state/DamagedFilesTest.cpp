// SPDX-License-Identifier: AGPL-3.0-or-later
// The files in damaged/ are either refused or mended, as their folders say. Add to them whatever is found to do harm.
#include "plugin/transformer/TransformerCatalogue.h"
#include "processor/TransformerProcessor.h"
#include "state/PresetFiles.h"
#include "state/StateFormat.h"
#include "state/TopologyDocument.h"
#include "tests/state/Damage.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/Folders.h"

#include <gtest/gtest.h>

#include <fstream>

using namespace halcyne;

namespace
{
// Feeds broken states and presets to a processor and checks that it either refuses them or goes on
// working. Files from the corpus, or projects made by makeProject(), go as bytes into
// openAsProject() or openAsPreset(), which tell whether they were taken. If so, expectItWorks()
// plays the patch, saves it and opens it again. The last test puts Damage in between, to make new
// variants until its time is up.
juce::MemoryBlock bytesOf (const juce::File& file)
{
    juce::MemoryBlock bytes;
    file.loadFileAsData (bytes);
    return bytes;
}

// An empty name searches refused and mended together.
juce::Array<juce::File> findCorpus (const juce::String& folder)
{
    auto files = juce::File (folders::source)
                     .getChildFile ("tests/state/damaged/" + folder)
                     .findChildFiles (juce::File::findFiles, true, "*.xml;*.hcpreset");
    // The order in which a folder lists its files depends on the system. Sorted, the same seed
    // picks the same files.
    files.sort();
    return files;
}

/** Gives the same bytes to a processor as a project's state and as a preset. */
struct DamagedFiles : testing::Test
{
    bool openAsProject (const juce::MemoryBlock& text)
    {
        juce::MemoryOutputStream chunk;
        chunk << "VC2!";
        chunk.writeInt ((int) text.getSize());
        chunk << text;

        const int version = processor.getTopologyVersion();
        processor.setStateInformation (chunk.getData(), (int) chunk.getDataSize());
        const bool isTaken = processor.takeStateRefusal().isEmpty();
        // The version has to change exactly when the state is taken: a refusal must leave the
        // patch alone.
        EXPECT_EQ (processor.getTopologyVersion() != version, isTaken);
        return isTaken;
    }

    bool openAsPreset (const juce::MemoryBlock& bytes)
    {
        const auto file = presets.folders.user.getChildFile ("x.hcpreset");
        // Needed because appendData() writes to the end, so the input before would otherwise still
        // stand in front.
        file.deleteFile();
        file.create();
        file.appendData (bytes.getData(), bytes.getSize());

        PresetManager manager (Edition::effect, presets.folders);
        juce::ValueTree state;
        return loadPresetFile (manager, 0, state).wasOk() && processor.restoreStateTree (state);
    }

    /** Whatever the patch has become, it plays numbers, and what is saved of it is taken again. */
    void expectItWorks()
    {
        constexpr int blockSize = 256;
        juce::AudioBuffer<float> audio (2, blockSize);
        juce::MidiBuffer midi;
        midi.addEvent (juce::MidiMessage::noteOn (1, 60, 0.8f), 0);
        processor.prepareToPlay (48000.0, blockSize);

        // The note is cleared after the first block, so it goes on sounding without being started
        // again.
        for (int i = 0; i < 4; ++i, midi.clear())
        {
            audio.clear();
            audio.setSample (0, 0, 0.5f);
            processor.processBlock (audio, midi);
            // NaN and infinity both fail here; the level does not matter.
            EXPECT_TRUE (std::all_of (
                audio.getReadPointer (0), audio.getReadPointer (0) + blockSize, [] (float x) { return std::isfinite (x); }));
        }

        juce::MemoryBlock saved;
        processor.getStateInformation (saved);
        processor.setStateInformation (saved.getData(), (int) saved.getSize());
        EXPECT_EQ (processor.takeStateRefusal(), "");
        // Work that was put off runs now, so that trouble it causes is blamed on the input it
        // belongs to.
        processor.getDeferredWork().poll();
    }

    /** A sound project with this source and some engines, without the host's parameters, which would take all the damage. */
    juce::MemoryBlock makeProject (SourceType source, juce::Random& random)
    {
        // The processor still holds the patch of the input before, which must not get into a
        // project meant to be sound.
        processor.resetToInit();
        processor.setLayerSource (0, { source });

        for (int i = 0; i < 3; ++i)
            processor.addEngine (0, transformerCatalogue[(size_t) random.nextInt (numTransformerTypes)].id);

        processor.getModulation().addRoute ({ .targetSlot = processor.getEngineParamRun (0, 0).start, .depth = 0.5f });
        auto state = processor.buildStateTree();
        // As text, the topology lies open to the cuts and swaps of Damage like the rest of the
        // XML.
        writeTopologyAsText (state, juce::JSON::Spacing::singleLine);

        const auto xml = state.createXml();
        xml->deleteAllChildElementsWithTagName (stateFormat::parameter);
        const auto text = xml->toString().toStdString();
        return { text.data(), text.size() };
    }

    PresetFixture presets;
    // One processor serves all inputs of a test, so each one also meets whatever patch the last
    // one left.
    TransformerProcessor processor { Edition::instrument };
};
} // namespace

TEST_F (DamagedFiles, areRefused)
{
    // Without this a missing or moved folder would pass, since the loop would have nothing to do.
    ASSERT_GT (findCorpus ("refused").size(), 10);

    for (const auto& file : findCorpus ("refused"))
        EXPECT_FALSE (openAsProject (bytesOf (file)) || openAsPreset (bytesOf (file))) << file.getFileName();
}

TEST_F (DamagedFiles, orMended)
{
    ASSERT_GT (findCorpus ("mended").size(), 10);

    for (const auto& file : findCorpus ("mended"))
    {
        SCOPED_TRACE (file.getFileName());
        EXPECT_TRUE (openAsPreset (bytesOf (file)));
        // Files ending in xml are project states that also open as presets. The presets do not
        // open as projects, and a refused one leaves the patch from the line above for the check
        // that follows.
        EXPECT_EQ (openAsProject (bytesOf (file)), file.hasFileExtension ("xml"));
        expectItWorks();
    }
}

/** HALCYNE_FUZZ_SECONDS=600 makes it go on for longer, and HALCYNE_FUZZ_SEED starts it elsewhere. The input of the moment
    lies in the build folder, as fuzz-input: after a crash, put it into the corpus. */
TEST_F (DamagedFiles, doNoHarmWhenDamagedFurther)
{
    const auto setting = [] (const char* name, const char* otherwise) {
        return juce::SystemStats::getEnvironmentVariable (name, otherwise).getIntValue();
    };
    const auto end = juce::Time::getCurrentTime() + juce::RelativeTime (setting ("HALCYNE_FUZZ_SECONDS", "2"));
    const auto input = juce::File (folders::build).getChildFile ("fuzz-input");
    const auto corpus = findCorpus ({});
    juce::Random random (setting ("HALCYNE_FUZZ_SEED", "1"));

    // Stops at the first failure, so the file still holds the input that caused it.
    while (juce::Time::getCurrentTime() < end && ! HasFailure())
    {
        const auto original = random.nextBool() ? makeProject ((SourceType) random.nextInt (numSourceTypes), random)
                                                : bytesOf (corpus[random.nextInt (corpus.size())]);
        // The seed is drawn from the generator above, so one number determines the whole sequence
        // of inputs. The time only decides how far it gets.
        Damage damage (original, random.nextInt64());

        // An empty file is skipped, as Damage cannot draw a position in it.
        for (int i = 0; i < 8 && ! original.isEmpty() && ! HasFailure(); ++i)
        {
            const auto bytes = damage.makeCopy();
            // Written before the input is opened. The stream is a temporary that closes at the end
            // of the statement, so the file is complete even if the next line crashes.
            std::ofstream (input.getFullPathName().toRawUTF8(), std::ios::binary).write (bytes.begin(), (std::streamsize) bytes.getSize());

            // Either answer is fine here, but what is taken has to work.
            if (random.nextBool() ? openAsProject (bytes) : openAsPreset (bytes))
                expectItWorks();
        }
    }
}
