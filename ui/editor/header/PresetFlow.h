// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/browser/PresetBrowserComponent.h"
#include "state/PresetLibrary.h"
#include "ui/editor/header/PresetSaver.h"

namespace halcyne
{

/** Takes the patch from one preset to the next, to a new start, or back, and asks before work is lost. */
class PresetFlow
{
public:
    PresetFlow (juce::Component& editor, DesignSystem&, TransformerProcessor&, GlobalSettings&, EditorAlerts&);

    /** Another patch is about to take the place of this one: close what shows it. */
    std::function<void()> onBeforePatchChange;

    /** Another patch is there. */
    std::function<void()> onPatchChanged;

    /** There are other presets, or their favourites are others. */
    std::function<void()> onPresetsChanged;

    const PresetLibrary& getLibrary() const noexcept { return library; }

    /** Looks for presets that are new or have changed. */
    void rescanPresetLibrary();

    /** Shows what has happened elsewhere: presets that were read in the background, a project that was refused. */
    void tick();

    /** Runs the action at once when the patch is clean, else after the user has agreed to lose the changes. */
    void promptUnsavedChanges (std::function<void()> action);

    /** True when the presets around the current one may be others than at the last call. */
    bool haveNeighboursChanged();

    /** The name of the preset that stepPreset() would load; empty when there is none. */
    juce::String getNeighbourName (int direction) const;

    void stepPreset (int direction);
    void initPatch();
    void undo();
    void redo();

    //==============================================================================
    /** Shows all presets over the editor. The patch may be replaced without a question when the user has agreed to that. */
    void openPresetBrowser (bool mayDiscardChanges);

    /** The same, with the form that saves the patch. */
    void openPresetBrowserToSave();

    void closePresetBrowser();
    void editorResized();

private:
    /** All that decides which presets are around the current one. */
    struct Place
    {
        int listVersion = -1;
        int index = -1;
        PresetOrder order {};
        PresetFilter filter {};

        bool operator== (const Place&) const = default;
    };

    PresetManager& presets() const;

    /** All entries that the browser lists, from the one before (-1) or after (+1) the current one on. */
    std::vector<int> findNeighbours (int direction) const;

    void connectBrowser (bool mayDiscardChanges);
    juce::Result loadPreset (int entryIndex);
    void loadChosenPreset (const PresetEntry&);
    void presetSaved();
    void presetsChanged();
    void changePatch (const std::function<void()>& change);

    juce::Component& editor;
    DesignSystem& theme;
    TransformerProcessor& processor;
    GlobalSettings& settings;
    EditorAlerts& alerts;
    PresetLibrary library;
    Place lastPlace;
    PresetSaver saver;
    std::unique_ptr<PresetBrowserComponent> browser; // while it is open

    JUCE_DECLARE_NON_COPYABLE (PresetFlow)
};

} // namespace halcyne
