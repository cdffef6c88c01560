// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetLibrary.h"

#include "state/SourcePatches.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/TestEngine.h"

using namespace halcyne;

// Collects engines and sound sources from preset files and loads a collected engine into a running
// processor. PresetLibrary takes its files from a PresetManager and groups the engines by type, so
// after a change the manager must learn of it first and listPresetFiles must run again. Applying
// an entry sets parameters, mix, level, state and modulation routes of one engine slot. The source
// patches are rows that name a preset, and their content is read from the file when asked for.
TEST (PresetLibrary, keepsOneEngineOfATypeForEachPreset)
{
    const PresetFixture presets;
    const auto& [user, factory] = presets.folders;
    presets.write (user,
                   "b.hcpreset",
                   "name=\"beta\" mode=\"instrument\"",
                   R"({"engines": [{"type": "lpf", "params": {"cutoff": 100}, "muted": true}, {"type": "lpf"}]}, {"engines": [{"type": "vcf", "mix": 0.25}]})",
                   R"(<ModRouting><Route srcType="0" srcIndex="1" ctx="engine" layer="0" slot="0" param="cutoff" depth="0.5"/>
                      <Route srcType="0" srcIndex="1" ctx="engine" layer="0" slot="1" param="cutoff"/>
                      <Route srcType="0" srcIndex="1" ctx="mix" layer="0" slot="0"/>
                      <Route srcType="0" srcIndex="1" ctx="engine" layer="0" slot="0"/></ModRouting>)");
    presets.write (factory, "B.hcpreset", "name=\"hidden\"", R"({"engines": [{"type": "lpf"}]})");
    presets.write (factory, "a.hcpreset", "name=\"Alpha\"", R"({"engines": [{"type": "lpf"}]})");

    PresetLibrary library;
    PresetManager manager (Edition::effect, presets.folders);
    library.listPresetFiles (manager);
    const auto& filters = library.libraryEntriesFor ("lpf");
    ASSERT_EQ (filters.size(), 2u);
    EXPECT_EQ (filters[0]->presetName, "Alpha");
    EXPECT_EQ (filters[0]->mix, 1.0f);
    EXPECT_EQ (filters[0]->level, 0.5f);

    const auto& beta = *library.libraryEntryAt ("lpf", 1);
    EXPECT_TRUE (beta.muted);
    EXPECT_EQ (beta.parameters, (ParameterValues { { "cutoff", 100.0f } }));
    ASSERT_EQ (beta.routes.size(), 1u);
    EXPECT_EQ (beta.routes[0].parameter, "cutoff");
    EXPECT_EQ (beta.routes[0].route.depth, 0.5f);
    EXPECT_EQ (library.libraryEntriesFor ("vcf")[0]->mix, 0.25f);

    const auto file = presets.write (user, "b.hcpreset", "name=\"beta\"", R"({"engines": [{"type": "vcf"}]})");
    manager.presetWasWritten (file);
    library.listPresetFiles (manager);
    EXPECT_EQ (library.libraryEntriesFor ("lpf").size(), 1u);
    EXPECT_EQ (library.libraryEntriesFor ("vcf").size(), 1u);
    file.deleteFile();
    manager.refreshPresetList();
    library.listPresetFiles (manager);
    EXPECT_EQ (library.libraryEntryAt ("vcf", 0), nullptr);
}

