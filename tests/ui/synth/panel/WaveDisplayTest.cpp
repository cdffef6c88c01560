// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/Pictures.h"
#include "tests/ui/synth/panel/OpenSynthPanel.h"
#include "ui/synth/panel/display/WaveShape.h"
#include "ui/synth/panel/edits/SynthEdits.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Tests the waveform display inside an open panel, by comparing snapshots, sampling the drawn
// curve and reading the view state that the synth stores for an oscillator. Changes made through
// parameters, mouse or played notes reach a picture after a panel tick, which the snapshot helper
// runs first. Turning and zooming are stored in the synth rather than in the display, so they can
// be checked after another oscillator is selected.
struct WaveDisplayTest : testing::Test, OpenSynthPanel
{
    WaveDisplay& display() const { return panel->getWaveDisplay(); }
    const SynthDisplay::WaveViewState& stored (size_t oscillator) const { return synth().waveViewStates[oscillator]; }

    juce::Image snapshot() const
    {
        panel->tick();
        return panel->createComponentSnapshot (display().getBounds());
    }

    // Bypasses the component's own size and view state: the caller chooses the range of phases,
    // and the drawing has to cope with a larger area.
    juce::Image snapshotLarge (juce::Range<float> window) const
    {
        juce::Image image (juce::Image::ARGB, 900, 280, true);
        juce::Graphics g (image);
        display().paintWaveDisplay (g, image.getBounds().toFloat(), window);
        return image;
    }

    // Compares raw bytes over the length of the first image, so both must have the same size and
    // pixel format.
    static bool differ (const juce::Image& a, const juce::Image& b)
    {
        const juce::Image::BitmapData first (a, juce::Image::BitmapData::readOnly), second (b, juce::Image::BitmapData::readOnly);
        return std::memcmp (first.data, second.data, first.size) != 0;
    }
};
} // namespace

// A change to another oscillator must not cause a redraw, while a knob of the current mode must
// change the picture.
TEST_F (WaveDisplayTest, restsInEveryModeUntilSomethingChanges)
{
    loadSample (0);

    for (const auto& [mode, knob] :
         { std::pair (0, "_fold"), std::pair (1, "_grain_spread"), std::pair (2, "_offset"), std::pair (3, "_modal_infilt") })
    {
        set ("synth_osc1_mode", (float) mode);
        const auto before = snapshot();
        // Belongs to oscillator 2, which isn't on display, so the view has nothing to animate.
        set ("synth_osc2_fold", 20.0f * (float) mode);
        EXPECT_FALSE (display().animateWaveView()) << mode;

        set ("synth_osc1" + juce::String (knob), 5.0f);
        EXPECT_TRUE (differ (before, snapshot())) << mode;
    }
}

// Nine points span one cycle, so index 2 is a quarter of the way, where a sine peaks. The stages
// add up: phase distortion moves the peak to one eighth, folding turns that point into a trough,
// and the harmonic setting brings it to zero.
TEST_F (WaveDisplayTest, theCurvePassesTheWarpStages)
{
    const auto curveAt = [&] (size_t eighth) {
        std::array<float, 9> curve {};
        // Adds to the array, which is why it starts from zeros, and reads the parameters anew on
        // each call.
        WaveShape::read (context(), 0).addTo (curve, 0.0f, { 0.0f, 1.0f }, 1.0f, nullptr);
        return curve[eighth];
    };

    EXPECT_NEAR (curveAt (2), 1.0f, 0.01f);
    set ("synth_osc1_pd", 50);
    EXPECT_NEAR (curveAt (1), 1.0f, 0.01f);
    set ("synth_osc1_fold", 40);
    EXPECT_NEAR (curveAt (1), -1.0f, 0.01f);
    set ("synth_osc1_harm", 100.0f / 7.0f);
    EXPECT_NEAR (curveAt (1), 0.0f, 0.01f);
}

TEST_F (WaveDisplayTest, eachOscillatorKeepsHowItWasTurnedAndZoomed)
{
    const auto size = display().getBounds().toFloat();
    Mouse mouse (display());
    mouse.press();
    mouse.drag (-size.getWidth(), -0.02f * size.getHeight());
    EXPECT_TRUE (display().isWaveViewAnimating());
    // A fiftieth of the height gives 3.6, which is 180 for the full height. The release then
    // settles the view on a yaw of 90 and a pitch of 0.
    EXPECT_NEAR (stored (0).pitch, 3.6f, 0.01f);
    mouse.release();
    EXPECT_EQ (std::pair (stored (0).yaw, stored (0).pitch), std::pair (90.0f, 0.0f));

    panel->selectOscillator (1);
    EXPECT_TRUE (display().getView().handleWheel (0.5f, { 0.0f, 0.1f, false, false, false }, false));
    EXPECT_NEAR (stored (1).pan, 0.037f, 0.0001f);
    // Neither oscillator took over the other's view: the first isn't zoomed and the second isn't
    // turned.
    EXPECT_EQ (std::pair (stored (0).zoom, stored (1).yaw), std::pair (1.0f, 0.0f));

    // An outsized wheel step must not move the visible phases beyond the end of the cycle.
    display().getView().handleWheel (0.5f, { 0.0f, -9.0f, false, false, false }, true);
    EXPECT_FLOAT_EQ (display().getView().getPhases().getEnd(), 1.0f);
}

TEST_F (WaveDisplayTest, showsEveryModeIdleAndPlaying)
{
    PictureSheet sheet ("synth-displays");
    loadSample (0, 2.0);
    // The partials are analysed from the grain sample, so the sample has to be loaded first.
    synth().setOscPartialTable (0, analysePartials (synth().getOscGrainSample (0)->left, 48000.0, 261.63));
    set ("synth_osc1_pos", 40);
    set ("synth_osc1_grain_prand", 30);
    set ("synth_osc1_sweep1", 0.3f);

    for (const int mode : { 0, 1, 2, 3 })
    {
        // Ends what the previous mode was playing, which would otherwise show up in this mode's
        // idle picture.
        processor->requestEnginesReset();
        set ("synth_osc1_mode", (float) mode);
        play (2);
        const auto idle = snapshot();
        play (12, { 48, 67 });
        const auto playing = snapshot();

        // The large picture shows a very narrow range of phases, except in mode 1, where it is a
        // hundred times wider.
        for (const auto& picture : { idle, playing, snapshotLarge ({ 0.3f, mode == 1 ? 0.6f : 0.303f }) })
            sheet.add (picture);

        // Playing has to change the picture in modes 1 and 3. Modes 0 and 2 are drawn but not
        // compared.
        EXPECT_TRUE (mode % 2 == 0 || differ (idle, playing)) << mode;
    }
}
