// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Leaves the whole window of a menu to the one component in it. */
class EnginePickerMenuLook final : public juce::LookAndFeel_V4
{
public:
    EnginePickerMenuLook() { setColour (juce::PopupMenu::backgroundColourId, juce::Colours::transparentBlack); }

    /** Where windows cannot be transparent, this shows around the round corners. */
    void drawPopupMenuBackgroundWithOptions (juce::Graphics& g, int, int, const juce::PopupMenu::Options&) override
    {
        if (! juce::Desktop::canUseSemiTransparentWindows())
            g.fillAll (juce::Colours::black);
    }

    int getPopupMenuBorderSizeWithOptions (const juce::PopupMenu::Options&) override { return 0; }
};

} // namespace halcyne
