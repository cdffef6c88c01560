// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"
#include "theme/synth/SynthStyle.h"

#include <array>

/** The sizes and colours that the parts of the synthesiser's panel share. */
namespace halcyne::synthPanel
{

inline constexpr int designWidth = 1574;
inline constexpr int designHeight = 591;

/** Where the mixer and the pages that take its place stand. It ends below the panel. */
inline const juce::Rectangle<float> pageArea { 1150.0f, 358.0f, 400.0f, 250.0f };

inline const std::array oscillatorColours { juce::Colour (0xff6fcf5f), juce::Colour (0xff4aa3e0), juce::Colour (0xffb368f0) };
inline const std::array sweepColours { juce::Colour (0xff3d84ff), juce::Colour (0xffff9a3d) };

/** Of a control that does not apply, and of its caption. */
inline constexpr float dimmedAlpha = 0.4f;

inline juce::Font makeBoldFont (float height)
{
    return juce::FontOptions (height, juce::Font::bold);
}

/** Turns the design pixels in which the panel is described into those of the size that it has. */
struct Scale
{
    explicit Scale (const juce::Component& panel)
        : x ((float) panel.getWidth() / designWidth), y ((float) panel.getHeight() / designHeight)
    {
    }

    juce::Rectangle<float> exact (juce::Rectangle<float> design) const { return design * juce::Point (x, y); }

    /** Corner and size are rounded each on its own, so that equal controls stay equal. */
    juce::Rectangle<int> operator() (juce::Rectangle<float> design) const { return exact (design).toNearestInt(); }

    float x, y;
};

/** By how many pixels a fader is wider than its track, on each side. */
inline int getFaderMargin (Scale scale)
{
    return juce::roundToInt (2.0f * scale.x);
}

} // namespace halcyne::synthPanel
