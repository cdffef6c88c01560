// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/Display.h"
#include "tests/support/OpenEditor.h"
#include "tests/support/PatchParameters.h"
#include "tests/support/Pictures.h"
#include "tests/support/WaveTableFiles.h"
#include "tests/ui/synth/panel/OpenSynthPanel.h"
#include "ui/synth/panel/sections/WaveSelector.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Drives the synthesiser's control panel through its own components and checks how parameters,
// pages and the painted picture respond. The fixture joins the instrument and panel of
// OpenSynthPanel with helpers that operate, read and refresh a control whose type is known only at
// run time. Data runs both ways: a test turns a control and looks at the parameter, or sets the
// parameter as automation does and looks at the control. The second way needs a tick or a page
// refresh first, or the control may still show the old value. The last two tests do without the
// fixture: one checks a plain function, the other runs the panel inside the whole editor.
struct SynthControlPanelTest : testing::Test, OpenSynthPanel
{
    /** Has the control set another value, as a hand would. False for a key that only opens a menu. */
    static bool operate (juce::Component& widget, bool isUp)
    {
        // Index 0 goes to 1 and any other index goes to 0, so the choice differs from the one
        // before whatever it was.
        const auto choose = [] (auto& choice) { choice.setIndex (choice.getIndex() == 0 ? 1 : 0); };

        // isUp tells where the parameter stands now, not where it should go: from the upper half
        // the slider drops to its minimum, otherwise it jumps to its maximum. The synchronous
        // notification makes the parameter follow before this call returns.
        if (auto* slider = dynamic_cast<juce::Slider*> (&widget))
            slider->setValue (isUp ? slider->getMinimum() : slider->getMaximum(), juce::sendNotificationSync);
        else if (auto* key = dynamic_cast<juce::Button*> (&widget);
                 key != nullptr && ! key->getProperties()["paramDisplayName"].toString().endsWith (" Sync"))
            key->onClick();
        else if (auto* selector = dynamic_cast<SynthSelectorBox*> (&widget))
            choose (*selector);
        else if (auto* row = dynamic_cast<SynthLedRow*> (&widget))
            choose (*row);
        else if (auto* stepper = dynamic_cast<SynthArrowStepper*> (&widget))
            choose (*stepper);
        else
            return false;

        // Reached after a branch that acted on the widget. A button whose display name ends in "
        // Sync" fails the second condition, falls through the remaining casts and ends in the else
        // branch.
        return true;
    }

    /** What a control shows. */
    static juce::String read (juce::Component& widget)
    {
        // Three decimals are kept, so changes smaller than that read as the same text.
        if (auto* slider = dynamic_cast<juce::Slider*> (&widget))
            return juce::String (slider->getValue(), 3);

        if (auto* key = dynamic_cast<juce::Button*> (&widget))
            return key->getButtonText() + (key->getToggleState() ? " lit" : "");

        if (auto* selector = dynamic_cast<SynthSelectorBox*> (&widget))
            return selector->getText();

        auto* row = dynamic_cast<SynthLedRow*> (&widget);
        // The cast to a reference throws std::bad_cast for a widget that is none of the types
        // handled here, so a new kind of control has to be added to this function and to
        // operate().
        return juce::String (row != nullptr ? row->getIndex() : dynamic_cast<SynthArrowStepper&> (widget).getIndex());
    }

    // A control that sits on a page is brought up to date by that page; one outside the pages
    // follows the panel's tick.
    void refreshAround (juce::Component& widget) const
    {
        if (auto* page = widget.findParentComponentOfClass<SynthPage>())
            page->refresh();
        else
            panel->tick();
    }

    // Joins the names whose controls are shown, in the order given, and marks a disabled one with
    // a trailing dash. "type-" therefore means shown but greyed out, while a hidden control is
    // left out. control() throws for an id without a control, so a misspelt name can't pass as
    // hidden.
    juce::String listShown (const juce::String& prefix, const juce::StringArray& names) const
    {
        juce::StringArray shown;

        for (const auto& name : names)
            if (shows (prefix + name))
                shown.add (name + (control (prefix + name).isEnabled() ? "" : "-"));

        return shown.joinIntoString (" ");
    }
};
} // namespace

