// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <vector>

namespace halcyne
{

/** The knob and fader of every panel.

    The right button never moves it, since that one opens the modulation menus. While Shift is held a drag goes on at
    a quarter of the speed, without a jump at either change.
*/
class HCSlider : public juce::Slider
{
public:
    HCSlider() = default;

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void startedDragging() override;
    void stoppedDragging() override;

protected:
    bool isRightButtonPressed() const noexcept { return rightButtonPressed; }

private:
    bool appliesFineDrag (const juce::MouseEvent&) const;
    void dragFine (const juce::MouseEvent&);

    bool rightButtonPressed = false;
    bool userDragging = false;
    bool fineDragActive = false;
    bool fineDragShift = false;
    juce::Point<float> fineAnchor, lastMousePosition;
    double anchorProportion = 0.0;
};

/** Lets a slider be dragged finely with Shift. */
void enableShiftFineDrag (juce::Slider&);

/** Snaps, while it is dragged, to the detents that setSliderDetents() gave it; Alt lets it pass them. */
class DetentSlider : public HCSlider
{
public:
    double snapValue (double attemptedValue, DragMode) override;
};

/** Snaps to the nearest of its detents when it is let go. */
class MagneticDetentSlider : public HCSlider
{
public:
    MagneticDetentSlider();

    std::vector<int> detents; // in the slider's own units

    void mouseUp (const juce::MouseEvent&) override;
};

} // namespace halcyne
