// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sequencer/SequencerPage.h"

#include "modulation/sequencer/SequencerStateText.h"
#include "synth/engine/sequencers/StepSequencers.h"
#include "synth/engine/SynthSource.h"
#include "tests/support/Display.h"
#include "tests/support/Mouse.h"
#include "tests/support/OpenEditor.h"
#include "tests/support/Pictures.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** An instrument's editor with the sequencer page open. */
struct OpenSequencer : OpenEditor
{
    // Opens the page at once, because the helpers below dereference it.
    OpenSequencer() : OpenEditor (Edition::instrument) { findKey ("SEQUENCER")->onClick(); }

    SequencerPage* page() const { return find<SequencerPage>(); }
    // Computed from the page's present size, so a layout kept from before a resize no longer fits.
    SequencerPageLayout layout() const { return SequencerPageLayout (page()->getLocalBounds()); }
    // Casting to a reference throws if the layer holds another kind of source, so a wrong layer
    // can't go unnoticed.
    SynthSource& synth (int layer = 0) { return dynamic_cast<SynthSource&> (*processor.getPatch().getLayer (layer).source.object); }
    // Sequencers are numbered from 1. This is a copy of the pending state, the one that edits go
    // to, so it has to be fetched again after a gesture.
    SequencerState state (int number = 1) { return synth().getSequencers().getSlot (number).getPending(); }

    // The mouse starts at 20, 20 in the page and moves by distances to the right and upwards. To
    // reach 50, 60 it goes 30 right and -40 up.
    void drag (juce::Point<float> from, float right = 0.0f, float up = 0.0f) const
    {
        Mouse mouse (*page());
        mouse.move (from.x - 20.0f, 20.0f - from.y);
        mouse.press();
        mouse.drag (right, up);
        mouse.release();
    }

    void press (juce::Rectangle<float> area) const { drag (area.getCentre()); }
};

/** Call it as soon as the menu is open: it closes by itself when another program has the keyboard. */
void chooseFirstItem()
{
    // A failed assertion leaves just this helper, and the calling test carries on.
    auto* menu = juce::Component::getCurrentlyModalComponent();
    ASSERT_NE (menu, nullptr);

    // Down highlights the first item and Return chooses it. The choice is delivered as a message,
    // hence the wait afterwards.
    for (const int key : { juce::KeyPress::downKey, juce::KeyPress::returnKey })
        menu->keyPressed (juce::KeyPress (key));

    runMessagesFor (20);
}
} // namespace

