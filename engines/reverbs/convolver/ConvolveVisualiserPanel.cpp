// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ConvolveVisualiserPanel.h"

#include "engines/reverbs/convolver/ConvolveTransformer.h"
#include "theme/ControlStyles.h"
#include "theme/Curves.h"
#include "theme/ThinCurve.h"

namespace halcyne
{

namespace
{
using Area = juce::Rectangle<float>;

constexpr int numBins = ResponseEnvelope::numBins;
constexpr float amplitude = 0.45f; // of the plot's height
constexpr float quietLevel = 0.01f;

float xOfBin (int bin, Area span)
{
    return span.getX() + span.getWidth() * (float) bin / numBins;
}

/** How far each bin reaches from the centre line, in pixels. */
std::array<float, numBins> heightsOf (const ResponseEnvelope& envelope, Area span)
{
    // This is a copy, so scaling it leaves the kept response untouched.
    auto heights = envelope.peaks;
    // Scales to the envelope's own highest peak, so a quiet response is drawn as tall as a loud
    // one. In a span 100 pixels high, the highest peak reaches 45. Below 0.0001 the divisor is 1,
    // which keeps silence flat and avoids dividing by zero.
    const float highest = std::ranges::max (heights);

    for (auto& height : heights)
        height *= amplitude * span.getHeight() / (highest < 0.0001f ? 1.0f : highest);

    return heights;
}

/** The upper and the lower half of an envelope. */
std::array<juce::Path, 2> makeOutlines (const ResponseEnvelope& envelope, Area span)
{
    const auto heights = heightsOf (envelope, span);

    const auto half = [&] (float direction) {
        // The two extra points lie on the centre line. Point 0 shares the left edge with bin 0,
        // and point 513 stands at the right edge, so the outline starts and ends at height zero.
        return makePolyline (numBins + 2, [&] (int i) {
            const float height = i >= 1 && i <= numBins ? heights[(size_t) i - 1] : 0.0f;
            return juce::Point (xOfBin (std::max (0, i - 1), span), span.getCentreY() + direction * height);
        });
    };

    return { half (-1.0f), half (1.0f) };
}

/** How far the envelope reaches in each column of pixels, when it is grown by so many on all sides. */
std::vector<float> columnsOf (const ResponseEnvelope& envelope, Area span, float growth)
{
    const auto heights = heightsOf (envelope, span);
    const float binsPerPixel = numBins / std::max (span.getWidth(), 1.0f);
    std::vector<float> columns;

    // Starts left of the span by the whole pixels of growth. fillEnvelope counts its columns from
    // the same place, so the two must agree.
    for (float x = -std::floor (growth); x <= span.getWidth() + growth; ++x)
    {
        // A column takes the highest bin within reach on either side. At two bins per pixel and no
        // growth, column 10 covers bins 20 and 21. The clamps keep columns outside the span on the
        // end bins, and last never falls below first, so the range is not empty.
        const int first = std::clamp ((int) ((x - growth) * binsPerPixel), 0, numBins - 1);
        const int last = std::clamp ((int) ((x + growth + 0.5f) * binsPerPixel), first, numBins - 1);
        columns.push_back (*std::max_element (heights.begin() + first, heights.begin() + last + 1) + growth);
    }

    return columns;
}

/** Row by row: as a jagged path, and above all as a thick stroke along one, it would take many times as long. */
void fillEnvelope (juce::Graphics& g, const ResponseEnvelope& envelope, Area span, float growth = 0.0f)
{
    const auto columns = columnsOf (envelope, span, growth);
    // A whole-numbered centre keeps the rows on pixel boundaries.
    const float left = span.getX() - std::floor (growth), centre = std::round (span.getCentreY()), highest = std::ranges::max (columns);
    juce::RectangleList<float> pieces;

    for (float row = 0.0f; row < highest; ++row)
    {
        // A row is filled when the height passes its middle: 2.6 fills three rows, 2.4 only two.
        const auto isFilled = [row] (float height) { return height > row + 0.5f; };

        // Neighbouring columns that reach this row become one rectangle, and the search goes on
        // behind it.
        for (auto start = std::ranges::find_if (columns, isFilled); start != columns.end();)
        {
            const auto end = std::find_if_not (start, columns.end(), isFilled);

            // Row 0 lies directly below the centre and its mirror image directly above, so the
            // halves meet without overlapping.
            for (const float y : { centre + row, centre - row - 1.0f })
                pieces.addWithoutMerging ({ left + (float) (start - columns.begin()), y, (float) (end - start), 1.0f });

            start = std::find_if (end, columns.end(), isFilled);
        }
    }

    g.fillRectList (pieces);
}

struct TimeStep
{
    // The longest duration that still uses this step, inclusive.
    double upToSeconds, seconds;
    int decimals;
};

// Must stay in ascending order, as the first match is taken. The last entry fits any duration, so
// drawTimeAxis can dereference the result without checking it.
constexpr std::array<TimeStep, 5> timeSteps {
    { { 0.5, 0.1, 1 }, { 2.0, 0.25, 2 }, { 5.0, 0.5, 1 }, { 15.0, 1.0, 0 }, { std::numeric_limits<double>::max(), 2.0, 0 } }
};

juce::String formatSeconds (double seconds, int decimals)
{
    return (decimals > 0 ? juce::String (seconds, decimals) : juce::String (juce::roundToInt (seconds))) + "s";
}
} // namespace

ConvolveVisualiserPanel::ConvolveVisualiserPanel (DesignSystem& themeToUse, const ConvolveTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), accents (deriveAccentColours (primary)),
      response (engine.getResponse())
{
}

bool ConvolveVisualiserPanel::advanceFrame()
{
    const float level = engine.getCore().outputLevel;
    // Rises faster than it falls: from 0 towards 1 the first frame gives 0.35, from 1 towards 0 it
    // gives 0.88.
    smoothedLevel += (level - smoothedLevel) * (level > smoothedLevel ? 0.35f : 0.12f);
    peak = std::min<float> (1.0f, engine.getCore().outPeak);

    // Painting works from this one pointer until the next frame, even if the engine replaces its
    // response meanwhile. Holding the former one until the comparison means that a new response
    // can't have the same address.
    const auto former = std::exchange (response, engine.getResponse());
    // The update stands first so that it runs even with nothing loaded. Level changes count only
    // when there is a response, but a replaced response counts regardless.
    return (shown.update ({ smoothedLevel, peak }) && response->isLoaded()) || former != response;
}

void ConvolveVisualiserPanel::mouseDown (const juce::MouseEvent&)
{
    originalOnTop = ! originalOnTop;
    repaint();
}

int ConvolveVisualiserPanel::getLongestLength() const noexcept
{
    return std::max (response->originalEnvelope.length, response->processedEnvelope.length);
}

Area ConvolveVisualiserPanel::spanOf (const ResponseEnvelope& envelope, Area plot) const noexcept
{
    // Both envelopes share one time scale: beside an original of 48000 samples, a processed one of
    // 24000 takes half the width. The longest length must not be zero, and paint comes here only
    // after isLoaded().
    return plot.withWidth (plot.getWidth() * (float) envelope.length / (float) getLongestLength());
}

void ConvolveVisualiserPanel::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (2.0f);
    // Leaves room for the header above and the time labels below. In a panel 200 pixels high, the
    // plot runs from 16 to 184.
    const Area plot (4.0f, 16.0f, area.getWidth() - 4.0f, area.getHeight() - 28.0f);
    g.setColour (juce::Colour (0x1a000000));
    g.fillRoundedRectangle (area, 4.0f);

