// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/visualiser/LfoBlock.h"

#include "dsp/SmoothStep.h"
#include "synth/engine/control/SynthLfo.h"
#include "synth/engine/SynthSource.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Indexed by the LFO's number, not by its row in the panel, so a colour stays with its LFO when
// the banks are swapped.
constexpr juce::uint32 lfoColours[] { 0xffff6b5e, 0xffe03a6d, 0xffc9a0ff, 0xffff7ad9 };

/** Stands in for the values that the random waves draw, -1..1, so that their picture holds still. The lowbias32 hash. */
float drawnValue (juce::uint32 cycle)
{
    cycle = (cycle ^ (cycle >> 16)) * 0x7feb352du;
    cycle = (cycle ^ (cycle >> 15)) * 0x846ca68bu;
    // Dividing by 2^31 brings the 32 bits to 0..2, and the subtraction to -1..1.
    return std::ldexp ((float) (cycle ^ (cycle >> 16)), -31) - 1.0f;
}

// At 2.25 cycles the phase is 0.25, held is drawnValue (3) and next is drawnValue (4). The next
// value of one cycle is the held value of the following one, so the gliding wave has no jumps.
// Counting from 1 passes over drawnValue (0), which is exactly -1. The cast needs cycles to be 0
// or more.
float waveAt (SynthLfoWave wave, float cycles)
{
    const auto cycle = (juce::uint32) cycles;
    const float phase = cycles - (float) cycle;
    const float held = drawnValue (cycle + 1), next = drawnValue (cycle + 2);
    return wave == SynthLfoWave::random ? juce::jmap (smoothStep (phase), held, next) : lfoWaveValue (wave, phase, held);
}

juce::String formatRate (const LfoDisplayState& state)
{
    if (state.synced)
        return "SYNC";

    return (state.rateHz >= 10.0f ? juce::String (juce::roundToInt (state.rateHz)) : juce::String (state.rateHz, 2)) + " HZ";
}
} // namespace

LfoBlock::LfoBlock (const SynthSource& source) : VisualiserBlock (source)
{
    // The curve is kept as an image, since the dot that moves over it is painted by the panel.
    setBufferedToImage (true);
}

void LfoBlock::update (int index, double newPhase)
{
    const auto now = synth.getLfoDisplayState (index);
    // Stored before the early return: the phase moves on while the picture stays the same, and
    // addDots() needs the new one.
    phase = newPhase;

    if (! shown.update ({ (float) index, (float) now.wave, now.rateHz, now.fade, now.smoothMs, (float) now.synced }))
        return;

    lfo = (size_t) index;
    state = now;
    // Reads the state just stored, so it has to follow the assignment.
    sampleWave();
    repaint();
}

void LfoBlock::sampleWave()
{
    constexpr float fewestPerCycle = 6.0f, mostSamples = 2048.0f, slowest = 0.01f;
    const float cycles = getNumCycles();
    // At least a sample per pixel and six per cycle: 10 cycles ask for 61, so a plot 200 wide gets
    // 200. The lower limit of 2 keeps size() - 1 from being zero as a divisor, even before the
    // block has a size.
    samples.resize (
        (size_t) juce::jlimit (2.0f, mostSamples, juce::jmax (getPlot().getWidth(), std::ceil (fewestPerCycle * cycles) + 1.0f)));

    const float step = cycles / (float) (samples.size() - 1);
    // Cycles over cycles per second: a step of 0.01 at 2 Hz is 5 ms. The floor prevents a division
    // by zero when the rate is 0.
    const float stepMs = 1000.0f * step / juce::jmax (state.rateHz, slowest);
    // The share of the old value that a one-pole smoother keeps over one step: steps of 5 ms with
    // smoothMs at 5 keep about 0.37.
    const float kept = state.smoothMs > 0.001f ? std::exp (-stepMs / state.smoothMs) : 0.0f;
    // Starting on the wave's own first value avoids a glide from zero at the left edge.
    float smoothed = waveAt ((SynthLfoWave) state.wave, 0.0f);

    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = smoothed = juce::jmap (kept, waveAt ((SynthLfoWave) state.wave, step * (float) i), smoothed);
}

// Turns a sample into a place in the block: 1 is at the top, -1 at the bottom, with a pixel spared
// at both for the stroke.
juce::Point<float> LfoBlock::getPoint (int index) const
{
    return getPlot()
        .reduced (0.0f, 1.0f)
        .getRelativePoint ((float) index / (float) (samples.size() - 1), 0.5f - 0.5f * samples[(size_t) index]);
}

void LfoBlock::addDots (std::vector<Dot>& dots) const
{
    if (! hasRoom())
        return;

    // Wraps the phase to the stretch that is shown: at 2 Hz, 2.5 cycles are 1.25 pictures, so the
    // dot stands a quarter of the way across.
    const auto index = (int) (std::fmod (phase / getNumCycles(), 1.0) * (double) (samples.size() - 1));
    dots.push_back ({ getPoint (index) + getPosition().toFloat(), juce::Colour (lfoColours[lfo]), 4.8f, 76 });
}

void LfoBlock::paint (juce::Graphics& g)
{
    paintFrame (g, "LFO " + juce::String (lfo + 1), juce::Colour (lfoColours[lfo]), formatRate (state));

    if (! hasRoom())
        return;

    const auto plot = getPlot();
    g.setColour (withAlpha (gridColour, 89));
    g.drawHorizontalLine ((int) plot.getCentreY(), plot.getX(), plot.getRight());

    if (state.fade > 0.01f)
    {
        g.setColour (withAlpha (synthColours::lamp, 56));
        // Rises from the bottom left and reaches the top at the fade's share of the width, so 0.5
        // ends in the middle.
        g.drawLine ({ plot.getBottomLeft(), plot.getRelativePoint (state.fade, 0.0f) });
    }

    const auto curve = makePolyline ((int) samples.size(), [this] (int i) { return getPoint (i); });
    // A wide faint stroke below a narrow bright one makes the curve glow.
    stroke (g, curve, 3.5f, withAlpha (synthColours::lamp, 46));
    stroke (g, curve, 1.5f, synthColours::brightLamp);
}

} // namespace halcyne
