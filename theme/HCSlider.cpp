// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/HCSlider.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

namespace
{
// Decides, for each mouse event of a slider, whether the base class handles it or it is worked out
// here. Right presses are withheld from the base. enableShiftFineDrag() leaves a property on the
// slider, and mouseDrag() looks for it before it picks dragFine() over the base. The fine path
// ends in snapValue(), which DetentSlider overrides to catch values during the drag, while
// MagneticDetentSlider moves the value only after the release.
constexpr double fineDragSpeed = 0.25;
const juce::Identifier fineDragProperty ("hc_shiftFine");

enum class DragDirection
{
    none,
    horizontal,
    vertical,
    both
};

// Styles without a straight drag, such as the circular rotary or those with two thumbs, fall to
// none, which leaves them to the base class.
DragDirection getDragDirection (juce::Slider::SliderStyle style) noexcept
{
    switch (style)
    {
        case juce::Slider::LinearHorizontal:
        case juce::Slider::LinearBar:
        case juce::Slider::RotaryHorizontalDrag:
            return DragDirection::horizontal;

        case juce::Slider::LinearVertical:
        case juce::Slider::LinearBarVertical:
        case juce::Slider::RotaryVerticalDrag:
            return DragDirection::vertical;

        case juce::Slider::RotaryHorizontalVerticalDrag:
            return DragDirection::both;

        default:
            return DragDirection::none;
    }
}

/** How far the mouse went, in pixels, towards higher values. */
float getTravel (DragDirection direction, juce::Point<float> from, juce::Point<float> to) noexcept
{
    // Screen y grows downwards, so the vertical difference is taken the other way round: 3 pixels
    // right and 4 up make 7 where both count.
    const float right = to.x - from.x, up = from.y - to.y;

    switch (direction)
    {
        case DragDirection::horizontal:
            return right;
        case DragDirection::vertical:
            return up;
        case DragDirection::both:
            return right + up;
        case DragDirection::none:
            break;
    }

    return 0.0f;
}
} // namespace

//==============================================================================
void enableShiftFineDrag (juce::Slider& slider)
{
    slider.setVelocityModeParameters (fineDragSpeed, 1, 0.0, true, juce::ModifierKeys::shiftModifier);
    slider.getProperties().set (fineDragProperty, true);
}

void HCSlider::startedDragging()
{
    userDragging = true;
}

void HCSlider::stoppedDragging()
{
    userDragging = false;
}

void HCSlider::mouseDown (const juce::MouseEvent& event)
{
    fineDragActive = false;
    rightButtonPressed = event.mods.isRightButtonDown();
    lastMousePosition = event.position;

    if (! rightButtonPressed)
        Slider::mouseDown (event);
}

void HCSlider::mouseUp (const juce::MouseEvent& event)
{
    fineDragActive = false;

    // The base saw no press of the right button, so it gets no release either. The flag is cleared
    // in the same step.
    if (! std::exchange (rightButtonPressed, false))
        Slider::mouseUp (event);
}

void HCSlider::mouseDoubleClick (const juce::MouseEvent& event)
{
    if (! event.mods.isRightButtonDown())
        Slider::mouseDoubleClick (event);
}

void HCSlider::mouseDrag (const juce::MouseEvent& event)
{
    if (rightButtonPressed)
        return;

    if (appliesFineDrag (event))
        dragFine (event);
    else
        Slider::mouseDrag (event);

    // Kept on both paths, since dragFine() anchors at the event before the one that starts it.
    lastMousePosition = event.position;
}

//==============================================================================
bool HCSlider::appliesFineDrag (const juce::MouseEvent& event) const
{
    // Once begun, this lasts until the button is up, even without Shift: the base has not seen
    // these moves and would jump. A range without width has no proportions to work with.
    return (fineDragActive || event.mods.isShiftDown()) && userDragging && isEnabled() && getProperties()[fineDragProperty]
           && getMaximum() > getMinimum() && getDragDirection (getSliderStyle()) != DragDirection::none;
}

void HCSlider::dragFine (const juce::MouseEvent& event)
{
    const bool shift = event.mods.isShiftDown();

    // Each change of Shift starts anew from where the mouse and the value are, so that nothing jumps.
    if (! fineDragActive || shift != fineDragShift)
    {
        fineDragActive = true;
        fineDragShift = shift;
        fineAnchor = lastMousePosition;
        anchorProportion = valueToProportionOfLength (getValue());
    }

    // A sensitivity of 600 pixels becomes 2400 with Shift, so 24 pixels then move the value by
    // 0.01 of its length.
    const double pixelsForFullDrag = juce::jmax (1, getMouseDragSensitivity()) / (shift ? fineDragSpeed : 1.0);
    const float travel = getTravel (getDragDirection (getSliderStyle()), fineAnchor, event.position);
    const double target = anchorProportion + travel / pixelsForFullDrag;
    // An endless knob carries on from the other end, 1.1 becoming 0.1 and -0.1 becoming 0.9; the
    // others stop at their ends.
    const bool wrapsAround = isRotary() && ! getRotaryParameters().stopAtEnd;
    const double proportion = wrapsAround ? target - std::floor (target) : juce::jlimit (0.0, 1.0, target);
    const double value = juce::jlimit (getMinimum(), getMaximum(), proportionOfLengthToValue (proportion));

    setValue (snapValue (value, absoluteDrag), juce::sendNotificationSync);
}

//==============================================================================
double DetentSlider::snapValue (double attemptedValue, DragMode mode)
{
    constexpr double reach = 0.02;

    if (mode == notDragging || juce::ModifierKeys::currentModifiers.isAltDown())
        return attemptedValue;

    // Distances are shares of the slider's length, so the reach looks the same all along a skewed
    // range. The first detent within it wins, even if a later one is nearer.
    const double position = valueToProportionOfLength (attemptedValue);

    for (const double detent : getDetentPositions (*this))
        if (std::abs (position - detent) < reach)
            return proportionOfLengthToValue (detent);

    return attemptedValue;
}

//==============================================================================
MagneticDetentSlider::MagneticDetentSlider()
{
    setMouseDragSensitivity (600);
}

void MagneticDetentSlider::mouseUp (const juce::MouseEvent& event)
{
    constexpr double reach = 1.49;
    // Read before the call below, which clears the right-button flag.
    const bool movesValue = ! isRightButtonPressed() && isEnabled();
    HCSlider::mouseUp (event);

    if (! movesValue || detents.empty())
        return;

    const double value = getValue();
    const auto distance = [value] (int detent) { return std::abs (value - detent); };
    const auto nearest = *std::min_element (
        detents.begin(), detents.end(), [&] (int a, int b) { return distance (a) < distance (b); });

    // With a detent at 12, a value of 10.6 snaps but 10.5 stays, being 1.5 away. A negative detent
    // is never snapped to.
    if (nearest >= 0 && distance (nearest) <= reach)
    {
        // The drag has ended by now, so this change is given a start and an end of its own.
        const ScopedDragNotification gesture (*this);
        setValue (nearest, juce::sendNotificationSync);
    }
}

} // namespace halcyne
