// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A horizontal level meter that is painted again only when its bar moves. */
class LevelMeter final : public juce::Component
{
public:
    explicit LevelMeter (bool shouldBeHighlighted) : highlighted (shouldBeHighlighted) { setInterceptsMouseClicks (false, false); }

    /** Places the meter itself; the component is larger by the light that the bar throws. */
    void setMeterBounds (juce::Rectangle<int> meter) { setBounds (meter.expanded (glow)); }

    /** A linear gain. */
    void setLevel (float);

    void paint (juce::Graphics&) override;

private:
    static constexpr int glow = 4;

    const bool highlighted;
    float shownLevel = 0.0f;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (LevelMeter)
};

} // namespace halcyne
