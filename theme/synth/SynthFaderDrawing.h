// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/synth/SynthStyle.h"

namespace halcyne
{

/** Draws one upright fader of the synthesiser's panel. */
class SynthFaderDrawing
{
public:
    /** The value is the row of pixels on which the thumb stands. */
    SynthFaderDrawing (juce::Rectangle<int> travel, float valueY, const juce::Slider&);

    void draw (juce::Graphics&) const;

private:
    void drawScale (juce::Graphics&) const;
    void drawSlot (juce::Graphics&) const;
    void drawValue (juce::Graphics&) const;
    void drawThumb (juce::Graphics&) const;
    void drawGrip (juce::Graphics&) const;
    void drawModulation (juce::Graphics&) const;

    const juce::Slider& slider;
    const SynthAccent accent;
    const juce::Rectangle<float> travel;
    const float middle, valueY;
    const juce::Rectangle<float> thumb;
};

} // namespace halcyne
