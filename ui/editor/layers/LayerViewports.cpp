// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/LayerViewports.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

ScrollReportingViewport::ScrollReportingViewport()
{
    leaveKeysToHost (*this);
}

void ScrollReportingViewport::scrollToShow (juce::Rectangle<int> area)
{
    // Of something too large, its top left is shown.
    const auto view = getViewArea();
    setViewPosition (std::min (area.getX(), std::max (view.getX(), area.getRight() - view.getWidth())),
                     std::min (area.getY(), std::max (view.getY(), area.getBottom() - view.getHeight())));
}

void ScrollReportingViewport::visibleAreaChanged (const juce::Rectangle<int>& newVisibleArea)
{
    if (std::exchange (lastPosition, newVisibleArea.getPosition()) != newVisibleArea.getPosition())
        juce::NullCheckedInvocation::invoke (onScrolled);
}

HScrollViewport::HScrollViewport()
{
    constexpr int thickness = 4;
    setScrollBarsShown (false, true);
    setScrollBarThickness (thickness);
}

void HScrollViewport::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    // Shift turns the wheel sideways, for mice and systems that have no such wheel.
    const bool isMostlyVertical = std::abs (wheel.deltaY) > std::abs (wheel.deltaX) && ! event.mods.isShiftDown();

    if (isMostlyVertical || ! useMouseWheelMoveIfNeeded (event, wheel))
        Component::mouseWheelMove (event, wheel); // to the parent
}

VScrollViewport::VScrollViewport()
{
    setScrollBarsShown (true, false);
}

} // namespace halcyne
