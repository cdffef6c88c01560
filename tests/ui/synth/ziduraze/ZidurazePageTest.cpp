// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/ziduraze/ZidurazePage.h"

#include "plugin/GlobalSettings.h"
#include "synth/engine/SynthSource.h"
#include "synth/engine/ziduraze/ZidurazePlayer.h"
#include "tests/support/Display.h"
#include "tests/support/Mouse.h"
#include "tests/support/OpenEditor.h"
#include "tests/support/PatchParameters.h"
#include "tests/support/Pictures.h"

#include <gtest/gtest.h>

using namespace halcyne;
using Page = ZidurazePage;

namespace
{
// Drives Ziduraze's page in a real editor by mouse gestures and checks what comes of them in the
// page's value texts, the synthesiser's theme, the processor's dirty flag and its undo history.
// OpenZiduraze gives every test that needs an editor a fresh one: a gesture goes in through press,
// and comesToShow lets frames run until the page has caught up. The tests build on state left by
// earlier lines, so the order of gestures within one matters. The theme text is handed to the
// synthesiser and compared as a whole.
constexpr auto theme = "4;7;0,1,57,0.8;1,1,60,0.6;2,1,64,0.7;3,1,57,0.6";

/** An instrument's editor with Ziduraze's page open. */
struct OpenZiduraze : OpenEditor
{
    OpenZiduraze() : OpenEditor (Edition::instrument) { findKey ("ZIDURAZE")->onClick(); }

    Page& page() const { return *find<Page>(); }
    // The cast to a reference throws if the first layer holds anything but a synthesiser, which
    // ends the test there.
    SynthSource& synth() { return dynamic_cast<SynthSource&> (*processor.getPatch().getLayer (0).source.object); }

    /** At a share of the control's width. */
    void press (Page::Control control, float place = 0.5f, float dragToRight = 0.0f) const
    {
        // Taken in by a pixel, so that a place of 0 or 1 still lies inside the control.
        const auto point = page().getArea (control).reduced (1.0f).getRelativePoint (place, 0.5f);
        Mouse mouse (page());
        // Turns the page's point into an offset from (20, 20) with y counted upwards: (120, 50)
        // becomes (100, -30).
        mouse.move (point.x - 20.0f, 20.0f - point.y);
        mouse.press();
        mouse.drag (dragToRight, 0.0f);
        mouse.release();
    }

    bool comesToShow (Page::Control control, const juce::String& text) const
    {
        // The text is compared before each frame, so a value that already shows costs none. The
        // comparison after the loop counts one that arrives with the 200th frame.
        for (int frame = 0; frame < 200 && page().getValueText (control) != text; ++frame)
            runFrames (1);

        return page().getValueText (control) == text;
    }
};
} // namespace

TEST (ZidurazePage, setsWhatIsUnderTheMouse)
{
    OpenZiduraze open;

    // clang-format off
    const struct
    {
        // The rows follow on from one another: a press right of the key's middle leads to C, and
        // one left of it back to AUTO. Drags of 900 pixels are meant to run into the ends of the
        // range.
        Page::Control control;
        float place, drag;
        const char* shows;
    } cases[] { { Page::key, 0.75f, 0.0f, "C" },           { Page::key, 0.25f, 0.0f, "AUTO" },
                { Page::scale, 0.25f, 0.0f, "Chromatic" }, { Page::drift, 0.25f, 0.0f, "25%" },
                { Page::gravity, 0.5f, -900.0f, "0%" },    { Page::listen, 0.1f, 900.0f, "100%" } };
    // clang-format on

    for (const auto& gesture : cases)
    {
        // Without this the flag left by the row before would satisfy the check below.
        open.processor.markClean();
        open.press (gesture.control, gesture.place, gesture.drag);
        EXPECT_TRUE (open.comesToShow (gesture.control, gesture.shows)) << gesture.shows;
        EXPECT_TRUE (open.processor.isDirty());
    }

    // Two presses, on and off again, which also puts this global setting back to where the test
    // found it.
    for (const bool isOn : { true, false })
    {
        open.press (Page::metronome);
        EXPECT_EQ (GlobalSettings::instance (Edition::instrument).getStarClick(), isOn);
    }

    // The key is still on AUTO and gravity at 0% from the rows above. With a theme the same values
    // read differently, as the key found and a length in bars.
    open.synth().setZidurazeTheme (theme);
    EXPECT_TRUE (open.comesToShow (Page::key, "AUTO - A"));
    EXPECT_TRUE (open.comesToShow (Page::gravity, "8 BARS"));

    // CLEAR THEME does nothing while the first press has the player enabled. The second press
    // disables it, and then the theme goes.
    for (const bool isOn : { true, false })
    {
        open.press (Page::enable);
        open.press (Page::clearTheme);
        EXPECT_EQ (open.synth().getZidurazeTheme().isNotEmpty(), isOn);
    }
}

