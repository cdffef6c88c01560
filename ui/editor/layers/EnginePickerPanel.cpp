// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/EnginePickerPanel.h"

#include "theme/DesignSystem.h"
#include "theme/HardwareDrawing.h"
#include "theme/IconOrb.h"

namespace halcyne
{

namespace
{
// Lays out, draws and runs the single component that fills an engine menu. The constructor turns
// the sections into fixed lists of headers, cells and dividers plus a footer, and painting and hit
// tests read those lists. Mouse moves are turned into an index by indexAt and kept in
// hoveredIndex, which paint uses to light a cell and to pick the footer's text. A press followed
// by a release over an enabled cell, or over the enabled delete key, ends in choose, which writes
// the id to the shared result and then dismisses the menu.
constexpr int margin = 6;
constexpr int columnWidth = 206;
constexpr int headerHeight = 30;
constexpr int rowHeight = 22;
constexpr int footerHeight = 44;

const juce::Colour deleteRed { 0xffe23b3b };
const juce::Colour infoColour { 0xffc4cad3 };

// Takes alpha as 0 to 255. The cast picks the 8-bit overload of withAlpha rather than the one that
// takes a float from 0 to 1.
juce::Colour white (int alpha) { return juce::Colours::white.withAlpha ((juce::uint8) alpha); }

constexpr auto noRoomText = "There is no room for this engine here - the layer is full, or the plug-in has no spare controls left.";

void paintBackground (juce::Graphics& g, juce::Rectangle<float> bounds)
{
    const auto frame = bounds.reduced (0.5f);

    g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (0xff191c24), juce::Colour (0xff0e1015), bounds));
    g.fillRoundedRectangle (frame, 8.0f);
    g.setColour (juce::Colours::white.withAlpha (0.1f));
    g.drawLine (8.0f, 1.2f, bounds.getWidth() - 8.0f, 1.2f, 1.0f);
    g.setColour (juce::Colours::black.withAlpha (0.8f));
    g.drawRoundedRectangle (frame, 8.0f, 1.0f);
}
} // namespace

// False tells the menu not to trigger the item on a click by itself: choose does it, so a click on
// a header or a disabled engine leaves the menu open. The layout comes last because headers and
// cells hold references into the sections member. That member is const, so its elements stay where
// they are for the panel's whole life.
EnginePickerPanel::EnginePickerPanel (DesignSystem& design,
                                      std::vector<EnginePickerSection> sectionsToShow,
                                      const juce::String& hintText,
                                      int resultOfDelete,
                                      bool canDelete,
                                      std::shared_ptr<int> sharedResult)
    : CustomComponent (false),
      theme (design),
      sections (std::move (sectionsToShow)),
      hint (hintText),
      deleteResult (resultOfDelete),
      deleteEnabled (canDelete),
      result (std::move (sharedResult))
{
    layoutGrid();
}

//==============================================================================
/** The first section takes two columns, all others share the third. */
void EnginePickerPanel::layoutGrid()
{
    constexpr auto secondColumn = margin + columnWidth;
    constexpr auto thirdColumn = secondColumn + columnWidth;

    auto bottom = 0;
    auto thirdColumnBottom = 0;

    for (const auto& section : sections)
    {
        const auto numEntries = (int) section.entries.size();

        if (&section == &sections.front())
        {
            // An odd number puts the extra entry in the left column: 7 entries make 4 and 3. The
            // left column is therefore never the shorter one, and its height alone decides bottom:
            // 30 + 4 * 22 = 118.
            const auto half = (numEntries + 1) / 2;
            headers.push_back ({ { margin, margin, 2 * columnWidth, headerHeight }, section });
            layoutColumn (section, 0, half, { margin, margin + headerHeight });
            layoutColumn (section, half, numEntries - half, { secondColumn, margin + headerHeight });
            bottom = headerHeight + half * rowHeight;
        }
        else
        {
            // thirdColumnBottom counts without the top margin, as bottom does, so that the two can
            // be compared below. Each further section starts where the one before it ended: after
            // one with 3 entries that is 30 + 3 * 22 = 96, plus the margin of 6.
            const auto y = margin + thirdColumnBottom;
            headers.push_back ({ { thirdColumn, y, columnWidth, headerHeight }, section });
            layoutColumn (section, 0, numEntries, { thirdColumn, y + headerHeight });
            thirdColumnBottom += headerHeight + numEntries * rowHeight;
        }
    }

    dividers = { secondColumn };

    if (sections.size() > 1)
        dividers.push_back (thirdColumn);

    // One margin stands above the grid and one between grid and footer. There is one column more
    // than there are dividers, so the footer is 412 wide with one section and 618 with several.
    // Without sections it still gets the width of two columns.
    footer = { margin, juce::jmax (bottom, thirdColumnBottom) + 2 * margin, (int) (dividers.size() + 1) * columnWidth, footerHeight };

    // If this is skipped, deleteArea stays empty; an empty rectangle contains no point, so the key
    // is neither drawn nor hit.
    if (deleteResult >= 1)
        deleteArea = footer.reduced (10, 9).removeFromRight (84);
}

