// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthDisplay.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** How one oscillator's wavetable is looked at: which part of the cycle, and in 3-D from which angles.

    The synthesiser keeps the view, so it outlives the panel. The angles that are shown glide after it.
*/
class WaveView
{
public:
    explicit WaveView (SynthDisplay::WaveViewState& s) : state (s), shownAngles (s.yaw, s.pitch) {}

    /** Zooms about a place across the display, 0..1, or pans with Shift or a sideways wheel. False when it did neither. */
    bool handleWheel (float anchor, const juce::MouseWheelDetails&, bool isShiftDown);

    void beginRotation();

    /** The way of the mouse since the beginning. Half the display's size is a right angle. */
    void dragRotation (juce::Point<float> way, juce::Rectangle<float> display);

    /** An angle that is nearly straight becomes so. */
    void endRotation();

    void reset (bool alsoAngles);

    /** Moves the shown angles this share of the way. */
    void glide (float share);

    bool isMoving() const noexcept { return rotationStart.has_value() || shownAngles != getAngles(); }

    /** The part of the cycle that fills the width. */
    juce::Range<float> getPhases() const noexcept { return juce::Range<float>::withStartAndLength (state.pan, 1.0f / state.zoom); }

    /** Yaw and pitch, in degrees. */
    juce::Point<float> getShownAngles() const noexcept { return rotationStart.has_value() ? getAngles() : shownAngles; }

    /** The share of the way that everything on the display glides in this time. */
    static float getGlideShare (double milliseconds) noexcept;

    /** One step of such a glide, which arrives once it is close. */
    static float glideTo (float target, float shown, float share, float close) noexcept;

private:
    juce::Point<float> getAngles() const noexcept { return { state.yaw, state.pitch }; }

    SynthDisplay::WaveViewState& state;
    juce::Point<float> shownAngles;
    std::optional<juce::Point<float>> rotationStart;
};

} // namespace halcyne
