// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetFiles.h"

#include "plugin/parameters/HostParameters.h"
#include "state/EmbeddedAudio.h"
#include "state/TopologyDocument.h"
#include "tests/state/PresetFixture.h"

using namespace halcyne;

namespace
{
// Saves patches as preset files and loads them back, with the audio moved out of the topology's
// JSON into named chunks and returned on loading. The helpers build a state from the JSON of its
// layers and turn values into text, so that whole topologies can be compared before and after.
// Loading and saving go through a PresetManager, whose current preset may change only when they
// succeed. Two tests work without files, on the limit for shared chunks and on writing the
// topology as text.
juce::ValueTree makeState (const juce::String& layers)
{
    juce::ValueTree state ("TRANSFORMER_STATE");
    setTopology (state, juce::JSON::parse ("{\"layers\": [" + layers + "]}"));
    return state;
}

// Puts the JSON on one line, so equal values with their properties in the same order give equal
// text.
juce::String textOf (const juce::var& value)
{
    return juce::JSON::toString (value, true);
}

// Returns "(none)" for a missing attribute, which tells it apart from one that is there but empty.
// The file must hold valid XML, as the parsed result is used unchecked.
juce::String attributeOf (const juce::File& file, const char* name)
{
    return juce::parseXML (readPresetContainer (file).xml)->getStringAttribute (name, "(none)");
}
} // namespace

TEST (PresetFiles, bringBackThePatchWithItsAudio)
{
    const PresetFixture presets;
    PresetManager manager (Edition::instrument, presets.folders);
    const auto state = makeState (
        R"({"sourceSampleAudio": "", "engines": []}, {"sourceSampleAudio": "c2FtcGxl", "sourceSynthGrainAudio2": "Z3JhaW4=",
                                      "engines": [{"type": "a"}, {"sampleAudio": "bW9k", "customState": {"irAudio": "aXI=", "size": 2}}]})");
    const auto before = textOf (readTopology (state));
    // The first 31 characters end right after "thirty-one". The colon stays in the preset's name
    // but becomes an underscore in the file name.
    const juce::String name ("A: name of more than thirty-one characters");

    ASSERT_TRUE (savePresetFile (manager, { .name = name, .category = "FX", .tags = { "PAD", "WARM" } }, state));
    EXPECT_EQ (textOf (readTopology (state)), before) << "saving leaves the patch alone";

    const auto current = manager.getCurrent();
    EXPECT_EQ (current.name, name.substring (0, 31));
    EXPECT_EQ (current.index, 0);
    EXPECT_EQ (current.file.getFileName(), "A_ name of more than thirty-one.hcpreset");

    const auto container = readPresetContainer (current.file);
    juce::StringArray chunks;
    for (const auto& [chunk, data] : container.blobs)
        chunks.add (chunk + "=" + data.toString());
    // A chunk is named after its layer, its engine if it has one, and its property: irAudio of the
    // second engine in the second layer is L1E1.irAudio. The empty audio of the first layer gets
    // no chunk.
    EXPECT_EQ (chunks.joinIntoString (" "),
               "L1.sourceSampleAudio=sample L1.sourceSynthGrainAudio2=grain L1E1.irAudio=ir L1E1.sampleAudio=mod");
    EXPECT_FALSE (container.xml.contains ("c2FtcGxl"));
    EXPECT_EQ (attributeOf (current.file, "tags"), "PAD,WARM");
    EXPECT_EQ (attributeOf (current.file, "notes"), "(none)");
    EXPECT_EQ (attributeOf (current.file, "favourite"), "0");

    // Leaves the saved preset first, so that the checks on the current one below show what loading
    // has set.
    manager.selectPresetByName ("Init");
    juce::ValueTree loaded;
    ASSERT_TRUE (loadPresetFile (manager, 0, loaded));
    const auto topology = readTopology (loaded);
    // The empty audio property is dropped by the round trip and does not come back as an empty
    // string.
    EXPECT_FALSE (topology["layers"][0].hasProperty ("sourceSampleAudio"));
    EXPECT_EQ (topology["layers"][1]["sourceSampleAudio"], juce::var ("c2FtcGxl"));
    // The order differs from the patch that was saved: irAudio was taken out and is added again
    // behind size.
    EXPECT_EQ (textOf (topology["layers"][1]["engines"][1]["customState"]), "{\"size\": 2, \"irAudio\": \"aXI=\"}");
    EXPECT_EQ (manager.getCurrent().name, name.substring (0, 31));
    EXPECT_EQ (manager.getCurrent().author, "Brontex");
    EXPECT_EQ (manager.getCurrent().tags, (juce::StringArray { "PAD", "WARM" }));
}

