// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <vector>

/** All components of a class below this one, in the order in which they were added. */
template <typename Type>
std::vector<Type*> findChildren (const juce::Component& parent)
{
    std::vector<Type*> found;

    for (auto* child : parent.getChildren())
    {
        if (auto* match = dynamic_cast<Type*> (child))
            found.push_back (match);

        const auto deeper = findChildren<Type> (*child);
        found.insert (found.end(), deeper.begin(), deeper.end());
    }

    return found;
}

/** The button with this text, or nullptr. */
inline juce::TextButton* findButton (const juce::Component& parent, const juce::String& text)
{
    for (auto* button : findChildren<juce::TextButton> (parent))
        if (button->getButtonText() == text)
            return button;

    return nullptr;
}
