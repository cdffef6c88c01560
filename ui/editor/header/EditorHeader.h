// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"
#include "theme/HCSlider.h"
#include "ui/editor/CogButton.h"
#include "ui/editor/header/ClearHoldButton.h"
#include "ui/editor/header/HistoryIconButton.h"
#include "ui/editor/header/VariantRightClick.h"

namespace halcyne
{

class DesignSystem;

/** The row of keys between the visualiser and the layers, with the preset's name and the value of the knob that is
    being turned.
*/
class EditorHeader final : public juce::Component
{
public:
    static constexpr int fullHeight = 36;

    EditorHeader (DesignSystem&, Edition);

    HistoryIconButton undoButton { HistoryIconButton::Direction::undo };
    HistoryIconButton redoButton { HistoryIconButton::Direction::redo };
    juce::TextButton randomiseButton { "R" };
    LeftClickButton variantButton { "V" };
    HCSlider variantAmountSlider;
    juce::TextButton initButton { "INIT" }, scanButton { "SCAN" }, saveButton { "SAVE" }, bypassButton { "BYPASS" };
    juce::TextButton previousPresetButton { "<" }, presetNameButton { "Init" }, nextPresetButton { ">" };
    CogButton cogButton;
    juce::TextButton sequencerButton { "SEQUENCER" }, zidurazeButton { "ZIDURAZE" };
    ClearHoldButton clearButton;

    /** A star behind the preset's name marks a favourite. */
    void setFavourite (bool);

    void showReadout (const juce::String&);

    /** The readout goes, slowly. */
    void fadeReadout();

    /** One step of the editor's timer. */
    void tick();

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    void addKey (juce::Button&, juce::Colour accent, juce::Colour text, const juce::String& tooltip = {});
    void addChanceKeys (juce::Colour accent, juce::Colour text);
    juce::Rectangle<int> getReadoutArea() const;
    void paintStar (juce::Graphics&) const;
    void paintReadout (juce::Graphics&) const;

    DesignSystem& theme;
    const Edition edition;
    juce::String readoutText;
    int readoutFade = 0; // ticks until the readout is gone; 0 while it stays
    bool isFavourite = false;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (EditorHeader)
};

} // namespace halcyne
