// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/EngineStripContainer.h"

#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Places a layer's source column, its engine entries and the add button in a row, and turns clicks
// and header drags on them into callbacks for selecting and moving. A drag passes through
// startDrag, dragTo and drop, with dragSource and dropTarget holding its state; while one runs,
// the entries' own selection is held back. Focus only sets a goal: a timer moves each engine's
// highlight towards it and stops once all have arrived. Slots and positions in the list are used
// interchangeably, so entries must be added in slot order, starting with slot 0.
constexpr int addButtonSize = 26;
constexpr int addButtonCell = 33;
constexpr int animationMilliseconds = 16;
const juce::Colour sourceFocusColour { 0xff44ccbb };
const juce::Colour darkKeyText { 0xffd0d6de };
} // namespace

EngineStripContainer::EngineStripContainer (DesignSystem& t, std::unique_ptr<SourceColumn> sourceToShow)
    : theme (t), source (std::move (sourceToShow))
{
    theme.setButtonStyle (addEngineButton, ButtonStyle::tinted);
    setDarkKeyStyle (addEngineButton, theme.getPaletteColour (DesignSystem::themeAccent), darkKeyText);
    addEngineButton.setTooltip ("Add an audio transformer engine");
    addAndMakeVisible (addEngineButton);

    if (source != nullptr)
    {
        addAndMakeVisible (*source);
        source->addMouseListener (this, true);
    }
}

EngineStripContainer::~EngineStripContainer() = default;

// Detaches the source before handing it over, since it may outlive this strip and would otherwise
// keep a listener that no longer exists. Afterwards source is null, and layout, painting and
// clicks treat the strip as one without a source.
std::unique_ptr<SourceColumn> EngineStripContainer::releaseSource()
{
    if (source != nullptr)
    {
        source->removeMouseListener (this);
        removeChildComponent (source.get());
    }

    return std::move (source);
}

void EngineStripContainer::addEntry (std::unique_ptr<EngineStripEntry> entry)
{
    // A press on a header starts a drag, and drop then does the selecting. With a single engine
    // startDrag leaves dragSource at -1, so the press selects at once.
    entry->onSelected = [this, slot = entry->getSlot()] (bool onModifierSample) {
        if (dragSource < 0)
            juce::NullCheckedInvocation::invoke (onEngineSelected, slot, onModifierSample);
    };

    if (auto* panel = entry->getPanel())
    {
        panel->onHeaderDragStart = [this] (int slot, const juce::MouseEvent&) { startDrag (slot); };
        panel->onHeaderDrag = [this] (int, const juce::MouseEvent& event) { dragTo (event); };
        panel->onHeaderDragEnd = [this] (int) { drop(); };
        panel->onHeaderDragCancel = [this] {
            dragSource = dropTarget = -1;
            repaint();
        };
    }

    addAndMakeVisible (*entry);
    entries.push_back (std::move (entry));
    // One for each entry, in the same order: the timer indexes both lists with the same number.
    highlights.push_back (0.0f);
}

//==============================================================================
int EngineStripContainer::getContentHeight() const
{
    return juce::jmax (EngineStripEntry::height, source != nullptr ? source->getHeight() : 0);
}

int EngineStripContainer::getContentWidth() const
{
    int width = (source != nullptr ? source->getWidth() : 0) + (addEngineButton.isVisible() ? addButtonCell : 0);

    for (const auto& entry : entries)
        width += entry->getPreferredWidth();

    return width;
}

void EngineStripContainer::resized()
{
    // Centred, but not above the top edge: with 260 of content, a height of 300 gives 20, and one
    // of 200 gives -30, which becomes 0.
    const int top = juce::jlimit (0, juce::jmax (0, getHeight()), (getHeight() - getContentHeight()) / 2);
    int x = 0;

    if (source != nullptr)
    {
        source->setTopLeftPosition (0, top);
        x += source->getWidth();
    }

    for (const auto& entry : entries)
    {
        entry->setBounds (x, top, entry->getPreferredWidth(), EngineStripEntry::height);
        x = entry->getRight();
    }

    addEngineButton.setBounds (x + (addButtonCell - addButtonSize) / 2 + 1,
                               top + (EngineStripEntry::height - addButtonSize) / 2,
                               addButtonSize,
                               addButtonSize);
}

void EngineStripContainer::paint (juce::Graphics& g)
{
    if (! focus.source || source == nullptr)
        return;

    g.setColour (sourceFocusColour);
    g.drawRoundedRectangle ((source->getPanel().getBounds() + source->getPosition()).toFloat().reduced (1.0f), 8.0f, 1.5f);
}