// Runs a chain of gestures on one page and keeps a second state by hand, which must match after
// each step. The cases build on one another, so their order can't be changed freely.
TEST (SequencerPage, editsWhatIsUnderTheMouse)
{
    OpenSequencer open;
    const auto layout = open.layout();
    const auto step = layout.column (2);
    // Points in the left and right halves of an area, since a row's halves can act differently:
    // left does nothing at the first direction, right goes on to the next.
    const auto left = [] (auto area) { return area.getRelativePoint (0.25f, 0.5f); };
    const auto right = [] (auto area) { return area.getRelativePoint (0.75f, 0.5f); };
    SequencerState wanted;
    auto &gate = wanted.lanes[gateLane], &pitch = wanted.lanes[pitchLane];

    // An empty result means that the gesture must change nothing and leave the patch clean.
    const struct
    {
        juce::Point<float> from;
        float up;
        // Long drags go past the ends on purpose: 200 up gives a full gate with a tie, 200 down
        // clears both. After the pitch tab is pressed, the lane gestures edit the pitch lane. With
        // an arpeggio style chosen, its mute key does nothing. Near the end, a press at column 2
        // makes linked lanes 3 long, unlinking lets pitch grow to 12, and linking again brings it
        // back to 3.
        std::function<void()> result;
    } cases[] { { left (step.toggle), 0, [&] { gate.steps[2].on = false; } },
                { left (step.value), 200, [&] { gate.steps[2].tie = true, gate.steps[2].value = 1.0f; } },
                { left (step.value), -200, [&] { gate.steps[2].tie = false, gate.steps[2].value = 0.0f; } },
                { left (step.extra), 28, [&] { gate.steps[2].repeats = 3; } },
                { left (step.chance), 40, [&] { gate.steps[2].chance = 11; } },
                { left (layout.row (enabledRow)), 0, [&] { wanted.enabled = true; } },
                { left (layout.row (rateRow)), 2, [&] { wanted.stepBeats = 0.3332f; } },
                { left (layout.row (rateRow)), 10, [&] { wanted.stepBeats = 0.25f; } },
                { left (layout.row (swingRow)), 300, [&] { wanted.swingPercent = 95.0f; } },
                { left (layout.row (gateRow)), -50, [&] { wanted.gatePercent = 60.0f; } },
                { left (layout.row (directionRow)), 0, {} },
                { right (layout.row (directionRow)), 0, [&] { wanted.direction = SequencerDirection::reverse; } },
                { left (layout.row (arpOctavesRow)), 0, [&] { wanted.arpOctaves = 2; } },
                { left (layout.row (retriggerRow)), 0, [&] { wanted.retrigger = false; } },
                { left (layout.row (latchRow)), 0, [&] { wanted.latch = true; } },
                { left (layout.row (quantiseInRow)), 0, [&] { wanted.quantiseIn = false; } },
                { left (layout.laneTab (pitchLane)), 0, {} },
                { left (step.extra), -500, [&] { pitch.steps[2].octave = -3; } },
                { right (layout.quantiseBox()), 108, [&] { pitch.quantise = 12; } },
                { left (layout.muteKey()), 0, [&] { pitch.muted = true; } },
                { right (layout.row (arpStyleRow)), 0, [&] { wanted.arpStyle = ArpStyle::up; } },
                { left (layout.muteKey()), 0, {} },
                { { step.value.getCentreX(), layout.lengthBar().getCentreY() }, 0, [&] { gate.length = 3, linkLaneLengths (wanted); } },
                { left (layout.linkSquare()), 0, [&] { wanted.linkLanes = false; } },
                { right (layout.lengthBar()).translated (-2.0f, 0.0f), 0, [&] { pitch.length = 12; } },
                { left (layout.row (linkRow)), 0, [&] { wanted.linkLanes = true, pitch.length = 3; } } };

    for (const auto& gesture : cases)
    {
        // Cleaned before each gesture, so the dirty flag below speaks for this one alone.
        open.processor.markClean();
        open.drag (gesture.from, 0.0f, gesture.up);
        juce::NullCheckedInvocation::invoke (gesture.result);
        // Stops at the first mismatch, because the later cases would all fail after it. The number
        // printed is the case's index.
        ASSERT_EQ (serializeSequencerState (open.state()), serializeSequencerState (wanted)) << &gesture - cases;
        EXPECT_EQ (open.processor.isDirty(), gesture.result != nullptr) << &gesture - cases;
    }

    // A drag edits the column it has reached: starting on step 2 and moving two columns to the
    // right, it raises step 4.
    open.drag (step.value.getCentre(), 2.0f * layout.columnPitch(), 200.0f);
    EXPECT_EQ (open.state().lanes[pitchLane].steps[4], (SequencerStep { .value = 1.0f }));

    // A lane's text can go into a different lane, and its length and mute state come along with
    // the steps.
    open.page()->pasteLane (velocityLane, serializeLaneClipboardText (gate));
    EXPECT_EQ (open.state().lanes[velocityLane], gate);
}

