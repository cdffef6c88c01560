// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthSource.h"
#include "tests/support/Display.h"
#include "tests/support/OpenEditor.h"
#include "tests/support/PatchParameters.h"
#include "tests/support/Pictures.h"
#include "tests/ui/synth/panel/OpenSynthPanel.h"
#include "ui/synth/visualiser/FilterResponse.h"
#include "ui/synth/visualiser/SynthVisualiserPanel.h"
#include "ui/synth/visualiser/WaveTakeoverOverlay.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// The base opens processor, theme and panel first, so the members below can already use them. The
// visualiser gets its size in the constructor, as handles and pixels in the tests depend on it.
struct SynthVisualiserTest : testing::Test, OpenSynthPanel
{
    SynthVisualiserTest() { view.setSize (1234, 284); }

    /** A hand that has come to this place. */
    static Mouse mouseAt (juce::Component& component, juce::Point<float> place)
    {
        Mouse mouse (component);
        // Mouse starts at 20, 20 and counts its y upwards, hence the reversed sign: to reach 262,
        // 100 it moves by 242 and -80.
        mouse.move (place.x - 20.0f, 20.0f - place.y);
        return mouse;
    }

    PoolParameter& parameter (const char* id) { return processor->getHostParameters().pool (context().parameters[id].getSlot()); }

    // Must stay above view, which refers to the object owned here and is initialised after it.
    const std::unique_ptr<TransformerVisualiserPanel> made = createSourceVisualiser (*processor, theme, {});
    SynthVisualiserPanel& view = dynamic_cast<SynthVisualiserPanel&> (*made);
};
} // namespace

// Each filter has its cutoff at 1000 Hz, and its gain at one frequency is compared with the value
// worked out for the circuit.
TEST (FilterResponseTest, hasTheLevelsOfItsCircuitAndStaysFinite)
{
    using enum SynthFilterModel;
    using enum SynthFilterType;

    const struct
    {
        SynthFilterSettings::Structure structure;
        float resonance;
        // Examples: four ladder poles lose 3.01 dB each at the cutoff, together 12.04. Four
        // high-pass poles lose 6.99 each an octave below it, together 27.96. The 107.96 is a gain
        // of 250,000, large but finite.
        double frequency, decibels;
    } cases[] { { { ladder, lowPass }, 0.0f, 1000.0, -12.04 },
                { { ladder, bandPass }, 0.0f, 1000.0, 0.0 },
                { { zdf, highPass }, 0.0f, 500.0, -27.96 },
                { { ladder, lowPass }, 1.0f, 1000.0, 107.96 }, // where its loop is 0
                { { ladder, multi, 2, 1 }, 1.0f, 1000.0, -9.03 },
                { { lpg }, 0.0f, 1000.0, -3.01 },
                { { comb }, 0.5f, 0.0, 5.93 },
                { { shift }, 1.0f, 5000.0, 0.0 } };

    for (const auto& c : cases)
        EXPECT_NEAR (
            juce::Decibels::gainToDecibels (std::abs (FilterResponse ({ c.structure, 1000.0f, c.resonance }) (c.frequency))),
            c.decibels,
            0.02)
            << c.decibels;
}

// Two sines, one per ring, tell the taps apart: 2000 Hz before the filter and 200 Hz at the
// output.
TEST (TiltedSpectrumTest, showsEachTapAtItsFrequencyAndSurvivesWhatIsNoNumber)
{
    const auto synth = std::make_unique<SynthDisplay>();
    TiltedSpectrum spectrum;
    // Gives the index of the highest point. The 301 points span three decades at 100 each, so 200
    // Hz lies at 100 and 2000 Hz at 200, which fits an axis from 20 Hz to 20 kHz.
    const auto findPeak = [&] { return (int) (std::ranges::max_element (spectrum.getHeights()) - spectrum.getHeights().begin()); };
    EXPECT_FALSE (spectrum.update (*synth, true, 301, 0.03f));

    // One bad sample in each ring is enough to spoil a whole transform. The update must report
    // nothing to show, and nothing of it may linger when good samples follow.
    synth->outputRing[7] = std::numeric_limits<float>::quiet_NaN();
    synth->preFilterRing[7] = std::numeric_limits<float>::infinity();
    EXPECT_FALSE (spectrum.update (*synth, true, 301, 0.03f));

    for (size_t i = 0; i < synth->outputRing.size(); ++i)
    {
        synth->preFilterRing[i] = 0.01f * (float) std::sin (juce::MathConstants<double>::twoPi * 2000.0 * (double) i / 44100.0);
        synth->outputRing[i] = 0.01f * (float) std::sin (juce::MathConstants<double>::twoPi * 200.0 * (double) i / 44100.0);
    }

    EXPECT_TRUE (spectrum.update (*synth, true, 301, 0.03f));
    EXPECT_NEAR (findPeak(), 100, 2);
    // The sine has an amplitude of only 0.01, so the heights have to be scaled to their own
    // maximum.
    EXPECT_FLOAT_EQ (std::ranges::max (spectrum.getHeights()), 1.0f) << "however quiet";

    // The flag now picks the ring before the filter, and a single update has to move the peak
    // there.
    spectrum.update (*synth, false, 301, 0.03f);
    EXPECT_NEAR (findPeak(), 200, 1);
}

