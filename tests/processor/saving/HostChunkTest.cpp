// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/TransformerProcessor.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/PlayingProcessor.h"

using namespace halcyne;

namespace
{
// Checks what a host's chunk brings back, what a sparse one leaves alone, and that a foreign or
// damaged one changes nothing. Most tests save with getStateInformation() and hand the bytes to
// setStateInformation() of the same or another processor. restore() instead writes a state by
// hand, with two empty layers, to which a test adds attributes of the root and further elements.
// Both go in as raw XML and must be well formed, since the parsed document is used without a
// check.
void restore (TransformerProcessor& processor, const juce::String& rootAttributes, const juce::String& elements)
{
    juce::MemoryBlock chunk;
    const auto xml =
        juce::parseXML ("<TRANSFORMER_STATE " + rootAttributes + "><Topology json=\"{&quot;layers&quot;: [{}, {}]}\"/>" + elements
                        + "</TRANSFORMER_STATE>");
    juce::AudioProcessor::copyXmlToBinary (*xml, chunk);
    processor.setStateInformation (chunk.getData(), (int) chunk.getSize());
}
} // namespace

TEST (HostChunk, keepsTheEditorsViewAndTheLayersSwitches)
{
    TransformerProcessor saved (Edition::effect), restored (Edition::effect);
    // The second layer has to exist before it can be soloed.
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
    // The chunk is a mark of 4 bytes, a little-endian length of 4 bytes, the text and a closing
    // zero, so the length is the whole size less 4 + 4 + 1 = 9.
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (bytes + 4), chunk.getSize() - 9);
    restored.setStateInformation (chunk.getData(), (int) chunk.getSize());

    // A reference, so the checks after the second restore see the new values without fetching the
    // view again.
    const auto& copy = restored.getEditorView();
    EXPECT_EQ (copy.width, 1200);
    EXPECT_EQ (copy.focusedSlot, 3);
    EXPECT_TRUE (copy.showsInput && copy.showsTransformer && ! copy.showsBackdrop);
    EXPECT_TRUE (restored.isLayerSoloed (1) && restored.isLayerMuted (0) && ! restored.isLayerMuted (1));

    restored.getEditorView().visualiserView = 2;
    // This chunk says nothing of the window, the view or the switches. The size stays as it was,
    // whereas the visualiser, the input, the backdrop and the solo switch go back to their
    // defaults.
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
    // Gives the name, a space, the file's name and a star if the patch is unsaved. "Init *" is
    // therefore the unsaved Init without a file.
    const auto currentAfter = [&] (const juce::String& attributes) {
        restore (processor, attributes, {});
        return presets.getCurrent().name + " " + presets.getCurrent().file.getFileName() + (processor.isDirty() ? "*" : "");
    };

    EXPECT_EQ (currentAfter ("presetName=\"Bass\" presetFile=\"" + file.getFullPathName() + "\""), "Bass Bass.hcpreset");
    // This chunk does not mention Bass, so the name can only be left from the call before. The
    // order of these lines matters.
    EXPECT_EQ (currentAfter ("presetName=\"\""), "Bass Bass.hcpreset");
    EXPECT_EQ (currentAfter ("presetName=\"Bass\" presetFile=\"C:\\Bass.hcpreset\""), "Init *") << "the patch is in this project only";
    // A name without a path is enough to find the preset again, unlike a path that leads nowhere.
    EXPECT_EQ (currentAfter ("presetName=\"Bass\""), "Bass Bass.hcpreset");
    EXPECT_EQ (currentAfter ("presetName=\"Init\" presetFile=\"\""), "Init ");
    // The list is not refreshed afterwards. The preset is still named, but with its file gone the
    // patch counts as unsaved.
    file.deleteFile();
    EXPECT_EQ (currentAfter ("presetName=\"Bass\""), "Bass Bass.hcpreset*");
}

TEST (HostChunk, remembersThatThePatchIsInNoPreset)
{
    struct Host final : juce::AudioProcessorListener
    {
        void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override {}
        void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails& details) override
        {
            // Collects over all calls, so a later change of another kind cannot wipe out an
            // earlier request.
            isAskedToSave |= details.nonParameterStateChanged;
        }

        bool isAskedToSave = false;
    };

    TransformerProcessor saved (Edition::effect), restored (Edition::effect);

    // The unsaved round comes first, so the second one also shows that a clean state clears the
    // mark that the first has left.
    for (const bool isDirty : { true, false })
    {
        juce::MemoryBlock chunk;
        Host host;
        isDirty ? saved.markDirty() : saved.markClean();
        saved.getStateInformation (chunk);
        // Listens during the restore only, and is removed before the host goes out of scope at the
        // end of the round.
        restored.addListener (&host);
        restored.setStateInformation (chunk.getData(), (int) chunk.getSize());
        restored.removeListener (&host);
        EXPECT_EQ (restored.isDirty(), isDirty);
        // A host may take this kind of change as a reason to mark the project as modified, which
        // merely opening it must not do.
        EXPECT_FALSE (host.isAskedToSave);
    }
}

