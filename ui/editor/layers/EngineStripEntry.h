// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "plugin/panels/TransformerPanel.h"
#include "theme/DynamicModSourceCombo.h"

namespace halcyne
{

class DesignSystem;
class PresetLibrary;
class TransformerProcessor;

/** One engine in a layer's strip: its panel, the panel of its modifier sample, and the column with its mix and level
    and the keys that replace and bypass it.
*/
class EngineStripEntry final : public juce::Component
{
public:
    static constexpr int height = 226;
    static constexpr int controlColumnWidth = 86;

    struct Place
    {
        int layer = 0;
        int slot = 0;
    };

    EngineStripEntry (TransformerProcessor&, DesignSystem&, const PresetLibrary*, Place);
    ~EngineStripEntry() override;

    /** A click anywhere in it; true for the modifier sample's panel. */
    std::function<void (bool onModifierSample)> onSelected;
    std::function<void()> onReplace;

    TransformerPanel* getPanel() const noexcept { return panel.get(); }
    int getSlot() const noexcept { return place.slot; }

    /** The address that its engine had when this was made, to tell it from others only. */
    const void* getEngine() const noexcept { return engineAddress; }
    int getPreferredWidth() const;
    juce::Component& getReplaceButton() noexcept { return replaceButton; }

    /** The look of the knobs that stand beside a panel, on the dark of the strip. */
    static PanelControls::Colours getColumnColours (const DesignSystem&);
    static void styleColumnKnob (const PanelControls::Knob&);

    /** Fills the list of sub-presets again and shows the one with this name, where there is one. */
    void refreshSubPresets (const juce::String& nameToShow);

    /** Shows that the library's entry at this position has been loaded. */
    void showSubPreset (int position);
    juce::String getSubPreset() const { return presetBox.getText(); }

    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    void setUpCombo (juce::ComboBox&);
    void setUpKey (juce::TextButton&, juce::Colour accent);
    void fillModifierBox();
    void chooseModifier();
    void loadSubPreset();
    void showBypass();

    TransformerProcessor& processor;
    DesignSystem& theme;
    const PresetLibrary* const library;
    const Place place;
    const void* const engineAddress;

    std::unique_ptr<TransformerPanel> panel;
    std::unique_ptr<juce::Component> modifierPanel;
    PanelControls controls;
    PanelControls::Knob mix, level;
    juce::ComboBox presetBox;
    std::unique_ptr<DynamicModSourceCombo> modifierBox;
    juce::TextButton replaceButton { "..." }, bypassButton { "B" };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (EngineStripEntry)
};

/** Text of an engine's level knob: "OFF" at the bottom of its range. */
juce::String formatLayerEngineLevel (double decibels);

} // namespace halcyne