TEST_F (SynthControlPanelTest, everyControlMovesItsParameterInOneGestureAndIsMovedByIt)
{
    // Collects the slots of the parameters met through an enabled control, for the completeness
    // check after the loop.
    std::set<int> controlled;

    for (auto* widget : findChildren<juce::Component> (*panel))
    {
        if (! widget->getProperties().contains ("poolSlot") || ! widget->isEnabled())
            continue;

        // Names the control in failure messages, as the loop runs the same expectations for many
        // of them.
        SCOPED_TRACE (widget->getProperties()["paramDisplayName"].toString().toStdString());
        auto& parameter = processor->getHostParameters().pool (widget->getProperties()["poolSlot"]);
        const float before = parameter.get();
        // The look before the change serves twice: it must differ after the change and return once
        // the old value is back.
        const auto shownBefore = read (*widget);

        {
            // The record covers the operation alone. The block ends it before the parameter is put
            // back, so that later write is outside what the text describes.
            const HostRecord record (parameter);
            processor->markClean();

            if (operate (*widget, before > 0.5f))
            {
                // The whole text has to be one bracketed value, such as "[1.000]" for a slider
                // turned to the top of its parameter. A second value or a second pair of brackets
                // would fail the comparison.
                EXPECT_EQ (record.text, "[" + juce::String (parameter.get(), 3) + "]");
                EXPECT_TRUE (processor->isDirty());
            }
            else
            {
                // A key that only opens a menu can't be operated here, so the parameter is moved
                // directly. The checks below still prove that the key shows the change.
                parameter.setValueNotifyingHost (1.0f);
            }
        }

        refreshAround (*widget);
        EXPECT_NE (parameter.get(), before);
        EXPECT_NE (read (*widget), shownBefore);

        // Puts the old value back from outside, which tests the way from parameter to control and
        // leaves the next control the state it would have met.
        parameter.setValueNotifyingHost (before);
        refreshAround (*widget);
        EXPECT_EQ (read (*widget), shownBefore);
        controlled.insert (parameter.getSlot());
    }

    // These have keys of their own kind, are in the dialog, belong to other views or are only kept for old patches.
    const juce::StringArray elsewhere { "*div", "*_solo", "*_mute", "*_foldtype", "*_foldsrc",
                                        "*_grain_scale", "*_legato", "*3_modal_excsrc", "synth_key_mode", //
                                        "*_mpe_*", "*_vel_curve", "*_voice_cap", "*_bg_*", "*_mod_panel",
                                        "*_???_bend", "*_star_*", "*_seq_*", "*_grain_density", "*_grain_size" };

    // Catches a parameter that was added without a control: its slot is missing from the set and
    // its id has to match one of the patterns above. The false makes the match respect upper and
    // lower case.
    for (const auto& binding : context().parameters.getBindings())
        if (! controlled.contains (context().parameters[binding.key].getSlot()))
            EXPECT_TRUE (std::ranges::any_of (elsewhere, [&] (const auto& pattern) {
                return binding.key.matchesWildcard (pattern, false);
            })) << binding.key;
}