TEST (ZidurazePage, makesOneGestureOfADrag)
{
    OpenZiduraze open;
    // The parameter is looked up by its id, as its slot depends on where the layer's run was
    // allocated. The record has to exist before the press to catch its beginning.
    const int slot = open.processor.getPatch().getLayer (0).source.allocation.slotOf ("synth_star_drift");
    const HostRecord record (open.processor.getHostParameters().pool (slot));

    open.press (Page::drift, 0.5f, 900.0f);
    // With all but the brackets removed, a single pair is left only if the whole drag was one
    // gesture. The last value has to come before its end.
    EXPECT_EQ (record.text.retainCharacters ("[]"), "[]");
    EXPECT_TRUE (record.text.endsWith ("1.000]")) << record.text;
}

TEST (ZidurazePage, savesASubjectAndLoadsWhatAFileHolds)
{
    HALCYNE_REQUIRE_DISPLAY()
    OpenZiduraze open;
    const auto file = open.processor.getPresetManager().getUserFolder().getChildFile ("My Theme.star");
    const auto text = "ZIDURAZE 2\r\ntheme=" + juce::String (theme)
                      + "\r\nkey=12\r\nscale=7\r\ndrift=62\r\ngravity=88\r\nharmony=60\r\nself=22\r\nchords=30\r\n";

    open.press (Page::save);
    EXPECT_EQ (juce::Component::getCurrentlyModalComponent(), nullptr) << "there is no theme yet";

    open.synth().setZidurazeTheme (theme);
    open.press (Page::save);
    runMessagesFor (20);
    // The name is trimmed and loses its question mark on the way to the file's name, My
    // Theme.star.
    open.find<juce::TextEditor>()->setText ("  My Theme?  ");
    open.click ("SAVE");
    EXPECT_EQ (file.loadFileAsString(), text);

    const auto load = [&] (const juce::String& content) {
        file.replaceWithText (content);
        open.processor.markClean();
        open.press (Page::load);

        // At once: a menu closes by itself when another program has the keyboard.
        for (const int key : { juce::KeyPress::downKey, juce::KeyPress::returnKey })
            juce::Component::getCurrentlyModalComponent()->keyPressed (juce::KeyPress (key));

        runMessagesFor (50);
    };

    // Lines are taken one by one and need no header: the key changes, while a drift that is no
    // number and a broken theme leave the old values standing.
    load ("key=3\ngravity=150\ndrift=nan\nenable=1\ntheme=8;1");
    EXPECT_TRUE (open.comesToShow (Page::key, "Eb"));
    EXPECT_TRUE (open.comesToShow (Page::gravity, "2 BARS"));
    EXPECT_TRUE (open.comesToShow (Page::drift, "62%"));
    EXPECT_EQ (open.synth().getZidurazeTheme(), theme);
    EXPECT_TRUE (open.processor.isDirty());

    open.press (Page::clearTheme);
    load (text);
    EXPECT_TRUE (open.comesToShow (Page::key, "AUTO - A"));
    EXPECT_EQ (open.synth().getZidurazeTheme(), theme);

    // Refused as a whole in spite of its valid key: nothing is changed, and a message waits for
    // OK.
    load ("RIFF\x01 key=4");
    EXPECT_FALSE (open.processor.isDirty());
    open.click ("OK");
    file.deleteFile();

    for (const auto* before : { "", theme }) // the load, then CLEAR THEME
    {
        // The file is already gone, so these steps can only come from the history.
        EXPECT_TRUE (open.processor.undo());
        EXPECT_EQ (open.synth().getZidurazeTheme(), before);
    }

    EXPECT_TRUE (open.processor.canUndo()) << "the first load";
}

