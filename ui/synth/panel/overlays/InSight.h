// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The part of a component that its window shows, less a margin: there is seldom room for the whole panel. */
inline juce::Rectangle<int> findAreaInSight (const juce::Component& component)
{
    constexpr int margin = 6;
    auto seen = component.getLocalBounds();

    for (auto* parent = component.getParentComponent(); parent != nullptr; parent = parent->getParentComponent())
        seen = seen.getIntersection (component.getLocalArea (parent, parent->getLocalBounds()));

    return (seen.isEmpty() ? component.getLocalBounds() : seen).reduced (margin);
}

/** Moves an area of a component no further than it takes to show it. Of something too large, its top left is shown. */
inline juce::Rectangle<int> moveIntoSight (juce::Rectangle<int> area, const juce::Component& component)
{
    const auto seen = findAreaInSight (component);
    area.setPosition (juce::jmax (seen.getX(), juce::jmin (area.getX(), seen.getRight() - area.getWidth())),
                      juce::jmax (seen.getY(), juce::jmin (area.getY(), seen.getBottom() - area.getHeight())));
    return area.constrainedWithin (component.getLocalBounds());
}

} // namespace halcyne
