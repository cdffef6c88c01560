// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The "CLR" key. It acts only when it is held for half a second, and fills up meanwhile. */
class ClearHoldButton final : public juce::Component,
                              public juce::SettableTooltipClient,
                              private juce::Timer
{
public:
    struct Colours
    {
        juce::Colour background { 0xff2a2a2a };
        juce::Colour fill { 0xffdd6633 };
        juce::Colour fullFill { 0xff44dd33 };
        juce::Colour outline { 0xff555555 };
        juce::Colour heldOutline { 0xffdd6633 };
        juce::Colour text { 0xffcccccc };
    };

    ClearHoldButton() { setRepaintsOnMouseActivity (true); }

    std::function<void()> onClear;
    bool keyLook = false; // a raised key instead of a flat field
    juce::Font font { juce::FontOptions (11.0f) };
    Colours colours;

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

private:
    void timerCallback() override;
    void paintKey (juce::Graphics&) const;
    void paintField (juce::Graphics&) const;
    void fillProgress (juce::Graphics&, juce::Rectangle<float> area, float corner, juce::uint8 alpha) const;

    bool held = false;
    int ticks = 0; // that it has been held for; the bar shows them
};

} // namespace halcyne
