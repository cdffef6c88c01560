// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/sections/LayoutControls.h"

namespace halcyne
{

/** One oscillator's column of the panel: the key that changes its mode, and for each mode the controls that it shows. */
class OscillatorRow final : private juce::MouseListener
{
public:
    OscillatorRow (SynthPanelContext&, SynthControlSet&, const LayoutControls&, int oscillator);
    ~OscillatorRow() override;

    /** One of its controls was pressed. */
    std::function<void()> onTouched;

    void place (synthPanel::Scale) const;
    void refresh() const;

private:
    struct Member
    {
        juce::Component* widget;
        std::optional<juce::Rectangle<float>> place; // from the column's left edge; none: where the layout says
        std::vector<OscMode> shownIn;
    };

    void addLayoutControls (const LayoutControls&);
    void addGrainControls (SynthControlSet&);
    void addSweepControls (SynthControlSet&);
    void addModalControls (SynthControlSet&);
    HCSlider& addKnob (SynthControlSet&, OscMode, const juce::String& suffix, const juce::String& caption, juce::Rectangle<float> place);
    juce::String idOf (const juce::String& suffix) const { return SynthPanelParameters::oscillatorId (oscillator, suffix); }

    void mouseDown (const juce::MouseEvent&) override;

    SynthPanelContext& context;
    const int oscillator;
    const float left;
    std::vector<Member> members;
    std::vector<juce::Component*> crossModulation; // between this one and its neighbour

    JUCE_DECLARE_NON_COPYABLE (OscillatorRow)
};

} // namespace halcyne