void EngineStripContainer::paintOverChildren (juce::Graphics& g)
{
    if (dragSource < 0 || dropTarget < 0 || dropTarget == dragSource)
        return;

    const auto column = entries[(size_t) dropTarget]->getBounds().toFloat();
    const float x = dropTarget > dragSource ? column.getRight() : column.getX(); // where the engine will land
    const float top = column.getY();
    const float bottom = column.getBottom();
    juce::Path marker;
    marker.addRectangle (x - 1.0f, top + 2.0f, 3.0f, column.getHeight() - 4.0f);
    marker.addTriangle (x - 5.0f, top + 1.0f, x + 5.0f, top + 1.0f, x, top + 7.0f);
    marker.addTriangle (x - 5.0f, bottom - 1.0f, x + 5.0f, bottom - 1.0f, x, bottom - 7.0f);

    g.setColour (theme.getPaletteColour (DesignSystem::keyAccent).withAlpha (0.9f));
    g.fillPath (marker);
}

void EngineStripContainer::mouseDown (const juce::MouseEvent& event)
{
    // The event may come from a child of the source, so its x is first made relative to the strip.
    if (source != nullptr && event.getEventRelativeTo (this).x < source->getRight())
        juce::NullCheckedInvocation::invoke (onSourceSelected);
}

void EngineStripContainer::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (event.eventComponent == this) // what it overhears of the source's panel comes by here anyway
        Component::mouseWheelMove (event, wheel);
}

//==============================================================================
void EngineStripContainer::setFocus (const Focus& newFocus)
{
    // A synthesiser's panel takes long to paint, and each click on it asks for the focus again.
    if (std::exchange (focus, newFocus).source != newFocus.source)
        repaint();

    startTimer (animationMilliseconds);
}

void EngineStripContainer::timerCallback()
{
    constexpr float share = 0.18f; // of the way, at each step
    constexpr float close = 0.002f;
    bool isMoving = false;

    for (size_t i = 0; i < entries.size(); ++i)
    {
        const bool isFocused = focus.engine == (int) i && ! focus.source && ! focus.modifierSample;
        const float distance = (isFocused ? 1.0f : 0.0f) - highlights[i];
        const bool arrives = std::abs (distance) <= close;

        // Each step covers 18 percent of what is left, so the change slows down towards its end:
        // the distance falls from 1 to 0.82, then 0.67, and at the 33rd step, after about half a
        // second, the rest is taken in one go. Without that last jump the timer would run on long
        // after the change could be seen.
        highlights[i] += arrives ? distance : distance * share;
        isMoving = isMoving || ! arrives;

        if (auto* panel = entries[i]->getPanel())
            panel->setLabelTint (highlights[i]);
    }

    if (! isMoving)
        stopTimer();
}

//==============================================================================
void EngineStripContainer::startDrag (int engine)
{
    if (entries.size() < 2)
        return;

    dragSource = dropTarget = engine;
    repaint();
}

int EngineStripContainer::findColumnAt (int x) const
{
    // Goes by the nearest centre, not by the column under the mouse: with columns from 0 to 200
    // and 200 to 500, x = 210 still gives the first, at 110 against 140. Positions beyond either
    // end give the outermost column.
    const auto distance = [x] (const auto& entry) { return std::abs (entry->getBounds().getCentreX() - x); };
    const auto nearest = std::min_element (
        entries.begin(), entries.end(), [&] (const auto& a, const auto& b) { return distance (a) < distance (b); });
    return (int) std::distance (entries.begin(), nearest);
}

void EngineStripContainer::dragTo (const juce::MouseEvent& event)
{
    if (dragSource < 0)
        return;

    const int target = findColumnAt (event.getEventRelativeTo (this).x);

    if (std::exchange (dropTarget, target) != target)
        repaint();
}

void EngineStripContainer::drop()
{
    // Both are reset before the callbacks run, so the strip is no longer dragging when they do,
    // and nothing here is touched after them. After a cancelled drag both are -1 already and
    // nothing is called.
    const int from = std::exchange (dragSource, -1);
    const int to = std::exchange (dropTarget, -1);
    repaint();

    if (from < 0 || to < 0)
        return;

    if (from != to)
        juce::NullCheckedInvocation::invoke (onMoveEngine, from, to);
    else // a click, which the drag had kept from choosing the engine
        juce::NullCheckedInvocation::invoke (onEngineSelected, from, false);
}

} // namespace halcyne
