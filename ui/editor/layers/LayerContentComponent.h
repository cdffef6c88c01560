// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/editor/FieldFocus.h"
#include "ui/editor/layers/EnginePickerMenu.h"
#include "ui/editor/layers/LayerOutline.h"
#include "ui/editor/layers/LayerRow.h"

namespace halcyne
{

/** The editor's list of layers.

    A row is made anew when the structure of its layer changes; what is collapsed, how far it is scrolled and the panel
    of a source that goes on stay. Every edit that starts here closes first what shows the old patch, then changes the patch, and
   rebuilds the rows when the click that caused it is over.
*/
class LayerContentComponent final : public juce::Component
{
public:
    LayerContentComponent (TransformerProcessor&, DesignSystem&, const PresetLibrary*);
    ~LayerContentComponent() override;

    /** A click has focused something else. */
    std::function<void()> onFocusChanged;

    /** An edit follows that may take away what is shown. */
    std::function<void()> onBeforeEdit;

    /** The rows are about to go, and are there again. */
    std::function<void()> onBeforeRebuild, onAfterRebuild;

    std::function<void()> onScrolled;

    /** The panel of a synthesiser asks for its enlarged wave view or its sequencer. */
    std::function<void (juce::Component&panel)> onShowSynthVisualiser, onShowSynthSequencer;

    /** Draws what shines through behind the strips. */
    std::function<void (juce::Graphics&, juce::Component&, juce::Rectangle<int> area)> paintGlass;

    void rebuildLayerStrips();

    const std::vector<std::unique_ptr<LayerRow>>& getRows() const noexcept { return rows; }
    int getTotalHeight() const;

    /** Where cards hide what lies behind the list, in another component's coordinates. */
    juce::RectangleList<int> findOpaqueAreas (const juce::Component& relativeTo) const;

    /** The same for the headers and footers of the rows, which nearly do. */
    juce::RectangleList<int> findBands (const juce::Component& relativeTo) const;

    /** Moves the focus without telling anyone. */
    void setFocus (int layer, const EngineStripContainer::Focus&);
    int getFocusedLayer() const noexcept { return focusedLayer; }
    const EngineStripContainer::Focus& getFocus() const noexcept { return focus; }

    /** That of the focused layer, or else the first one; nullptr where no layer has a synthesiser. */
    juce::Component* getFocusedSynthPanel() const;

    /** Fills the engines' lists of sub-presets again. They show what they did before, but after another preset its own
        settings. */
    void refreshSubPresetMenus();
    void updateMeters();

    void resized() override;

private:
    /** A new layer, or a new engine of one. */
    struct Addition
    {
        int layer = 0, engine = -1;
    };

    void updateRow (int layer);
    std::unique_ptr<LayerRow> makeRow (int layer, std::unique_ptr<SourceColumn>);
    std::unique_ptr<SourceColumn> makeSourceColumn (int layer);
    std::unique_ptr<EngineStripContainer> makeStrip (int layer, std::unique_ptr<SourceColumn>);
    void showAddition();

    /** The change returns false where it could not be made. */
    void edit (const std::function<bool()>& change);
    void applySourceChoice (int layer, const LayerSource&);
    void moveEngine (int layer, int from, int to);
    void showAddEngineMenu (int layer);
    void showReplaceEngineMenu (int layer, int slot);
    void addLayer();
    void setCollapsed (LayerRow&, bool);
    void focusByClick (int layer, const EngineStripContainer::Focus&);

    TransformerProcessor& processor;
    DesignSystem& theme;
    const PresetLibrary* const library;
    EnginePickerMenu pickerMenu;
    juce::TextButton addLayerButton { "+ ADD LAYER" };
    std::vector<std::unique_ptr<LayerRow>> rows;
    std::vector<LayerOutline> outlines; // what each row was made for
    std::optional<Addition> addition;   // to be scrolled into view
    juce::String presetShown;           // in the lists of sub-presets
    int focusedLayer = 0;
    EngineStripContainer::Focus focus { 0 };
    FieldFocus fieldFocus { *this };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (LayerContentComponent)
};

} // namespace halcyne