void EnginePickerPanel::layoutColumn (const EnginePickerSection& section, int firstEntry, int numEntries, juce::Point<int> position)
{
    for (int row = 0; row < numEntries; ++row)
        cells.push_back ({ { position.x, position.y + row * rowHeight, columnWidth, rowHeight },
                           section.entries[(size_t) (firstEntry + row)],
                           section.colour });
}

void EnginePickerPanel::getIdealSize (int& idealWidth, int& idealHeight)
{
    // The footer is the lowest part and spans all columns, so its edges plus a margin give the
    // size: with three columns 6 + 618 + 6 = 630 wide.
    idealWidth = footer.getRight() + margin;
    idealHeight = footer.getBottom() + margin;
}

//==============================================================================
void EnginePickerPanel::paint (juce::Graphics& g)
{
    paintBackground (g, getLocalBounds().toFloat());

    for (const auto& header : headers)
        paintHeader (g, header);

    for (const auto x : dividers)
    {
        g.setColour (juce::Colours::black.withAlpha ((juce::uint8) 153));
        g.fillRect (x - 1, 10, 1, footer.getY() - 16);
        g.setColour (white (13));
        g.fillRect (x, 10, 1, footer.getY() - 16);
    }

    for (size_t i = 0; i < cells.size(); ++i)
        paintCell (g, cells[i], hoveredIndex == (int) i);

    paintFooter (g);
}

void EnginePickerPanel::paintHeader (juce::Graphics& g, const Header& header) const
{
    const auto& section = header.section;
    const auto band = header.bounds.reduced (0, 3);

    g.setGradientFill (juce::ColourGradient::horizontal (
        section.colour.withAlpha ((juce::uint8) 56), section.colour.withAlpha ((juce::uint8) 8), band));
    g.fillRect (band);
    g.setColour (section.colour);
    g.fillRect (band.withWidth (3));

    g.setColour (section.colour.brighter (0.25f));
    g.setFont (theme.getMediumFont (12.5f));
    g.drawText (section.title, header.bounds.withTrimmedLeft (14), juce::Justification::centredLeft);

    g.setColour (juce::Colours::white.withAlpha (0.45f));
    g.setFont (theme.getRegularFont (11.5f));
    g.drawText (juce::String (section.entries.size()), header.bounds.withTrimmedRight (10), juce::Justification::centredRight);
}

void EnginePickerPanel::paintCell (juce::Graphics& g, const Cell& cell, bool hovered) const
{
    const auto& entry = cell.entry;
    const auto& bounds = cell.bounds;
    const auto hot = hovered && entry.enabled;

    if (hot)
    {
        const auto band = bounds.reduced (4, 1).toFloat();
        g.setColour (cell.sectionColour.withAlpha ((juce::uint8) 56));
        g.fillRoundedRectangle (band, 3.0f);
        g.setColour (cell.sectionColour);
        g.fillRoundedRectangle (band.reduced (0.0f, 2.0f).withWidth (3.0f), 1.5f);
    }

    drawIconOrb (g, (float) bounds.getX() + 18.0f, bounds.toFloat().getCentreY(), 7.0f, entry.enabled ? 1.0f : 0.0f, entry.colour);

    g.setColour (white (! entry.enabled ? 76
                        : hot           ? 255
                                        : 230));
    g.setFont (theme.getMediumFont14());
    // A disabled entry gives up 64 pixels on the right, where NO ROOM is drawn. Long names are
    // squeezed to 80 percent of their width before they are cut short.
    g.drawFittedText (entry.name,
                      bounds.withTrimmedLeft (30).withTrimmedRight (entry.enabled ? 6 : 64),
                      juce::Justification::centredLeft,
                      1,
                      0.8f);

    if (! entry.enabled)
    {
        g.setFont (theme.getRegularFont (10.5f));
        g.drawText ("NO ROOM", bounds.withTrimmedRight (10), juce::Justification::centredRight);
    }
}

