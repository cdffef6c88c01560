// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/visualiser/EnvelopeBlock.h"

#include "synth/engine/SynthSource.h"

namespace halcyne
{

namespace
{
using synthMath::clamp01;

// Draws one envelope as a curve and finds the places of its bend handles and voice dots on that
// same curve. update() copies the display state and repaints if a shown value differs; painting,
// addDots() and getHandles() then build a Shape from that copy, so they agree on where the stages
// lie. Painting works in the block's own coordinates, the other two in the parent's, through the
// origin given to makeShape(). The dots also read the live voices at each call, and go into the
// caller's list and not into the buffered image.
constexpr struct
{
    const char* title;
    // Parameter ids are made from this and a suffix: "synth_env3" and "_dec_bend" give
    // "synth_env3_dec_bend".
    const char* prefix;
    juce::uint32 colour;
} envelopes[] { { "FILTER ENV", "synth_fenv", 0xffffffff },
                { "AMP ENV", "synth_venv", 0xffffffff },
                { "ENV 3", "synth_env3", 0xff2fb8a0 },
                { "ENV 4", "synth_env4", 0xff4a7bd0 } };

// Sustain has no time to derive a width from, so it gets a fixed share; the timed stages divide
// the other 82 %.
constexpr float sustainShare = 0.18f; // of the width

/** Decay and release are exponential, and their times are those in which they fall to this. */
constexpr float endOfFall = 0.001f;

/** Undoes envelopeBendCurve(), by bisection: the voices show their levels as they are heard. */
float unbend (float level, float bend)
{
    // The curve must rise with the ramp for this to work. Each round keeps its step if the curve
    // is still no higher than the level. Were the curve straight, 0.75 would take 0.5 and 0.25 and
    // refuse the rest. The result stays just below 1, even for a level above 1.
    float ramp = 0.0f;

    for (float step = 0.5f; step > 1.0e-6f; step *= 0.5f)
        if (envelopeBendCurve (ramp + step, bend) <= level)
            ramp += step;

    return ramp;
}

/** How far in its time a fall has come when so much of its height is left. */
float progressOfFall (float rest, float bend)
{
    // Solves endOfFall ^ t = ramp for t, the inverse of what decay() and release() draw. A ramp of
    // 1 gives 0, one of 0.0316 about 0.5. The lower bound keeps the logarithm finite and the
    // progress at 1 or less.
    return std::log (juce::jmax (unbend (rest, bend), endOfFall)) / std::log (endOfFall);
}

/** Logarithmic, so that 5 ms can be seen beside 5 s. */
float widthOfTime (float milliseconds)
{
    // 5 ms gives about 0.54 and 5 s about 3.4, a ratio of 6 instead of 1000. Zero gives no width
    // at all, and times above 20 s grow no wider.
    return std::log10 (juce::jlimit (0.0f, 20000.0f, milliseconds) * 0.5f + 1.0f);
}

juce::String formatTime (float milliseconds)
{
    return juce::String (milliseconds * 0.001f, 2) + "s";
}
} // namespace

/** Where the stages lie in a plot. Each gives its point at a share of its time. */
struct EnvelopeBlock::Shape
{
    // The rows are cut from the plot parameter in turn, and area takes what they leave. Without
    // labels both rows have no height and the curve gets the whole plot.
    Shape (const EnvelopeDisplayState& envelopeState, juce::Rectangle<float> plot, bool hasLabels)
        : state (envelopeState), timeRow (plot.removeFromTop (hasLabels ? 13.0f : 0.0f)),
          letterRow (plot.removeFromBottom (hasLabels ? 12.0f : 0.0f)), area (plot)
    {
        const float sum =
            widthOfTime (state.delayMs) + widthOfTime (state.attack) + widthOfTime (state.decay) + widthOfTime (state.release);
        // With all times at zero there is nothing to divide by; the timed stages then collapse and
        // only sustain keeps its width. Otherwise a plot 200 px wide gives 36 px to sustain and
        // 164 px to the others.
        const float scale = sum > 1.0e-6f ? area.getWidth() * (1.0f - sustainShare) / sum : 0.0f;

        delayEnd = area.getX() + scale * widthOfTime (state.delayMs);
        attackEnd = delayEnd + scale * widthOfTime (state.attack);
        decayEnd = attackEnd + scale * widthOfTime (state.decay);
        releaseStart = decayEnd + sustainShare * area.getWidth();
        end = releaseStart + scale * widthOfTime (state.release);
    }