TEST (SequencerPage, showsTheSecondSequencerAndGivesEachOscillatorOneOwner)
{
    OpenSequencer open;
    const auto layout = open.layout();
    // Selects a late lane first, so the switch to the second sequencer has to cope with a
    // selection that doesn't fit it. The mute then lands on the gate lane.
    open.press (layout.laneTab (5));
    open.press (layout.sequencerTab());
    open.press (layout.laneTab (4)); // which it doesn't have
    open.press (layout.muteKey());
    EXPECT_TRUE (open.state (2).lanes[gateLane].muted);

    // The first press takes oscillator 2 away from the second sequencer and leaves the first one
    // alone. The second press gives it back, and this time the first sequencer has to let go of
    // it.
    open.press (layout.routeKey (1));
    EXPECT_EQ (open.state (1), SequencerState {});
    open.press (layout.routeKey (1));
    EXPECT_EQ (open.state (1).oscRoute, (std::array { true, false, true }));
    EXPECT_EQ (open.state (2).oscRoute, (std::array { true, true, true }));
    // As bits, 5 is 101: oscillators 1 and 3, the same ones the first sequencer still has.
    EXPECT_EQ (open.synth().starOscRoute, 5u);
}

TEST (SequencerPage, opensWithItsKeyAndComesBackWithThePatch)
{
    OpenSequencer open;
    open.press (open.layout().row (enabledRow));
    // The page has to come back from what the synth remembers, since the editor that showed it is
    // gone.
    open.close();
    open.open();
    ASSERT_NE (open.page(), nullptr);
    EXPECT_TRUE (open.findKey ("SEQUENCER")->getToggleState());

    juce::MemoryBlock chunk;
    // Saved while the page is open and the sequencer enabled, so loading it later has to bring
    // back both.
    open.processor.getStateInformation (chunk);
    // The first click swaps the page for the other view, and the second closes the whole panel.
    open.click ("ZIDURAZE");
    EXPECT_EQ (open.page(), nullptr);
    EXPECT_EQ (open.processor.getEditorView().visualiserView, 2);
    open.click ("ZIDURAZE");
    EXPECT_EQ (open.find<SequencerPanel>(), nullptr);
    EXPECT_FALSE (open.synth().sequencerShown);

    open.processor.setStateInformation (chunk.getData(), (int) chunk.getSize());
    // The editor follows a loaded patch over the next frames, not within the call.
    runFrames (3);
    ASSERT_NE (open.page(), nullptr);
    open.press (open.layout().row (latchRow));
    EXPECT_TRUE (open.state().enabled && open.state().latch);

    // With a source that has no sequencers, the page has to close and its key must be disabled, or
    // the page would refer to a synth that is gone.
    open.processor.setLayerSource (0, { SourceType::noise });
    runFrames (3);
    EXPECT_EQ (open.page(), nullptr);
    EXPECT_FALSE (open.findKey ("SEQUENCER")->isEnabled());
    EXPECT_EQ (OpenEditor (Edition::effect).findKey ("SEQUENCER"), nullptr);
}

