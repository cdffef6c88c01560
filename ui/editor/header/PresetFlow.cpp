// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/header/PresetFlow.h"

#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"
#include "state/PresetFiles.h"
#include "theme/EditorAlerts.h"

namespace halcyne
{

// Carries out changes of the whole patch and keeps the preset browser, the saver and the library
// in step with them. Loading, init, undo and redo pass through changePatch(), which puts two
// callbacks around the change. The entries and the index of the current one come from the preset
// manager and are asked for anew, as indices may shift when the list changes. The browser exists
// only while it is open and reports back through the functions set in connectBrowser(); a finished
// save arrives through onSaved.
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
    presets().refreshPresetList();
    presetsChanged();
}

void PresetFlow::tick()
{
    // Read before update(), so that a difference afterwards means that this very update changed
    // the list.
    const int listVersion = presets().getListVersion();
    presets().update();

    if (presets().getListVersion() != listVersion)
    {
        presetsChanged();

        if (browser != nullptr)
            browser->rebuildPresetRows (true);
    }

    if (const auto reason = processor.takeStateRefusal(); reason.isNotEmpty())
        alerts.warn ("Patch Not Restored", "The patch in the host's project could not be read.\n\n" + reason);
}

void PresetFlow::presetsChanged()
{
    // The library comes first, so that whoever reads getLibrary() in the callback finds the new
    // list.
    library.listPresetFiles (presets());
    juce::NullCheckedInvocation::invoke (onPresetsChanged);
}

