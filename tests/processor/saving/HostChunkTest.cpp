// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/TransformerProcessor.h"
#include "tests/state/PresetFixture.h"

using namespace halcyne;

namespace
{
void restore (TransformerProcessor& processor, const juce::String& rootAttributes, const juce::String& elements)
{
    juce::MemoryBlock chunk;
    const auto xml = juce::parseXML ("<TRANSFORMER_STATE " + rootAttributes + "><Topology json=\"{&quot;layers&quot;: [{}, {}]}\"/>" + elements
                                     + "</TRANSFORMER_STATE>");
    juce::AudioProcessor::copyXmlToBinary (*xml, chunk);
    processor.setStateInformation (chunk.getData(), (int) chunk.getSize());
}
} // namespace

TEST (HostChunk, keepsTheEditorsViewAndTheLayersSwitches)
{
    TransformerProcessor saved (Edition::effect), restored (Edition::effect);
    saved.addLayer();
    saved.setLayerSoloed (1, true);
    saved.setLayerMuted (0, true);
    auto& view = saved.getEditorView();
    view.width = 1200;
    view.height = 800;
    view.focusedSlot = 3;
    view.showsInput = true;
    view.showsBackdrop = false;

    juce::MemoryBlock chunk;
    saved.getStateInformation (chunk);
    const auto* bytes = static_cast<const char*> (chunk.getData());
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (bytes + 4), chunk.getSize() - 9);
    restored.setStateInformation (chunk.getData(), (int) chunk.getSize());

    const auto& copy = restored.getEditorView();
    EXPECT_EQ (copy.width, 1200);
    EXPECT_EQ (copy.focusedSlot, 3);
    EXPECT_TRUE (copy.showsInput && copy.showsTransformer && ! copy.showsBackdrop);
    EXPECT_TRUE (restored.isLayerSoloed (1) && restored.isLayerMuted (0) && ! restored.isLayerMuted (1));

    restored.getEditorView().visualiserView = 2;
    restore (restored, {}, "<VisualiserButtons/>");
    EXPECT_EQ (copy.width, 1200) << "no size, no change";
    EXPECT_EQ (copy.visualiserView, 0);
    EXPECT_TRUE (! copy.showsInput && copy.showsBackdrop);
    EXPECT_FALSE (restored.isLayerSoloed (1));
}

TEST (HostChunk, namesThePresetAgainWhenItsFileIsThere)
{
    TransformerProcessor processor (Edition::effect);
    auto& presets = processor.getPresetManager();
    const auto file = PresetFixture::write (presets.getUserFolder(), "Bass.hcpreset", "name=\"Bass\"");
    presets.refreshPresetList();
    const auto currentAfter = [&] (const juce::String& attributes)
    {
        restore (processor, attributes, {});
        return presets.getCurrent().name + " " + presets.getCurrent().file.getFileName();
    };

    EXPECT_EQ (currentAfter ("presetName=\"Bass\" presetFile=\"" + file.getFullPathName() + "\""), "Bass Bass.hcpreset");
    EXPECT_EQ (currentAfter ("presetName=\"\""), "Bass Bass.hcpreset");
    EXPECT_EQ (currentAfter ("presetName=\"Bass\" presetFile=\"C:\\Bass.hcpreset\""), "Init ");
    EXPECT_EQ (currentAfter ("presetName=\"Bass\""), "Bass Bass.hcpreset");
    file.deleteFile();
}

TEST (HostChunk, changesNothingWhenItIsForeignOrDamaged)
{
    TransformerProcessor processor (Edition::effect);
    processor.getEditorView().width = 500;
    const int version = processor.getTopologyVersion();
    const juce::String view ("<WindowSize width=\"1\" height=\"1\"/>");
    const juce::String texts[] { "<OTHER>" + view + "</OTHER>",
                                 "<TRANSFORMER_STATE>" + view + "</TRANSFORMER_STATE>",
                                 "<TRANSFORMER_STATE>" + view + "<Topology json=\"{]\"/></TRANSFORMER_STATE>",
                                 juce::String::repeatedString ("<TRANSFORMER_STATE>", 100000),
                                 "<TRANSFORMER_STATE><Topology json=\"" + juce::String::repeatedString ("[", 1000000) + "\"/></TRANSFORMER_STATE>" };

    for (const auto& text : texts)
    {
        juce::MemoryOutputStream chunk;
        chunk << "VC2!";
        chunk.writeInt ((int) text.getNumBytesAsUTF8());
        chunk << text;
        processor.setStateInformation (chunk.getData(), (int) chunk.getDataSize());
    }

    processor.setStateInformation ("VC2!\0\0\0\0\0", 9);
    processor.setStateInformation (nullptr, 0);
    EXPECT_EQ (processor.getEditorView().width, 500);
    EXPECT_EQ (processor.getTopologyVersion(), version);
}
