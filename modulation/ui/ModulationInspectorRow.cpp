// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationInspectorRow.h"

#include "modulation/ModulationScales.h"
#include "modulation/RouteMath.h"

namespace halcyne
{

namespace
{
// Shows one route and lets its depth, polarity, quantising, scale and via source be changed. The
// row paints from its own copy of the route, but changes are made to the engine's, which is found
// anew by source and target for each one. edit() then copies the result back, while a via change
// waits for showRoute() to bring it. After a change onEdited tells the owner, which may rebuild
// the rows. The live source value arrives separately and moves only the marker.
constexpr int mainHeight = 48, viaHeight = 26, buttonTop = 26, buttonHeight = 18;

//==============================================================================
void flipPolarity (ModulationRoute& route)
{
    route.bipolar = ! route.bipolar;
    // The two polarities read depth over different ranges, -1 to 1 and 0 to 1, so a negative depth
    // must not be carried over. Half is valid in both.
    route.depth = 0.5f;
}

/** Steps and scales exclude each other. */
void setQuantiseSteps (ModulationRoute& route, int steps)
{
    route.quantiseSteps = steps;

    // Only switching steps on clears the scale; setting them to 0 leaves it as it is.
    if (steps > 0)
        route.scale = 0;
}

void setScale (ModulationRoute& route, int scale)
{
    route.scale = scale;

    if (scale > 0)
        route.quantiseSteps = 0;
}

void stepQuantise (ModulationRoute& route)
{
    constexpr std::array<int, 6> choices { 0, 2, 4, 8, 16, 32 };
    const auto current = std::find (choices.begin(), choices.end(), route.quantiseSteps);
    // Goes from 4 to 8, and from 32 back to 0. A count that isn't among the choices, such as 5,
    // also goes to 0; that test comes first because there is nothing after end() to step to.
    const bool isLast = current == choices.end() || std::next (current) == choices.end();
    setQuantiseSteps (route, isLast ? 0 : *std::next (current));
}

void stepOctaves (ModulationRoute& route)
{
    constexpr int mostOctaves = 4;
    // Cycles 1, 2, 3, 4 and back to 1, as 4 % 4 + 1 is 1. Zero and negative values are treated as
    // 0 and so become 1.
    route.scaleOctaves = juce::jmax (0, route.scaleOctaves) % mostOctaves + 1;
}

//==============================================================================
juce::String describeDepth (const ModulationRoute& route)
{
    // Rounded before the sign is chosen, so a bipolar depth of -0.004 reads "+0%". A depth of 0.5
    // reads "+50%" when bipolar and "50%" when not.
    const auto percent = std::lround (100.0f * route.depth);
    return (route.bipolar && percent >= 0 ? "+" : "") + juce::String (percent) + "%";
}

juce::String describeScale (int scale)
{
    // A scale outside the table gets the name of entry 0, so the table is never read beyond its
    // end.
    const bool exists = juce::isPositiveAndBelow (scale, numQuantiserScales);
    return quantiserScales[exists ? (size_t) scale : 0].shortName;
}

/** What the amount means for a slew; nothing for a via source. */
juce::String describeViaAmount (ModulationKind kind, float amount)
{
    const auto seconds = juce::String (routeMath::slewSeconds (kind, amount), 2) + " s";

    return kind == ModulationKind::smooth ? "SMOOTH " + seconds
           : kind == ModulationKind::slow ? "SLOW release " + seconds
                                          : juce::String();
}
} // namespace

//==============================================================================
ModulationInspectorRow::ModulationInspectorRow (ModulationEngine& e, DesignSystem& t, const ModulationRoute& r)
    : engine (e), theme (t), colour (modulationSourceColour (r.sourceKind)), route (r)
{
    addButton (removeButton, [this] { remove(); });
    addButton (polarityButton, [this] { edit (flipPolarity); });
    addButton (
        quantiseButton,
        [this] { edit (stepQuantise); },
        "Quantise this route's modulation to N equal steps (loop divisions). On a tempo-synced grain loop, POS lands on "
        "beat boundaries. Cycles OFF - 2 - 4 - 8 - 16 - 32.");
    addButton (
        scaleButton,
        [this] { chooseScale(); },
        "Snap this route to the notes of a scale, so a sweep walks through those notes instead of every value in "
        "between. Turning it on switches Q off");
    addButton (
        octaveButton,
        [this] { edit (stepOctaves); },
        "How many octaves full modulation covers when a scale is chosen. Cycles 1, 2, 3 and 4");

    // Other editions get no via button or slider in the row.
    if (engine.getEdition() == Edition::instrument)
        addViaControls();

    refreshControls();
}

void ModulationInspectorRow::addButton (juce::TextButton& button, std::function<void()> onClick, const juce::String& tooltip)
{
    button.onClick = std::move (onClick);
    button.setTooltip (tooltip);
    addAndMakeVisible (button);
}

void ModulationInspectorRow::addViaControls()
{
    addButton (viaButton, [this] { chooseVia(); });

    viaSlider.setSliderStyle (juce::Slider::LinearHorizontal);
    viaSlider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    viaSlider.setRange (0.0, 1.0, 0.01);
    // Keeps the via source and sends only a new amount for it.
    viaSlider.onValueChange = [this] { setVia ({ route.viaKind, route.viaIndex }, (float) viaSlider.getValue()); };
    // Added hidden; refreshControls() shows it when the route has a via.
    addChildComponent (viaSlider);
}

void ModulationInspectorRow::refreshControls()
{
    const auto show = [this] (juce::TextButton& button, const juce::String& text, bool isOn) {
        const auto on = theme.getPaletteColour (DesignSystem::themeAccent), off = theme.getPaletteColour (DesignSystem::offText);
        button.setButtonText (text);
        button.setColour (juce::TextButton::textColourOffId, isOn ? on : off);
    };

    const bool hasScale = route.scale > 0;
    show (quantiseButton, route.quantiseSteps > 0 ? juce::String (route.quantiseSteps) : "Q", route.quantiseSteps > 0);
    show (scaleButton, describeScale (route.scale), hasScale);
    // Limited for the text only; the route keeps its stored number.
    show (octaveButton, juce::String (juce::jlimit (1, 4, route.scaleOctaves)) + " OCT", hasScale);
    show (viaButton, "VIA", hasVia());
    // Octaves only mean something together with a scale.
    octaveButton.setEnabled (hasScale);

    polarityButton.setButtonText (route.bipolar ? "BIP" : "UNI");
    polarityButton.setColour (juce::TextButton::textColourOffId, colour.withAlpha (0.7f));
    removeButton.setColour (juce::TextButton::textColourOffId, juce::Colour (0xffdd4444));

    viaSlider.setVisible (hasVia());
    // Without a notification, since onValueChange would write the amount to the engine again and
    // report an edit that nobody made.
    viaSlider.setValue (route.viaAmount, juce::dontSendNotification);
    viaSlider.setTooltip (describeViaAmount (route.viaKind, route.viaAmount));
    viaSlider.setColour (juce::Slider::trackColourId, modulationSourceColour (route.viaKind).withAlpha (0.85f));
    viaSlider.setColour (juce::Slider::backgroundColourId, theme.getPaletteColour (DesignSystem::outline));
}

//==============================================================================
void ModulationInspectorRow::showRoute (const ModulationRoute& newRoute)
{
    // Stored first, because both the controls and the painting read from it.
    route = newRoute;
    refreshControls();
    repaint();
}

void ModulationInspectorRow::showSourceValue (float newValue)
{
    // The old marker has to be taken before the value changes. Only the area that both positions
    // cover is painted again, and nothing when the marker stands still, as this is called for each
    // update of the live value.
    const auto oldMarker = getMarker();
    sourceValue = newValue;

    if (const auto marker = getMarker(); marker != oldMarker)
        repaint (marker.getUnion (oldMarker).getSmallestIntegerContainer());
}

int ModulationInspectorRow::getPreferredHeight() const noexcept
{
    // 48, or 48 + 26 = 74 with a via. The inspector stacks its rows by this.
    return mainHeight + (hasVia() ? viaHeight : 0);
}

//==============================================================================
int ModulationInspectorRow::findRoute() const
{
    // Looked up each time instead of kept, as an index can shift when other routes are removed. It
    // is negative when the route is gone.
    return engine.findRoute (route.sourceKind, route.sourceIndex, route.targetSlot);
}

void ModulationInspectorRow::edit (const std::function<void (ModulationRoute&)>& change)
{
    auto edited = route;
    // The change is applied to the engine's current route, which may be newer than the row's copy,
    // and the result is taken from there. When the route no longer exists, the row stays as it was
    // and nothing is reported.
    const bool exists = engine.editRoute (findRoute(),
                                          [&] (ModulationRoute& current) {
                                              change (current);
                                              edited = current;
                                          });

    if (! exists)
        return;

    showRoute (edited);
    // Last, since the owner may answer by updating the rows.
    juce::NullCheckedInvocation::invoke (onEdited);
}

void ModulationInspectorRow::remove()
{
    engine.removeRoute (findRoute());
    // Nothing of the row is used after this call: its route is gone, so the owner's next
    // showRoutes() deletes it.
    juce::NullCheckedInvocation::invoke (onEdited);
}

void ModulationInspectorRow::setVia (const ModulationSourceId& via, float amount)
{
    // The row's own route isn't changed here. It follows through showRoute(), or through a rebuild
    // when a via was added or taken away, since that changes the row's height. The tooltip is set
    // at once from the new values.
    engine.setRouteVia (findRoute(), via.kind, via.index, amount);
    viaSlider.setTooltip (describeViaAmount (via.kind, amount));
    juce::NullCheckedInvocation::invoke (onEdited);
}

void ModulationInspectorRow::chooseVia()
{
    // The menu answers later, when the row may have been deleted by a rebuild.
    makeViaMenu (engine.getEdition(),
                 route,
                 [row = SafePointer (this)] (const ModulationSourceId& via) {
                     if (row == nullptr)
                         return;

                     // The slews start at amounts of their own. Another source takes over the
                     // amount of the via that it replaces, so a change from one at 0.4 keeps 0.4;
                     // without a via before, it starts in full at 1.
                     const float amount = via.kind == ModulationKind::none     ? 0.0f
                                          : via.kind == ModulationKind::smooth ? 0.25f
                                          : via.kind == ModulationKind::slow   ? 0.5f
                                          : row->hasVia()                      ? row->route.viaAmount
                                                                               : 1.0f;
                     row->setVia (via, amount);
                 })
        .showMenuAsync (juce::PopupMenu::Options().withDeletionCheck (*this));
}

void ModulationInspectorRow::chooseScale()
{
    makeScaleMenu (route.scale,
                   [row = SafePointer (this)] (int scale) {
                       if (row != nullptr)
                           row->edit ([=] (ModulationRoute& edited) { setScale (edited, scale); });
                   })
        .showMenuAsync (juce::PopupMenu::Options().withTargetComponent (scaleButton));
}

//==============================================================================
void ModulationInspectorRow::mouseDown (const juce::MouseEvent& event)
{
    // Decided once at the press: a drag must begin above the line of buttons, but may then leave
    // that strip and still move the depth.
    isDraggingDepth = ! event.mods.isRightButtonDown() && event.y < buttonTop;
}

void ModulationInspectorRow::mouseDrag (const juce::MouseEvent& event)
{
    if (! isDraggingDepth)
        return;

    const auto track = getTrack();
    // Limited to the track, so dragging past an end holds the depth at that end.
    const float position = juce::jlimit (0.0f, 1.0f, (event.position.x - track.getX()) / track.getWidth());
    // Three quarters along the track means 0.75, or 2 * 0.75 - 1 = 0.5 when bipolar. The polarity
    // is read from the engine's route, the one that gets the depth.
    edit ([=] (ModulationRoute& edited) { edited.depth = edited.bipolar ? 2.0f * position - 1.0f : position; });
}

void ModulationInspectorRow::resized()
{
    const auto place = [] (juce::Component& button, int x, int width) { button.setBounds (x, buttonTop, width, buttonHeight); };

    place (polarityButton, 86, 30);
    place (quantiseButton, 120, 28);
    place (scaleButton, 152, 46);
    place (octaveButton, 202, 44);
    // The via and remove buttons keep to the right edge, while those before them stay at fixed
    // places.
    place (viaButton, getWidth() - 72, 40);
    place (removeButton, getWidth() - 30, 22);
    viaSlider.setBounds (120, 50, getWidth() - 128, 22);
}

//==============================================================================
juce::Rectangle<float> ModulationInspectorRow::getTrack() const
{
    // Shared by painting and dragging, so that the handle stays under the mouse. At a width of 344
    // it runs from 90 to 310.
    return { 90.0f, 8.0f, (float) getWidth() - 124.0f, 8.0f };
}

float ModulationInspectorRow::getTrackX (float depth) const
{
    const auto track = getTrack();
    // The reverse of the sum in mouseDrag(): a bipolar -1 lies at the left end, 0 in the middle
    // and 1 at the right. On a track from 90 to 310, a depth of 0.5 gives 255 when bipolar and 200
    // when not.
    const float position = route.bipolar ? 0.5f * (depth + 1.0f) : depth;
    return track.getX() + track.getWidth() * juce::jlimit (0.0f, 1.0f, position);
}

juce::Rectangle<float> ModulationInspectorRow::getMarker() const
{
    // The source is scaled by the depth, so at a value of 1 the marker reaches the handle, and at
    // 0 it rests at the zero point. Products beyond the track's range stop at its ends.
    return juce::Rectangle<float> (10.0f, 12.0f).withCentre ({ getTrackX (sourceValue * route.depth), getTrack().getCentreY() });
}

void ModulationInspectorRow::paint (juce::Graphics& g)
{
    g.setColour (colour);
    g.setFont (theme.getMediumFont14());
    g.drawFittedText (modulationSourceName (route.sourceKind, route.sourceIndex),
                      { 8, 0, 76, 24 },
                      juce::Justification::centredLeft,
                      1,
                      0.7f);
    paintDepth (g);

    g.setColour (theme.getPaletteColour (DesignSystem::offText));
    g.setFont (theme.getRegularFont12());
    g.drawText (describeDepth (route), 8, buttonTop, 76, buttonHeight, juce::Justification::centredLeft);

    if (hasVia())
        paintVia (g);
}

void ModulationInspectorRow::paintDepth (juce::Graphics& g) const
{
    const auto track = getTrack();
    g.setColour (juce::Colour (0xfff5f8fa));
    g.fillRoundedRectangle (track, 4.0f);
    g.setColour (theme.getPaletteColour (DesignSystem::outline));
    g.drawRoundedRectangle (track, 4.0f, 0.5f);

    const float zero = getTrackX (0.0f), end = getTrackX (route.depth);
    const juce::Point handle (end, track.getCentreY());

    if (route.bipolar)
    {
        g.setColour (theme.getPaletteColour (DesignSystem::offText).withAlpha (0.3f));
        g.drawLine (zero, track.getY() + 1.0f, zero, track.getBottom() - 1.0f, 1.0f);
    }

    g.setColour (colour.withAlpha (0.35f));
    // The corners may come in either order: a negative depth puts the end to the left of zero, and
    // the rectangle sorts them.
    g.fillRoundedRectangle (juce::Rectangle<float> (juce::Point (zero, track.getY() + 1.0f), { end, track.getBottom() - 1.0f }), 2.0f);
    g.setColour (colour);
    g.fillEllipse (juce::Rectangle<float> (12.0f, 12.0f).withCentre (handle));
    g.setColour (theme.getPaletteColour (DesignSystem::lightSurface));
    g.fillEllipse (juce::Rectangle<float> (4.0f, 4.0f).withCentre (handle));

    // Painted last, so that the marker stays visible when it crosses the handle.
    const auto marker = getMarker();
    juce::Path diamond;
    diamond.addQuadrilateral (marker.getCentreX(), marker.getY(), marker.getRight(), marker.getCentreY(),
                              marker.getCentreX(), marker.getBottom(), marker.getX(), marker.getCentreY());
    g.setColour (colour.brighter (0.4f).withAlpha (0.8f));
    g.fillPath (diamond);
}

void ModulationInspectorRow::paintVia (juce::Graphics& g) const
{
    g.setFont (theme.getRegularFont12());
    g.setColour (theme.getPaletteColour (DesignSystem::offText).withAlpha (0.6f));
    g.drawText ("VIA", 8, mainHeight, 26, viaHeight, juce::Justification::centredLeft);
    g.setColour (modulationSourceColour (route.viaKind).withAlpha (0.95f));
    // Ends at 114, just before the via slider at 120.
    g.drawText (modulationSourceName (route.viaKind, route.viaIndex), 36, mainHeight, 78, viaHeight, juce::Justification::centredLeft);
}

} // namespace halcyne
