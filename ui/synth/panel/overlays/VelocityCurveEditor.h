// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/ParameterDrag.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A little screen with the curve that notes' velocities pass. Dragging up or down bends it; near the middle it is straight. */
class VelocityCurveEditor final : public juce::Component,
                                  public juce::SettableTooltipClient
{
public:
    explicit VelocityCurveEditor (const SynthPanelParameters& p) : parameters (p) { setSize (240, 170); }

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent& event) override { mouseDrag (event); }
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override { drag.reset(); }

private:
    void paintCurve (juce::Graphics&, juce::Rectangle<float> plot) const;

    static constexpr auto parameterId = "synth_vel_curve";

    const SynthPanelParameters& parameters;
    const BoundSynthParam bend = parameters[parameterId];
    std::optional<ParameterDrag> drag;
};

} // namespace halcyne