// Runs against a live processor with two engines of one type, so that loading the second can be
// seen to leave the first one's route alone.
TEST (PresetLibrary, loadsAnEntryIntoALiveEngine)
{
    const PresetFixture presets;
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine", "test_engine" });
    const auto allocation = processor->getEngineParamRun (0, 1);
    auto& modulation = processor->getModulation();
    modulation.addRoute ({ .targetSlot = allocation.start, .depth = 1.0f });
    modulation.addRoute ({ .targetSlot = processor->getEngineParamRun (0, 0).start, .depth = 1.0f });

    const auto file = presets.folders.user.getChildFile ("Audio.hcpreset");
    file.getParentDirectory().createDirectory();
    // The XML does not matter here; the entry's custom state needs only the chunk from this file.
    ASSERT_TRUE (writePresetContainer (file, "<x/>", { { "L0E0.irAudio", { "ir", 2 } } }));

    PresetLibraryEntry entry;
    // Parameters and routes that the engine does not know are skipped, and the rest of the entry
    // still applies.
    entry.parameters = { { "gain", 1.5f }, { "unknown", 3.0f } };
    entry.mix = 0.75f;
    entry.level = 0.25f;
    entry.muted = true;
    entry.customState = juce::JSON::parse (R"({"irAudioRef": "L0E0.irAudio"})");
    entry.file = file;
    entry.routes = { { "latency", { .depth = 0.5f } }, { "unknown", { .depth = 0.5f } } };
    // Clears the mark first, so that a dirty processor below can only come from loading the entry.
    processor->markClean();
    processor->applyEngineState (0, 1, entry);
    // Only slots 0 and 1 have an engine, so slot 7 has to be left alone without harm.
    processor->applyEngineState (0, 7, entry);

    // The reference is used again after the later loads, so an entry has to be loaded into the
    // standing engine and not into a new one.
    auto& engine = dynamic_cast<TestEngine&> (*processor->getEngine (0, 1));
    EXPECT_EQ (engine.getParameter ("gain"), 1.5f);
    // The pool holds normalised values: a gain of 1.5 is stored as 0.75.
    EXPECT_EQ (processor->getHostParameters().poolValue (allocation.slotOf ("gain")), 0.75f);
    EXPECT_EQ (processor->getHostParameters().poolValue (poolSlotFromId (processor->getEngineMixParamId (0, 1))), 0.75f);
    EXPECT_EQ (processor->getHostParameters().poolValue (poolSlotFromId (processor->getEngineLevelParamId (0, 1))), 0.25f);
    // The reference is replaced by the chunk's audio as Base64 text under the plain property name.
    EXPECT_EQ (juce::JSON::toString (engine.customState, true), "{\"irAudio\": \"aXI=\"}");
    EXPECT_TRUE (processor->isEngineMuted (0, 1) && processor->isDirty());

    const auto routes = modulation.copyRoutes();
    // The route to the first engine stays. The old one to the second engine gives way to the route
    // to latency.
    ASSERT_EQ (routes.size(), 2u);
    EXPECT_EQ (routes[1].targetSlot, allocation.slotOf ("latency"));

    // A route that stands still holds after the same engine is loaded once more.
    entry.routes = { { "gain", { .sourceKind = ModulationKind::macro, .depth = -0.5f } } };
    // Modulators are numbered kind by kind, so this index is the first of the third kind, the
    // macro that the route uses. At 1.0 it applies the full depth.
    processor.set (modulation.getBinding (2 * numModulatorsOfAKind).allocation.start, 1.0f);

    // The pool value 0.75 less 0.5 is 0.25, which is a gain of 0.5. The second round would give
    // less if the route were added twice or the modulated value were taken as the new base.
    for (int i = 0; i < 2; ++i)
    {
        processor->applyEngineState (0, 1, entry);
        processor.play();
        EXPECT_EQ (engine.getParameter ("gain"), 0.5f) << i;
    }
}

TEST (SourcePatches, offerTheSourcesOfAllPresets)
{
    const PresetFixture presets;
    const auto& user = presets.folders.user;
    const auto add = [&] (const juce::String& name, const juce::String& layers) {
        presets.write (user, name + ".hcpreset", "mode=\"instrument\" name=\"" + name + "\"", layers);
    };
    add ("Pad 10", R"({"source": 7, "sourceParticleParams": {"max": 5}, "sourceParticleTablePath": "x/y"})");
    // Of these four layers the first and third are offered. The second differs from the first only
    // in its sourceOsc of 0, and the fourth has a number where its parameters should be.
    add ("Pad 2",
         R"({"source": 6, "sourceOsc": -1, "sourceParticleParams": {}}, {"source": 6, "sourceOsc": 0, "sourceParticleParams": {}},
            {"source": 7, "sourceParticleParams": {}}, {"source": 7, "sourceParticleParams": 3})");
    add ("Synth", R"({"source": 5, "sourceSynthParams": {"synth_mix_osc1_level": 25}, "sourceSynthWaveTables": {"osc2": "Saw"},
                      "sourceSynthWaveTableAudio2Ref": "a"})");
    const auto synth = user.getChildFile ("Synth.hcpreset");
    // The fixture writes no chunks, so the file is written again with the one that the layer's
    // reference names.
    writePresetContainer (synth, readPresetContainer (synth).xml, { { "a", { "wave", 4 } } });

    PresetManager manager (Edition::instrument, presets.folders);
    const auto particles = collectParticlePatches (manager), synths = collectSynthPatches (manager);
    juce::StringArray names;

    for (const auto& patch : particles)
        names.add (patch.name);

    // Numbers in names sort by value, which puts 2 before 10. The layer is added to the name only
    // where a preset offers more than one.
    ASSERT_EQ (names, (juce::StringArray { "Pad 2  (Layer 1)", "Pad 2  (Layer 3)", "Pad 10" }));
    EXPECT_EQ (readParticlePatch (particles[2])->tablePath, "x/y");
    EXPECT_EQ (readParticlePatch (particles[2])->params.at ("max"), 5.0);

    ASSERT_EQ (synths.size(), 1u);
    EXPECT_EQ (readSynthPatch (synths[0])->waveTables[0].name, "");
    // Tables are counted from 0, so both "osc2" and the audio numbered 2 belong to index 1.
    EXPECT_EQ (readSynthPatch (synths[0])->waveTables[1].name, "Saw");
    EXPECT_EQ (readSynthPatch (synths[0])->waveTables[1].audio->text(), juce::Base64::toBase64 ("wave"));
    // The file says 25 and the patch reads 50, so this level is doubled on reading.
    EXPECT_EQ (readSynthPatch (synths[0])->params.at ("synth_mix_osc1_level"), 50.0) << "an old preset's level";

    synth.deleteFile();
    // The row outlives its file, so reading it has to be able to give nothing; the row itself goes
    // with the next refresh.
    EXPECT_FALSE (readSynthPatch (synths[0]).has_value());
    manager.refreshPresetList();
    EXPECT_TRUE (collectSynthPatches (manager).empty());
}
