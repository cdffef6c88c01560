// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/LFOVisualiser.h"

#include "theme/ThinCurve.h"

namespace halcyne
{

namespace
{
// Draws an LFO either as a dot with a trail on one cycle of its waveform or as a scrolling line of
// its last values. Each frame stores the current value and takes a new Moment of shape, phase and
// speed; that Moment alone decides which view is painted. Both views turn values into heights with
// the same function, so the dot and the lines agree.
float yOfValue (juce::Rectangle<float> frame, float value)
{
    // A value of 1 stays clear of the edge: in a frame 100 high it lies 42 above the centre, 8
    // below the top.
    constexpr float amplitude = 0.42f;
    return frame.getCentreY() - amplitude * frame.getHeight() * value;
}

juce::Point<float> pointOnWaveform (juce::Rectangle<float> frame, int shape, float phase)
{
    return { frame.getX() + phase * frame.getWidth(), yOfValue (frame, lfoShapeValue (shape, phase)) };
}
} // namespace

LFOVisualiser::LFOVisualiser (DesignSystem& t, const LFOModulator& l)
    : ModulatorVisualiserPanel (t), lfo (l), colour (l.getColour()), history (l.getValue())
{
    moment = findMoment(); // looks at the moment before, too
}

LFOVisualiser::Moment LFOVisualiser::findMoment() const noexcept
{
    // Two limits keep the view from flickering: an LFO at 10 Hz stays in whichever view it had, as
    // it must pass 12 to become fast and fall to 8 to become slow again.
    constexpr float fastFrom = 12.0f, slowBelow = 8.0f; // Hz
    return { lfo.getShape(),
             lfo.getMonitorValue(),
             lfo.getCurrentFrequency() > (moment.isFast ? slowBelow : fastFrom) };
}

bool LFOVisualiser::advanceFrame()
{
    // Pushed in the waveform view too, so that the history is already full of recent values when
    // the view changes.
    const bool historyMoves = history.push (lfo.getValue());
    // findMoment() runs before the exchange stores its result, and so still sees the old isFast
    // that its limits depend on.
    const auto previous = std::exchange (moment, findMoment());
    return moment != previous || (showsHistory() && historyMoves);
}

//==============================================================================
void LFOVisualiser::paintContent (juce::Graphics& g, juce::Rectangle<float> frame)
{
    g.setColour (colour.withAlpha (0.08f));
    g.fillRect (frame.withHeight (1.0f).withY (std::floor (frame.getCentreY())));

    if (showsHistory())
        paintHistory (g, frame);
    else
        paintWaveform (g, frame);
}

void LFOVisualiser::paintHistory (juce::Graphics& g, juce::Rectangle<float> frame) const
{
    constexpr int numLines = historySize - 1;

    for (int i = 0; i < numLines; ++i)
    {
        // Runs from 0 at the oldest line, on the left, towards 1 at the newest, so that lines get
        // thicker and more opaque to the right.
        const float age = (float) i / (float) numLines;
        const juce::Point from (frame.getX() + age * frame.getWidth(), yOfValue (frame, history.get (numLines - i)));
        const juce::Point to (frame.getX() + (float) (i + 1) / (float) numLines * frame.getWidth(),
                              yOfValue (frame, history.get (numLines - i - 1)));
        const float thickness = 1.0f + 1.2f * age;
        g.setColour (colour.withAlpha (0.08f + 0.42f * age));

        // Held values jump, so they are drawn as a level line and then an upright one, not as a
        // slope.
        if (moment.shape == LFOModulator::sampleAndHold)
        {
            g.drawLine ({ from, { to.x, from.y } }, thickness);
            g.drawLine ({ { to.x, from.y }, to }, thickness);
        }
        else
        {
            g.drawLine ({ from, to }, thickness);
        }
    }

    paintDot (g, { frame.getRight() - 2.0f, yOfValue (frame, history.get (0)) });
}

void LFOVisualiser::paintWaveform (juce::Graphics& g, juce::Rectangle<float> frame) const
{
    juce::Path waveform;
    // About one point per pixel. A frame narrower than one pixel gives 0, hence the jmax in the
    // division below.
    const int numPoints = (int) frame.getWidth();

    for (int i = 0; i <= numPoints; ++i)
    {
        const auto point = pointOnWaveform (frame, moment.shape, (float) i / (float) juce::jmax (1, numPoints));

        if (i == 0)
            waveform.startNewSubPath (point);
        else
            waveform.lineTo (point);
    }

    g.setColour (colour.withAlpha (0.5f));
    drawThinCurve (g, waveform, 1.2f);

    constexpr int trailLength = 16;
    constexpr float trailPhase = 0.18f;

    // From the faint tail to the head, so that the brighter, larger dots cover the others. A phase
    // of 0.05 puts the tail at -0.13, which wraps to 0.87.
    for (int i = trailLength; i >= 0; --i)
    {
        const float age = (float) i / trailLength;
        const float phase = moment.phase - age * trailPhase;
        const float radius = 4.0f - 2.0f * age;
        g.setColour (colour.withAlpha (0.5f * (1.0f - age)));
        g.fillEllipse (juce::Rectangle<float> (2.0f * radius, 2.0f * radius)
                           .withCentre (pointOnWaveform (frame, moment.shape, phase < 0.0f ? phase + 1.0f : phase)));
    }

    paintDot (g, pointOnWaveform (frame, moment.shape, moment.phase));
}

void LFOVisualiser::paintDot (juce::Graphics& g, juce::Point<float> centre) const
{
    g.setColour (colour.withAlpha (0.12f));
    g.fillEllipse (juce::Rectangle<float> (20.0f, 20.0f).withCentre (centre));
    g.setColour (colour.withAlpha (0.9f));
    g.fillEllipse (juce::Rectangle<float> (8.0f, 8.0f).withCentre (centre));
}

} // namespace halcyne
