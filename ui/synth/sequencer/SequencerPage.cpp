// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sequencer/SequencerPage.h"

#include "modulation/sequencer/SequencerStateText.h"
#include "modulation/sequencer/StepTiming.h"
#include "processor/TransformerProcessor.h"
#include "synth/engine/sequencers/StepSequencers.h"
#include "synth/engine/SynthSource.h"
#include "ui/synth/sequencer/SequencerPagePainter.h"

namespace halcyne
{

namespace
{
const RegisteredSequencerPage registration (SequencerPageKind::sequencer, makeSequencerPage<SequencerPage>);

// Vertical travel beyond this turns a press on a choice into a drag for good.
constexpr float longestClick = 3.0f; // pixels
constexpr float tieHeight = 4.0f;    // above a GATE step's cell
} // namespace

// The context is kept by reference, so it must outlive the page.
SequencerPage::SequencerPage (const SequencerPageContext& contextToUse) : context (contextToUse) {}

// A stored value other than 2 counts as 1, which lets the tab switch by subtracting from 3.
int SequencerPage::getSequencerNumber() const noexcept { return context.synth.shownSequencer == 2 ? 2 : 1; }
SequencerSlot& SequencerPage::getSlot() const noexcept { return context.synth.getSequencers().getSlot (getSequencerNumber()); }
size_t SequencerPage::getSelectedLane() const noexcept
{
    // The sequencers may differ in their number of lanes. A lane that the shown one lacks falls
    // back to the gate lane, without touching selectedLane.
    return selectedLane < numLanesOf (getSequencerNumber()) ? selectedLane : gateLane;
}

void SequencerPage::paint (juce::Graphics& g)
{
    // The painter works from one copy of the state, so a single paint cannot mix settings from
    // before and after an edit.
    const auto state = getSlot().getPending();
    SequencerPagePainter { g, getLayout(), state, getSequencerNumber(), getSelectedLane(), cursor }.paint();
}

void SequencerPage::nextFrame()
{
    // The exchange stores the new version while comparing it with the old one, so each change of
    // version repaints the whole page once, wherever it came from.
    if (const auto version = getSlot().getPendingVersion(); std::exchange (shownVersion, version) != version)
        repaint();

    const auto state = getSlot().getPending();
    const int playStep = context.synth.getSequencers().getPlayStep (getSequencerNumber());
    // The position depends on the length of the selected lane, so choosing another lane can move
    // the cursor. A sequencer that is off has the cursor -1, which matches no column.
    const int playing =
        state.enabled
            ? stepPositionForDirection (state.direction, state.lanes[getSelectedLane()].length, playStep, state.randomSeed)
            : -1;

    // Only the column that the cursor leaves and the one it enters are painted again. From 3 to 4
    // that is both columns, from -1 to 0 just the first.
    if (playing != cursor)
        for (const int step : { std::exchange (cursor, playing), playing })
            if (step >= 0)
                repaint (getLayout().column (step).whole.getSmallestIntegerContainer());
}

// The edits of this page go through here: change works on a copy of the pending state, with the
// selected lane and the given step at hand, and the copy then replaces the original as a whole.
void SequencerPage::commitEdit (const std::function<void (const Place&)>& change, int step)
{
    const auto before = getSlot().getPending();
    auto state = before;
    auto& lane = state.lanes[getSelectedLane()];
    change ({ state, lane, lane.steps[(size_t) step] });

    // A drag sends many events that round to the same value. They end here, without marking the
    // patch or painting.
    if (state == before)
        return;

    // The slot gets the state before onChanged runs, so whoever is told can already read the new
    // one.
    getSlot().setPending (state);
    context.onChanged();
    repaint();
}

//==============================================================================
void SequencerPage::mouseDown (const juce::MouseEvent& event)
{
    const auto point = event.position;
    gesture = {};

    // A click for the popup menu ends here even when it misses the tabs, so it can't change a step
    // or a setting.
    if (event.mods.isPopupMenu())
    {
        if (const auto lane = findLaneTab (point))
            showLaneMenu (*lane);

        return;
    }

    // Each of these tests the point against its own areas and does nothing elsewhere, so they can
    // simply run in turn.
    pressTopBar (point);
    pressStep (point);
    pressBottomRow (point);
    pressFileKey (point);

    // These are rows 0 to 10. The last of the twelve is split into the keys for loading and
    // saving, which pressFileKey handles.
    for (int row = enabledRow; row <= quantiseInRow; ++row)
        if (getLayout().row (row).contains (point))
            pressRow ((SequencerRow) row, point);
}

void SequencerPage::mouseDrag (const juce::MouseEvent& event)
{
    juce::NullCheckedInvocation::invoke (gesture.drag, event.position);
}

void SequencerPage::mouseUp (const juce::MouseEvent& event)
{
    // The gesture is emptied before its release runs, and the temporary keeps that function alive
    // until it has returned.
    juce::NullCheckedInvocation::invoke (std::exchange (gesture, {}).release, event.position);
}

std::optional<size_t> SequencerPage::findLaneTab (Point point) const
{
    for (size_t lane = 0; lane < numLanesOf (getSequencerNumber()); ++lane)
        if (getLayout().laneTab (lane).contains (point))
            return lane;

    return {};
}

void SequencerPage::pressTopBar (Point point)
{
    const auto layout = getLayout();

    if (const auto lane = findLaneTab (point))
    {
        selectedLane = *lane;
        repaint();
    }
    else if (layout.sequencerTab().contains (point))
    {
        context.synth.shownSequencer = 3 - getSequencerNumber();
        // This is evaluated after the switch, against the lanes of the newly shown sequencer. A
        // fallback to the gate lane is thereby stored, and switching back does not restore the
        // earlier lane.
        selectedLane = getSelectedLane();
        context.onChanged();
        repaint();
    }
    else if (layout.quantiseBox().contains (point))
    {
        startChoice (SequencerNumber::quantise, point, layout.quantiseBox());
    }
    else if (layout.muteKey().contains (point))
    {
        // While the arp drives the lane, the exclusive or is with false, so the flag stays as it
        // is and commitEdit finds nothing to do.
        commitEdit ([this] (const Place& edited) { edited.lane.muted ^= ! isDrivenByArp (edited.state, getSelectedLane()); });
    }

    for (int oscillator = 0; oscillator < numSynthOscillators; ++oscillator)
    {
        if (layout.routeKey (oscillator).contains (point))
        {
            commitEdit ([=] (const Place& edited) { edited.state.oscRoute[(size_t) oscillator] ^= true; });

            // The state is read again after the edit, so the route is claimed only when the key
            // has just switched it on.
            if (getSlot().getPending().oscRoute[(size_t) oscillator])
                context.onOscRouteClaimed (getSequencerNumber(), oscillator);
        }
    }
}

void SequencerPage::pressStep (Point point)
{
    // The nearest step is a valid index even for a point far outside the grid. The tests of the
    // cells below then reject such points, and the gaps between columns too.
    const int step = getLayout().nearestStep (point.x);
    const auto cells = getLayout().column (step);

    if (cells.toggle.contains (point))
    {
        commitEdit ([] (const Place& edited) { edited.step.on ^= true; }, step);
    }
    else if (cells.value.contains (point))
    {
        // The step is looked up anew at each move, so one sweep across the grid draws values into
        // several steps. The call that follows makes a plain click set a value as well.
        gesture.drag = [this] (Point to) { setStepValueFromY (getLayout().nearestStep (to.x), to.y); };
        gesture.drag (point);
    }
    else if (cells.extra.contains (point) && getSelectedLane() <= pitchLane)
    {
        // Only the gate and pitch lanes have a number in the extra cell, and the test above relies
        // on no other lane having an index below pitchLane.
        startDrag (getSelectedLane() == pitchLane ? SequencerNumber::octave : SequencerNumber::repeats, point, step);
    }
    else if (cells.chance.contains (point))
    {
        startDrag (SequencerNumber::chance, point, step);
    }
}

void SequencerPage::pressBottomRow (Point point)
{
    if (getLayout().linkSquare().contains (point))
    {
        flip (&SequencerState::linkLanes);
    }
    else if (getLayout().lengthBar().contains (point))
    {
        gesture.drag = [this] (Point to) { setLaneLengthFromX (to.x); };
        gesture.drag (point);
    }
}

void SequencerPage::pressRow (SequencerRow row, Point point)
{
    switch (row)
    {
        case enabledRow:
            return flip (&SequencerState::enabled);
        case rateRow:
            return startChoice (SequencerNumber::rate, point, getLayout().row (row));
        case swingRow:
            return startDrag (SequencerNumber::swing, point);
        case gateRow:
            return startDrag (SequencerNumber::gate, point);
        case directionRow:
            return startChoice (SequencerNumber::direction, point, getLayout().row (row));
        case linkRow:
            return flip (&SequencerState::linkLanes);
        case retriggerRow:
            return flip (&SequencerState::retrigger);
        case arpStyleRow:
            return startChoice (SequencerNumber::arpStyle, point, getLayout().row (row));
        case arpOctavesRow:
            // A click anywhere on this row adds an octave, and at the highest value it stays there
            // rather than wrapping round.
            return startDrag (SequencerNumber::arpOctaves, point, 0, 1.0f);
        case latchRow:
            return flip (&SequencerState::latch);
        case quantiseInRow:
            return flip (&SequencerState::quantiseIn);
    }
}

void SequencerPage::pressFileKey (Point point)
{
    const bool loads = getLayout().loadKey().contains (point);
    // A point outside the load key is tested against the save key, so one check below serves both.
    const auto key = loads ? getLayout().loadKey() : getLayout().saveKey();

    if (! key.contains (point))
        return;

    // Once the click is over: a window that opens in the middle of one takes the mouse with it.
    const auto open = [loads, key, page = SafePointer (this)] {
        if (page == nullptr)
            return;

        if (loads)
            page->context.files.showMenu (sequenceFiles,
                                          *page.getComponent(),
                                          key.toNearestInt(),
                                          [p = page.getComponent()] (auto& text) { return p->loadSequence (text); });
        else
            page->context.files.showSaveDialog (sequenceFiles, serializeSequencerState (page->getSlot().getPending()));
    };

    // As with a button, letting go outside the key cancels. The call is posted, so the page may be
    // gone when it runs, hence the SafePointer.
    gesture.release = [key, open] (Point at) {
        if (key.contains (at))
            juce::MessageManager::callAsync (open);
    };
}

//==============================================================================
void SequencerPage::startChoice (const SequencerNumber& number, Point point, juce::Rectangle<float> box)
{
    // The left half of the box steps back and the right half forward. In a box from 100 to 172, a
    // press at 120 lies left of 136 and steps back.
    startDrag (number, point, 0, point.x < box.getCentreX() ? -1.0f : 1.0f);
}

void SequencerPage::startDrag (const SequencerNumber& number, Point point, int step, float clickStep)
{
    auto state = getSlot().getPending();
    auto& lane = state.lanes[getSelectedLane()];
    // A stored value outside the range starts from the nearest limit, so the drag responds at
    // once.
    const float start = std::clamp (number.get ({ state, lane, lane.steps[(size_t) step] }), number.lowest, number.highest);

    const auto move = [=, this] (float pixels) {
        commitEdit ([&] (const Place& edited) { number.set (edited, number.afterDrag (start, pixels)); }, step);
    };

    // The click is expressed as pixels so that it takes the same path as a drag: for rate, 9
    // pixels divided by 9 per unit make exactly one step.
    if (number.kind == SequencerNumber::Kind::choice)
        gesture.release = [=] (Point) { move (clickStep * number.pixelsPerUnit); };

    gesture.drag = [=, this] (Point to) {
        // Clearing the release here means that a drag which returns to its start doesn't count as
        // a click. Shorter travel changes no choice, since 3 pixels out of 9 or 12 round to
        // nothing.
        if (std::abs (point.y - to.y) > longestClick)
            gesture.release = {};

        move (point.y - to.y);
    };
}

void SequencerPage::setStepValueFromY (int step, float y)
{
    const auto cell = getLayout().column (step).value;

    const auto change = [&] (const Place& edited) {
        // Above the cell the value is already at its highest, and going more than 4 pixels higher
        // adds the tie. With the top at 50, a y of 47 gives a full step and 45 a tied one. On
        // other lanes this clears the flag.
        edited.step.tie = getSelectedLane() == gateLane && y < cell.getY() - tieHeight;
        // With the cell from 50 to 150, a y of 75 gives 0.75. The lower bound on the height avoids
        // a division by zero in a tiny window.
        edited.step.value = std::clamp ((cell.getBottom() - y) / std::max (cell.getHeight(), 1.0f), 0.0f, 1.0f);
    };

    commitEdit (change, step);
}

void SequencerPage::setLaneLengthFromX (float x)
{
    // Rounding up makes the column under the pointer the last one of the lane: at a pitch of 20,
    // 45 pixels are 2.25 columns and give a length of 3.
    const int length =
        std::clamp ((int) std::ceil ((x - getLayout().grid().getX()) / getLayout().columnPitch()), 1, SequencerLane::numSteps);

    // With linked lanes the gate lane's length is the one to change, whichever lane is shown.
    // linkLaneLengths runs within the same edit, so the slot never gets the new length without it.
    commitEdit ([=] (const Place& edited) {
        (edited.state.linkLanes ? edited.state.lanes[gateLane] : edited.lane).length = length;
        linkLaneLengths (edited.state);
    });
}

void SequencerPage::flip (bool SequencerState::*setting)
{
    commitEdit ([=] (const Place& edited) {
        edited.state.*setting ^= true;

        if (setting == &SequencerState::linkLanes)
            linkLaneLengths (edited.state);
    });
}

//==============================================================================
void SequencerPage::showLaneMenu (size_t lane)
{
    // Zero is not free for an item, since JUCE reports it when the menu is dismissed.
    constexpr int copy = 1, paste = 2;
    juce::PopupMenu menu;
    menu.setLookAndFeel (&getLookAndFeel());
    menu.addItem (copy, juce::String ("Copy ") + laneNames[lane]);
    menu.addItem (paste,
                  juce::String ("Paste into ") + laneNames[lane],
                  isLaneClipboardText (juce::SystemClipboard::getTextFromClipboard().toStdString()));

    // The clipboard is read again here, as it may have changed while the menu was open, and the
    // menu can outlive the page.
    const auto handleLaneMenuResult = [lane, page = SafePointer (this)] (int result) {
        if (page != nullptr && result == copy)
            juce::SystemClipboard::copyTextToClipboard (serializeLaneClipboardText (page->getSlot().getPending().lanes[lane]));
        else if (page != nullptr && result == paste)
            page.getComponent()->pasteLane (lane, juce::SystemClipboard::getTextFromClipboard());
    };

    const auto tab = localAreaToGlobal (getLayout().laneTab (lane).toNearestInt());
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (this).withTargetScreenArea (tab), handleLaneMenuResult);
}

void SequencerPage::pasteLane (size_t lane, const juce::String& text)
{
    // The lane is the one whose tab was clicked, which need not be the selected one, so it is
    // taken from the state and not from edited.lane.
    commitEdit ([&] (const Place& edited) {
        if (parseLaneClipboardText (text.toStdString(), edited.state.lanes[lane]))
            linkLaneLengths (edited.state);
    });
}

bool SequencerPage::loadSequence (const juce::String& text)
{
    return context.processor.editUndoably ([&] {
        // This records whether the text could be read, not whether it changed anything: loading
        // the sequence that is already there still counts as a success.
        bool isRead = false;
        commitEdit ([&] (const Place& edited) { isRead = parseSequencerState (text.toStdString(), edited.state); });
        return isRead;
    });
}

} // namespace halcyne