TEST (SequencerPage, savesAndLoadsSequencesByName)
{
    HALCYNE_REQUIRE_DISPLAY()
    OpenSequencer open;
    const auto folder = open.processor.getPresetManager().getUserFolder();
    const auto file = folder.getChildFile ("Groove.seq");

    // The name field appears after messages have run, so it can't be looked up right after the
    // press.
    const auto saveAs = [&] (const juce::String& name) {
        open.press (open.layout().saveKey());
        runMessagesFor (20);
        open.find<juce::TextEditor>()->setText (name);
        open.click ("SAVE");
    };

    // Nothing is left of this name once the characters that file names can't hold are removed, so
    // no file may appear.
    saveAs (" ??? ");
    EXPECT_TRUE (folder.findChildFiles (juce::File::findFiles, false, "*.seq").isEmpty());
    saveAs (" Groove? ");
    // The name is trimmed and cleaned to Groove. The size pins the text of an untouched sequence,
    // so a change to the format shows up here.
    EXPECT_EQ (file.getSize(), 1662);

    // Makes the state differ from the saved one, so that overwriting has a visible effect.
    open.press (open.layout().row (latchRow));
    const auto latched = open.state();

    for (const auto* answer : { "CANCEL", "OVERWRITE" })
    {
        // On the second round this proves that CANCEL left the file alone. What OVERWRITE wrote is
        // checked by loading it further down.
        EXPECT_EQ (file.loadFileAsString(), juce::String (serializeSequencerState ({})));
        saveAs ("Groove");
        open.click (answer);
    }

    DesignSystem theme;
    EditorAlerts alerts (*open.editor, theme);
    NamedFiles files (alerts, folder, folder.getChildFile ("missing"));
    const auto load = [&] (const juce::File& chosen) {
        files.load (SequencerPage::sequenceFiles, chosen, [&] (auto& text) { return open.page()->loadSequence (text); });
    };

    // Switches to the second sequencer, so loading has to fill the one on display and can't pass
    // by finding the state already there.
    open.press (open.layout().sequencerTab());
    open.press (open.layout().loadKey());
    bool isOpen = false;
    juce::MessageManager::callAsync ([&] { isOpen = true; }); // after the page's own message
    runMessagesUntil (isOpen);
    chooseFirstItem();
    EXPECT_EQ (open.state (2), latched);
    EXPECT_TRUE (open.processor.canUndo());

    // Cuts the text off at 900 of its 1662 characters, which makes a file that exists but can't be
    // read as a sequence.
    files.save (SequencerPage::sequenceFiles, "broken", file.loadFileAsString().substring (0, 900));
    const auto found = files.find (SequencerPage::sequenceFiles);
    // The order ignores case: broken comes before Groove, though a capital sorts first by
    // character code.
    ASSERT_EQ (found, (juce::Array { folder.getChildFile ("broken.seq"), file }));

    // A damaged file and a missing one both have to raise an alert, which OK closes, and leave the
    // sequence as it was.
    for (const auto& damaged : { found[0], folder.getChildFile ("gone.seq") })
    {
        load (damaged);
        open.click ("OK");
        EXPECT_EQ (open.state (2), latched);
    }

    // A folder of that name can't be replaced by a file, so the save fails and has to say so.
    folder.getChildFile ("Taken.seq").createDirectory();
    files.save (SequencerPage::sequenceFiles, "Taken", "5|");
    open.click ("OK");

    for (const auto& made : { found[0], file, folder.getChildFile ("Taken.seq") })
        made.deleteFile();

    Mouse mouse (*open.page()); // on the first tab
    mouse.press (juce::ModifierKeys::rightButtonModifier);
    chooseFirstItem();
    EXPECT_EQ (juce::SystemClipboard::getTextFromClipboard().toStdString(), serializeLaneClipboardText (latched.lanes[gateLane]));
}

TEST (SequencerPage, paintsItsLanesInTheEditor)
{
    OpenSequencer open;
    PictureSheet sheet ("sequencer");
    // A fixed seed gives the same steps in every run, so pictures from two runs can be compared.
    juce::Random random (3);

    const auto fill = [&] (SequencerState& state) {
        for (auto& lane : state.lanes)
            for (auto& step : lane.steps)
                step = { random.nextFloat(), random.nextInt (5) > 0, random.nextInt (6) == 0,
                         random.nextInt (3) - 1, 1 + random.nextInt (2), 1 + random.nextInt (3) };

        state.enabled = true;
        state.lanes[gateLane].length = 13;
    };

    const auto look = [&] (int width, int height, size_t lane) {
        // Resized before the tab is pressed, because the layout is taken from the page's new
        // bounds.
        open.editor->setSize (width, height);
        open.press (open.layout().laneTab (lane));
        runFrames (2);
        // The save key has to stay inside the page even at the smallest size, 1000 by 500.
        EXPECT_TRUE (open.page()->getLocalBounds().toFloat().contains (open.layout().saveKey()));
        sheet.add (open.editor->createComponentSnapshot (
            open.editor->getLocalBounds().withHeight (open.find<EditorHeader>()->getBottom())));
    };

    open.synth().getSequencers().getSlot (1).editPending (fill);
    look (1300, 964, gateLane);
    look (1000, 964, pitchLane);
    look (1000, 500, velocityLane);
    // The right end of the row steps to the next arpeggio style, so the last picture shows the
    // pitch lane with an arpeggio on.
    open.press (open.layout().row (arpStyleRow).removeFromRight (10.0f));
    look (1300, 964, pitchLane);
}