    if (plot.getHeight() < 8.0f || plot.getWidth() < 16.0f)
        return;

    drawHeader (g);

    if (! response->isLoaded())
    {
        g.setColour (primary.withAlpha (0.3f));
        g.drawText ("Load an IR to begin", area, juce::Justification::centred);
        return;
    }

    if (! response->neuralGenerated && ! originalOnTop)
        drawOriginalEnvelope (g, plot);

    drawProcessedEnvelope (g, plot);

    if (! response->neuralGenerated && originalOnTop)
        drawOriginalEnvelope (g, plot);

    drawDecayCurve (g, plot);
    drawTimeAxis (g, plot);

    if (peak > 0.001f)
    {
        g.setColour (primary.withAlpha (0.5f * smoothedLevel + 0.3f));
        g.fillRect (plot.getX(), plot.getBottom() - 1.5f, peak * plot.getWidth(), 1.5f);
    }
}

void ConvolveVisualiserPanel::drawHeader (juce::Graphics& g) const
{
    constexpr auto left = juce::Justification::centredLeft;
    const juce::Rectangle line (6, 3, getWidth() - 12, 12);
    const auto& name = response->irDisplayName;
    g.setFont (theme.getRegularFont (10.0f));

    if (! response->isLoaded())
    {
        g.setColour (primary.withAlpha (0.7f));
        g.drawText ("IR CONVOLVER", line, left);
    }
    else if (response->neuralGenerated)
    {
        g.setColour (accents[1]);
        g.drawFittedText (name + "  IR CONVOLVER", line, left, 1);
    }
    else
    {
        // The measured width decides where the second text starts, so the two colours read as one
        // line.
        const auto nameArea = line.withWidth (juce::GlyphArrangement::getStringWidthInt (g.getCurrentFont(), name) + 2);
        g.setColour (accents[0]);
        g.drawText (name, nameArea, left);
        g.setColour (accents[1]);
        g.drawText ("  IR CONVOLVER", line.withX (nameArea.getRight()).withWidth (100), left);
    }
}

