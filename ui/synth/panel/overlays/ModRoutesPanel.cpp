// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/overlays/ModRoutesPanel.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

namespace
{
// Shows the modulation routes as a table with one row each, the names painted and the two amounts
// as sliders. rebuildRows() takes a snapshot of the routes, and each row keeps its own copy. A
// moved slider goes through editRoute(), which writes only if the copy still matches the route in
// that place, and then reports the patch as changed. The panel never hides itself: the "X" key,
// Escape and presses elsewhere only call onClose.
constexpr int firstRowTop = 62, rowHeight = 26, bottomMargin = 14;
const juce::Colour blue { 0xff3d84ff }, quietText { 0xff8896a8 }, rowText { 0xebffffff };

struct Column
{
    juce::Rectangle<int> at (int top, int height) const { return { x, top, width, height }; }

    const char* heading;
    int x, width;
    bool isCentred = false;
};

// The viewport begins at the panel's left edge, so one x serves both the headings and the cells of
// the rows. The last column ends at 444 + 96 = 540, and the scroll bar begins at 560 - 4 - 10 =
// 546: wider columns would run under it.
constexpr Column sourceColumn { "SOURCE", 14, 78 }, destinationColumn { "DESTINATION", 96, 150 }, amountColumn { "AMOUNT", 250, 110, true };
constexpr Column viaColumn { "VIA", 366, 74 }, viaAmountColumn { "VIA AMT", 444, 96, true };

/** Here the synthesiser's own LFOs are the ones that need no further name. */
juce::String nameOf (ModulationKind kind, int index)
{
    // Also what a route without a via source shows in that column.
    if (kind == ModulationKind::none)
        return "-";

    return (kind == ModulationKind::lfo ? "Global " : "") + modulationSourceName (kind, index).replace ("Synth LFO", "LFO");
}
} // namespace

// One line of the table. Its sliders are filled here, but what they change is attached by
// rebuildRows().
struct ModRoutesPanel::Row final : juce::Component
{
    Row (const SynthModRoute& routeToShow, const juce::String& destinationName) : route (routeToShow), destination (destinationName)
    {
        // The depth can be negative, the via amount can't.
        addSlider (amount, amountColumn, -1.0, route.depth);
        addSlider (viaAmount, viaAmountColumn, 0.0, route.viaAmount);
        viaAmount.setEnabled (route.viaKind != ModulationKind::none);
    }

    void addSlider (HCSlider& slider, const Column& column, double lowest, float value)
    {
        // The range has to be set before the value: a slider starts with a range from 0 to 10,
        // which would cut a depth of -0.5 to 0. The steps of 0.01 round only what is shown, as a
        // route is not written until its slider is moved.
        slider.setRange (lowest, 1.0, 0.01);
        slider.setValue (value, juce::dontSendNotification);
        slider.setTextBoxStyle (juce::Slider::TextBoxLeft, false, 42, 20);
        slider.setColour (juce::Slider::textBoxTextColourId, juce::Colours::white);
        slider.setColour (juce::Slider::textBoxBackgroundColourId, juce::Colour (0x33000000));
        slider.setColour (juce::Slider::textBoxOutlineColourId, blue.withAlpha (0.33f));
        slider.setColour (juce::Slider::trackColourId, blue);
        slider.setColour (juce::Slider::backgroundColourId, juce::Colour (0x33ffffff));
        slider.setScrollWheelEnabled (false); // the wheel scrolls the table
        slider.setBounds (column.at (0, rowHeight).reduced (0, 3));
        addAndMakeVisible (slider);
    }

    void paint (juce::Graphics& g) override
    {
        g.setFont (juce::FontOptions (11.0f));
        g.setColour (rowText);
        g.drawText (nameOf (route.sourceKind, route.sourceIndex), sourceColumn.at (0, rowHeight), juce::Justification::left, false);
        g.drawText (destination, destinationColumn.at (0, rowHeight), juce::Justification::left, true);
        g.setColour (route.viaKind != ModulationKind::none ? rowText : juce::Colour (0xff5a6472));
        g.drawText (nameOf (route.viaKind, route.viaIndex), viaColumn.at (0, rowHeight), juce::Justification::left, false);
    }

    // A copy from when the table was built. editRoute() needs it unchanged to recognise the route
    // again.
    const SynthModRoute route;
    const juce::String destination;
    HCSlider amount, viaAmount;
};

//==============================================================================
ModRoutesPanel::ModRoutesPanel (SynthPanelContext& c, const juce::Component& key)
    : context (c), opener (key), closeKey (controls.addKey (
                                     "X", [this] { juce::NullCheckedInvocation::invoke (onClose); }, "Close"))
{
    setWantsKeyboardFocus (true);
    setAlwaysOnTop (true);

    // The list is a member, so the viewport must not delete it.
    viewport.setViewedComponent (&list, false);
    viewport.setScrollBarsShown (true, false);
    viewport.setScrollBarThickness (10);
    viewport.getVerticalScrollBar().setColour (juce::ScrollBar::thumbColourId, blue);
    leaveKeysToHost (viewport);
    addAndMakeVisible (viewport);
}

ModRoutesPanel::~ModRoutesPanel()
{
    // The panel can be destroyed while it is visible, and the desktop would then keep a dangling
    // pointer. Removing a listener that isn't registered does no harm.
    juce::Desktop::getInstance().removeGlobalMouseListener (this);
}

