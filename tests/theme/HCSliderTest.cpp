// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/Mouse.h"
#include "theme/ControlStyles.h"
#include "theme/HCSlider.h"

using namespace halcyne;

namespace
{
// Simulated mouse gestures drive three kinds of slider. The first slows a drag while shift is
// held, the second snaps to its detents during a drag, and the third snaps when the button is
// released. Presses, drags and releases go through a mouse bound to the slider, and the value is
// read back after each gesture or step.
constexpr int shift = juce::ModifierKeys::shiftModifier;

/** 250 pixels for the whole range. */
struct TestKnob
{
    TestKnob()
    {
        slider.setSliderStyle (juce::Slider::RotaryHorizontalVerticalDrag);
        slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
        slider.setRange (0.0, 1.0);
        slider.setBounds (0, 0, 44, 44);
        enableShiftFineDrag (slider);
    }

    HCSlider slider;
    // Refers to the slider above it and so has to be declared after it.
    Mouse mouse { slider };
};
} // namespace

TEST (HCSlider, dragsOnAtAQuarterOfTheSpeedWhileShiftIsHeld)
{
    TestKnob knob;
    knob.mouse.press();

    struct Step
    {
        float right, up;
        int keys;
        double expected;
    };

    // Movements add up from step to step. 50 pixels are 50 / 250 = 0.2 of the range, and with
    // shift a quarter of that, 0.05. Pressing or releasing shift without a movement must not make
    // the value jump. The last step would reach 0.5 + 1000 / 1000 = 1.5 and stops at 1.
    for (const auto& step : { Step { 0.0f, 50.0f, 0, 0.2 },
                              Step { 0.0f, 0.0f, shift, 0.2 },
                              Step { 0.0f, 50.0f, shift, 0.25 },
                              Step { 50.0f, 0.0f, shift, 0.3 },
                              Step { 0.0f, 0.0f, 0, 0.3 },
                              Step { 0.0f, 50.0f, 0, 0.5 },
                              Step { 0.0f, 1000.0f, shift, 1.0 } })
    {
        knob.mouse.drag (step.right, step.up, step.keys);
        EXPECT_NEAR (knob.slider.getValue(), step.expected, 1.0e-6);
    }

    knob.mouse.release();
}

TEST (HCSlider, wrapsAroundInAFineDragWhereItHasNoEnds)
{
    TestKnob knob;
    // The last argument switches off the stop at the ends. 200 pixels with shift add 0.2, so 0.9
    // becomes 1.1 and wraps around to 0.1.
    knob.slider.setRotaryParameters (0.0f, juce::MathConstants<float>::twoPi, false);
    knob.slider.setValue (0.9);
    knob.mouse.press();
    knob.mouse.drag (0.0f, 200.0f, shift);
    EXPECT_NEAR (knob.slider.getValue(), 0.1, 1.0e-6);
}

TEST (HCSlider, leavesTheRightButtonToTheMenus)
{
    TestKnob knob;
    int numDrags = 0;
    knob.slider.onDragStart = [&] { ++numDrags; };

    // A press of the right button starts no drag, with or without shift, so the host is told of no
    // gesture.
    knob.mouse.press (juce::ModifierKeys::rightButtonModifier);
    knob.mouse.drag (0.0f, 100.0f);
    knob.mouse.drag (0.0f, 100.0f, shift);
    knob.mouse.release();
    EXPECT_EQ (knob.slider.getValue(), 0.0);
    EXPECT_EQ (numDrags, 0);

    // The ignored press must leave nothing behind: a normal drag of 100 pixels afterwards gives
    // 100 / 250 = 0.4.
    knob.mouse.press();
    knob.mouse.drag (0.0f, 100.0f);
    knob.mouse.release();
    EXPECT_NEAR (knob.slider.getValue(), 0.4, 1.0e-6);
    EXPECT_EQ (numDrags, 1);
}

TEST (DetentSlider, snapsWhileItIsDragged)
{
    DetentSlider slider;
    slider.setNormalisableRange ({ 0.0, 400.0, 0.0, 0.5 });
    setSliderDetents (slider, { 100.0f, 400.0f });

    // The square root makes 100 the middle of the travel.
    EXPECT_EQ (slider.snapValue (102.0, juce::Slider::absoluteDrag), 100.0);
    // The distance is measured on the travel. 102 lies at 0.505, close enough to the detent at
    // 0.5, while 110 lies at 0.524 and is left alone.
    EXPECT_EQ (slider.snapValue (110.0, juce::Slider::absoluteDrag), 110.0);
    // Values that do not come from a drag are kept as they are.
    EXPECT_EQ (slider.snapValue (102.0, juce::Slider::notDragging), 102.0);

    // Holding alt switches the snapping off. The setter restores the modifier keys at the end of
    // the test, since they are shared by the whole process.
    const juce::ScopedValueSetter<juce::ModifierKeys> keys (juce::ModifierKeys::currentModifiers,
                                                            juce::ModifierKeys::altModifier);
    EXPECT_EQ (slider.snapValue (102.0, juce::Slider::absoluteDrag), 102.0);
}

TEST (MagneticDetentSlider, snapsWhenItIsLetGo)
{
    struct Case
    {
        std::vector<int> detents;
        double value, expected;
        int button = juce::ModifierKeys::leftButtonModifier;
        bool enabled = true;
    };

    // 5.4 is 1.4 away from 4 and snaps, while 5.6 is 1.6 away and stays. At equal distance the
    // first detent wins, so 3 goes to 2. The detent at -2 does not attract -1.5, although it is
    // only 0.5 away. The right button and a disabled slider leave the value alone.
    for (const auto& c : { Case { { 0, 4, 8 }, 5.4, 4.0 },
                           Case { { 0, 4, 8 }, 5.6, 5.6 },
                           Case { { 2, 4 }, 3.0, 2.0 },
                           Case { { -2, 4 }, -1.5, -1.5 },
                           Case { {}, 3.0, 3.0 },
                           Case { { 4 }, 5.0, 5.0, juce::ModifierKeys::rightButtonModifier },
                           Case { { 4 }, 5.0, 5.0, juce::ModifierKeys::leftButtonModifier, false } })
    {
        MagneticDetentSlider slider;
        slider.setRange (-10.0, 10.0);
        slider.setSliderStyle (juce::Slider::RotaryVerticalDrag);
        slider.detents = c.detents;
        slider.setEnabled (c.enabled);
        slider.setValue (c.value);

        Mouse mouse (slider);
        // No drag is needed: pressing and releasing in place is enough to snap.
        mouse.press (c.button);
        mouse.release();
        EXPECT_NEAR (slider.getValue(), c.expected, 1.0e-6) << "from " << c.value;
    }
}