// Compares the panel's cached picture with one drawn anew after many parameters have changed. A
// control that changes without asking for a repaint leaves old pixels in the cache and shows up as
// a difference.
TEST_F (SynthControlPanelTest, whatAutomationChangesIsRepainted)
{
    // The first way draws the panel directly, the second goes through its cached image, which
    // redraws just what was marked as out of date.
    const auto paint = [&] (bool isFromScratch) {
        juce::Image picture (juce::Image::RGB, panel->getWidth(), panel->getHeight(), true);
        juce::Graphics g (picture);
        isFromScratch ? panel->paintEntireComponent (g, false) : panel->getCachedComponentImage()->paint (g);
        return picture;
    };

    // JUCE ignores repaint requests of a component that isn't visible, so the cache would not
    // learn what has changed.
    panel->setVisible (true);
    // The fixed seed gives the same values on every run, so a failure can be repeated.
    juce::Random random (7);

    // The repeated entries cover staying on a page as well as changing it: mixer to mixer, mixer
    // to exciter, exciter to exciter and back to mixer.
    for (const auto page : { SynthPageId::mixer, SynthPageId::mixer, SynthPageId::exciter, SynthPageId::exciter, SynthPageId::mixer })
    {
        // Fills the cache with the state before the change. Otherwise the later picture could be
        // complete merely because nothing had been cached yet.
        paint (false);

        for (const auto& binding : context().parameters.getBindings())
            processor.set (context().parameters[binding.key].getSlot(), random.nextFloat());

        // The loop above also gives the mode a random value, so the mode that goes with the page
        // must be set after it.
        set ("synth_osc1_mode", page == SynthPageId::exciter ? 3.0f : 1.0f);
        panel->showTab (page);
        panel->tick();

        const auto kept = paint (false), fresh = paint (true);
        const juce::Image::BitmapData a (kept, juce::Image::BitmapData::readOnly), b (fresh, juce::Image::BitmapData::readOnly);
        // Grows to the smallest rectangle around the differing pixels, so a failure prints where
        // the old picture remained. Byte 1 is the green channel; a difference of 24 out of 255
        // still passes and 25 counts.
        juce::Rectangle<int> stale;

        for (int y = 0; y < a.height; ++y)
            for (int x = 0; x < a.width; ++x)
                if (std::abs (a.getPixelPointer (x, y)[1] - b.getPixelPointer (x, y)[1]) > 24)
                    stale = stale.getUnion ({ x, y, 1, 1 });

        EXPECT_TRUE (stale.isEmpty()) << stale.toString();
    }
}

// Opening a panel, following automation, selecting an oscillator and switching the LFO bank are
// looking, not editing, so the patch must still count as saved.
TEST_F (SynthControlPanelTest, openingAndWatchingChangesNothing)
{
    processor->markClean();
    reopen();
    set ("synth_osc1_mode", 3);
    panel->selectOscillator (2);
    click ("3-4");
    EXPECT_FALSE (processor->isDirty());
}

// The processor's own undo is called here instead of the fixture's, which would reopen the panel.
// So the old panel stays and is clicked while a fresh one reads the patch. The "WT" key moves on
// to the next mode when clicked; had the click been written, the fresh panel would read granular.
TEST_F (SynthControlPanelTest, aPanelOfAReplacedPatchWritesNothing)
{
    processor->pushUndoState();
    processor->undo();
    const auto fresh = open (0);
    click ("WT");
    EXPECT_EQ (fresh->getContext().getSelectedMode(), OscMode::wavetable);
}

// The key carries the name of the current mode and a click moves to the next, so each row checks
// its mode and then clicks into that of the row below. The final "WT" row proves that the modes go
// round in a circle.
TEST_F (SynthControlPanelTest, anOscillatorShowsTheControlsOfItsMode)
{
    const juce::StringArray names { "freq", "wave", "pos", "grain_count", "grain_sync",
                                    "sweep1", "sweep2_pol", "modal_wave", "modal_invert" };

    for (const auto& [key, shown] : { std::pair ("WT", "freq wave pos"),
                                      std::pair ("GR", "freq pos grain_count grain_sync"),
                                      std::pair ("PA", "freq pos sweep1 sweep2_pol"),
                                      std::pair ("MO", "freq modal_wave modal_invert"),
                                      std::pair ("WT", "freq wave pos") })
    {
        EXPECT_EQ (listShown ("synth_osc1_", names), shown);
        // The keys are plain character pointers, so one side is made a juce::String; comparing two
        // pointers would compare addresses instead of text.
        EXPECT_EQ (control ("synth_fm_amount").isEnabled(), key == juce::String ("WT") || key == juce::String ("MO"));
        EXPECT_EQ (shows ("synth_wd_2d3d"), key == juce::String ("WT"));
        EXPECT_TRUE (control ("synth_sync_2to1").isEnabled());
        click (key);
    }
}

