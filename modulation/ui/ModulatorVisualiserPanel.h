// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/DesignSystem.h"
#include "theme/FrameTimer.h"

namespace halcyne
{

/** The live picture of one modulator in the modulation strip. */
class ModulatorVisualiserPanel : public juce::Component
{
public:
    void paint (juce::Graphics&) final;

protected:
    explicit ModulatorVisualiserPanel (DesignSystem&);

    /** Takes in the modulator's present state; false when the picture is still the same. */
    virtual bool advanceFrame() = 0;

    /** Draws on the frame, whose area this is. */
    virtual void paintContent (juce::Graphics&, juce::Rectangle<float> frame) = 0;

    DesignSystem& theme;

private:
    void nextFrame();

    FrameTimer timer { [this] { nextFrame(); } };
};

} // namespace halcyne
