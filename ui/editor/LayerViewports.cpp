// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/LayerViewports.h"

namespace halcyne
{

// Viewports that report scrolling and share the mouse wheel with their parent, so that a sideways
// scroller can sit inside a vertical one.
void ScrollReportingViewport::visibleAreaChanged (const juce::Rectangle<int>& newVisibleArea)
{
    // A change of size alone also leads here and is not reported.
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
    const bool isMostlyVertical = std::abs (wheel.deltaY) > std::abs (wheel.deltaX);

    // Component's version is called directly because it hands the event to the parent, as also
    // happens when this viewport has no use for it.
    if (isMostlyVertical || ! useMouseWheelMoveIfNeeded (event, wheel))
        Component::mouseWheelMove (event, wheel); // to the parent
}

VScrollViewport::VScrollViewport()
{
    setScrollBarsShown (true, false);
}

} // namespace halcyne
