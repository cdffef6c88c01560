// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetList.h"

#include "state/browser/PresetBrowserStyle.h"
#include "state/browser/PresetRowButtons.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Shows a choice of the manager's presets as rows that can be selected, hovered and clicked. A row
// is a position in entries, which holds indices into presets.getEntries(); findEntry takes both
// steps with checks, and the callbacks pass on the entry index, not the row. The painted row and
// its buttons both depend on isLit and hoveredRow, so a change to either needs refreshHighlights.
// The stored indices mean something only for the manager's present list, so setEntries has to
// follow when that changes.
constexpr int rowHeight = 20;
constexpr int titleHeight = 18;
} // namespace

PresetList::PresetList (const PresetManager& p, DesignSystem& t) : presets (p), theme (t)
{
    list.setRowHeight (rowHeight);
    list.setWantsKeyboardFocus (false);
    list.setColour (juce::ListBox::backgroundColourId, juce::Colours::transparentBlack);
    styleBrowserScrollBar (*list.getViewport());
    // The pointer is mostly over rows and buttons inside the list, so the listener has to cover
    // nested children for mouseMove to be called here.
    list.addMouseListener (this, true);
    addAndMakeVisible (list);
}

PresetList::~PresetList()
{
    list.removeMouseListener (this);
}

//==============================================================================
void PresetList::setEntries (std::vector<int> entryIndices)
{
    // The list box selects by row number, so an old selection would land on a different preset
    // among the new entries.
    list.deselectAllRows();
    entries = std::move (entryIndices);
    list.updateContent();
    // The title with the number of presets is painted by this component, not by the list box.
    repaint();
}

const PresetEntry* PresetList::findEntry (int row) const
{
    const auto& all = presets.getEntries();
    // JUCE may ask for rows past the end, and a stored index may be past the manager's list. The
    // -1 of the first check fails the second one too.
    const int index = juce::isPositiveAndBelow (row, entries.size()) ? entries[(size_t) row] : -1;
    return juce::isPositiveAndBelow (index, all.size()) ? &all[(size_t) index] : nullptr;
}

int PresetList::getSelectedEntry() const
{
    const int row = list.getSelectedRow();
    return juce::isPositiveAndBelow (row, entries.size()) ? entries[(size_t) row] : -1;
}

void PresetList::moveSelection (int direction)
{
    if (entries.empty())
        return;

    const int selected = list.getSelectedRow(), last = getNumEntries() - 1;
    // With nothing selected, moving down starts at the first row and moving up at the last.
    // Otherwise the selection stops at the ends and does not wrap.
    const int row = selected < 0 ? (direction > 0 ? 0 : last) : juce::jlimit (0, last, selected + direction);
    // The flag keeps the list box from scrolling by itself, as the steps below do it with 8 pixels
    // to spare. In a view 200 high at position 0, row 10 ends at 220, so the view moves to 220 -
    // 200 + 8 = 28.
    list.selectRow (row, true);

    constexpr int spare = 8;
    auto& view = *list.getViewport();
    const int top = row * rowHeight, bottom = top + rowHeight;

    if (top < view.getViewPositionY())
        view.setViewPosition (0, juce::jmax (top - spare, 0));
    else if (bottom > view.getViewPositionY() + view.getViewHeight())
        view.setViewPosition (0, bottom - view.getViewHeight() + spare);
}

void PresetList::scrollToEntry (int entry)
{
    const auto found = std::find (entries.begin(), entries.end(), entry);

    // Without a height there is no middle to aim for; resized calls this again once the list gets
    // room.
    if (found != entries.end() && list.getHeight() > 0)
    {
        // The entry at place 30 has its middle at 30 * 20 + 10 = 610, so a list 400 high scrolls
        // to 410.
        const int middle = (int) std::distance (entries.begin(), found) * rowHeight + rowHeight / 2;
        list.getViewport()->setViewPosition (0, middle - list.getHeight() / 2);
    }
}

/** The selected row, or the current preset while none is selected. */
bool PresetList::isLit (int row) const
{
    if (list.getNumSelectedRows() > 0)
        return list.isRowSelected (row);

    return juce::isPositiveAndBelow (row, entries.size()) && entries[(size_t) row] == presets.getCurrent().index;
}

void PresetList::refreshHighlights()
{
    // This makes the list box refresh the buttons of its rows, while the repaint renews the
    // painted part. One without the other would leave them showing different states.
    list.updateContent();
    list.repaint();
}

