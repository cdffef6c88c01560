// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/DesignSystem.h"
#include "theme/synth/SynthStyle.h"

namespace halcyne
{

/** The theme with the skins of the synthesiser's panel, which a control chooses with its "synth_skin" property. */
class SynthLookAndFeel final : public DesignSystem
{
public:
    /** Knobs have the skins "knob_large", with a ring of lamps, and "knob_small". */
    void drawRotarySlider (juce::Graphics&,
                           int x,
                           int y,
                           int width,
                           int height,
                           float position,
                           float startAngle,
                           float endAngle,
                           juce::Slider&) override;

    /** Upright faders have the skin "vslider". */
    void drawLinearSlider (juce::Graphics&,
                           int x,
                           int y,
                           int width,
                           int height,
                           float position,
                           float minPosition,
                           float maxPosition,
                           juce::Slider::SliderStyle,
                           juce::Slider&) override;

    /** How far a fader's travel stays from its ends; "synth_thumbR" sets it. */
    int getSliderThumbRadius (juce::Slider&) override;

    /** Keys have the skin "button"; "white_text" makes the caption white. */
    void drawButtonBackground (juce::Graphics&, juce::Button&, const juce::Colour&, bool hovered, bool down) override;
    void drawButtonText (juce::Graphics&, juce::TextButton&, bool hovered, bool down) override;
};

} // namespace halcyne