    float yOf (float level) const { return area.getBottom() - level * area.getHeight(); }

    // The share t runs evenly along x; the bend changes the height only.
    juce::Point<float> attack (float t) const
    {
        return { juce::jmap (t, delayEnd, attackEnd), yOf (envelopeBendCurve (t, state.attackBend)) };
    }

    juce::Point<float> decay (float t) const
    {
        // The power falls from 1 to 0.001 and is mapped onto the range from 1 down to sustain.
        // Halfway, with sustain at 0.5 and a straight bend, that is 0.5 + 0.0316 * 0.5, about
        // 0.516.
        return { juce::jmap (t, attackEnd, decayEnd),
                 yOf (juce::jmap (envelopeBendCurve (std::pow (endOfFall, t), state.decayBend), state.sustain, 1.0f)) };
    }

    juce::Point<float> sustain (float t) const { return { juce::jmap (t, decayEnd, releaseStart), yOf (state.sustain) }; }

    juce::Point<float> release (float t) const
    {
        return { juce::jmap (t, releaseStart, end), yOf (state.sustain * envelopeBendCurve (std::pow (endOfFall, t), state.releaseBend)) };
    }

    // A voice reports its stage and level but no time, so the share of the stage is worked back
    // from the level. This keeps the dot on the drawn curve.
    juce::Point<float> findVoice (SynthEnvelope::Stage stage, float level) const
    {
        // Below this height a fall is too flat to divide by.
        constexpr float least = 1.0e-4f;

        switch (stage)
        {
            case SynthEnvelope::Stage::idle:
            case SynthEnvelope::Stage::delay:
                return area.getBottomLeft();
            case SynthEnvelope::Stage::attack:
                return attack (unbend (level, state.attackBend));
            case SynthEnvelope::Stage::decay:
                // The share of the fall that is left: with sustain at 0.4, a level of 0.7 leaves
                // 0.5, which a straight bend reaches after about a tenth of the width. With
                // sustain at 1 the rest counts as 0, which puts the dot at the end of the decay.
                return decay (progressOfFall (
                    1.0f - state.sustain > least ? (level - state.sustain) / (1.0f - state.sustain) : 0.0f, state.decayBend));
            case SynthEnvelope::Stage::sustain:
                // The level stands still here, so the dot waits in the middle.
                return sustain (0.5f);
            case SynthEnvelope::Stage::release:
            case SynthEnvelope::Stage::retriggerFade:
                break;
        }

        // A voice let go above its sustain level has a ratio over 1; unbend() holds that just
        // under 1, so the dot waits at the start of the release until the level has come down.
        return release (progressOfFall (state.sustain > least ? level / state.sustain : level, state.releaseBend));
    }