TEST (ZidurazePage, saysWhereThePhraseIs)
{
    // Phrases count from 0 and go by fours, so index 5 is the second: 5 % 4 + 1 = 2. A chord left
    // at its default is not mentioned.
    StarSnap snap { .phraseIndex = 5, .plannedDistance { 0.37f }, .key {}, .chord {} };
    EXPECT_EQ (ZidurazeStatus::makeStatusLine (snap), "MVT 1  |  PHRASE 2 / 4  -  WANDERING 37%");

    snap.chord = { 0, ziduraze::ZidurazeChord::Quality::minor };
    snap.plannedDistance[0] = 0.0f;
    EXPECT_EQ (ZidurazeStatus::makeStatusLine (snap), "MVT 1  |  PHRASE 2 / 4  |  Cm  -  THE THEME, STATED");
}

TEST (ZidurazePage, drawsItselfOffAndPlayingAtAnySize)
{
    OpenZiduraze open;
    PictureSheet sheet ("ZidurazePage");
    auto& editor = *open.editor;
    sheet.add (editor, editor.getWidth(), editor.getHeight());

    open.press (Page::gravity, 0.5f);
    open.press (Page::chords, 1.0f);
    open.press (Page::enable);
    juce::AudioBuffer<float> audio (2, 12000);

    { // Some bars at once, in place of the audio thread.
        const juce::ScopedLock lock (open.processor.getCallbackLock());

        // Plays at least 57 eighths, then up to 120 until two voices sound at once, so that the
        // picture has something to show.
        for (int eighth = 0; eighth < 57 || (eighth < 120 && open.synth().getZiduraze().getSnap().soundingCount < 2); ++eighth)
        {
            const std::array tune { 57, 60, 64, 69, 67, 64, 62, 59 };
            juce::MidiBuffer midi;
            // Ends the note before: adding 7 steps back by one modulo 8 without going below zero.
            // At eighth 24 this releases the last note played.
            midi.addEvent (juce::MidiMessage::noteOff (1, tune[(size_t) (eighth + 7) % 8]), 0);

            // Three times through the tune, and then the player is left to itself.
            if (eighth < 24)
                midi.addEvent (juce::MidiMessage::noteOn (1, tune[(size_t) eighth % 8], 0.8f), 0);

            open.processor.processBlock (audio, midi);
        }

        runFrames (2);
    }

    EXPECT_TRUE (open.synth().getZiduraze().getSnap().hasTheme());

    sheet.add (editor, 1000, 500);
    const auto lowest = open.page().createComponentSnapshot (open.page().getLocalBounds());
    const auto key = SequencerLayout (lowest.getBounds()).routeKey (0).toNearestInt();

    // Along the middle of the first route key's height, each pixel to the left of it must have the
    // one background colour.
    for (int x = 10; x < key.getX() - 1; ++x)
        EXPECT_EQ (lowest.getPixelAt (x, key.getCentreY()), juce::Colour (0xff0a0c10)) << "something lies on the keys at " << x;

    // No expectation follows: the smallest sizes only have to be laid out and drawn without
    // failing.
    for (const auto& [width, height] : { std::pair { 1230, 280 }, { 1700, 520 }, { 640, 150 }, { 100, 20 } })
        sheet.add (*open.page().getParentComponent(), width, height);
}
