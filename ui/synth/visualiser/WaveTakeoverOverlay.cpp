// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/visualiser/WaveTakeoverOverlay.h"

#include "ui/synth/panel/SynthControlPanel.h"
#include "ui/synth/WheelZoom.h"

namespace halcyne
{

namespace
{
// About 30 frames a second at rest and 60 while the wave view is animated.
constexpr int restingInterval = 33, turningInterval = 16; // milliseconds
constexpr ZoomSteps sampleZoom { .maxZoom = 1024.0f, .perNotch = 1.15f };
// The first keeps the two handles 2 % of the sample apart; the second keeps the visible window
// from shrinking to nothing, as hitTestHandle() divides by its length.
constexpr float shortestTrim = 0.02f, shortestWindow = 0.0001f;

juce::Rectangle<float> getSampleArea (juce::Rectangle<float> screen)
{
    return screen.reduced (10.0f); // as DisplayScreen has it
}
} // namespace

WaveTakeoverOverlay::WaveTakeoverOverlay()
{
    // A promise to cover every pixel, which paint() keeps by filling the background even without a
    // target.
    setOpaque (true);
}

WaveTakeoverOverlay::~WaveTakeoverOverlay()
{
    // Gives the panel back its own wave display before the overlay goes.
    setTarget (nullptr);
}

// Releases the former panel while getTarget() still finds it, then starts afresh with the new one:
// zoom, scroll and an unfinished drag belong to the old picture. Null ends the takeover and leaves
// the timer stopped.
void WaveTakeoverOverlay::setTarget (SynthControlPanel* panel)
{
    if (auto* former = getTarget())
    {
        former->getWaveDisplay().getView().endRotation();
        former->setWaveTakeoverActive (false);
    }

    target = panel;
    zoom = 1.0f;
    scroll = 0.0f;
    drag.reset();
    stopTimer();
    repaint();

    if (panel != nullptr)
    {
        panel->setWaveTakeoverActive (true);
        startTimer (restingInterval);
    }
}

SynthControlPanel* WaveTakeoverOverlay::getTarget() const
{
    // Null without a target, so callers test the result, or something that implies it, before they
    // use it.
    return dynamic_cast<SynthControlPanel*> (target.getComponent());
}

bool WaveTakeoverOverlay::showsWavetable() const
{
    return getTarget() != nullptr && getTarget()->getContext().getSelectedMode() == OscMode::wavetable;
}

// Scroll and zoom are relative to the trimmed part, while the result is in shares of the whole
// sample. A trim of 0.2..0.6 with a zoom of 4 and a scroll of 0.5 shows 0.4..0.5.
juce::Range<float> WaveTakeoverOverlay::getVisibleWindow() const
{
    const auto trim = getTarget() != nullptr ? getTarget()->getSelectedOscTrimRange() : juce::Range (0.0f, 1.0f);
    return juce::Range<float>::withStartAndLength (trim.getStart() + scroll * trim.getLength(),
                                                   juce::jmax (trim.getLength() / zoom, shortestWindow));
}

void WaveTakeoverOverlay::timerCallback()
{
    if (getTarget() == nullptr || ! isVisible())
        return;

    auto& display = getTarget()->getWaveDisplay();

    if (display.animateWaveView())
        repaint();

    // Restarted only for a new interval, since startTimer() begins the countdown again.
    if (const int interval = display.isWaveViewAnimating() ? turningInterval : restingInterval; interval != getTimerInterval())
        startTimer (interval);
}

void WaveTakeoverOverlay::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (0xff0a0d12));

    if (auto* panel = getTarget())
        panel->getWaveDisplay().paintWaveDisplay (g, getScreen(), getVisibleWindow());
}

//==============================================================================
void WaveTakeoverOverlay::mouseMove (const juce::MouseEvent& event)
{
    setMouseCursor (hitTestHandle (event.position) != Handle::none ? juce::MouseCursor::LeftRightResizeCursor
                                                                   : juce::MouseCursor::NormalCursor);
}

void WaveTakeoverOverlay::mouseDown (const juce::MouseEvent& event)
{
    // Forgets the last drag before choosing: a wavetable gets the event itself, a sample gets a
    // parameter drag if a handle was hit. hitTestHandle() gives none without a target, so the
    // second branch can rely on having one.
    drag.reset();
    draggedHandle = hitTestHandle (event.position);

    if (showsWavetable())
    {
        getTarget()->getWaveDisplay().mouseDown (event);
    }
    else if (draggedHandle != Handle::none)
    {
        const auto& context = getTarget()->getContext();
        windowAtDragStart = getVisibleWindow(); // the window follows the handle, which must not follow it in turn
        drag.emplace (context.parameters,
                      SynthPanelParameters::oscillatorId (context.selectedOscillator,
                                                          draggedHandle == Handle::start ? "_offset" : "_inset"));
    }
}

