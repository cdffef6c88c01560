// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/saving/HostChunk.h"

#include "plugin/services/SavedPaths.h"
#include "plugin/services/StateValues.h"
#include "processor/saving/PatchRestorer.h"
#include "processor/saving/PatchWriter.h"
#include "processor/TransformerProcessor.h"
#include "state/StateFormat.h"
#include "state/TextParsing.h"
#include "state/TopologyDocument.h"

namespace halcyne
{

namespace
{
// Converts between the live processor and the block of bytes that a host stores. writeHostChunk()
// captures everything in one tree and wraps its XML; readHostChunk() unwraps and parses first, and
// touches the processor only once that has worked. The current preset is chosen before the patch
// is restored, and whether the patch counts as changed is decided near the end, from the stored
// mark and the preset that was found.
constexpr const char* presetName = "presetName";
constexpr const char* presetFile = "presetFile";

/** Set when the patch differs from its preset, so that it lives in this project only. */
constexpr const char* unsaved = "unsaved";

/** The framework's wrapper around XML: a magic number, the text's length, the text and a zero byte. */
constexpr int headerSize = 8;
constexpr juce::uint32 headerMagic = 0x21324356; // "VC2!"

// Only flags that are set get written: with just layer 2 muted, the element holds mute2 alone. The
// reader takes a missing one as false.
void writeSoloAndMute (juce::ValueTree& state, const TransformerProcessor& processor)
{
    juce::ValueTree element ("LayerSoloMute");

    for (int i = 0; i < maxLayers; ++i)
    {
        if (processor.isLayerSoloed (i))
            element.setProperty ("solo" + juce::String (i), true, nullptr);

        if (processor.isLayerMuted (i))
            element.setProperty ("mute" + juce::String (i), true, nullptr);
    }

    state.appendChild (element, nullptr);
}

void readSoloAndMute (const juce::ValueTree& state, TransformerProcessor& processor)
{
    // Without this element each property reads as void, so all layers lose their solo and mute
    // rather than keep those from before.
    const auto element = state.getChildWithName ("LayerSoloMute");

    for (int i = 0; i < maxLayers; ++i)
    {
        processor.setLayerSoloed (i, readBool (element["solo" + juce::String (i)], false));
        processor.setLayerMuted (i, readBool (element["mute" + juce::String (i)], false));
    }
}

/** Names the preset again only when its file is still there. */
void readCurrentPreset (const juce::ValueTree& state, PresetManager& presets)
{
    const auto name = state[presetName].toString();
    const auto path = state[presetFile].toString();

    // No such property at all means that only a name was stored, so there is no file to check. An
    // empty path, by contrast, goes on below and leads to the init preset.
    if (! state.hasProperty (presetFile))
    {
        if (name.isNotEmpty())
            presets.selectPresetByName (name);

        return;
    }

    const bool exists = name.isNotEmpty() && savedPaths::absolute (path).existsAsFile();
    presets.selectPresetByName (exists ? name : initPresetName);
    presets.setCurrentPresetFile (exists ? path : juce::String());
}

/** Its file may have been renamed or deleted, or lie on another machine. */
bool hasLostItsPreset (const juce::ValueTree& state, const PresetManager& presets)
{
    const auto name = state[presetName].toString();
    const bool hadPreset = state[presetFile].toString().isNotEmpty() || (name.isNotEmpty() && name != initPresetName);
    // Asks for the preset that is current now, so readCurrentPreset() has to run first. If the
    // file of a named preset is gone, that has chosen the init preset with an empty path, and this
    // returns true.
    return hadPreset && ! presets.getCurrent().file.existsAsFile();
}

juce::ValueTree captureProject (TransformerProcessor& processor)
{
    // Held until the return, so that patch, preset, dirty mark and mutes are all gathered within
    // one edit.
    const PatchEdit reading (processor.getNotifier());
    const auto preset = processor.getPresetManager().getCurrent();
    auto state = PatchWriter (processor).write();

    state.setProperty (presetName, preset.name, nullptr);
    state.setProperty (presetFile, preset.file.getFullPathName(), nullptr);

    if (processor.isDirty())
        state.setProperty (unsaved, true, nullptr);

    writeEditorView (state, processor.getEditorView());
    writeSoloAndMute (state, processor);
    return state;
}

std::unique_ptr<juce::XmlElement> unwrap (const void* data, int size, juce::String& error)
{
    const auto* bytes = static_cast<const char*> (data);

    // The size is tested first, so the magic number is read only if its bytes are there. The error
    // text stays as the caller set it.
    if (size <= headerSize || juce::ByteOrder::littleEndianInt (bytes) != headerMagic)
        return {};

    // The stored length may claim more than there is: of 100 bytes at most 92 are read, even if
    // the header says 5000.
    const auto length = juce::jmin (juce::ByteOrder::littleEndianInt (bytes + 4), (juce::uint32) (size - headerSize));
    return parseXmlText (juce::String::fromUTF8 (bytes + headerSize, (int) length), &error);
}
} // namespace

//==============================================================================
void writeHostChunk (TransformerProcessor& processor, juce::MemoryBlock& destination)
{
    auto state = captureProject (processor);
    // XML attributes hold only text, so the topology's objects have to become text before
    // createXml().
    writeTopologyAsText (state, juce::JSON::Spacing::multiLine);
    juce::AudioProcessor::copyXmlToBinary (*state.createXml(), destination);
}

juce::Result readHostChunk (TransformerProcessor& processor, const void* data, int size)
{
    // The reason given if the wrapper doesn't fit and no parser gets to set a better one.
    juce::String error (stateFormat::damaged);
    juce::ValueTree state;
    const auto xml = unwrap (data, size, error);

    if (const auto result = xml != nullptr ? readSavedPatch (*xml, state) : juce::Result::fail (error); result.failed())
        return result;

    readEditorView (state, processor.getEditorView());
    readCurrentPreset (state, processor.getPresetManager());

    const PatchEdit edit (processor.getNotifier());
    PatchRestorer (processor).restore (state);
    // Goes after the restore, as the flags belong to the layers it brings.
    readSoloAndMute (state, processor);

    // The chunk holds the whole patch, so a lost preset doesn't change the sound. But no preset
    // file has this patch any more, hence it counts as changed.
    if (readBool (state[unsaved], false) || hasLostItsPreset (state, processor.getPresetManager()))
        processor.markDirtyWithoutHost();

    processor.getModulation().restModWheel();
    return juce::Result::ok();
}

} // namespace halcyne
