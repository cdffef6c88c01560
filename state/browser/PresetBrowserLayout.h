// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Where the parts of the preset browser lie. A part that has no room is empty. */
struct PresetBrowserLayout
{
    PresetBrowserLayout (juce::Rectangle<int> area, bool saving);

    juce::Rectangle<int> panel;
    juce::Rectangle<int> header, footer; // the strips that show the category's picture

    juce::Rectangle<int> title, saveButton, closeButton;
    juce::Rectangle<int> searchBar;

    juce::Rectangle<int> library, engines, tags;
    juce::Rectangle<int> main; // the list, or the form in its place
    std::vector<juce::Rectangle<int>> columnGaps;

    juce::Rectangle<int> count, exportButton, clearButton;
    juce::Rectangle<int> description;
};

} // namespace halcyne
