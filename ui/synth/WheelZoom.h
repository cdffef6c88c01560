// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <concepts>

namespace halcyne
{

struct ZoomSteps
{
    float maxZoom, perNotch;
};

/** Moves a view that shows 1 / zoom of something, from pan on: it zooms about a place across the display, 0..1, or pans
    with Shift or a sideways wheel. False when it did neither. */
template <std::floating_point Number>
bool turnWheel (Number& zoom, Number& pan, ZoomSteps steps, float anchor, const juce::MouseWheelDetails& wheel, bool isShiftDown)
{
    constexpr Number one = 1;
    constexpr float panPerTurn = 0.08f, smallestTurn = 0.001f;
    const bool isSideways = std::abs (wheel.deltaX) > smallestTurn;

    if (! isSideways && std::abs (wheel.deltaY) <= smallestTurn)
        return false;

    if (isSideways || isShiftDown)
    {
        pan -= (isSideways ? wheel.deltaX : wheel.deltaY) * panPerTurn / zoom;
    }
    else
    {
        const Number perNotch = steps.perNotch;
        const Number former =
            std::exchange (zoom, std::clamp<Number> (wheel.deltaY > 0.0f ? zoom * perNotch : zoom / perNotch, one, steps.maxZoom));
        pan += juce::jlimit (0.0f, 1.0f, anchor) * (one / former - one / zoom);
    }

    pan = std::clamp<Number> (pan, 0, one - one / zoom);
    return true;
}

} // namespace halcyne
