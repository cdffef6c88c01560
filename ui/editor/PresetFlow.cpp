// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/PresetFlow.h"

#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"
#include "state/PresetFiles.h"
#include "theme/EditorAlerts.h"

namespace halcyne
{

// Carries out what the user does with presets: stepping, loading, starting afresh, undoing,
// browsing, saving and deleting. Whatever replaces the patch goes through changePatch(), so the
// editor hears of it before and after. The browser exists just while it is open, and its callbacks
// lead back into the methods here. Saving and deleting bring the library up to date first and then
// report through onPresetsChanged.
PresetFlow::PresetFlow (juce::Component& e, DesignSystem& t, TransformerProcessor& p, GlobalSettings& s, EditorAlerts& a)
    : editor (e), theme (t), processor (p), settings (s), alerts (a), saver (p, s, a)
{
    saver.onSaved = [this] { presetSaved(); };
}

PresetManager& PresetFlow::presets() const
{
    return processor.getPresetManager();
}

void PresetFlow::rescanPresetLibrary()
{
    library.listPresetFiles (presets().getUserFolder(), presets().getFactoryFolder());
    juce::NullCheckedInvocation::invoke (onPresetsChanged);
}

void PresetFlow::promptUnsavedChanges (std::function<void()> action)
{
    // Without unsaved changes the action runs before this returns. Otherwise the alert takes it
    // over and this returns first, so the action must not refer to the caller's locals.
    if (! processor.isDirty())
    {
        action();
        return;
    }

    auto question = alerts.make ("Unsaved Changes",
                                 "You have unsaved changes to " + presets().getCurrent().name.quoted()
                                     + ".\n\nDiscard your changes and continue, or cancel and save them first?",
                                 juce::MessageBoxIconType::WarningIcon);
    question->addButton ("Discard and continue", 1);
    question->addButton ("Cancel", 0);
    alerts.show (std::move (question), std::move (action));
}

//==============================================================================
int PresetFlow::findNeighbour (int direction) const
{
    const auto order = presets().getSortedPresetIndices (presets().getFilter().category);

    if (order.empty())
        return -1;

    const auto current = std::find (order.begin(), order.end(), presets().getCurrent().index);

    // The current preset may be outside the filtered category; stepping either way then starts at
    // the first one listed.
    if (current == order.end())
        return order.front();

    const auto size = (int) order.size();
    // Wraps at both ends. Adding the size keeps the remainder from being negative: with 5 presets,
    // stepping back from the first gives (0 - 1 + 5) % 5 = 4. The result is an index into the
    // entries, not a place in the sorted order.
    return order[(size_t) (((int) std::distance (order.begin(), current) + direction + size) % size)];
}

bool PresetFlow::haveNeighboursChanged()
{
    // Holds what the neighbours' names depend on. Each call stores it for the next, so a change is
    // reported once.
    const Place place { presets().getListVersion(), presets().getCurrent().index, PresetManager::presetSortMode, presets().getFilter() };
    return std::exchange (lastPlace, place) != place;
}

juce::String PresetFlow::getNeighbourName (int direction) const
{
    const int index = findNeighbour (direction);
    // An empty list has no neighbour and gives an empty name.
    return index >= 0 ? presets().getEntries()[(size_t) index].name : juce::String();
}

void PresetFlow::stepPreset (int direction)
{
    loadPreset (findNeighbour (direction));
}

void PresetFlow::loadPreset (int entryIndex)
{
    // Kept so that the preset shown as current can be put back if the state turns out not to be
    // restorable.
    const auto previous = presets().getCurrent();
    juce::ValueTree state;

    // A file that can't be loaded ends here, before the editor is told of any change.
    if (! loadPresetFile (presets(), entryIndex, state))
        return;

    changePatch (
        [&]
        {
            if (processor.restoreStateTree (state))
                restModWheel();
            else
                presets().setCurrent (previous);
        });

    if (browser != nullptr)
        browser->refreshRowHighlights();
}

void PresetFlow::initPatch()
{
    // Comes before the reset, so that undoing brings back the patch as it was.
    processor.pushUndoState();
    changePatch (
        [this]
        {
            processor.resetToInit();
            restModWheel();
        });
}

void PresetFlow::undo()
{
    if (processor.canUndo())
        changePatch ([this] { processor.undo(); });
}

void PresetFlow::redo()
{
    if (processor.canRedo())
        changePatch ([this] { processor.redo(); });
}

void PresetFlow::changePatch (const std::function<void()>& change)
{
    juce::NullCheckedInvocation::invoke (onBeforePatchChange);
    change();
    // Follows even when a preset's state was refused, so each onBeforePatchChange gets its
    // counterpart.
    juce::NullCheckedInvocation::invoke (onPatchChanged);
}

//==============================================================================
void PresetFlow::openPresetBrowser (bool mayDiscardChanges)
{
    // An open browser stays as it is and keeps the mayDiscardChanges it was opened with.
    if (browser != nullptr)
        return;

    browser = std::make_unique<PresetBrowserComponent> (presets(), theme);
    browser->rememberedAuthor = settings.getPresetAuthor();
    // Connected before it is shown and filled, so that nothing it reports gets lost.
    connectBrowser (mayDiscardChanges);
    editor.addAndMakeVisible (*browser);
    editorResized();
    browser->rebuildPresetRows (true);
    // A component can take the keyboard focus only once it is showing, so this comes last.
    browser->grabKeyboardFocus();
}

void PresetFlow::openPresetBrowserToSave()
{
    openPresetBrowser (false);
    // There is a browser by now, whether it was just made or already open. One made here asks
    // before a chosen preset replaces unsaved changes.
    browser->setSaveMode();
}

void PresetFlow::closePresetBrowser()
{
    browser.reset();
}

void PresetFlow::editorResized()
{
    if (browser != nullptr)
        browser->setBounds (editor.getLocalBounds());
}

void PresetFlow::connectBrowser (bool mayDiscardChanges)
{
    // The browser posts some calls, which may arrive after the editor has closed.
    const auto whileOpen = [this] (auto action)
    {
        // The check is on the editor while the action uses this object, so this object must last
        // as long as the editor. The arguments are generic because the callbacks take different
        // ones.
        return [safeEditor = juce::Component::SafePointer (&editor), action] (const auto&... arguments)
        {
            if (safeEditor != nullptr)
                action (arguments...);
        };
    };

    browser->onClose = whileOpen ([this] { closePresetBrowser(); });
    browser->onSave = whileOpen ([this] (const PresetDescription& preset) { saver.save (preset); });
    browser->onPresetDeleted = whileOpen ([this] (const juce::String& name) { presetDeleted (name); });
    browser->onFavouritesChanged = whileOpen ([this] { juce::NullCheckedInvocation::invoke (onPresetsChanged); });
    browser->onPresetChosen = whileOpen (
        [this, mayDiscardChanges] (int entryIndex)
        {
            // True loads the chosen preset at once; false goes through the question about unsaved
            // changes.
            if (mayDiscardChanges)
                loadPreset (entryIndex);
            else
                promptUnsavedChanges ([this, entryIndex] { loadPreset (entryIndex); });
        });
}

void PresetFlow::presetSaved()
{
    const auto current = presets().getCurrent();
    // The library comes before the callback, whose listeners may look things up in it.
    library.reindexPresetFile (current.file, current.name);
    juce::NullCheckedInvocation::invoke (onPresetsChanged);

    // The browser's own button may have led here.
    juce::MessageManager::callAsync (
        [this, safeEditor = juce::Component::SafePointer (&editor)]
        {
            if (safeEditor != nullptr)
                closePresetBrowser();
        });
}

void PresetFlow::presetDeleted (const juce::String& name)
{
    // Entries are removed by name, so those of another preset with the same name go too and are
    // added again below. The deleted preset must already be gone from the manager's list, or it
    // would be indexed again.
    library.removeLibraryEntriesOfFile (name);

    // A factory preset may have been hidden by it.
    for (const auto& entry : presets().getEntries())
        if (entry.name == name)
            library.reindexPresetFile (entry.file, name);

    juce::NullCheckedInvocation::invoke (onPresetsChanged);
}

/** A new patch starts with the wheel at rest, wherever the last one left it. */
void PresetFlow::restModWheel()
{
    // Only an instrument has its wheel reset. Undo and redo don't come through here and leave the
    // wheel alone.
    if (! processor.isInstrument())
        return;

    constexpr float rest = -1.0f;
    processor.getModulation().setExternalSource (MidiSource::modWheel, rest);
    processor.getModulation().snapExternalSource (MidiSource::modWheel);
}

} // namespace halcyne
