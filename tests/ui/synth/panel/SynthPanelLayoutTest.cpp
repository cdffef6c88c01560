// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/ui/synth/panel/OpenSynthPanel.h"

#include <gtest/gtest.h>

using namespace halcyne;
using Area = juce::Rectangle<float>;

// Checks how the panel's layout text becomes controls, labels and drop zones, from strict to
// hostile input. The compiled-in layout is pinned by its counts and a few positions, and its
// controls must name parameters that are bound. Rows written by hand are then parsed directly, and
// finally a user's file is put in place of the compiled-in layout and the panel is reopened from
// it.
TEST (SynthPanelLayoutTest, theCompiledInLayoutNamesOnlyParametersThatExist)
{
    const OpenSynthPanel open;
    const auto layout = SynthPanelLayout::load();

    EXPECT_EQ (layout.controls.size(), 138u);
    EXPECT_EQ (layout.labels.size(), 26u);
    EXPECT_EQ (layout.oscDropZones[1], Area (675, 9, 212, 296));
    EXPECT_EQ (layout.controls.back().bounds.getCentre(), juce::Point (1056.0f, 468.0f)); // the TRIM of filter 2

    for (const auto& control : layout.controls)
        EXPECT_TRUE (open.context().parameters[control.paramOrKey].isBound()) << control.refPhrase;
}

// The first two rows are skipped, as a comment and as too short. A position is the centre: 100 and
// 12 with a 50 by 24 button give a corner at 75, 0. Unreadable numbers count as 0, so the small
// knob lies around -3, 0. Sizes in the solo and knob rows don't change their fixed sizes. The
// oscbody row fills a drop zone and adds no control.
TEST (SynthPanelLayoutTest, makesTheBestOfRowsWrittenByHand)
{
    const auto layout = SynthPanelLayout::parse ("  # A,a,button,1,2\r"
                                                 "SHORT,a,button,1\r\n"
                                                 " OSC2 KEY , a , button , 1e2 , 12px ,\n"
                                                 "S,b,solo,18,9,18,18,more\n"
                                                 "F1 LPG DECAY,c,knob_small,-3,x,99,99\n"
                                                 "B,d,oscbody,1,2,3,4");
    ASSERT_EQ (layout.controls.size(), 3u);
    EXPECT_EQ (layout.controls[0].bounds, Area (75, 0, 50, 24));
    EXPECT_EQ (layout.controls[1].bounds, Area (0, 0, 36, 18));
    EXPECT_EQ (layout.controls[2].bounds, Area (-24, -21, 42, 42));
    EXPECT_EQ (layout.controls[2].caption, "LPG DECAY");
    EXPECT_FALSE (layout.oscDropZones[0].has_value());
    EXPECT_TRUE (layout.oscDropZones[1].has_value());
}

TEST (SynthPanelLayoutTest, aUsersFileReplacesItWhateverItHolds)
{
    OpenSynthPanel open;
    const auto file = SynthPanelLayout::getUserFile();
    // Stops before the guard exists, so a layout that was already there is neither overwritten nor
    // deleted.
    ASSERT_FALSE (file.exists());
    const juce::ScopeGuard tidy ([&] { file.deleteFile(); });
    file.create();
    EXPECT_EQ (SynthPanelLayout::load().controls.size(), 138u) << "an empty one doesn't count";

    file.replaceWithText ("F1 CUTOFF,synth_f1_cutoff,knob_large,1e99,50\nX,nothing,led_group,9,9\nY,nothing,solo,9,9\n"
                          "LFO1 SYNC,nothing,button,9,9\nZ,synth_osc1_wave,wave_arrows,9,9,-5,-5\nR,,region,9,9,-40,0\nQ,synth_f2_cutoff,what,1,1\n"
                          "HUGE,synth_venv_attack,vslider,9,9,1e9,1e9");
    // The panel was built before the file existed, so it has to be reopened to read it.
    open.reopen();
    open.panel->tick();
    open.control<juce::Slider> ("synth_f1_cutoff").setValue (500.0, juce::sendNotificationSync);

    EXPECT_NEAR (open.get ("synth_f1_cutoff"), 500.0f, 0.1f);
    // The file replaces the compiled-in layout instead of adding to it, so a control it doesn't
    // mention is gone.
    EXPECT_ANY_THROW (open.control ("synth_glide"));
    EXPECT_TRUE (open.panel->createComponentSnapshot (open.panel->getLocalBounds()).isValid());
}