TEST_F (SynthControlPanelTest, aFilterShowsTheControlsOfItsModel)
{
    const juce::StringArray names { "cutoff", "type", "kb_track", "drive", "trim", "res_comp",
                                    "lp_poles", "lpg_fall", "shift_hz", "voice", "fdepth" };
    // Each row holds model, type, high-pass poles and the expected list in the notation of
    // listShown(). Rows three and four differ in the poles alone: with type 3, res_comp is shown
    // at 0 high-pass poles and hidden at 3.
    const std::tuple<float, float, float, const char*> cases[] {
        { 0, 0, 0, "cutoff type kb_track drive trim res_comp" },
        { 0, 2, 0, "cutoff type kb_track drive trim" },
        { 0, 3, 0, "cutoff type kb_track drive trim res_comp lp_poles" },
        { 0, 3, 3, "cutoff type kb_track drive trim lp_poles" },
        { 1, 0, 0, "cutoff type kb_track" },
        { 3, 0, 0, "cutoff type- kb_track lpg_fall" },
        { 4, 0, 0, "cutoff- type- kb_track shift_hz" },
        { 5, 0, 0, "cutoff type- kb_track- voice fdepth" },
    };

    set ("synth_f2_lp_poles", 2);

    for (const auto& [model, type, highPassPoles, shown] : cases)
    {
        set ("synth_f2_model", model);
        set ("synth_f2_type", type);
        set ("synth_f2_hp_poles", highPassPoles);
        EXPECT_EQ (listShown ("synth_f2_", names), shown);
    }

    // The last row left filter 2 on model 5, which writes the top of its range as "U". Filter 1
    // was not touched and shows the frequency.
    EXPECT_EQ (control<juce::Slider> ("synth_f2_cutoff").getTextFromValue (20000.0), "U");
    EXPECT_EQ (control<juce::Slider> ("synth_f1_cutoff").getTextFromValue (20000.0), "20000 Hz");

    // Type 3 is set while model 5 is still active; the change to model 1 must then bring the type
    // back to 0.
    set ("synth_f2_type", 3);
    set ("synth_f2_model", 1);
    EXPECT_EQ (get ("synth_f2_type"), 0.0f) << "ZDF has no MULTI";
}

// The cutoffs stand at 0.8 and 0.9, a distance of 0.1. Turning the first to 1.0 would put the
// second at 1.1, so it stops at 1.0; back at 0.8 it must read 0.9 again. If the distance were
// measured anew at the stop it would be 0, and the second would follow to 0.8.
TEST_F (SynthControlPanelTest, linkedCutoffsKeepTheirDistanceBeyondTheEndStop)
{
    auto& first = control<juce::Slider> ("synth_f1_cutoff");
    const auto second = context().parameters["synth_f2_cutoff"];
    set ("synth_filter_link", 1);
    // Written through the processor without a tick, so the two values arrive one after the other,
    // as automation would send them.
    processor.set (second.getSlot(), 0.9f);
    processor.set (context().parameters["synth_f1_cutoff"].getSlot(), 0.8f);
    EXPECT_NEAR (second.getNormalised(), 0.9f, 1.0e-4f) << "automation moves one alone";

    // Keeps one drag open over the three turns below, since the distance has to survive within a
    // single gesture.
    const juce::Slider::ScopedDragNotification drag (first);

    for (const auto& [turned, follows] : { std::pair (1.0, 1.0f), std::pair (0.8, 0.9f), std::pair (0.3, 0.4f) })
    {
        // The turns are given as proportions of the slider's travel and converted here to its own
        // units.
        first.setValue (first.proportionOfLengthToValue (turned), juce::sendNotificationSync);
        EXPECT_NEAR (second.getNormalised(), follows, 1.0e-4f);
    }
}

TEST_F (SynthControlPanelTest, eachOscillatorRemembersItsPageAsLongAsItsModeHasIt)
{
    click ("WARP");
    EXPECT_FALSE (shows ("synth_unison"));

    // Selection counts from 0 while the parameter ids count from 1, so this is the oscillator of
    // "synth_osc2".
    panel->selectOscillator (1);
    EXPECT_EQ (context().currentPage, SynthPageId::mixer);
    panel->selectOscillator (0);
    EXPECT_EQ (context().currentPage, SynthPageId::warp);

    // Unlike WARP, the presets page stays open when another oscillator is selected.
    click ("PRESETS");
    panel->selectOscillator (1);
    EXPECT_EQ (context().currentPage, SynthPageId::presets);

    click ("GRIT");
    // Mode 3 has no GRIT page: its key disappears and the panel falls back to the page with the
    // unison control.
    set ("synth_osc2_mode", 3);
    EXPECT_EQ (findKey ("GRIT"), nullptr);
    EXPECT_TRUE (shows ("synth_unison"));

    // Oscillator 1 returns to the mixer, not to the RES page just opened for the other one, nor to
    // the WARP page it had before PRESETS was clicked.
    click ("RES");
    panel->selectOscillator (0);
    EXPECT_EQ (context().currentPage, SynthPageId::mixer);
}

