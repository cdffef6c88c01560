// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetFiles.h"

#include "state/EmbeddedAudio.h"
#include "state/PresetDocument.h"
#include "state/PresetManager.h"
#include "state/StateFormat.h"
#include "state/TopologyDocument.h"

namespace halcyne
{

namespace
{
// Turns a patch into a preset file and back. Saving moves the audio out of a copy of the topology
// into blobs, wraps the rest as XML in a description, and hands both to the container writer;
// loading goes the opposite way and puts the audio back into the state. In both directions the
// manager's current preset changes only after the steps that report failure have succeeded.
constexpr const char* documentVersion = "2";

std::unique_ptr<juce::XmlElement> writeDescription (const PresetDescription& preset, Edition edition)
{
    auto root = std::make_unique<juce::XmlElement> (stateFormat::presetRoot);

    // An empty text leaves no attribute, so that PresetDocument::getAuthor falls back to its
    // default; an empty attribute would be returned as it is.
    const auto setWhenNotEmpty = [&] (const char* name, const juce::String& text) {
        if (text.isNotEmpty())
            root->setAttribute (name, text);
    };

    root->setAttribute ("name", preset.name.substring (0, PresetDescription::maxNameLength));
    root->setAttribute ("category", preset.category);
    root->setAttribute ("favourite", "0");
    root->setAttribute ("version", documentVersion);
    root->setAttribute (stateFormat::savedWithVersion, productVersion);
    root->setAttribute ("mode", identityOf (edition).modeWord);
    setWhenNotEmpty ("notes", preset.notes.substring (0, PresetDescription::maxNotesLength));
    setWhenNotEmpty ("author", preset.author.substring (0, PresetDescription::maxAuthorLength));
    setWhenNotEmpty ("tags", preset.tags.joinIntoString (","));
    return root;
}

CurrentPreset describe (const PresetDocument& document, const juce::File& file)
{
    // A bare patch says nothing of itself, so its name comes from the file: "Pad.hcpreset" becomes
    // "Pad".
    if (! document.hasDescription())
        return { .name = file.getFileNameWithoutExtension(), .file = file };

    return { .name = document.getName (file),
             .notes = document.getRoot().getStringAttribute ("notes"),
             .author = document.getAuthor(),
             .tags = document.getTags(),
             .file = file };
}
} // namespace

//==============================================================================
bool savePresetFile (PresetManager& manager, const PresetDescription& preset, const juce::ValueTree& state, juce::String* error)
{
    const auto topology = readTopology (state).clone(); // the state keeps its audio

    if (preset.name.isEmpty() || topology.isVoid())
        return false;

    PresetBlobs blobs;
    moveAudioIntoBlobs (topology, blobs);

    // The caller's state stays as it is: a copy gets the topology without audio, and only then is
    // that turned into text for the XML.
    auto withoutAudio = state.createCopy();
    setTopology (withoutAudio, topology);
    writeTopologyAsText (withoutAudio, juce::JSON::Spacing::singleLine);

    auto root = writeDescription (preset, manager.getEdition());
    root->addChildElement (withoutAudio.createXml().release());
    const auto file = manager.getFileForName (preset.name);

    if (! writePresetContainer (file, root->toString(), blobs, error))
        return false;

    // Current first, then the list: the refresh in presetWasWritten looks up the current file and
    // so finds its index.
    manager.setCurrent ({ .name = preset.name.substring (0, PresetDescription::maxNameLength),
                          .notes = preset.notes.substring (0, PresetDescription::maxNotesLength),
                          .author = preset.author,
                          .tags = preset.tags,
                          .file = file });
    manager.presetWasWritten (file);
    return true;
}

juce::Result loadPresetFile (PresetManager& manager, int index, juce::ValueTree& state)
{
    // A position outside the list gives an empty File, which fails the next check just as a
    // deleted one does.
    const auto file =
        juce::isPositiveAndBelow (index, manager.getEntries().size()) ? manager.getEntries()[(size_t) index].file : juce::File();

    if (! file.existsAsFile())
        return juce::Result::fail ("Its file is no longer there.");

    // This message stands unless the parser replaces it; it also serves for a text that parses but
    // holds no patch.
    juce::String error (stateFormat::damaged);
    const auto container = readPresetContainer (file);
    const PresetDocument document (container.ok ? container.xml : juce::String(), &error);
    const auto* saved = document.getState();

    if (const auto result = saved != nullptr ? readSavedPatch (*saved, state) : juce::Result::fail (error); result.failed())
        return result;

    // Only now does the state hold the topology that the chunks belong to.
    moveAudioOutOfBlobs (readTopology (state), container.blobs);
    manager.setCurrent (describe (document, file));
    return juce::Result::ok();
}

} // namespace halcyne
