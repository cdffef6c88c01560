// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/sequencer/SequencerLayout.h"
#include "ui/synth/ziduraze/KeyWheel.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The left part of Ziduraze's page, which shows what it is thinking. It is opaque, so that its frames cost nothing to
    what lies behind it, and draws in the coordinates of the page. */
class ZidurazeStatus final : public juce::Component
{
public:
    ZidurazeStatus();

    void placeIn (juce::Rectangle<int> page);

    /** Once in each frame. The routes are the oscillators that Ziduraze plays. */
    void advance (const StarSnap&, bool isOn, std::array<bool, 3> routes);

    static juce::String makeStatusLine (const StarSnap&);

    void paint (juce::Graphics&) override;

private:
    using Area = SequencerLayout::Area;

    void drawPhrases (juce::Graphics&) const;
    void drawMeters (juce::Graphics&, float y) const;

    juce::Rectangle<int> page;
    Area area, title, stage; // the stage is what the title leaves of the area
    KeyWheel wheel;
    bool hasRoomForWheel = false;

    StarSnap snap;
    bool isOn = false;
    std::array<bool, 3> routes {};
    float titlePhase = 0.0f;
};

} // namespace halcyne