// A press on the bare background selects the oscillator there. The same point in the LFO area
// stands for LFO 2 or LFO 4 depending on the bank, and a point outside the sections gives no
// result. The bank is noted in the synth source, not just in the panel.
TEST_F (SynthControlPanelTest, theBackgroundOfASectionStandsForTheBankThatIsShown)
{
    Mouse mouse (*panel);
    mouse.move (760.0f, -20.0f);
    mouse.press();
    EXPECT_EQ (context().selectedOscillator, 1);

    EXPECT_EQ (panel->findSectionAt ({ 300, 110 })->getDisplayName(), "LFO 2");
    click ("3-4");
    EXPECT_EQ (panel->findSectionAt ({ 300, 110 })->getDisplayName(), "LFO 4");
    EXPECT_EQ (panel->findSectionAt ({ 160, 500 })->getDisplayName(), "VCA Env");
    EXPECT_FALSE (panel->findSectionAt ({ 1300, 500 }).has_value());
    EXPECT_TRUE (shows ("synth_lfo3_rate") && ! shows ("synth_lfo1_rate") && synth().lfoBankSwapped);
}

TEST_F (SynthControlPanelTest, noSyncKeepsTheDivision)
{
    // Runs the action of a menu entry without opening the menu, then ticks so that the key's text
    // catches up. The menu is built anew for each choice.
    const auto choose = [&] (const char* text) {
        findItem (makeDivisionMenu (context().parameters["synth_venv_sync"], context().parameters["synth_venv_div"]), text).action();
        panel->tick();
        return read (control ("synth_venv_sync"));
    };

    EXPECT_EQ (choose ("1/8T"), "1/8T lit");
    EXPECT_EQ (choose ("NO SYNC"), "SYNC");
    // Turning sync off leaves the division at the value that "1/8T" gave it, so turning it on
    // again can resume there.
    EXPECT_EQ (get ("synth_venv_div"), 16.0f);
}

TEST_F (SynthControlPanelTest, aMenusChoiceCountsOnlyWhileThePanelIsThere)
{
    HALCYNE_REQUIRE_DISPLAY();

    // In the first round the panel is replaced between the choice and its delivery, so the choice
    // must be lost. The second round keeps the panel and proves that the same keys do choose
    // something.
    for (const bool closes : { true, false })
    {
        press (control<juce::Button> ("synth_lfo1_sync"));
        auto* menu = juce::Component::getCurrentlyModalComponent();
        ASSERT_NE (menu, nullptr);

        for (const int key : { juce::KeyPress::downKey, juce::KeyPress::downKey, juce::KeyPress::returnKey })
            menu->keyPressed (juce::KeyPress (key));

        if (closes)
            reopen();

        // The menu delivers its result through the message loop, so the loop has to run before the
        // key is read.
        runMessagesFor (60);
        panel->tick();
        EXPECT_EQ (read (control ("synth_lfo1_sync")), closes ? "SYNC" : "8 bars lit");
    }
}

// In solo, the value 2 stands for a mute from before the mute had a parameter of its own. Pressing
// solo must not lose it: solo becomes 1 and mute becomes 1, and the badge shows the solo first.
TEST_F (SynthControlPanelTest, anOldPatchsMuteMovesToItsOwnSwitch)
{
    set ("synth_mix_osc1_solo", 2);
    EXPECT_EQ (findOscillatorBadge (context().parameters, 0), OscillatorBadge::muted);

    findChildren<SoloButton> (*panel)[0]->onClick();
    EXPECT_EQ (std::pair (get ("synth_mix_osc1_solo"), get ("synth_mix_osc1_mute")), std::pair (1.0f, 1.0f));
    EXPECT_EQ (findOscillatorBadge (context().parameters, 0), OscillatorBadge::soloed);
    EXPECT_EQ (findOscillatorBadge (context().parameters, 2), OscillatorBadge::silencedBySolo);

    set ("synth_mix_osc1_solo", 0);
    EXPECT_EQ (findOscillatorBadge (context().parameters, 2), OscillatorBadge::asleep);
}