// With unsaved changes the action may run after this has returned, so it must own what it uses.
void PresetFlow::promptUnsavedChanges (std::function<void()> action)
{
    // Another instance may have deleted the preset, so that the patch is in no file any more.
    if (const auto file = presets().getCurrent().file; file != juce::File() && ! file.existsAsFile())
        processor.markDirty();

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
std::vector<int> PresetFlow::findNeighbours (int direction) const
{
    auto order = presets().getSortedPresetIndices (presets().getFilter().category);
    const int current = presets().getCurrent().index;

    // When the filter leaves the current preset out, the list stays as it is, and both directions
    // start at its first entry.
    if (std::ranges::find (order, current) == order.end())
        return order;

    if (direction < 0)
        std::ranges::reverse (order);

    // Puts the current preset last. With the order 4, 7, 2, 9 and 7 as the current one, forward
    // gives 2, 9, 4, 7 and backward, reversed first, 4, 9, 2, 7. This also wraps round at the
    // ends.
    std::ranges::rotate (order, std::ranges::find (order, current) + 1);
    return order;
}

bool PresetFlow::haveNeighboursChanged()
{
    const Place place { presets().getListVersion(), presets().getCurrent().index, PresetManager::presetSortMode, presets().getFilter() };
    // The new place is stored at once, so a change is reported to one call and the next returns
    // false. A second caller would miss it.
    return std::exchange (lastPlace, place) != place;
}

juce::String PresetFlow::getNeighbourName (int direction) const
{
    const auto neighbours = findNeighbours (direction);
    return neighbours.empty() ? juce::String() : presets().getEntries()[(size_t) neighbours.front()].name;
}

void PresetFlow::stepPreset (int direction)
{
    const auto neighbours = findNeighbours (direction);

    // none_of stops at the first preset that loads, so unreadable ones are skipped. The current
    // preset, if listed, is tried last.
    if (! neighbours.empty() && std::ranges::none_of (neighbours, [this] (int index) { return loadPreset (index).wasOk(); }))
        alerts.warn ("Preset Not Loaded", "None of the presets in the list could be read.");
}

/** It goes by the file: the list may have changed while a question was open. */
void PresetFlow::loadChosenPreset (const PresetEntry& chosen)
{
    const auto& entries = presets().getEntries();
    // When the file is no longer listed, this is the number of entries, one past the last index,
    // and loadPresetFile() has to turn it down.
    const auto index = std::distance (entries.begin(), std::ranges::find (entries, chosen.file, &PresetEntry::file));

    if (const auto result = loadPreset ((int) index); result.failed())
        alerts.warn ("Preset Not Loaded", chosen.name.quoted() + " could not be read.\n\n" + result.getErrorMessage());
}

juce::Result PresetFlow::loadPreset (int entryIndex)
{
    juce::ValueTree state;

    // The file is read before changePatch() starts, so a failure returns without replacing the
    // patch or calling either callback.
    if (const auto result = loadPresetFile (presets(), entryIndex, state); result.failed())
        return result;

    changePatch (
        [&] {
            processor.restoreStateTree (state);
            processor.getModulation().restModWheel();
        });

    if (browser != nullptr)
        browser->refreshRowHighlights();

    return juce::Result::ok();
}

void PresetFlow::initPatch()
{
    // Has to come before the reset, or undo would go back to the fresh patch instead of the old
    // one.
    processor.pushUndoState();
    changePatch (
        [this] {
            processor.resetToInit();
            processor.getModulation().restModWheel();
        });
}

void PresetFlow::undo()
{
    // Without the check, the callbacks would announce another patch when there was nothing to
    // undo.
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
    juce::NullCheckedInvocation::invoke (onPatchChanged);
}

//==============================================================================
void PresetFlow::openPresetBrowser (bool mayDiscardChanges)
{
    if (browser != nullptr)
        return;

    browser = std::make_unique<PresetBrowserComponent> (presets(), theme);
    browser->rememberedAuthor = settings.getPresetAuthor();
    connectBrowser (mayDiscardChanges);
    editor.addAndMakeVisible (*browser);
    editorResized();
    browser->rebuildPresetRows (true);
    // JUCE gives the keyboard focus to components that are on show, so this follows
    // addAndMakeVisible().
    browser->grabKeyboardFocus();
}

void PresetFlow::openPresetBrowserToSave()
{
    openPresetBrowser (false);
    // browser is set by now, whether it was just opened or already there. One that was already
    // open keeps the mayDiscardChanges it was opened with.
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
    const auto whileOpen = [this] (auto action) {
        // The editor stands in for this object, which must therefore live as long as the editor
        // component does. The generic arguments let one wrapper serve callbacks with different
        // parameters.
        return [safeEditor = juce::Component::SafePointer (&editor), action] (const auto&... arguments) {
            if (safeEditor != nullptr)
                action (arguments...);
        };
    };

    browser->onClose = whileOpen ([this] { closePresetBrowser(); });
    browser->onSave = whileOpen ([this] (const PresetDescription& preset) { saver.save (preset); });
    browser->onCurrentPresetDeleted = whileOpen ([this] { processor.markDirty(); });
    browser->onPresetDeleted = whileOpen ([this] (const juce::String&) { presetsChanged(); });
    browser->onFavouritesChanged = whileOpen ([this] { juce::NullCheckedInvocation::invoke (onPresetsChanged); });
    browser->onPresetChosen = whileOpen (
        [this, mayDiscardChanges] (int entryIndex) {
            if (! juce::isPositiveAndBelow (entryIndex, presets().getEntries().size()))
                return;

            // The entry is copied, as a reference into the manager's list might not outlast a
            // change of that list while the question is open.
            const auto load = [this, chosen = presets().getEntries()[(size_t) entryIndex]] { loadChosenPreset (chosen); };

            if (mayDiscardChanges)
                load();
            else
                promptUnsavedChanges (load);
        });
}

// Without sample audio the saver writes at once, so this can run inside the browser's onSave call.
// Closing destroys the browser, and that has to wait until the call has returned.
void PresetFlow::presetSaved()
{
    presetsChanged();

    // The browser's own button may have led here.
    juce::MessageManager::callAsync (
        [this, safeEditor = juce::Component::SafePointer (&editor)] {
            if (safeEditor != nullptr)
                closePresetBrowser();
        });
}

} // namespace halcyne
