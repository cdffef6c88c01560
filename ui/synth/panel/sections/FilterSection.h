// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/sections/LayoutControls.h"

namespace halcyne
{

/** Shows of each filter the controls that its model has, and couples the two cutoff knobs while LINK is on. */
class FilterSection final : private juce::Slider::Listener
{
public:
    FilterSection (SynthPanelContext&, SynthControlSet&, const LayoutControls&);
    ~FilterSection() override;

    /** ZDF has no MULTI: a filter that has come to be both becomes a low-pass. */
    void correctTypes() const;

private:
    void setUpFilter (SynthControlSet&, const LayoutControls&, const juce::String& idPrefix);

    void sliderValueChanged (juce::Slider*) override;
    void sliderDragStarted (juce::Slider* slider) override { draggedKnob = slider; }
    void sliderDragEnded (juce::Slider*) override { draggedKnob = nullptr; }

    SynthPanelContext& context;
    std::vector<std::function<void()>> corrections;
    std::array<juce::Slider*, 2> cutoffKnobs {};
    juce::Slider* draggedKnob = nullptr;

    /** Where each knob would stand if it had no end stops, so that the distance between them survives a visit there. */
    std::array<double, 2> cutoffLinkShadow {};
    bool cutoffLinkBusy = false;

    JUCE_DECLARE_NON_COPYABLE (FilterSection)
};

} // namespace halcyne
