// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/Mouse.h"
#include "tests/support/Pictures.h"
#include "theme/synth/SynthArrowStepper.h"
#include "theme/synth/SynthIconButtons.h"
#include "theme/synth/SynthLedRow.h"
#include "theme/synth/SynthLookAndFeel.h"
#include "theme/synth/SynthSelectorBox.h"
#include "theme/WaveTerrain.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Small synth controls are clicked and painted without a window. Clicks are checked through the
// callbacks that the widgets use to read and write their index, and painting through pixels of the
// pictures or the identity of a cached image. The control pictures also go into a sheet, where
// they can be looked at.
void clickAt (juce::Component& component, float x)
{
    Mouse mouse (component);
    mouse.move (x - 20.0f, 10.0f);
    mouse.press();
    mouse.release();
}

// One strongly red pixel is enough. The limit on green keeps white, grey and yellow parts of a
// control from counting.
bool hasModulationRed (const juce::Image& picture)
{
    for (int y = 0; y < picture.getHeight(); ++y)
        for (int x = 0; x < picture.getWidth(); ++x)
            if (const auto pixel = picture.getPixelAt (x, y); pixel.getRed() > 180 && pixel.getGreen() < 100)
                return true;

    return false;
}
} // namespace

TEST (SynthWidgets, aClickLightsTheNearestLamp)
{
    struct Case
    {
        float inset, x;
        int lamp;
    };

    // The results fit three lamps spread evenly between the insets. Without an inset they stand at
    // 0, 50 and 100, so the border between the first two is at 25. With an inset of 20 they stand
    // at 20, 50 and 80.
    for (const auto [inset, x, lamp] : { Case { 0, 0, 0 }, { 0, 24, 0 }, { 0, 25, 1 }, { 0, 100, 2 }, { 20, 35, 0 }, { 20, 65, 2 } })
    {
        SynthLedRow row;
        // No lamp has this index, so a click that never reaches the callback fails the check.
        int chosen = -1;
        row.setIndex = [&] (int index) { chosen = index; };
        row.edgeInset = inset;
        row.setSize (100, 20);
        clickAt (row, x);
        EXPECT_EQ (chosen, lamp) << inset << " " << x;
    }
}

TEST (SynthWidgets, theArrowsStopAtEndsThatMayMove)
{
    SynthArrowStepper stepper;
    std::vector<int> values { 0 };
    int count = 2;
    // The vector is both the state and the record: its last element is the current index, and each
    // call of setIndex adds one.
    stepper.getIndex = [&] { return values.back(); };
    stepper.setIndex = [&] (int index) { values.push_back (index); };
    stepper.getCount = [&] { return count; };
    stepper.setSize (60, 20);

    // The left arrow does nothing at index 0, the first click on the right arrow goes to 1, and
    // the second is stopped by the count of 2.
    for (const float x : { 5.0f, 50.0f, 50.0f })
        clickAt (stepper, x);

    // The count is asked for anew at each click, so the same arrow moves on to 2 now. The click
    // after that finds the stepper disabled.
    count = 4;
    clickAt (stepper, 50.0f);
    stepper.setEnabled (false);
    clickAt (stepper, 50.0f);
    EXPECT_EQ (values, (std::vector { 0, 1, 2 }));
}

TEST (SynthWidgets, controlsShowModulationOnlyWhileTheyHaveRoutes)
{
    // Declared before the controls so that it is destroyed after them, since they refer to it
    // while they live.
    SynthLookAndFeel look;
    PictureSheet sheet ("synth-widgets");

    for (const juce::String skin : { "knob_large", "knob_small", "vslider" })
    {
        const bool isFader = skin == "vslider";
        juce::Slider slider (isFader ? juce::Slider::LinearVertical : juce::Slider::Rotary, juce::Slider::NoTextBox);
        slider.setLookAndFeel (&look);
        slider.setValue (5.0);
        slider.getProperties().set ("synth_skin", skin);
        // The offset is there in both passes, so the number of routes alone decides whether
        // modulation is shown.
        slider.getProperties().set ("ds_modOffset", 0.3);

        for (const int numRoutes : { 0, 1 })
        {
            slider.getProperties().set ("ds_modCount", numRoutes);
            EXPECT_EQ (hasModulationRed (sheet.add (slider, isFader ? 28 : 80, isFader ? 120 : 80)), numRoutes > 0) << skin;
        }
    }

    SynthSelectorBox box;
    box.setItems ({ "Saw" });
    // With a custom menu the box shows the custom text in place of "Saw". The text is long so that
    // the two widths below show how it is fitted.
    box.useCustomMenu = box.showMarker = [] { return true; };
    box.getCustomText = [] { return "A very long name of a table"; };
    SynthLedRow row;
    row.labels = { "A", "B", "C" };
    SynthArrowStepper stepper;
    SoloButton solo;
    SynthKeyIconButton key;
    WaveMaxIconButton maximise;
    GrainViewIconButton grains;
    ModIconButton routes;
    juce::TextButton text ("SYNC");
    text.getProperties().set ("synth_skin", "button");

    for (const auto& [control, width] : std::initializer_list<std::pair<juce::Component*, int>> {
             { &box, 120 }, { &box, 240 }, { &row, 80 }, { &stepper, 56 }, { &solo, 26 }, { &key, 48 }, { &maximise, 26 }, { &grains, 26 }, { &routes, 26 }, { &text, 60 } })
    {
        control->setLookAndFeel (&look);
        sheet.add (*control, width, 26);
    }
}

TEST (WaveTerrain, isPaintedAnewOnlyWhenSomethingHasChanged)
{
    constexpr int frames = 24, samples = 64;
    std::vector<float> data;

    // Each frame is a sine a little faster than the one before, which gives the terrain a shape
    // that varies from front to back.
    for (int i = 0; i < frames * samples; ++i)
        data.push_back (std::sin (0.1f * (float) (i % samples) * (1.0f + 0.1f * (float) (i / samples))));

    juce::Image picture (juce::Image::ARGB, 300, 160, true);
    TerrainImageCache cache;
    const auto repaints = [&] (int version, float yaw, float scale) {
        // Keeps the old image alive. Images compare by their shared pixel data, so a new one
        // cannot pass for the old by reusing its memory.
        const auto before = cache.image;
        juce::Graphics g (picture);
        g.addTransform (juce::AffineTransform::scale (scale));
        drawWavetableTerrain3D (g,
                                { 150, 80 },
                                cache,
                                version,
                                false,
                                data.data(),
                                frames,
                                samples,
                                yaw,
                                10.0f,
                                juce::Colours::cyan,
                                data.data(),
                                -0.5f);
        return cache.image != before;
    };

    EXPECT_TRUE (repaints (0, 0.0f, 1.0f));
    // A turn too small to be seen must not cost a repaint, whereas a new version, a visible turn
    // and another scale each do.
    EXPECT_FALSE (repaints (0, 0.00001f, 1.0f));
    EXPECT_TRUE (repaints (1, 0.0f, 1.0f));
    EXPECT_TRUE (repaints (1, 20.0f, 1.0f));
    EXPECT_TRUE (repaints (1, 20.0f, 2.0f));
    // The cache holds physical pixels: 150 at a scale of 2 are 300.
    EXPECT_EQ (cache.image.getWidth(), 300);
    PictureSheet ("wave-terrain").add (picture);
}
