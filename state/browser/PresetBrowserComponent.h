// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/browser/CategoryBackdrop.h"
#include "state/browser/CloseIconButton.h"
#include "state/browser/PresetBrowserFooter.h"
#include "state/browser/PresetEngineColumn.h"
#include "state/browser/PresetExporter.h"
#include "state/browser/PresetLibraryColumn.h"
#include "state/browser/PresetList.h"
#include "state/browser/PresetSaveForm.h"
#include "state/browser/PresetSearchBar.h"
#include "state/browser/PresetTagColumn.h"
#include "theme/EditorAlerts.h"
#include "theme/OverlayFocus.h"

namespace halcyne
{

/** Lies over the whole editor and shows the presets: to browse and load them, or to save the patch as one.

    It neither loads nor saves anything, nor does it close: whoever shows it is asked to. It starts with the filter that
    the preset manager holds, and keeps it up to date.
*/
class PresetBrowserComponent final : public juce::Component
{
public:
    PresetBrowserComponent (PresetManager&, DesignSystem&);

    //==============================================================================
    /** Load this entry of the manager's list. */
    std::function<void (int entryIndex)> onPresetChosen;

    /** Delete the browser. A message calls this, and then onPresetChosen for a double-clicked preset, even when the
        browser is gone by then. */
    std::function<void()> onClose;

    /** Save the patch under this description. The form stays open with what was typed, in case it can't be saved. */
    std::function<void (const PresetDescription&)> onSave;

    std::function<void (int category)> onCategoryChanged;
    std::function<void()> onFavouritesChanged;
    std::function<void (const juce::String& name)> onPresetDeleted;

    /** It was the current one, so the patch is in no file any more. Comes before the other. */
    std::function<void()> onCurrentPresetDeleted;

    /** Offered for a patch that has no preset yet. */
    juce::String rememberedAuthor;

    //==============================================================================
    /** Shows the form that saves the patch, filled in with what is known of the current preset. */
    void setSaveMode();

    /** Lists the manager's entries again. */
    void rebuildPresetRows (bool scrollToCurrent);

    /** Call it when another preset has become the current one. */
    void refreshRowHighlights();

    //==============================================================================
    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override {}
    bool keyPressed (const juce::KeyPress&) override;

private:
    std::vector<Component*> getBrowsingParts();
    void connectFilter();
    void connectList();
    void connectForm();

    const PresetEntry* findEntry (int index) const;
    const PresetEntry* getShownPreset() const;

    void changeFilter (bool scrollToCurrent, const std::function<void (PresetFilter&)>& change);
    void chooseCategory (int category);
    void clickTag (const juce::String& tag);
    void takeTypedTags (const juce::String& text);
    void showFilter();
    void showPreset();

    void loadAfter (int milliseconds, int entryIndex);
    void loadPreset();
    void closeAndLoad (int entryIndex);
    void postClose();
    void takeKeyboard();

    void clickFavourite (int entryIndex);
    void askToDelete (int entryIndex);
    void deletePreset (const juce::File&, const juce::String& name);

    PresetManager& presets;
    DesignSystem& theme;
    EditorAlerts alerts { *this, theme };
    PresetExporter exporter { presets, alerts };

    bool saving = false;
    PresetDescription draft; // its category and tags, while saving

    CategoryBackdrop backdrop;
    PresetSearchBar searchBar;
    PresetLibraryColumn library;
    PresetEngineColumn engines;
    PresetTagColumn tags;
    PresetList list;
    PresetSaveForm form;
    PresetBrowserFooter footer;
    juce::Label count;
    juce::TextButton clearButton { "CLEAR" }, exportButton { "Export" }, saveButton { "SAVE..." };
    CloseIconButton closeButton;

    juce::File fileToLoad;
    juce::TimedCallback loadDelay;
    OverlayFocus focus { *this, [this] { takeKeyboard(); } };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (PresetBrowserComponent)
};

} // namespace halcyne
