// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"
#include "theme/StockPopupComboLNF.h"

namespace halcyne
{

/** The controls of the resonance field, in three sections: the voices, what happens to the input, and the resonators. */
class ResonanceFieldPanel final : public EnginePanel
{
public:
    explicit ResonanceFieldPanel (const Context&);
    ~ResonanceFieldPanel() override;

    void paint (juce::Graphics&) override;

private:
    /** Nothing moves with the panel's size. */
    void placeControls() override {}

    void addVoicing (bool getsNotes);
    void addInput();
    void addResonators();

    Knob addKnob (juce::Point<int> place, const juce::String& key, const juce::String& label, const juce::String& tooltip);
    juce::Component& addToggle (juce::Rectangle<int>, const juce::String& key, const juce::String& text, const juce::String& tooltip);
    juce::ComboBox& addBox (juce::Rectangle<int>, const juce::String& key, const juce::String& tooltip);
    static void placeStack (juce::Point<int> place, const std::vector<juce::TextButton*>&);

    void applyModeVisibility (int mode);
    juce::String formatNote (double value) const;

    const ParameterBindings bindings;
    StockPopupComboLNF boxLook;
    std::vector<juce::Component*> boxes, withMidi, withoutMidi;
    bool isTracking = false;
};

} // namespace halcyne
