// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A light panel whose upper and lower ends fade into the picture of a preset category. */
class CategoryBackdrop
{
public:
    /** Returns false, and changes nothing, for the category that is shown already, or for none. */
    bool setCategory (int index);

    /** Draws the panel and the pictures into these strips of it. */
    void draw (juce::Graphics&, juce::Rectangle<int> panel, juce::Rectangle<int> header, juce::Rectangle<int> footer) const;

private:
    int category = 0;
};

} // namespace halcyne
