// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/WaveView.h"

#include "ui/synth/WheelZoom.h"

namespace halcyne
{

namespace
{
// Changes zoom, pan and angles in the state that it refers to, while the shown angles follow step
// by step through glide(). A rotation runs from beginRotation() over dragRotation() to
// endRotation(), and without the first the other two do nothing.
constexpr float rightAngle = 90.0f, nearlyStraight = 5.0f;
constexpr ZoomSteps cycleZoom { .maxZoom = 64.0f, .perNotch = 1.08f };
} // namespace

bool WaveView::handleWheel (float anchor, const juce::MouseWheelDetails& wheel, bool isShiftDown)
{
    return turnWheel (state.zoom, state.pan, cycleZoom, anchor, wheel, isShiftDown);
}

void WaveView::beginRotation()
{
    rotationStart = getAngles();
}

void WaveView::dragRotation (juce::Point<float> way, juce::Rectangle<float> display)
{
    if (! rotationStart.has_value())
        return;

    // Counts from the angle at the start, not from the last drag. On a display 200 wide, 50 pixels
    // to the left add 90 * 50 / 100 = 45 degrees of yaw.
    const auto turn = [] (float from, float pixels, float size) {
        return juce::jlimit (-rightAngle, rightAngle, from + rightAngle * pixels / juce::jmax (0.5f * size, 1.0f));
    };

    state.yaw = turn (rotationStart->x, -way.x, display.getWidth());
    state.pitch = turn (rotationStart->y, way.y, display.getHeight());
}

void WaveView::endRotation()
{
    if (! std::exchange (rotationStart, std::nullopt).has_value())
        return;

    // Taken before the angles are straightened, so that a yaw of 4 glides to 0 from where the
    // mouse left it.
    shownAngles = getAngles();

    for (auto* angle : { &state.yaw, &state.pitch })
        if (std::abs (*angle) <= nearlyStraight)
            *angle = 0.0f;
}

void WaveView::reset (bool alsoAngles)
{
    state.zoom = 1.0f;
    state.pan = 0.0f;

    if (alsoAngles)
    {
        // Ends a rotation under way, or the next drag would turn on from its old start.
        endRotation();
        state.yaw = state.pitch = 0.0f;
    }
}

void WaveView::glide (float share)
{
    constexpr float close = 0.05f;
    shownAngles = { glideTo (state.yaw, shownAngles.x, share, close), glideTo (state.pitch, shownAngles.y, share, close) };
}

float WaveView::getGlideShare (double milliseconds) noexcept
{
    constexpr double timeConstant = 70.0, longestStep = 100.0;
    // 16 ms give a share of about 0.2, and 100 ms or more about 0.76.
    return (float) (1.0 - std::exp (-juce::jlimit (0.0, longestStep, milliseconds) / timeConstant));
}

float WaveView::glideTo (float target, float shown, float share, float close) noexcept
{
    const float next = shown + (target - shown) * share;
    // Without this the glide would creep on and isMoving() would stay true for long.
    return std::abs (target - next) < close ? target : next;
}

} // namespace halcyne
