// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sequencer/SequencerPagePainter.h"

#include "modulation/sequencer/StepTiming.h"
#include "plugin/parameters/TempoDivisions.h"
#include "ui/synth/sequencer/SequencerStyle.h"

namespace halcyne
{

using namespace sequencerStyle;

namespace
{
// Both lists are indexed by the enumerator's value, so their order must follow SequencerDirection
// and ArpStyle, and a new enumerator needs its name here.
constexpr std::array directionNames { "FORWARD", "REVERSE", "PING-PONG 1", "PING-PONG 2", "RANDOM" };
constexpr std::array arpStyleNames { "OFF", "UP", "DOWN", "UPDN", "PLAYED", "RND" };

const juce::Colour secondSequencerColour { 0xffd08a4a }, lampColour { 0xffe8c33a }, trackColour { 0xff1b1f28 };

juce::Colour laneColour (size_t lane)
{
    // The array has a fixed size, so a new lane without an entry here would still compile but be
    // drawn in transparent black.
    constexpr std::array<juce::uint32, numSequencerLanes> colours { 0xffe0567e, 0xff45c8ce, 0xffd9b85c, 0xff9a6de0,
                                                                    0xffe08a4a, 0xff6dc06a, 0xff5a8de0 };
    return juce::Colour (colours[lane]);
}

juce::String whole (float value) { return juce::String (std::lround (value)); }
} // namespace

juce::String describeStepValue (const SequencerStep& step, size_t lane, int quantise)
{
    // A gate reads as a percentage and the other lanes on a scale up to 127: where quantising
    // leaves 0.5 as it is, that shows as 50 or as 64. A tied gate step shows its mark in place of
    // the number.
    if (lane != pitchLane)
        return lane == gateLane && step.tie
                   ? "LGT"
                   : whole (quantiseStepValue (step.value, quantise) * (lane == gateLane ? 100.0f : 127.0f));

    const float semitones = stepValueToSemitones (step.value, quantise);
    // Unquantised pitch keeps one decimal: 3.14 semitones become +3.1. For -0.04 the rounding
    // yields minus zero, which the added zero turns into a plain one.
    const float shown = quantise > 0 ? std::round (semitones) : std::round (10.0f * semitones) / 10.0f + 0.0f; // never -0
    return (shown > 0.0f ? "+" : "") + (quantise > 0 ? whole (shown) : juce::String (shown, 1));
}

// The page repaints single columns as the cursor moves, so the larger parts are each tested first
// and skipped when their area isn't wanted. The order matters where things overlap: the arp notice
// comes last because it covers the steps.
void SequencerPagePainter::paint() const
{
    if (isToPaint (layout.content().withHeight (layout.barHeight)))
    {
        paintLaneTabs();
        paintLaneKeys();
    }

    for (int step = 0; step < SequencerLane::numSteps; ++step)
        if (isToPaint (layout.column (step).whole))
            paintStep (step);

    paintLengthBar();

    // The first row and the save key are opposite corners of the column, also when a low window
    // breaks it in two, so their union spans all the rows.
    if (isToPaint (layout.row (0).getUnion (layout.saveKey())))
        paintSequencerColumn();

    if (isDrivenByArp (state, selectedLane))
        paintArpNotice();
}

void SequencerPagePainter::paintLaneTabs() const
{
    // This is the same limit that the page uses to find a clicked tab, so the tabs drawn are those
    // that respond.
    for (size_t index = 0; index < numLanesOf (sequencerNumber); ++index)
    {
        const auto tab = layout.laneTab (index);
        const auto colour = laneColour (index);
        const bool isSelected = index == selectedLane;

        drawBox (g, tab, isSelected ? colour.withAlpha (0.25f) : box);
        drawOutline (g, tab, colour.withAlpha (isSelected ? 1.0f : 0.45f));

        // No colour is set for this underline. It takes whatever is current in the graphics
        // context after the outline, so the order of the calls matters.
        if (isSelected)
            g.fillRect (tab.reduced (2.0f, 0.0f).removeFromBottom (2.0f));

        drawCaption (g, laneNames[index], tab, text.withAlpha (isSelected ? 1.0f : 0.6f));
    }
}

void SequencerPagePainter::paintLaneKeys() const
{
    const auto colour = laneColour (selectedLane), tabColour = sequencerNumber == 2 ? secondSequencerColour : text.withAlpha (0.7f);
    drawBox (g, layout.sequencerTab());
    drawOutline (g, layout.sequencerTab(), tabColour);
    drawCaption (g, "SEQ " + juce::String (sequencerNumber), layout.sequencerTab(), tabColour, 11.0f);

    drawRouteKeys (g, layout, [this] (int oscillator) { return state.oscRoute[(size_t) oscillator]; });

    const auto muteColour = lane().muted ? colour.withAlpha (0.9f) : text.withAlpha (0.35f);
    // The key fades almost entirely while the arp drives the lane, since pressing it then changes
    // nothing.
    drawKey (g, layout.muteKey(), "M", isDrivenByArp (state, selectedLane) ? text.withAlpha (0.12f) : muteColour);

    drawColumnRow (g, layout.quantiseBox(), "Q", lane().quantise > 0 ? juce::String (lane().quantise) : "OFF", colour);
    drawOutline (g, layout.quantiseBox(), colour.withAlpha (0.6f));
}

void SequencerPagePainter::paintStep (int index) const
{
    const auto& step = lane().steps[(size_t) index];
    const auto cells = layout.column (index);
    // Steps past the lane's end are dimmed but stay visible, and the page still lets them be
    // edited. In a lane of length 12 the last step inside has index 11 and is labelled 12.
    const bool isInside = index < lane().length;
    // Strength also tells whether the step is on, and serves its value and captions. Presence
    // depends on the length alone, so a step that is off keeps its boxes and its chance readable.
    const float strength = ! isInside ? 0.18f : (step.on ? 1.0f : 0.35f), presence = isInside ? 1.0f : 0.4f;

    // The 4 pixels left free below the toggle make room for the line that marks a tie.
    const auto toggle = cells.toggle.withTrimmedBottom (4.0f);
    drawBox (g, toggle, step.on ? laneColour (selectedLane).withAlpha (0.3f * presence) : box);
    drawCaption (g, juce::String (index + 1), toggle, text.withAlpha (strength), 11.0f);
    paintStepValue (cells.value, step, strength);
    drawCaption (g, describeStepValue (step, selectedLane, lane().quantise), cells.label, text.withAlpha (0.9f * strength), 11.0f);

    // A number at its neutral value, such as octave 0 or a single repeat, is drawn faintly so that
    // the steps that differ stand out.
    const auto drawNumber = [&] (Area cell, const juce::String& number, bool isNeutral) {
        drawBox (g, cell.reduced (0.0f, 1.0f), box.withAlpha (presence));
        drawCaption (g, number, cell, text.withAlpha ((isNeutral ? 0.25f : 0.9f) * presence), 11.0f);
    };

    // Other lanes leave this cell empty, in keeping with pressStep, which ignores presses on it
    // there.
    if (selectedLane == pitchLane)
        drawNumber (cells.extra, juce::String (step.octave), step.octave == 0);
    else if (selectedLane == gateLane)
        drawNumber (cells.extra,
                    step.repeats > 1 ? "x" + juce::String (step.repeats) : juce::String::charToString (0xb7),
                    step.repeats < 2);

    drawNumber (cells.chance, juce::String (step.chance), step.chance < 2);

    // The cursor is a translucent layer over the whole column, so it has to follow everything else
    // in it.
    if (index == cursor)
        drawBox (g, cells.whole, text.withAlpha (0.08f));
}

void SequencerPagePainter::paintStepValue (Area cell, const SequencerStep& step, float strength) const
{
    const auto colour = laneColour (selectedLane).withAlpha (strength);
    // Pitch is centred: 0 semitones fill half the cell, +12 all of it and -12 none, while +6 gives
    // 0.75.
    const float shown = selectedLane == pitchLane ? 0.5f + stepValueToSemitones (step.value, lane().quantise) / 24.0f
                                                  : quantiseStepValue (step.value, lane().quantise);

    g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (0xff10131a), trackColour, cell));
    // Only steps past the lane's end have a strength below 0.2. The opacity must follow the
    // gradient, because setting a new fill replaces the old one's opacity.
    g.setOpacity (strength < 0.2f ? 0.5f : 1.0f);
    g.fillRect (cell);

    // Two pixels are held back so that a value of zero still shows its bright top line. In a cell
    // 102 high, 0.25 trims 75 and leaves a bar of 27.
    const auto bar = cell.withTrimmedTop ((1.0f - shown) * (cell.getHeight() - 2.0f));
    g.setGradientFill (juce::ColourGradient::vertical (colour.withMultipliedAlpha (0.8f), colour.withMultipliedAlpha (0.3f), bar));
    g.fillRect (bar);
    g.setColour (colour.brighter (0.3f));
    g.fillRect (bar.withHeight (2.0f));

    // The line lies in the gap under the toggle, just above the cell, and uses the brightened
    // colour set for the top of the bar.
    if (selectedLane == gateLane && step.tie)
        g.fillRect (cell.translated (0.0f, -3.0f).withHeight (1.5f));
}