//==============================================================================
void PresetList::resized()
{
    // This has to be read before the new bounds are set. Only a list that had no room until now
    // jumps to the current preset; other resizes do not ask for that.
    const bool wasHidden = list.getBounds().isEmpty();
    list.setBounds (getLocalBounds().withTrimmedTop (titleHeight));

    if (wasHidden)
        scrollToEntry (presets.getCurrent().index);
}

void PresetList::paint (juce::Graphics& g)
{
    g.setFont (theme.getMediumFont (10.5f));
    g.setColour (theme.getPaletteColour (DesignSystem::offText));
    g.drawText ("PRESETS  (" + juce::String (entries.size()) + ")",
                getLocalBounds().withHeight (16),
                juce::Justification::centredLeft);
}

void PresetList::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool)
{
    const auto* entry = findEntry (row);

    if (entry == nullptr)
        return;

    // The selection flag from the list box is ignored, because it does not cover the current
    // preset that is lit while nothing is selected.
    const bool lit = isLit (row);
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);

    if (lit || row == hoveredRow)
    {
        g.setColour (lit ? accent : accent.withAlpha (0.12f));
        g.fillRoundedRectangle (0.0f, 0.5f, (float) width, (float) height - 1.0f, 3.0f);
    }

    g.setColour (lit ? juce::Colours::white : theme.getPaletteColour (DesignSystem::labelText));
    g.setFont (theme.getMediumFont14());
    g.drawText (entry->name, 8, 0, width - PresetRowButtons::width - 8, height, juce::Justification::centredLeft);
}

/** A row keeps its buttons, whatever it shows, since this may be called from their clicks. */
juce::Component* PresetList::refreshComponentForRow (int row, bool, juce::Component* existing)
{
    auto* buttons = static_cast<PresetRowButtons*> (existing);

    if (buttons == nullptr)
    {
        // The list box owns what is returned and hands it back as existing, so the cast above
        // holds as long as no other type is made here.
        buttons = new PresetRowButtons;
        buttons->onFavouriteClicked = [this] (int entry) { juce::NullCheckedInvocation::invoke (onFavouriteClicked, entry); };
        buttons->onDeleteClicked = [this] (int entry) { juce::NullCheckedInvocation::invoke (onDeleteClicked, entry); };
    }

    const auto* entry = findEntry (row);
    // A row without a preset passes null and -1, and entries is read only after findEntry has
    // proved the row to be in range.
    buttons->show (entry, entry != nullptr ? entries[(size_t) row] : -1, row == hoveredRow, isLit (row));
    return buttons;
}

juce::String PresetList::getNameForRow (int row)
{
    const auto* entry = findEntry (row);
    return entry != nullptr ? entry->name : juce::String();
}

juce::String PresetList::getTooltipForRow (int row)
{
    const auto* entry = findEntry (row);

    if (entry == nullptr)
        return {};

    const auto notes = entry->notes.isNotEmpty() ? entry->notes + "\n\n" : juce::String();
    return notes + "Saved with v" + (entry->savedWithVersion.isNotEmpty() ? entry->savedWithVersion : juce::String ("<1.1.19"));
}

//==============================================================================
void PresetList::mouseMove (const juce::MouseEvent& event)
{
    // The event may come from a row or a button with its own coordinates, so it is converted to
    // those of the list first.
    const auto position = event.getEventRelativeTo (&list).getPosition();
    setHoveredRow (list.getLocalBounds().contains (position) ? list.getRowContainingPosition (position.x, position.y) : -1);
}

/** The pointer may have left the row for its buttons. */
void PresetList::mouseExit (const juce::MouseEvent& event)
{
    mouseMove (event);
}

void PresetList::setHoveredRow (int row)
{
    // The mouse moves far more often than the row changes, so the rows are refreshed only for a
    // new one.
    if (std::exchange (hoveredRow, row) != row)
        refreshHighlights();
}

void PresetList::listBoxItemClicked (int row, const juce::MouseEvent&)
{
    // The check also makes the access to entries valid, so a click on a row without a preset
    // reports nothing.
    if (findEntry (row) != nullptr)
        juce::NullCheckedInvocation::invoke (onClicked, entries[(size_t) row]);
}

void PresetList::listBoxItemDoubleClicked (int row, const juce::MouseEvent&)
{
    if (findEntry (row) != nullptr)
        juce::NullCheckedInvocation::invoke (onDoubleClicked, entries[(size_t) row]);
}

} // namespace halcyne