TEST_F (SynthVisualiserTest, showsADotForEachVoiceOnEachEnvelope)
{
    PictureSheet sheet ("synth-visualiser");
    view.showNextFrame();
    EXPECT_EQ (view.getDots().size(), 2u) << "those of the LFOs";
    sheet.add (view, 1234, 284);

    for (const auto& [id, value] : { std::pair { "synth_f1_cutoff", 600.0f },
                                     { "synth_f1_resonance", 60.0f },
                                     { "synth_f1_env_amount", 30.0f },
                                     { "synth_f2_model", 5.0f },
                                     { "synth_f2_cutoff", 900.0f },
                                     { "synth_fenv_delay", 2.0f },
                                     { "synth_fenv_attack", 900.0f },
                                     { "synth_fenv_atk_bend", 60.0f },
                                     { "synth_lfo1_wave", 6.0f },
                                     { "synth_lfo1_rate", 7.0f },
                                     { "synth_lfo2_wave", 4.0f },
                                     { "synth_lfo2_smooth", 40.0f },
                                     { "synth_lfo2_fade", 40.0f } })
        set (id, value);

    // The notes begin one after another, so their dots sit at different places on the envelopes.
    for (const int note : { 48, 55, 64 })
        play (15, { note });

    view.showNextFrame();
    // Two LFO dots, and three voices on two envelopes: 2 + 2 * 3 = 8.
    EXPECT_EQ (view.getDots().size(), 2u + 2u * 3u);
    sheet.add (view, 1234, 284);
    sheet.add (view, 934, 100);

    // Nothing is compared here; layout and painting just have to get through sizes with little or
    // no room, including 0 by 0.
    for (const int size : { 0, 49, 60, 120 })
    {
        view.setSize (size, size);
        view.showNextFrame();
        view.createComponentSnapshot (view.getLocalBounds());
    }
}

// A drag belongs to the parameter it began on. Here the envelope banks are swapped halfway, which
// gives the handle under the mouse another parameter.
TEST_F (SynthVisualiserTest, aBendIsDraggedInOneGestureEvenWhenTheBanksChange)
{
    const auto handle = findChildren<EnvelopeBlock> (view)[1]->getHandles()[1];
    const HostRecord record (parameter ("synth_venv_dec_bend"));
    auto mouse = mouseAt (view, handle.centre);

    // A click without movement must not write anything, or the patch would count as changed.
    mouse.press();
    mouse.release();
    EXPECT_FALSE (processor->isDirty());

    mouse.press();
    mouse.drag (0.0f, 100.0f);
    synth().envBankSwapped = true;
    view.showNextFrame();
    mouse.drag (0.0f, 100.0f);
    mouse.release();

    // 100 pixels up give 0.850, and the next 100 run into the limit of 1.000. Both values land on
    // synth_venv_dec_bend in one pair of brackets, although the handle stands for
    // synth_env4_dec_bend by then.
    EXPECT_EQ (record.text, "[0.8501.000]");
    EXPECT_EQ (findChildren<EnvelopeBlock> (view)[1]->getHandles()[1].parameterId, "synth_env4_dec_bend");

    const auto& filter = *findChildren<FilterBlock> (view)[0];
    mouseAt (view, filter.getSwitchBounds().getCentre().toFloat()).press();
    EXPECT_FALSE (filter.showsPost());
}

