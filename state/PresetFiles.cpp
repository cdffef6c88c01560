// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetFiles.h"

#include "state/PresetCatalogue.h"
#include "state/PresetContainer.h"
#include "state/PresetDocument.h"
#include "state/PresetManager.h"
#include "state/StateFormat.h"

namespace halcyne
{

namespace
{
constexpr const char* documentVersion = "2";

std::unique_ptr<juce::XmlElement> writeDescription (const PresetDescription& preset, Edition edition)
{
    auto root = std::make_unique<juce::XmlElement> (stateFormat::presetRoot);

    const auto setWhenNotEmpty = [&] (const char* name, const juce::String& text)
    {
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
} // namespace

//==============================================================================
bool savePresetFile (PresetManager& manager, const PresetDescription& preset, const juce::ValueTree& state)
{
    auto stateXml = state.createXml();

    if (preset.name.isEmpty() || stateXml == nullptr)
        return false;

    auto root = writeDescription (preset, manager.getEdition());
    root->addChildElement (stateXml.release());

    const auto file = manager.getFileForName (preset.name);

    if (! writePresetContainer (file, root->toString(), {}))
        return false;

    manager.setCurrent ({ .name = preset.name.substring (0, PresetDescription::maxNameLength),
                          .notes = preset.notes.substring (0, PresetDescription::maxNotesLength),
                          .author = preset.author,
                          .tags = preset.tags,
                          .file = file });
    manager.refreshPresetList();
    return true;
}

bool loadPresetFile (PresetManager& manager, int index, juce::ValueTree& state)
{
    if (! juce::isPositiveAndBelow (index, (int) manager.getEntries().size()))
        return false;

    const auto file = manager.getEntries()[(size_t) index].file;
    const auto container = readPresetContainer (file);
    const PresetDocument document (container.ok ? container.xml : juce::String());

    if (document.getState() == nullptr)
        return false;

    state = juce::ValueTree::fromXml (*document.getState());
    manager.setCurrent ({ .name = document.getName (file),
                          .notes = document.getRoot().getStringAttribute ("notes"),
                          .author = document.getAuthor(),
                          .tags = document.getTags(),
                          .file = file });
    return true;
}

} // namespace halcyne
