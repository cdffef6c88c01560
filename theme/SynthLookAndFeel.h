// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/DesignSystem.h"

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
};

} // namespace halcyne
