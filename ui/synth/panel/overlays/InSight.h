// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Moves an area of a component no further than it takes to show it: a window seldom has room for the whole panel.
    Of something too large, its top left is shown. */
inline juce::Rectangle<int> moveIntoSight (juce::Rectangle<int> area, const juce::Component& component)
{
    auto seen = component.getLocalBounds();

    for (auto* parent = component.getParentComponent(); parent != nullptr; parent = parent->getParentComponent())
        seen = seen.getIntersection (component.getLocalArea (parent, parent->getLocalBounds()));

    if (seen.isEmpty())
        return area;

    constexpr int margin = 6;
    seen.reduce (margin, margin);
    area.setPosition (juce::jmax (seen.getX(), juce::jmin (area.getX(), seen.getRight() - area.getWidth())),
                      juce::jmax (seen.getY(), juce::jmin (area.getY(), seen.getBottom() - area.getHeight())));
    return area.constrainedWithin (component.getLocalBounds());
}

} // namespace halcyne