void ConvolveVisualiserPanel::drawOriginalEnvelope (juce::Graphics& g, Area plot) const
{
    const auto& envelope = response->originalEnvelope;
    const auto span = spanOf (envelope, plot);
    g.setColour (accents[0].withAlpha (0.35f));
    fillEnvelope (g, envelope, span);
    g.setColour (accents[0].withAlpha (0.6f));

    for (const auto& outline : makeOutlines (envelope, span))
        drawThinCurve (g, outline);
}

void ConvolveVisualiserPanel::drawProcessedEnvelope (juce::Graphics& g, Area plot) const
{
    const auto& envelope = response->processedEnvelope;
    const auto span = spanOf (envelope, plot);
    const float level = smoothedLevel;

    if (level > quietLevel)
    {
        // The widest ring comes first and is the faintest. At level 1 they grow by 6.5, 4.5 and
        // 2.5 pixels, and because they overlap, the glow thickens towards the envelope.
        for (const float ring : { 3.0f, 2.0f, 1.0f })
        {
            g.setColour (accents[1].interpolatedWith (primary, 0.4f * level).withAlpha (0.18f * level / ring));
            fillEnvelope (g, envelope, span, 0.5f * ((2.5f * level + 1.5f) * ring + 1.0f));
        }

        const auto bright = accents[3].withAlpha (std::min (1.0f, 0.9f * level + 0.3f));
        const auto dim = accents[1].withAlpha (0.3f * level + 0.4f);
        // The square root lets modest levels show: 0.25 already lights half of the width.
        const float reach = std::clamp (std::sqrt (level), 0.02f, 0.98f);
        auto gradient = juce::ColourGradient::horizontal (bright, dim.withMultipliedAlpha (0.3f), span);
        // These two stops form a narrow edge between bright and dim. The limits keep them inside
        // the gradient's own end points.
        gradient.addColour (std::max (0.01f, reach - 0.02f), bright);
        gradient.addColour (std::min (0.99f, reach + 0.02f), dim);
        g.setGradientFill (gradient);
    }
    else
    {
        g.setColour (accents[1].withAlpha (0.4f));
    }

    fillEnvelope (g, envelope, span);
    g.setColour (accents[1].withAlpha (0.3f * level + 0.7f));

    for (const auto& outline : makeOutlines (envelope, span))
        drawThinCurve (g, outline, 0.5f * level + 1.0f);
}

void ConvolveVisualiserPanel::drawDecayCurve (juce::Graphics& g, Area plot) const
{
    const float decay = engine.getParameters().getShare (ConvolveTransformer::Parameter::decay);

    if (decay >= fullDecay)
        return;

    const auto span = spanOf (response->processedEnvelope, plot);
    const auto yAt = [&] (float share) {
        // At share 0 the exponential is 1, so the curve starts level with the envelope's highest
        // peak.
        return span.getCentreY() - std::exp (share * decayExponent (decay)) * amplitude * span.getHeight();
    };
    g.setColour (accents[2].withAlpha (0.8f));
    g.strokePath (makeCurve (span, yAt), juce::PathStrokeType (1.5f));
}

void ConvolveVisualiserPanel::drawTimeAxis (juce::Graphics& g, Area plot) const
{
    constexpr int labelWidth = 28, labelHeight = 10;
    // 96000 samples at 48000 Hz last 2 seconds, which picks the step of 0.25 and draws seven
    // lines, from 0.25 to 1.75. The end gets the total instead of a line.
    const double duration = getLongestLength() / response->original->sampleRate;
    const auto step = *std::ranges::find_if (timeSteps, [=] (const TimeStep& each) { return duration <= each.upToSeconds; });
    const juce::Rectangle total ((int) plot.getRight() - labelWidth - 2, (int) plot.getBottom() + 1, labelWidth, labelHeight);

    g.setColour (primary.withAlpha (0.15f));
    g.fillRect (plot.withY (std::floor (plot.getCentreY())).withHeight (1.0f));
    g.setFont (theme.getRegularFont (9.0f));

    // Where the lines stand close, labels that would run into another are left out.
    for (int i = 1, freeFrom = 0; i * step.seconds < duration; ++i)
    {
        const int x = (int) (plot.getX() + i * step.seconds / duration * plot.getWidth());
        g.setColour (primary.withAlpha (0.3f));
        g.fillRect (plot.withX ((float) x).withWidth (1.0f));

        const auto text = formatSeconds (i * step.seconds, step.decimals);
        const int reach = juce::GlyphArrangement::getStringWidthInt (g.getCurrentFont(), text) / 2 + 1;

        // A label must clear the one before it and the total, whose text is right-aligned and so
        // may be approached by 8 pixels. The line itself is drawn either way.
        if (x - reach >= freeFrom && x + reach <= total.getX() + 8)
        {
            g.setColour (primary);
            g.drawText (text, total.withX (x - labelWidth / 2), juce::Justification::centred);
            freeFrom = x + reach;
        }
    }

    g.setColour (primary);
    g.drawText (formatSeconds (duration, 1), total, juce::Justification::centredRight);
}

} // namespace halcyne