TEST (HostChunk, changesNothingWhenItIsForeignOrDamaged)
{
    TransformerProcessor processor (Edition::effect);
    processor.getEditorView().width = 500;
    const int version = processor.getTopologyVersion();
    // Stands in the first three texts as a probe: had any part of them been applied before the
    // refusal, the width would no longer be 500.
    const juce::String view ("<WindowSize width=\"1\" height=\"1\"/>");
    // In turn: a foreign root, no topology, broken JSON, 100000 elements that are never closed,
    // and a million nested arrays. The last two would exhaust the stack of a parser that recurses
    // without a limit.
    const juce::String texts[] { "<OTHER>" + view + "</OTHER>",
                                 "<TRANSFORMER_STATE>" + view + "</TRANSFORMER_STATE>",
                                 "<TRANSFORMER_STATE>" + view + "<Topology json=\"{]\"/></TRANSFORMER_STATE>",
                                 juce::String::repeatedString ("<TRANSFORMER_STATE>", 100000),
                                 "<TRANSFORMER_STATE><Topology json=\"" + juce::String::repeatedString ("[", 1000000) + "\"/></TRANSFORMER_STATE>" };

    for (const auto& text : texts)
    {
        juce::MemoryOutputStream chunk;
        // The chunk is put together by hand because most of these texts could not be parsed to go
        // through copyXmlToBinary(). The length counts bytes, not characters.
        chunk << "VC2!";
        chunk.writeInt ((int) text.getNumBytesAsUTF8());
        chunk << text;
        processor.setStateInformation (chunk.getData(), (int) chunk.getDataSize());
    }

    // A mark, a length of 0 and a single zero byte: a well-formed frame around no text. The next
    // call has no bytes at all.
    processor.setStateInformation ("VC2!\0\0\0\0\0", 9);
    processor.setStateInformation (nullptr, 0);
    EXPECT_EQ (processor.getEditorView().width, 500);
    EXPECT_EQ (processor.getTopologyVersion(), version);
}

TEST (HostChunk, takesTheMostRoutesThatCanBeMadeAndSaysWhyNoMore)
{
    TransformerProcessor processor (Edition::effect);
    auto& modulation = processor.getModulation();
    const ModulationRoute route { .targetSlot = processor.getEngineParamRun (0, 0).start,
                                  .depth = 0.5f,
                                  .muted = true,
                                  .viaKind = ModulationKind::macro,
                                  .scale = 1 };

    // Goes one step past the limit on purpose: the routes get the indices 0 to maxRoutes - 1, and
    // the one after them is refused with -1.
    for (int i = 0; i <= maxRoutes; ++i)
        ASSERT_EQ (modulation.addRoute (route), i < maxRoutes ? i : -1);

    juce::MemoryBlock chunk;
    processor.getStateInformation (chunk);
    modulation.clearRoutes();
    processor.setStateInformation (chunk.getData(), (int) chunk.getSize());
    // An empty refusal means that the state was taken, so a full list is still allowed. One route
    // more, below, is not.
    EXPECT_EQ (processor.takeStateRefusal(), "");

    restore (processor, {}, "<ModRouting>" + juce::String::repeatedString ("<Route/>", maxRoutes + 1) + "</ModRouting>");
    EXPECT_EQ (processor.takeStateRefusal(), "It has more than 4096 modulation routes.");
    EXPECT_EQ ((int) modulation.copyRoutes().size(), maxRoutes);
}

TEST (HostChunk, restsTheModWheel)
{
    PlayingProcessor processor (Edition::instrument);
    const auto wheel = [&] { return processor->getModulation().getSourceValue (ModulationKind::midi, (int) MidiSource::modWheel); };
    processor->getModulation().setExternalSource (MidiSource::modWheel, 1.0f);
    processor.play();
    ASSERT_GT (wheel(), 0.0f);

    // The chunk does not mention the wheel, yet it must come to rest. Rest is -1 here, not 0. A
    // block is played before both readings, so that they show what the processor has made of the
    // change.
    restore (*processor, {}, {});
    processor.play();
    EXPECT_EQ (wheel(), -1.0f);
}

// Each slot that is not stepped gets a random value. The slot is counted up in the condition
// itself, so a stepped parameter is skipped but still uses up its slot: with a start at 10 and a
// stepped second parameter, the third one still gets slot 12.
TEST (HostChunk, bringsEveryValueBackToItsLastDigit)
{
    TransformerProcessor saved (Edition::instrument), restored (Edition::instrument);
    // The fixed seed gives the same values in each run, so a failure can be repeated.
    juce::Random random (1);

    for (const auto* id : { "lpf", "phaser", "delay" })
        saved.addEngine (0, id);

    // Hosts show any value of a slot, but those that stand for whole numbers come back as these.
    for (const auto& allocation : saved.getPatch().getAllocator().allocations)
        for (int slot = allocation.start; const auto& parameter : allocation.descriptors)
            if (auto& held = saved.getHostParameters().pool (slot++); ! parameter.isStepped())
                held.setValueNotifyingHost (0.01f + 0.99f * random.nextFloat());

    juce::MemoryBlock chunk;
    saved.getStateInformation (chunk);
    restored.setStateInformation (chunk.getData(), (int) chunk.getSize());

    // Compares the whole pool, unused slots included, and without tolerance: a value written with
    // too few digits fails.
    for (int slot = 0; slot < numPoolSlots; ++slot)
        EXPECT_EQ (restored.getHostParameters().poolValue (slot), saved.getHostParameters().poolValue (slot))
            << saved.getHostParameters().pool (slot).getName (100);
}