void WaveTakeoverOverlay::mouseDrag (const juce::MouseEvent& event)
{
    // The display is handed the whole way since the press and not the way since the last event.
    if (showsWavetable())
        getTarget()->getWaveDisplay().getView().dragRotation (event.position - event.mouseDownPosition, getScreen().reduced (2.0f));
    else if (drag.has_value() && getTarget() != nullptr)
        dragHandle (event.position.x);
}

void WaveTakeoverOverlay::mouseUp (const juce::MouseEvent& event)
{
    // Passed on in either mode, so that the display also learns of the release if the mode has
    // changed during the press.
    if (auto* panel = getTarget())
        panel->getWaveDisplay().mouseUp (event);

    drag.reset();
    mouseMove (event);
}

void WaveTakeoverOverlay::mouseDoubleClick (const juce::MouseEvent& event)
{
    if (showsWavetable())
        getTarget()->getWaveDisplay().mouseDoubleClick (event);
}

void WaveTakeoverOverlay::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    const auto cycle = getScreen().reduced (2.0f);

    // A wavetable is told where across the screen the pointer is, 0 at the left and 1 at the
    // right, and handles the wheel itself. For a sample the overlay's own zoom and scroll are
    // used.
    if (showsWavetable())
        getTarget()->getWaveDisplay().getView().handleWheel (
            (event.position.x - cycle.getX()) / juce::jmax (1.0f, cycle.getWidth()), wheel, event.mods.isShiftDown());
    else if (turnWheel (zoom, scroll, sampleZoom, placeOf (event.position.x), wheel, event.mods.isShiftDown()))
        repaint();
}

//==============================================================================
float WaveTakeoverOverlay::placeOf (float x) const
{
    const auto area = getSampleArea (getScreen());
    // 0 at the left edge of the sample area and 1 at the right; it isn't limited, so a pointer
    // outside gives less or more. The floor avoids dividing by an area without width.
    return (x - area.getX()) / juce::jmax (1.0f, area.getWidth());
}

WaveTakeoverOverlay::Handle WaveTakeoverOverlay::hitTestHandle (juce::Point<float> position) const
{
    constexpr float gripHeight = 22.0f, halfGripWidth = 7.0f;
    const auto area = getSampleArea (getScreen());

    // Without zoom the window is the trim itself, and both handles stand exactly on the edges. The
    // wider area lets them be caught from outside too.
    if (getTarget() == nullptr || showsWavetable() || ! area.expanded (halfGripWidth, gripHeight).contains (position))
        return Handle::none;

    const auto trim = getTarget()->getSelectedOscTrimRange(), window = getVisibleWindow();
    // Distance in pixels, so the reach feels the same at any zoom. In a window of 0.4..0.5 a
    // handle at 0.42 stands at 0.2 of the width, 100 pixels into an area 500 wide.
    const auto distanceTo = [&] (float place) {
        return std::abs ((place - window.getStart()) / window.getLength() - placeOf (position.x)) * area.getWidth();
    };
    const float toStart = distanceTo (trim.getStart()), toEnd = distanceTo (trim.getEnd());
    // Slightly more generous in the lowest 22 pixels and below the area.
    const float reach = position.y >= area.getBottom() - gripHeight ? 10.0f : 9.0f;

    if (juce::jmin (toStart, toEnd) > reach)
        return Handle::none;

    // When both are equally near, the start wins.
    return toStart <= toEnd ? Handle::start : Handle::end;
}

// Needs a target and a running drag, which mouseDrag() has checked. The pointer is read against
// the window as it was at the press, because the current one shifts with the trim being changed.
void WaveTakeoverOverlay::dragHandle (float x)
{
    const auto trim = getTarget()->getSelectedOscTrimRange();
    const float place = windowAtDragStart.getStart() + placeOf (x) * windowAtDragStart.getLength();

    if (draggedHandle == Handle::start)
        drag->set (100.0f * juce::jmin (place, trim.getEnd() - shortestTrim));
    else
        drag->set (100.0f * (1.0f - juce::jmax (place, trim.getStart() + shortestTrim)));
}

} // namespace halcyne