void ModRoutesPanel::rebuildRows()
{
    auto& modulation = context.processor.getModulation();
    // This deletes the old rows with their sliders, so it must not be called from within a
    // slider's own callback.
    rows.clear();

    // The slot of the first bound parameter tells the synthesiser where its parameters begin, so
    // there must be at least one binding. A route's destination is then an index into the same
    // bindings.
    for (const auto& route : context.synth.getModRoutes (context.parameters[context.parameters.getBindings().front().key].getSlot()))
    {
        auto& row = *rows.add (
            std::make_unique<Row> (route, context.parameters.getBindings()[(size_t) route.destination].descriptor.displayName()));
        row.setBounds (0, (rows.size() - 1) * rowHeight, width, rowHeight);
        list.addAndMakeVisible (row);

        // What is captured by reference here is the row on the heap and the processor's
        // modulation, not variables of the loop, so the handlers stay valid for as long as the row
        // exists.
        row.amount.onValueChange = [&] {
            editRoute (row.route, [&] (const ModulationRoute&) {
                modulation.setRouteDepth (row.route.routeIndex, (float) row.amount.getValue());
            });
        };

        row.viaAmount.onValueChange = [&] {
            editRoute (row.route, [&] (const ModulationRoute& now) {
                // Setting the amount means passing the via source too. It is taken from the route
                // as it is now, because editRoute() doesn't compare it and the row's copy might
                // bring back an old one.
                modulation.setRouteVia (row.route.routeIndex, now.viaKind, now.viaIndex, (float) row.viaAmount.getValue());
            });
        };
    }

    // getWantedHeight() reads this height, so the rows have to be rebuilt before the panel is
    // placed. The repaint is for the line that stands in for an empty table.
    list.setBounds (0, 0, width, rows.size() * rowHeight);
    repaint();
}

/** The patch's routes may have changed behind the table, and another one may have the row's place. */
void ModRoutesPanel::editRoute (const SynthModRoute& shown, const std::function<void (const ModulationRoute&)>& edit) const
{
    const auto routes = context.processor.getModulation().copyRoutes();
    const auto endsOf = [] (const ModulationRoute& route) { return std::tuple (route.sourceKind, route.sourceIndex, route.targetSlot); };

    // If route 2 has been removed and route 3 has moved up, the row for 2 finds other ends there
    // and its slider changes nothing. A negative index becomes a huge one in the cast and fails
    // the first test. The amounts are left out of the comparison, since they are what gets edited.
    if (const auto index = (size_t) shown.routeIndex; index < routes.size() && endsOf (routes[index]) == endsOf (shown))
    {
        edit (routes[index]);
        context.onPatchChanged();
    }
}

int ModRoutesPanel::getWantedHeight() const
{
    // Three routes want 62 + 3 * 26 + 14 = 154. The caller limits this to the room there is, and
    // the rest scrolls.
    return firstRowTop + list.getHeight() + bottomMargin;
}

//==============================================================================
void ModRoutesPanel::paint (juce::Graphics& g)
{
    constexpr float corner = 8.0f;
    const auto inner = getLocalBounds().reduced (12, 0);

    g.setColour (juce::Colour (0xf2101c38));
    g.fillRoundedRectangle (getLocalBounds().toFloat(), corner);
    g.setColour (blue.withAlpha (0.6f));
    g.drawRoundedRectangle (getLocalBounds().toFloat().reduced (0.5f), corner, 1.0f);
    g.setColour (juce::Colour (0xff2a3038));
    g.fillRect (inner.withY (56).withHeight (1));

    g.setColour (juce::Colours::white);
    g.setFont (synthPanel::makeBoldFont (14.0f));
    g.drawText ("MODULATION ROUTES", 14, 10, getWidth() - 60, 20, juce::Justification::left, false);

    g.setColour (quietText);
    g.setFont (synthPanel::makeBoldFont (10.0f));

    for (const auto& column : { sourceColumn, destinationColumn, amountColumn, viaColumn, viaAmountColumn })
        g.drawText (column.heading, column.at (40, 14), column.isCentred ? juce::Justification::centred : juce::Justification::left, false);

    g.setFont (juce::FontOptions (12.0f));

    if (rows.isEmpty())
        g.drawText ("No modulation routes in this preset.", inner.withY (82).withHeight (20), juce::Justification::centred, false);
}

void ModRoutesPanel::resized()
{
    closeKey.setBounds (getWidth() - 30, 8, 22, 22);
    viewport.setBounds (getLocalBounds().withTrimmedTop (firstRowTop).withTrimmedBottom (bottomMargin).withTrimmedRight (4));
}

//==============================================================================
void ModRoutesPanel::visibilityChanged()
{
    // The global listener hears presses on other components too, so it must be gone while the
    // panel is hidden, or each of them would call onClose.
    if (isVisible())
        juce::Desktop::getInstance().addGlobalMouseListener (this);
    else
        juce::Desktop::getInstance().removeGlobalMouseListener (this);
}

void ModRoutesPanel::mouseDown (const juce::MouseEvent& event)
{
    // The opener toggles the panel when clicked. If its press closed the panel here, the click
    // that follows would open it again. Presses on the sliders and keys inside arrive here as
    // well, and isParentOf() lets them pass at any depth.
    if (const auto* pressed = event.eventComponent; pressed != this && pressed != &opener && ! isParentOf (pressed))
        juce::NullCheckedInvocation::invoke (onClose);
}

bool ModRoutesPanel::keyPressed (const juce::KeyPress& key)
{
    if (key != juce::KeyPress::escapeKey)
        return false;

    juce::NullCheckedInvocation::invoke (onClose);
    return true;
}

} // namespace halcyne