    // A reference, so a Shape must not outlive the state it was made from.
    const EnvelopeDisplayState& state;
    // Members are initialised in the order of declaration, so area must stay behind the two rows
    // that are cut off before it.
    const juce::Rectangle<float> timeRow, letterRow, area;
    float delayEnd, attackEnd, decayEnd, releaseStart, end;
};

EnvelopeBlock::EnvelopeBlock (const SynthSource& source) : VisualiserBlock (source)
{
    setBufferedToImage (true);
}

void EnvelopeBlock::update (int index)
{
    const auto now = synth.getEnvelopeDisplayState (index);

    // What the painting reads has to be listed here: a value left out could change without a
    // repaint, and without reaching the copy in state. The index is among them, so switching to
    // another envelope with equal values still counts as a change.
    if (! shown.update ({ (float) index,
                          now.attack,
                          now.decay,
                          now.sustain,
                          now.release,
                          now.attackBend,
                          now.decayBend,
                          now.releaseBend,
                          now.delayMs,
                          (float) now.delayChoice }))
        return;

    // Indexes envelopes[] without a check, hence the range 0..3.
    envelope = (size_t) index;
    state = now;
    repaint();
}

EnvelopeBlock::Shape EnvelopeBlock::makeShape (juce::Point<int> origin) const
{
    return { state, getPlot() + origin.toFloat(), ! isLow() };
}

void EnvelopeBlock::addDots (std::vector<Dot>& dots) const
{
    if (! hasRoom())
        return;

    const auto shape = makeShape (getPosition());

    for (size_t voice = 0; voice < synth.liveVoices.size(); ++voice)
    {
        const auto& live = synth.liveVoices[voice].envelopes[envelope];
        // Copied once, so that the tests and the dot's place go by the same stage and level.
        const SynthEnvelope::Stage stage = live.stage;
        const float level = live.level, hue = std::fmod (0.5f + 0.137f * (float) voice, 1.0f);

        // A level that is not finite is skipped, since clamping is no cure for NaN.
        if (synth.liveVoices[voice].isActive && stage != SynthEnvelope::Stage::idle && std::isfinite (level))
            dots.push_back ({ shape.findVoice (stage, clamp01 (level)), juce::Colour::fromHSV (hue, 0.62f, 1.0f, 1.0f), 5.2f, 56 });
    }
}

std::vector<EnvelopeBlock::HandleRegion> EnvelopeBlock::getHandles() const
{
    if (! hasRoom())
        return {};

    const auto shape = makeShape (getPosition());

    const auto handle = [&] (float left, float right, juce::Point<float> centre, const char* suffix) {
        // The region is as high as the plot, and at least 2 px wide so that a stage without time
        // can still be taken. The attack's region also covers the delay before it.
        return HandleRegion { shape.area.withX (left).withWidth (juce::jmax (right - left, 2.0f)),
                              centre,
                              envelopes[envelope].prefix + juce::String (suffix) };
    };

    return { handle (shape.area.getX(), shape.attackEnd, shape.attack (0.5f), "_atk_bend"),
             handle (shape.attackEnd, shape.decayEnd, shape.decay (0.5f), "_dec_bend"),
             handle (shape.releaseStart, shape.end, shape.release (0.5f), "_rel_bend") };
}

//==============================================================================
void EnvelopeBlock::paint (juce::Graphics& g)
{
    paintFrame (g, envelopes[envelope].title, juce::Colour (envelopes[envelope].colour));

    if (! hasRoom())
        return;

    const auto shape = makeShape ({});
    paintCurve (g, shape);

    if (! isLow())
    {
        paintTimes (g, shape);
        paintStageLetters (g, shape);
    }

    paintHandles (g);
}

void EnvelopeBlock::paintCurve (juce::Graphics& g, const Shape& shape) const
{
    constexpr int piecesOfStage = 48;
    constexpr float dashes[] { 3.0f, 4.0f };
    juce::Path curve;
    curve.startNewSubPath (shape.area.getBottomLeft());

    // Sustain needs no points of its own: the line from the last point of the decay to the first
    // of the release draws it. The delay comes about likewise, from the starting point to the
    // attack.
    for (const auto stage : { &Shape::attack, &Shape::decay, &Shape::release })
        for (int i = 0; i <= piecesOfStage; ++i)
            curve.lineTo ((shape.*stage) ((float) i / piecesOfStage));

    g.setColour (withAlpha (synthColours::caption, 76));
    g.drawDashedLine ({ shape.area.getX(), shape.yOf (state.sustain), shape.area.getRight(), shape.yOf (state.sustain) },
                      dashes,
                      (int) std::size (dashes));

    // Closing a copy leaves the curve open, so the strokes below do not run along the ground.
    auto body = curve; // a bent release may end a little above the ground
    body.closeSubPath();
    g.setColour (withAlpha (synthColours::lamp, 18));
    g.fillPath (body);
    stroke (g, curve, 4.5f, withAlpha (synthColours::lamp, 46));
    stroke (g, curve, 1.6f, synthColours::brightLamp);
}

void EnvelopeBlock::paintTimes (juce::Graphics& g, const Shape& shape) const
{
    constexpr float width = 52.0f;
    const auto row = shape.timeRow;
    const bool isDelayed = state.delayChoice > 0;
    // The delay's name fills the row from 2 to 46 px, so the attack's time starts at 48 px or
    // later when a delay is shown.
    const float attackLeft = juce::jmax (shape.delayEnd + 3.0f, isDelayed ? row.getX() + 48.0f : 0.0f);
    // Leaves room for two labels and a gap: with attackLeft at 3 the decay's label ends at 111 or
    // later and so starts at 59, past the attack's end at 55. The row's right edge takes
    // precedence.
    const float decayRight = juce::jmin (row.getRight() - 2.0f, juce::jmax (shape.decayEnd - 3.0f, attackLeft + 2.0f * width + 4.0f));

    // Short stages push their labels to the right; the release's then gives way in turn.
    const float releaseLeft = juce::jmin (row.getRight() - width, juce::jmax (shape.releaseStart, decayRight + 6.0f));

    g.setFont (makeTrackedFont (10.0f));
    g.setColour (withAlpha (synthColours::caption, 199));
    drawText (g, formatTime (state.attack), row.withX (attackLeft).withWidth (width), juce::Justification::centredLeft);
    drawText (g, formatTime (state.decay), row.withX (decayRight - width).withWidth (width), juce::Justification::centredRight);
    drawText (g, formatTime (state.release), row.withX (releaseLeft).withWidth (width), juce::Justification::centredLeft);

    const auto& delayNames = synth.getParameterDescriptors()[SynthParameters::get().envelopes[envelope].delay.index].choices;

    if (isDelayed && state.delayChoice < (int) delayNames.size())
    {
        g.setColour (withAlpha (synthColours::lamp, 224));
        drawText (g,
                  delayNames[(size_t) state.delayChoice],
                  row.withTrimmedLeft (2.0f).withWidth (44.0f),
                  juce::Justification::centredLeft);
    }
}

void EnvelopeBlock::paintStageLetters (juce::Graphics& g, const Shape& shape) const
{
    constexpr float narrowest = 9.0f;
    const std::pair<const char*, float> ends[] { { "D", shape.delayEnd },
                                                 { "A", shape.attackEnd },
                                                 { "D", shape.decayEnd },
                                                 { "S", shape.releaseStart },
                                                 { "R", shape.end } };
    auto row = shape.letterRow;

    g.setFont (makeTrackedFont (9.0f));
    g.setColour (withAlpha (synthColours::caption, 107));

    // A stage too narrow for its letter is still cut from the row, so the next one starts in the
    // right place.
    for (const auto& [letter, end] : ends)
        if (const auto place = row.removeFromLeft (end - row.getX()); place.getWidth() >= narrowest)
            drawText (g, letter, place, juce::Justification::centred);
}

void EnvelopeBlock::paintHandles (juce::Graphics& g) const
{
    for (const auto& handle : getHandles())
    {
        // getHandles() answers in the parent's coordinates, and painting needs the block's own.
        const auto ring = juce::Rectangle (8.0f, 8.0f).withCentre (handle.centre - getPosition().toFloat());
        g.setColour (withAlpha (juce::Colour (envelopes[envelope].colour), 230));
        g.drawEllipse (ring, 1.6f);
        // Covers the curve in the middle of the ring.
        g.setColour (ground);
        g.fillEllipse (ring.withSizeKeepingCentre (4.6f, 4.6f));
    }
}

} // namespace halcyne