void EnginePickerPanel::paintFooter (juce::Graphics& g) const
{
    const auto well = footer.reduced (4);
    auto line = well;

    g.setColour (juce::Colours::black.withAlpha ((juce::uint8) 89));
    g.fillRoundedRectangle (well.toFloat(), 4.0f);

    if (! deleteArea.isEmpty())
    {
        paintDeleteKey (g);
        line.setRight (deleteArea.getX() - 8);
    }

    if (hoveredIndex >= 0)
    {
        paintInfo (g, cells[(size_t) hoveredIndex].entry, line);
        return;
    }

    g.setColour (white (140));
    g.setFont (theme.getRegularFont13());
    g.drawText (hoveredIndex == deleteKey ? "Remove this engine from the layer" : hint,
                line.withTrimmedLeft (12),
                juce::Justification::centredLeft);
}

void EnginePickerPanel::paintDeleteKey (juce::Graphics& g) const
{
    const auto hot = hoveredIndex == deleteKey && deleteEnabled;
    const auto area = deleteArea.toFloat();
    const juce::Colour text (0xffff8a8a);

    drawKeyButtonBody (g, area, deleteRed, false, hot, hot, deleteEnabled);
    drawGlowText (g,
                  area,
                  "DELETE",
                  theme.getMediumFont (12.5f),
                  deleteRed,
                  deleteEnabled ? text : text.withAlpha ((juce::uint8) 89),
                  false,
                  hot);
}

void EnginePickerPanel::paintInfo (juce::Graphics& g, const EnginePickerEntry& entry, juce::Rectangle<int> area) const
{
    drawIconOrb (g, (float) area.getX() + 16.0f, area.toFloat().getCentreY(), 8.0f, entry.enabled ? 1.0f : 0.0f, entry.colour);
    area.removeFromLeft (28);

    const auto nameFont = theme.getMediumFont14();
    const auto nameWidth = juce::jmin (160, juce::GlyphArrangement::getStringWidthInt (nameFont, entry.name) + 4);

    g.setColour (juce::Colours::white);
    g.setFont (nameFont);
    g.drawText (entry.name, area.removeFromLeft (nameWidth), juce::Justification::centredLeft);

    g.setColour (infoColour);
    g.setFont (theme.getRegularFont13());
    g.drawFittedText (entry.enabled ? entry.description : juce::String (noRoomText),
                      area.withTrimmedLeft (14).withTrimmedRight (8),
                      juce::Justification::centredLeft,
                      2,
                      0.9f);
}

//==============================================================================
int EnginePickerPanel::indexAt (juce::Point<int> position) const
{
    if (deleteArea.contains (position))
        return deleteKey;

    const auto cell = std::find_if (cells.begin(), cells.end(), [=] (const auto& c) { return c.bounds.contains (position); });
    return cell != cells.end() ? (int) std::distance (cells.begin(), cell) : nothing;
}

void EnginePickerPanel::setHoveredIndex (int index)
{
    // exchange returns the old index, so moving about within one cell does not repaint.
    if (std::exchange (hoveredIndex, index) != index)
        repaint();
}

void EnginePickerPanel::mouseMove (const juce::MouseEvent& event) { setHoveredIndex (indexAt (event.getPosition())); }
// With a button held down, JUCE sends drags instead of moves; passing them on keeps the highlight
// under the mouse.
void EnginePickerPanel::mouseDrag (const juce::MouseEvent& event) { mouseMove (event); }
void EnginePickerPanel::mouseExit (const juce::MouseEvent&) { setHoveredIndex (nothing); }
void EnginePickerPanel::mouseDown (const juce::MouseEvent&) { pressed = true; }

void EnginePickerPanel::mouseUp (const juce::MouseEvent& event)
{
    // Drops a release whose press did not land on this panel, and clears the flag for the next
    // one.
    if (! std::exchange (pressed, false))
        return;

    // What counts is where the button is released, not where it went down, so a press can be
    // dragged to another engine.
    const auto index = indexAt (event.getPosition());

    if (index == deleteKey && deleteEnabled)
        choose (deleteResult);
    else if (index >= 0 && cells[(size_t) index].entry.enabled)
        choose (cells[(size_t) index].entry.menuId);
}

void EnginePickerPanel::choose (int value)
{
    // Written before the menu is dismissed, so that the choice is there when the menu's end is
    // reported to its opener. Without a shared result the click only dismisses the menu.
    if (result != nullptr)
        *result = value;

    triggerMenuItem();
}

} // namespace halcyne