void SequencerPagePainter::paintLengthBar() const
{
    // The square takes the neutral text colour when the lanes are linked, as the length then
    // belongs to them all, and a faint shade of this lane's own otherwise.
    const auto colour = laneColour (selectedLane), linkColour = state.linkLanes ? text : colour.withAlpha (0.35f);
    drawOutline (g, layout.linkSquare(), linkColour, 1.2f);
    drawCaption (g, "L", layout.linkSquare(), linkColour, 10.0f);

    const auto bar = layout.lengthBar();
    drawBox (g, bar, trackColour);
    // The filled share is the lane's length out of numSteps, so a lane of half that many steps
    // fills half the bar.
    drawBox (g, bar.withWidth (bar.getWidth() * (float) lane().length / (float) SequencerLane::numSteps), colour.withAlpha (0.85f));
}

void SequencerPagePainter::paintSequencerColumn() const
{
    const auto drawRow = [this] (SequencerRow row, const char* label, const juce::String& value, bool isUsed = true) {
        // Rows are dimmed by comparing the text itself, so a setting that is off must be spelt
        // exactly "OFF" to look that way.
        drawColumnRow (g, layout.row (row), label, value, text.withAlpha (isUsed && value != "OFF" ? 1.0f : 0.35f));
    };

    const auto onOrOff = [] (bool isOn) { return isOn ? "ON" : "OFF"; };
    // The value is clamped just for display. One stored out of range reads as the limit, which is
    // also where startDrag would begin.
    const auto percent = [] (float value, float highest) { return whole (std::clamp (value, 0.0f, highest)) + "%"; };

    drawLampRow (g, layout.row (enabledRow), "SEQUENCER", state.enabled, state.enabled ? std::optional (lampColour) : std::nullopt);
    drawRow (rateRow, "RATE", tempoDivisions[(size_t) divisionOfStepBeats (state.stepBeats)].label);
    drawRow (swingRow, "SWING", percent (state.swingPercent, SequencerState::maxSwingPercent));
    drawRow (gateRow, "GATE SC", percent (state.gatePercent, SequencerState::maxGatePercent));
    drawRow (directionRow, "DIR", directionNames[(size_t) state.direction]);
    drawRow (linkRow, "LINK LANES", onOrOff (state.linkLanes));
    drawRow (retriggerRow, "RETRIGGER", onOrOff (state.retrigger));
    drawRow (arpStyleRow, "ARP", arpStyleNames[(size_t) state.arpStyle]);
    // The octaves have no "OFF" of their own, so the row is dimmed explicitly while the arp is
    // off.
    drawRow (arpOctavesRow, "OCT", "x" + juce::String (state.arpOctaves), state.arpStyle != ArpStyle::off);
    drawRow (latchRow, "LATCH", onOrOff (state.latch));
    drawRow (quantiseInRow, "QUANTISE IN", onOrOff (state.quantiseIn));
    drawKey (g, layout.loadKey(), "LOAD", text.withAlpha (0.7f));
    drawKey (g, layout.saveKey(), "SAVE", text.withAlpha (0.7f));
}

void SequencerPagePainter::paintArpNotice() const
{
    // The area starts at the page's padding and not at the grid's left edge, so it also covers the
    // strip above the link square. The cover is translucent, and the steps beneath still take
    // edits.
    const auto area = layout.grid().withLeft (layout.pad);
    drawBox (g, area, background.withAlpha (0.72f));
    drawCaption (g, "ARP MODE - PITCH IS DRIVEN BY THE ARP (STYLE / OCT)", area, text, 13.0f);
}

} // namespace halcyne
