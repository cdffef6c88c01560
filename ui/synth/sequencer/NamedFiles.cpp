// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sequencer/NamedFiles.h"

#include "plugin/WholeFile.h"
#include "theme/EditorAlerts.h"
#include "ui/editor/SortPathsByFileName.h"

namespace halcyne
{

// Lists, loads and saves text files of a given kind. find() looks in the user's folder and the
// common one, without their subfolders, and sorts the results together; showMenu() offers them and
// passes the choice to load(). Saving goes to the user's folder, from showSaveDialog() through
// save(), which may ask about overwriting, to write(). Menus and dialogs answer later through
// callbacks that hold this object by pointer, so it has to outlive them.
juce::Array<juce::File> NamedFiles::find (const Kind& kind) const
{
    juce::Array<juce::File> files;

    for (const auto& folder : { userFolder, commonFolder })
        files.addArray (folder.findChildFiles (juce::File::findFiles, false, juce::String ("*") + kind.extension));

    sortPathsByFileName (files);
    return files;
}

void NamedFiles::showMenu (const Kind& kind, juce::Component& page, juce::Rectangle<int> key, Loader loader)
{
    const auto files = find (kind);
    juce::PopupMenu menu;
    menu.setLookAndFeel (&page.getLookAndFeel());

    if (files.isEmpty())
        menu.addItem (1, juce::String ("No ") + kind.extension + " files found in the Brontex/Halcyne folders", false);

    for (int i = 0; i < files.size(); ++i)
        menu.addItem (i + 1, files[i].getFileNameWithoutExtension());

    // The list travels with the callback, so that the choice still means the file that was shown
    // if the folders have changed. Numbers start at 1, since 0 means that the menu was dismissed.
    // If the page is gone by then, nothing is loaded.
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (page).withTargetScreenArea (page.localAreaToGlobal (key)),
                        [this, kind, files, loader, safePage = juce::Component::SafePointer (&page)] (int choice) {
                            if (safePage != nullptr && choice > 0)
                                load (kind, files[choice - 1], loader);
                        });
}

void NamedFiles::load (const Kind& kind, const juce::File& file, const Loader& loader)
{
    constexpr juce::int64 largestFile = 1 << 20; // hundreds of times what one needs
    const auto text = isRegularFile (file) && file.getSize() <= largestFile ? file.loadFileAsString() : juce::String();

    // An oversized or unreadable file gives empty text, which ends in the same warning as a
    // refusal by the loader.
    if (! text.containsNonWhitespaceChars() || ! loader (text))
        alerts.warn (juce::String (kind.noun) + " Not Loaded",
                     file.getFileName().quoted() + " is damaged or could not be read.\n\nNothing was changed.");
}

void NamedFiles::showSaveDialog (const Kind& kind, const juce::String& text)
{
    auto dialog = alerts.make (juce::String ("Save ") + kind.noun, kind.prompt);
    dialog->addTextEditor ("name", {}, "Name:");
    dialog->addButton ("Save", 1);
    dialog->addButton ("Cancel", 0);

    // The dialog is given away below and takes the field with it when it goes, so the callbacks
    // watch the field through a pointer that turns null.
    const juce::Component::SafePointer field (dialog->getTextEditor ("name"));
    alerts.show (std::move (dialog),
                 [this, kind, text, field] { save (kind, field != nullptr ? field->getText() : juce::String(), text); });

    // A window can't take the keyboard before it is on the screen.
    constexpr int timeToAppearMilliseconds = 50;
    juce::Timer::callAfterDelay (timeToAppearMilliseconds,
                                 [field] {
                                     if (field != nullptr && field->isShowing())
                                         field.getComponent()->grabKeyboardFocus();
                                 });
}

void NamedFiles::save (const Kind& kind, const juce::String& typedName, const juce::String& text)
{
    // Removing forbidden characters can bare a space, as in "/ Lead", so the name is trimmed a
    // second time.
    const auto name = juce::File::createLegalFileName (typedName.trim()).trim();

    if (name.isEmpty())
        return;

    // Not getChildFile(), for which a name that begins with a tilde is a path of its own.
    const juce::File file (juce::File::addTrailingSeparator (userFolder.getFullPathName()) + name + kind.extension);

    if (! file.existsAsFile())
        return write (kind, file, text);

    const juce::String noun (kind.noun);
    auto question = alerts.make ("Overwrite " + noun,
                                 "A " + noun.fromLastOccurrenceOf (" ", false, false).toLowerCase() + " named " + name.quoted() + " already exists.\nDo you wish to overwrite it?",
                                 juce::MessageBoxIconType::WarningIcon);
    question->addButton ("Overwrite", 1);
    question->addButton ("Cancel", 0);
    alerts.show (std::move (question), [this, kind, file, text] { write (kind, file, text); });
}

void NamedFiles::write (const Kind& kind, const juce::File& file, const juce::String& text)
{
    const auto writeText = [&] (juce::OutputStream& stream) { return stream.writeText (text, false, false, "\r\n"); };

    // The order matters: the folder is created before the file is written, and a failure skips the
    // rest. A folder with the file's name gets this far, because existsAsFile() is false for it.
    if (file.isDirectory() || userFolder.createDirectory().failed() || ! writeWholeFile (file, writeText))
        alerts.warn (juce::String (kind.noun) + " Not Saved",
                     file.getFileName().quoted() + " could not be written to\n" + userFolder.getFullPathName());
}

} // namespace halcyne
