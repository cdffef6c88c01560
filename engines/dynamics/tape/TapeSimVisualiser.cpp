// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/tape/TapeSimVisualiser.h"

#include "dsp/SampleMath.h"
#include "engines/dynamics/Inks.h"
#include "engines/dynamics/tape/TapeSimTransformer.h"

namespace halcyne
{

namespace
{
using Parameter = TapeSimTransformer::Parameter;

// Draws the tape's transfer loop as a picture of input against output. On each frame advanceFrame
// copies the newest points of the engine's display into xs and ys, scales each to its own peak and
// moves the animation phase on. The painting methods then read those arrays through placeOf, which
// turns a point's index into a place on screen. The phase is shared: it shifts the trails, alters
// their widths and scatters the hiss, so all of them rest when it does.
const juce::Colour neuralColour (0xff44bbff), slowColour (0xffcc6622);
constexpr int framesInAnimation = 54;

// Takes the peak from the newest three quarters alone, but scales all values by it. Of 2048 values
// the first 512 are left out, so a loud passage on its way out no longer shrinks the loop; those
// values may then go beyond -1..1.
void fitNewest (std::span<float> values)
{
    // A floor for the peak, which keeps silence from dividing by zero and faint sound from filling
    // the picture: a peak of 0.002 is drawn at 0.2.
    constexpr float smallestPeak = 0.01f;
    const auto newest = values.subspan (values.size() / 4);
    const float peak = std::max (smallestPeak, samples::peakOf (newest.data(), (int) newest.size()));
    juce::FloatVectorOperations::multiply (values.data(), 1.0f / peak, values.size());
}
} // namespace

TapeSimVisualiser::TapeSimVisualiser (DesignSystem& themeToUse, const TapeSimTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool TapeSimVisualiser::advanceFrame()
{
    const auto& display = engine.getCore().getDisplay();
    // One end position serves both reads, so that xs[i] and ys[i] belong to the same moment even
    // if the engine writes in between.
    const auto end = display.y.getPosition();
    display.x.readBefore (end, xs);
    display.y.readBefore (end, ys);
    fitNewest (xs);
    fitNewest (ys);

    // The wobble rests with the loop; only hiss goes on in silence.
    const bool isMoving = shown.update (xs) || engine.getParameters()[Parameter::noise] > 0.0f;

    // A full turn of the phase takes 54 moving frames.
    if (isMoving)
        animationPhase = wrapPhase (animationPhase + 1.0f / framesInAnimation);

    // The exchange stores the new name and hands back the old one, so a change of model counts as
    // a change of picture even while the loop stands still.
    const auto formerName = std::exchange (modelName, engine.getCore().modelSlot.getModelName());
    return isMoving || formerName != modelName;
}

juce::Point<float> TapeSimVisualiser::placeOf (int point) const noexcept
{
    // Values of -1..1 take up the middle 96% of the area: -1 lies at 0.02 of the width and 1 at
    // 0.98. The y term is subtracted because screen coordinates grow downwards.
    return getArea().getRelativePoint (0.5f + 0.48f * xs[(size_t) point], 0.5f - 0.48f * ys[(size_t) point]);
}

void TapeSimVisualiser::paint (juce::Graphics& g)
{
    const auto& parameters = engine.getParameters();
    // The switch alone is not enough: without a loaded model the picture keeps the colours and
    // labels of the ordinary tape.
    const bool isNeural = parameters.isOn (Parameter::neural) && engine.getCore().modelSlot.hasModel();
    const auto colour =
        isNeural ? neuralColour : slowColour.interpolatedWith (primary.brighter (0.6f), parameters.getShare (Parameter::speed));

    paintAxes (g, isNeural);
    paintTrails (g, colour);
    paintHiss (g, colour);
    // The newest point is the last index. Its wide, faint dot goes first, so that the small bright
    // one lies on top.
    fillDot (g, placeOf (numPoints - 1), 12.0f, colour.withAlpha (0.3f));
    fillDot (g, placeOf (numPoints - 1), 5.0f, whiteAt (0.9f));

    if (isNeural)
    {
        g.setColour (whiteAt (0.5f));
        g.setFont (theme.getRegularFont11());
        drawLabel (g, modelName, getArea().reduced (4.0f, 0.0f).removeFromBottom (16.0f), juce::Justification::centredRight);
    }
}

void TapeSimVisualiser::paintAxes (juce::Graphics& g, bool isNeural) const
{
    const auto area = getArea();
    g.setColour (whiteAt (0.06f));
    drawRow (g, area, area.getCentreY());
    drawColumn (g, area, area.getCentreX());

    g.setColour (whiteAt (0.15f));
    g.setFont (theme.getRegularFont (8.0f));
    drawLabel (g, isNeural ? "IN" : "H", { area.getRight() - 12.0f, area.getCentreY() + 2.0f, 12.0f, 10.0f });
    // "OUT" needs a wider box than "M".
    drawLabel (g, isNeural ? "OUT" : "M", { area.getCentreX() + 3.0f, area.getY(), isNeural ? 18.0f : 12.0f, 10.0f });
}

void TapeSimVisualiser::paintTrails (juce::Graphics& g, juce::Colour colour)
{
    // 2048 / 20 gives 102 points a trail, 2040 in all. The last line therefore ends at point 2040,
    // and reading point + 1 stays within the arrays.
    constexpr int numTrails = 20, trailLength = numPoints / numTrails, firstGlowing = 10, firstTrembling = 17;
    const auto area = getArea();
    // A depth whose raw value is 1 or less counts as none at all; above that its share of the
    // range is used.
    const auto audible = [&] (Parameter depth) {
        return engine.getParameters()[depth] > 1.0f ? engine.getParameters().getShare (depth) : 0.0f;
    };
    const float wow = audible (Parameter::wow), flutter = audible (Parameter::flutter);
    canvas.start (getWidth(), getHeight());

    for (int trail = 0; trail < numTrails; ++trail)
    {
        const float youth = (float) (trail + 1) / numTrails;
        // The cube makes old trails fade fast: the newest has an alpha of 0.8, the tenth 0.1, and
        // the oldest are held at 0.01.
        const float alpha = std::max (0.01f, 0.8f * youth * youth * youth);
        const float tremble = (float) ((7 * trail + (int) (100.0f * animationPhase)) % 13) / 13.0f - 0.5f;
        const float width = 0.5f + 1.5f * (youth + (trail >= firstTrembling ? tremble * flutter : 0.0f));

        const auto wobbledPlaceOf = [&] (int point) {
            // One wave spans 500 points, so about four of them run along the loop, and the phase
            // carries them on.
            const float wobble = std::sin (juce::MathConstants<float>::twoPi * (0.002f * (float) point + animationPhase));
            // At full wow the newest trail shifts by up to 1.5% of the width, older ones by less.
            // The constraint holds back the oldest points, which the scaling may have put outside
            // the area.
            return area.getConstrainedPoint (placeOf (point).translated (wobble * wow * youth * 0.015f * area.getWidth(), 0.0f));
        };

        for (int point = trail * trailLength; point < (trail + 1) * trailLength; ++point)
        {
            const juce::Line line (wobbledPlaceOf (point), wobbledPlaceOf (point + 1));
            canvas.addLine (line, width, colour.withAlpha (alpha));

            // The newer half gets a second line, 3 wider and at a fifth of the alpha, as a glow.
            if (trail >= firstGlowing)
                canvas.addLine (line, width + 3.0f, colour.withAlpha (0.2f * alpha));
        }
    }

    canvas.paint (g);
}

void TapeSimVisualiser::paintHiss (juce::Graphics& g, juce::Colour colour) const
{
    constexpr float mostSpecks = 30.0f;

    for (int speck = 0; speck < (int) (mostSpecks * engine.getParameters().getShare (Parameter::noise)); ++speck)
    {
        // Places follow from the speck's number and the phase alone, so painting the same frame
        // twice gives the same specks.
        const int seed = 37 * speck + (int) (1000.0f * animationPhase);
        // Offsets reach 10 across and 8 down before the scaling by 0.8. For speck 1 at phase 0 the
        // seed is 37, which gives point 2010 and an offset of (9, -4), scaled to (7.2, -3.2).
        const juce::Point scatter (13 * seed % 21 - 10, 7 * seed % 17 - 8);
        fillDot (g, placeOf (numPoints - 1 - seed % (numPoints / 2)) + scatter.toFloat() * 0.8f, 2.0f, colour.withAlpha (0.15f));
    }
}

} // namespace halcyne