TEST_F (SynthVisualiserTest, theLargeWaveZoomsAboutThePointerAndTrimsInOneGesture)
{
    loadSample (0);
    set ("synth_osc1_mode", (float) OscMode::granular);

    WaveTakeoverOverlay overlay;
    overlay.setSize (1024, 284); // 1000 pixels of the sample, from 12 on
    // Connecting the overlay also takes the wave away from the panel's own display; setTarget
    // (nullptr) gives it back.
    overlay.setTarget (panel.get());
    EXPECT_TRUE (panel->getWaveDisplay().isTakenOver());
    panel->getWaveDisplay().animateWaveView();

    PictureSheet sheet ("wave-takeover");
    sheet.add (overlay, 1024, 284);
    // Pixel 262 is 250 of 1000 into the sample, so the wheel zooms about 0.25.
    auto wheel = mouseAt (overlay, { 262.0f, 100.0f });

    for (int notch = 0; notch < 60; ++notch)
        wheel.turnWheel (0.1f);

    // Sixty notches are more than the zoom allows, so it stops at 1/1024 of the sample. The
    // pointer stays a quarter into the window, which puts the start at 0.25 - 0.25 / 1024.
    EXPECT_NEAR (overlay.getVisibleWindow().getLength(), 1.0f / 1024.0f, 1.0e-6f);
    EXPECT_NEAR (overlay.getVisibleWindow().getStart(), 0.25f - 0.25f / 1024.0f, 1.0e-5f);
    sheet.add (overlay, 1024, 284);

    for (int notch = 0; notch < 60; ++notch)
        wheel.turnWheel (-0.1f);

    // Compared exactly: zooming out has to end on the full range, without a rest from rounding.
    EXPECT_EQ (overlay.getVisibleWindow(), juce::Range (0.0f, 1.0f));

    const HostRecord inset (parameter ("synth_osc1_inset")), offset (parameter ("synth_osc1_offset"));
    auto end = mouseAt (overlay, { 1012.0f, 100.0f }), start = mouseAt (overlay, { 12.0f, 100.0f });
    // The inset counts from the end, so 250 pixels to the left make 0.25 and 500 make 0.5, both
    // within one gesture.
    end.press();
    end.drag (-250.0f, 0.0f);
    end.drag (-250.0f, 0.0f);
    end.release();
    EXPECT_EQ (inset.text, "[0.2500.500]");

    start.press();
    // With the end trimmed to 0.5 the start stops at 0.48. The button is still down when the
    // target goes, and the closing bracket shows that the host's gesture is ended all the same.
    start.drag (5000.0f, 0.0f);
    overlay.setTarget (nullptr);
    EXPECT_EQ (offset.text, "[0.480]") << "it stops short of the end, and its gesture ends with the view";
    EXPECT_FALSE (panel->getWaveDisplay().isTakenOver());

    overlay.setTarget (panel.get());
    // The panel dies while the overlay still shows it. Mouse, wheel and painting must then cope
    // without a target.
    panel.reset();
    start.press();
    start.turnWheel (0.1f);
    start.release();
    sheet.add (overlay, 1024, 20);
}

TEST (WaveTakeoverTest, sharesItsPlaceWithTheSequencerAndGoesWithItsPanel)
{
    HALCYNE_REQUIRE_DISPLAY()

    OpenEditor open (Edition::instrument);
    // Both helpers search the editor anew each time, because the views come and go between the
    // calls.
    const auto isShown = [&] { return open.find<WaveTakeoverOverlay>() != nullptr; };
    const auto pressKey = [&] { OpenSynthPanel::press (*open.find<WaveMaxIconButton>()); };
    ASSERT_NE (open.find<SynthVisualiserPanel>(), nullptr);

    open.click ("SEQUENCER");
    pressKey();
    EXPECT_TRUE (isShown());
    EXPECT_FALSE (open.findKey ("SEQUENCER")->getToggleState());

    // Either key closes the large wave and releases the key that opened it. Pressing that one
    // again brings the wave back and always selects XFM, even coming from the sequencer.
    for (const auto* key : { "SEQUENCER", "XFM" })
    {
        open.click (key);
        EXPECT_FALSE (isShown()) << key;
        EXPECT_FALSE (open.find<WaveMaxIconButton>()->getToggleState()) << key;
        pressKey();
        EXPECT_TRUE (isShown() && open.findKey ("XFM")->getToggleState()) << key;
    }

    // A second press closes the large wave and puts the visualiser back in its place.
    pressKey();
    EXPECT_NE (open.find<SynthVisualiserPanel>(), nullptr);

    pressKey();
    // The reset replaces the patch under the open wave, which has to disappear with the panel it
    // belongs to once messages have run.
    open.processor.resetToInit();
    runMessagesFor (100);
    EXPECT_FALSE (isShown());
}
