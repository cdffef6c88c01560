// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetFileActions.h"

#include "plugin/services/SavedPaths.h"
#include "plugin/WholeFile.h"
#include "state/PresetContainer.h"
#include "state/PresetManager.h"
#include "state/StateFormat.h"
#include "state/TextParsing.h"

namespace halcyne
{

namespace
{
// Changes preset files on disk and keeps the manager's list in step. The file is dealt with first
// and the list only after success, so a failed write or deletion leaves the list as it was. Export
// leaves the manager unchanged and counts the outcome file by file.
bool writeFavourite (const juce::File& file, bool favourite)
{
    // The audio is read too, since the file is replaced whole and the chunks must go back into it.
    const auto container = readPresetContainer (file);
    const auto root = container.ok ? parseXmlText (container.xml) : nullptr;

    if (root == nullptr)
        return false;

    if (! root->hasTagName (stateFormat::presetRoot))
        return true; // an old file, which has no place for it

    root->setAttribute ("favourite", favourite ? "1" : "0");
    return writePresetContainer (file, root->toString(), container.blobs);
}

bool copyOver (const juce::File& source, const juce::File& target)
{
    if (source == target)
        return true;

    juce::FileInputStream in (source);
    // -1 copies to the end. Comparing the count with the length makes a copy that stopped short
    // fail.
    return in.openedOk() && writeWholeFile (target, [&] (juce::OutputStream& out) {
               return out.writeFromInputStream (in, -1) == in.getTotalLength();
           });
}
} // namespace

bool setPresetFavourite (PresetManager& manager, int index, bool favourite)
{
    // The index isn't checked here, so it must come from the current list.
    const auto& entry = manager.getEntries()[(size_t) index];

    if (! entry.isFactory && ! writeFavourite (entry.file, favourite))
        return false;

    manager.markFavourite (index, favourite);
    return true;
}

bool deletePresetFile (PresetManager& manager, const juce::File& file)
{
    const bool isOwn = file.getParentDirectory() == manager.getUserFolder();

    if (! (isOwn && file.existsAsFile() && file.deleteFile()))
        return false;

    if (manager.getCurrent().file == file)
        manager.setCurrent ({});

    manager.refreshPresetList();
    return true;
}

PresetExport exportPresetFiles (const PresetManager& manager, const juce::File& folder)
{
    // Without a folder nothing is copied and each preset counts as failed: five presets give 0
    // exported and 5 failed.
    const bool hasFolder = folder.createDirectory().wasOk();
    PresetExport result;

    for (const auto& file : findPresetFiles (manager.getUserFolder()))
        ++(hasFolder && copyOver (file, savedPaths::within (folder, file.getFileName())) ? result.numExported : result.numFailed);

    return result;
}

} // namespace halcyne
