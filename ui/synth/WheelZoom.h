// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

struct ZoomSteps
{
    float maxZoom, perNotch;
};

/** Moves a view that shows 1 / zoom of something, from pan on: it zooms about a place across the display, 0..1, or pans
    with Shift or a sideways wheel. False when it did neither. */
inline bool turnWheel (float& zoom, float& pan, ZoomSteps steps, float anchor, const juce::MouseWheelDetails& wheel, bool isShiftDown)
{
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
        const float former = std::exchange (
            zoom, juce::jlimit (1.0f, steps.maxZoom, wheel.deltaY > 0.0f ? zoom * steps.perNotch : zoom / steps.perNotch));
        pan += juce::jlimit (0.0f, 1.0f, anchor) * (1.0f / former - 1.0f / zoom);
    }

    pan = juce::jlimit (0.0f, 1.0f - 1.0f / zoom, pan);
    return true;
}

} // namespace halcyne