TEST_F (SynthControlPanelTest, wavesAreChosenFromTheShapesAndTheLibrary)
{
    // Runs on leaving the test, also when a lookup throws, so the files written below don't reach
    // other tests.
    const juce::ScopeGuard tidy ([] { tidyUp (getUserWaveTableFolder()); });
    auto& arrows = control<SynthArrowStepper> ("synth_osc2_wave");
    writeWaveTable (getUserWaveTableFolder().getChildFile ("Pads/Soft/Air.wav"), makeSineFrames (2));
    writeWaveTable (getUserWaveTableFolder().getChildFile ("Zest.wav"), makeSineFrames (2));
    processor->resolveSynthWaveTables();

    findItem (makeWaveMenu (context(), 1), "Air").action();
    // The menu is built again after the choice, because ticks and colours describe the moment it
    // was made. "Pads" is coloured as the folder that holds the chosen "Pads/Soft/Air.wav", while
    // "SIMPLE" is not.
    const auto menu = makeWaveMenu (context(), 1);
    EXPECT_EQ (read (control ("synth_osc2_wave")), "Air");
    EXPECT_TRUE (findItem (menu, "Air").isTicked && findItem (menu, "Pads").colour.isOpaque()
                 && findItem (menu, "SIMPLE").colour.isTransparent());

    Mouse mouse (arrows);
    mouse.move (25.0f, 10.0f);
    mouse.press();
    mouse.press();
    EXPECT_EQ (synth().getOscWaveTableName (1), "Zest.wav");

    // Going back from the library leads into the built-in shapes, so one pair of arrows walks
    // through both lists.
    mouse.move (-40.0f, 0.0f);
    mouse.press();
    mouse.press();
    EXPECT_EQ (read (control ("synth_osc2_wave")), "Parabolic");
    EXPECT_EQ (synth().getOscWaveTableName (1), "");
}

TEST (LevelLampsTest, overloadLightsALampAlongItsCurve)
{
    // Dark at 0.1, rising between, full at 1.3. The last two pairs demand that an overload that is
    // not a finite number leaves the lamp dark; a NaN result would fail too, as it is near
    // nothing.
    for (const auto& [overload, brightness] : { std::pair (0.1f, 0.0f),
                                                std::pair (0.25f, 0.085f),
                                                std::pair (0.7f, 0.725f),
                                                std::pair (1.3f, 1.0f),
                                                std::pair (NAN, 0.0f),
                                                std::pair (INFINITY, 0.0f) })
        EXPECT_NEAR (LevelLamps::getBrightness (overload), brightness, 1.0e-5f) << overload;
}

TEST (SynthPanelInEditorTest, isInTheInstrumentsFirstLayerAndPlays)
{
    OpenEditor open (Edition::instrument);
    auto* panel = open.find<SynthControlPanel>();
    ASSERT_NE (panel, nullptr);

    open.editor->setSize (1640, 1300);
    // Uses the static helper because there is no fixture here. The granular and partials modes get
    // half a second of sound to show.
    OpenSynthPanel::loadSample (panel->getContext().synth, 0, 0.5);
    PictureSheet sheet ("synth-panel-in-editor");

    for (const auto mode : { OscMode::wavetable, OscMode::granular, OscMode::partials, OscMode::modal })
    {
        panel->setOscParameter (0, "_mode", (float) mode);
        // No tick is called by hand: the panel must notice the new mode through the frames that
        // pass here.
        runFrames (4);
        EXPECT_EQ (open.findKey ("WARP") != nullptr, mode == OscMode::wavetable) << "its own timer follows the mode";
        sheet.add (open.editor->createComponentSnapshot ({ 460, 380, 1140, 600 }));
    }
}
