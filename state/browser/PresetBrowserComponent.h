// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetFiles.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>

namespace halcyne
{

class DesignSystem;
class PresetManager;

/** Lies over the whole editor and shows the presets: to browse and load them, or to save the patch as one.

    It neither loads nor saves anything, nor does it close: whoever shows it is asked to. It starts with the filter that
    the preset manager holds, and keeps it up to date.
*/
class PresetBrowserComponent final : public juce::Component
{
public:
    PresetBrowserComponent (PresetManager&, DesignSystem&);
    ~PresetBrowserComponent() override;

    //==============================================================================
    /** Load this entry of the manager's list. The browser may be gone by then. */
    std::function<void (int entryIndex)> onPresetChosen;

    /** Delete the browser. It is safe to do so at once. */
    std::function<void()> onClose;

    /** Save the patch under this description. The form stays open with what was typed, in case it can't be saved. */
    std::function<void (const PresetDescription&)> onSave;

    std::function<void (int category)> onCategoryChanged;
    std::function<void()> onFavouritesChanged;
    std::function<void (const juce::String& name)> onPresetDeleted;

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
    void mouseDown (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override {}
    bool keyPressed (const juce::KeyPress&) override;

private:
    juce::Rectangle<int> getPanelBounds() const;

    PresetManager& presets;
    DesignSystem& theme;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (PresetBrowserComponent)
};

} // namespace halcyne
