// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <memory>
#include <vector>

namespace halcyne
{

class DesignSystem;

/** One engine type that the picker offers. */
struct EnginePickerEntry
{
    int menuId = 0; // what the picker reports when this one is chosen
    juce::String name, description;
    juce::Colour colour;
    bool enabled = true; // there is room for it
};

/** A titled group of engine types. */
struct EnginePickerSection
{
    juce::String title;
    juce::Colour colour;
    std::vector<EnginePickerEntry> entries;
};

/** The only item of the engine menus: all engine types at a glance, and a line about the one under the mouse.

    A click writes the id of what was chosen to the result, which the panel shares with whoever opened the menu, and
    dismisses the menu. In every other case the result stays as it was.
*/
class EnginePickerPanel final : public juce::PopupMenu::CustomComponent
{
public:
    /** The hint stands in the footer while the mouse is over no engine. A delete result of 0 leaves out the DELETE key. */
    EnginePickerPanel (DesignSystem&,
                       std::vector<EnginePickerSection>,
                       const juce::String& hint,
                       int deleteResult,
                       bool deleteEnabled,
                       std::shared_ptr<int> result);

    void getIdealSize (int& idealWidth, int& idealHeight) override;
    void paint (juce::Graphics&) override;

    void mouseMove (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

private:
    struct Header
    {
        juce::Rectangle<int> bounds;
        const EnginePickerSection& section;
    };

    struct Cell
    {
        juce::Rectangle<int> bounds;
        const EnginePickerEntry& entry;
        juce::Colour sectionColour;
    };

    static constexpr int nothing = -1;
    static constexpr int deleteKey = -2;

    void layoutGrid();
    void layoutColumn (const EnginePickerSection&, int firstEntry, int numEntries, juce::Point<int> position);
    int indexAt (juce::Point<int>) const;
    void setHoveredIndex (int);
    void choose (int value);

    void paintHeader (juce::Graphics&, const Header&) const;
    void paintCell (juce::Graphics&, const Cell&, bool hovered) const;
    void paintFooter (juce::Graphics&) const;
    void paintDeleteKey (juce::Graphics&) const;
    void paintInfo (juce::Graphics&, const EnginePickerEntry&, juce::Rectangle<int> area) const;

    DesignSystem& theme;
    const std::vector<EnginePickerSection> sections;
    const juce::String hint;
    const int deleteResult;
    const bool deleteEnabled;
    const std::shared_ptr<int> result;

    std::vector<Header> headers;
    std::vector<Cell> cells;
    std::vector<int> dividers;
    juce::Rectangle<int> footer, deleteArea;

    int hoveredIndex = nothing; // a cell, or one of the two above
    bool pressed = false;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (EnginePickerPanel)
};

} // namespace halcyne