TEST (PresetFiles, refuseWhatHoldsNoPatch)
{
    const PresetFixture presets;
    const auto& user = presets.folders.user;
    const auto write = [&] (const char* name, const juce::String& xml) { user.getChildFile (name).replaceWithText (xml); };
    user.createDirectory();
    // Files 1 to 4 lack, in turn, the patch, the topology, valid JSON and the layers. File 5 has
    // layers under an unknown root element, and file 6 is a patch without the preset element
    // around it.
    write ("1.hcpreset", "<HalcynePreset mode='effect' name='1'/>");
    write ("2.hcpreset", "<HalcynePreset mode='effect' name='2'><TRANSFORMER_STATE/></HalcynePreset>");
    write ("3.hcpreset",
           "<HalcynePreset mode='effect' name='3'><TRANSFORMER_STATE><Topology json='{'/></TRANSFORMER_STATE></HalcynePreset>");
    write ("4.hcpreset",
           "<HalcynePreset mode='effect' name='4'><TRANSFORMER_STATE><Topology json='{}'/></TRANSFORMER_STATE></HalcynePreset>");
    write ("5.hcpreset", "<SomethingElse><Topology json='{\"layers\": []}'/></SomethingElse>");
    write ("6.hcpreset", "<TRANSFORMER_STATE><Topology json='{\"layers\": []}'/></TRANSFORMER_STATE>");

    PresetManager manager (Edition::effect, presets.folders);
    // Files that hold no usable patch are still listed; only loading refuses them.
    ASSERT_EQ (manager.getEntries().size(), 6u);
    juce::ValueTree state ("untouched");

    // Rows count from 0, so row 4 is file 5. With six entries, -1 and 6 lie just outside the list,
    // and row 5 is left for the load that succeeds.
    for (int index : { -1, 0, 1, 2, 3, 4, 6 })
        EXPECT_FALSE (loadPresetFile (manager, index, state)) << index;

    EXPECT_TRUE (state.hasType ("untouched"));
    EXPECT_EQ (manager.getCurrent().name, "Init");

    EXPECT_TRUE (loadPresetFile (manager, 5, state)) << "older versions wrote the bare patch";
    EXPECT_EQ (manager.getCurrent().name, "6");
    EXPECT_EQ (manager.getCurrent().author, "");

    // A preset without a name is not saved.
    EXPECT_FALSE (savePresetFile (manager, {}, makeState ({})));
    // A folder that bears the file's name makes the writing fail, and the current preset must stay
    // as it was.
    user.getChildFile ("Taken.hcpreset").createDirectory();
    EXPECT_FALSE (savePresetFile (manager, { .name = "Taken" }, makeState ({})));
    EXPECT_EQ (manager.getCurrent().name, "6");
}

TEST (PresetFiles, copyAChunkNoMoreOftenThanAPatchCanUseIt)
{
    juce::StringArray layers;

    for (int i = 0; i < 100; ++i)
        layers.add (R"({"sourceSynthWaveTableAudio1Ref": "a"})");

    const auto topology = readTopology (makeState (layers.joinIntoString (",")));
    // The topology is const, but a juce::var refers to its object by pointer, so the audio is
    // still put into the same layers. Only the first maxLayers of the 100 layers get a copy of the
    // one chunk, which bounds the memory that a small file can claim.
    moveAudioOutOfBlobs (topology, { { "a", { "wave", 4 } } });
    EXPECT_TRUE (topology["layers"][maxLayers - 1].hasProperty ("sourceSynthWaveTableAudio1"));
    EXPECT_FALSE (topology["layers"][maxLayers].hasProperty ("sourceSynthWaveTableAudio1"));
}

TEST (PresetFiles, keepAudioInItsPlaceWhateverANameHolds)
{
    // The name holds a real control character and also a backslash followed by text that looks
    // like the escape of that character. Beside it stand 8000 characters of audio, and neither may
    // be mistaken for the other.
    auto state = makeState (R"({"name": "\u0001 D:\\u0001.wav", "audio": ")" + juce::String::repeatedString ("QUJD", 2000) + "\"}");
    const auto before = textOf (readTopology (state));
    writeTopologyAsText (state, juce::JSON::Spacing::multiLine);
    // Compares inside EXPECT_TRUE, so a failure does not print both long texts.
    EXPECT_TRUE (textOf (readTopology (state)) == before);
}
