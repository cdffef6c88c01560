// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A viewport that tells when it has scrolled, so that popups over its content can go. */
class ScrollReportingViewport : public juce::Viewport
{
public:
    ScrollReportingViewport();

    std::function<void()> onScrolled;

    /** Scrolls no further than it takes to see this part of the content. */
    void scrollToShow (juce::Rectangle<int> area);

    void visibleAreaChanged (const juce::Rectangle<int>& newVisibleArea) override;

private:
    juce::Point<int> lastPosition;
};

/** Scrolls the engines of one layer sideways; gestures that are mostly vertical, without Shift, go on to the list of layers. */
class HScrollViewport final : public ScrollReportingViewport
{
public:
    HScrollViewport();

    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;
};

/** Scrolls the list of layers. */
class VScrollViewport final : public ScrollReportingViewport
{
public:
    VScrollViewport();
};

} // namespace halcyne
