// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/PanelFiles.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace halcyne
{

using Flags = juce::FileBrowserComponent::FileChooserFlags;

void PanelFiles::chooseToOpen (const Request& request, Callback callback)
{
    // A copy, as the request is const and only the patterns change: "*.wav;*.flac" becomes
    // "*.wav;*.flac;*.WAV;*.FLAC".
    auto wanted = request;

    // Some systems' dialogues tell "AMEN.WAV" from "*.wav".
    if (juce::File::areFileNamesCaseSensitive())
        wanted.patterns << ";" << request.patterns.toUpperCase();

    choose (wanted,
            Flags::openMode,
            [onChosen = std::move (callback)] (const juce::File& file) {
                // A folder, or a name with no file behind it, ends here without a call.
                if (file.existsAsFile())
                    onChosen (file);
            });
}

void PanelFiles::chooseToSave (const Request& request, Callback callback)
{
    // Unlike opening, this passes on a file that doesn't exist yet, which is the usual case when
    // saving.
    choose (request, Flags::saveMode | Flags::warnAboutOverwriting, std::move (callback));
}

void PanelFiles::choose (const Request& request, int flags, Callback callback)
{
    const auto& start = request.start;
    // A path with an extension inside an existing folder is taken as the suggested name of a file
    // still to be written. Any other path that doesn't exist, an empty one included, gives way to
    // the home directory.
    const bool namesNewFile = start.getFileExtension().isNotEmpty() && start.getParentDirectory().isDirectory();
    const auto place = start.exists() || namesNewFile ? start : juce::File::getSpecialLocation (juce::File::userHomeDirectory);

    // Deleting a chooser closes it, and nobody is called back.
    chooser = std::make_unique<juce::FileChooser> (request.title, place, request.patterns);
    // Returns at once while the dialogue is still open, which is why the chooser is a member and
    // not a local variable.
    chooser->launchAsync (flags | Flags::canSelectFiles,
                          [onChosen = std::move (callback)] (const juce::FileChooser& closed) {
                              // A cancelled dialogue gives an empty file, and then the callback
                              // isn't called.
                              if (const auto file = closed.getResult(); file != juce::File())
                                  onChosen (file);
                          });
}

//==============================================================================
bool FileDropTarget::isOfRightKind (const juce::String& path) const
{
    // The test for an absolute path comes first, because juce::File expects one and a drag can
    // carry other text.
    return juce::File::isAbsolutePath (path) && juce::File (path).hasFileExtension (extensions);
}

bool FileDropTarget::isInterestedInFileDrag (const juce::StringArray& paths)
{
    // One fitting path is enough, judged by its name alone; whether it is a file on disk is
    // checked when it is dropped.
    return std::any_of (paths.begin(), paths.end(), [this] (const auto& path) { return isOfRightKind (path); });
}

void FileDropTarget::filesDropped (const juce::StringArray& paths, int, int)
{
    // The first fitting file is taken and the rest are ignored. A folder with a fitting extension
    // is passed over.
    for (const auto& path : paths)
        if (isOfRightKind (path) && juce::File (path).existsAsFile())
            return fileDropped (juce::File (path));
}

void FileDropTarget::reportFileLoaded (juce::AudioProcessor& processor) const
{
    // The loaded audio is no parameter, so the host is told separately that the state to be saved
    // has changed.
    processor.updateHostDisplay (juce::AudioProcessor::ChangeDetails().withNonParameterStateChanged (true));
    juce::NullCheckedInvocation::invoke (onFileLoaded);
}

} // namespace halcyne
