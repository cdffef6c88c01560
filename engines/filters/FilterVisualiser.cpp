// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/FilterVisualiser.h"

namespace halcyne
{

namespace
{
// Draws a filter's response curve over a live spectrum, with a small switch for the side of the
// filter that the spectrum shows. advanceFrame() passes the scope's chosen signal to the spectrum,
// and paint() then stacks paintBehindSpectrum(), the spectrum and paintResponse() in that order.
// The grid, marker and curve helpers take their positions from the same plot area and gain range,
// so what they draw lines up. The choice of side lives in the scope, which the visualiser and its
// switch share.
constexpr int labelHeight = 12;
}

/** PRE and POST: which side of the filter the spectrum shows. */
class FilterVisualiser::ScopeSwitch final : public juce::Component
{
public:
    static constexpr int width = 64, height = 14;

    explicit ScopeSwitch (const FilterVisualiser& ownerToUse) : owner (ownerToUse) {}

    void paint (juce::Graphics& g) override
    {
        constexpr float cornerSize = 3.0f;
        const auto bounds = getLocalBounds().toFloat();
        const auto preHalf = bounds.withWidth (bounds.getWidth() * 0.5f);
        const auto postHalf = preHalf.withX (preHalf.getRight());
        // Read from the scope at each paint, so the switch holds no copy that could get out of
        // step.
        const bool showsPost = owner.scope.showsPost;

        g.setColour (juce::Colours::black.withAlpha (0.35f));
        g.fillRoundedRectangle (bounds, cornerSize);
        g.setColour (owner.accent.withAlpha (0.55f));
        g.fillRoundedRectangle (showsPost ? postHalf : preHalf, cornerSize);
        g.setColour (juce::Colours::white.withAlpha (0.25f));
        // A one-pixel outline is centred on its path, so half a pixel of inset keeps it from being
        // cut at the component's edge.
        g.drawRoundedRectangle (bounds.reduced (0.5f), cornerSize, 1.0f);

        const auto paintLabel = [&] (const char* text, juce::Rectangle<float> half, bool selected)
        {
            g.setColour (juce::Colours::white.withAlpha (selected ? 1.0f : 0.45f));
            g.drawText (text, half, juce::Justification::centred, false);
        };

        g.setFont (owner.theme.getRegularFont12());
        paintLabel ("PRE", preHalf, ! showsPost);
        paintLabel ("POST", postHalf, showsPost);
    }

    void mouseDown (const juce::MouseEvent&) override
    {
        // The owner is const here, but its scope is a reference, so the flag behind it can still
        // change.
        owner.scope.showsPost = ! owner.scope.showsPost;
        // The parent redraws its children along with itself, so this renews both the spectrum and
        // the highlighted half.
        getParentComponent()->repaint();
    }

private:
    // The visualiser owns the switch, so this reference stays valid for the switch's whole life.
    const FilterVisualiser& owner;
};

//==============================================================================
FilterVisualiser::FilterVisualiser (DesignSystem& themeToUse,
                                    const AudioTransformer& engine,
                                    FilterScope& scopeToUse,
                                    GainRange range)
    : theme (themeToUse),
      accent (engine.getColour()),
      curveColour (engine.getSecondaryColour()),
      areaColour (engine.getTertiaryColour()),
      scope (scopeToUse),
      gains (range),
      scopeSwitch (std::make_unique<ScopeSwitch> (*this))
{
    addAndMakeVisible (*scopeSwitch);
}

// Defined here because the unique_ptr can only delete a ScopeSwitch where that class is complete.
FilterVisualiser::~FilterVisualiser() = default;

void FilterVisualiser::advanceFrame()
{
    spectrum.update (scope.shown());
}

void FilterVisualiser::resized()
{
    const auto corner = getPlotArea().getBottomRight().toInt();
    // Flush with the plot's right edge and just above the label row. A plot ending at (300, 150)
    // puts the switch at (236, 124), and its bottom at 138, where the labels begin.
    scopeSwitch->setBounds (corner.x - ScopeSwitch::width,
                            corner.y - labelHeight - ScopeSwitch::height,
                            ScopeSwitch::width,
                            ScopeSwitch::height);
}

void FilterVisualiser::paint (juce::Graphics& g)
{
    paintBehindSpectrum (g);
    spectrum.paint (g, getPlotArea(), scope.sampleRate);
    paintResponse (g);
}

//==============================================================================
float FilterVisualiser::yOfDecibels (float decibels) const
{
    // Linear in decibels, from the top of the plot to its bottom. With a range of 12 to -36 dB, 0
    // dB lies 12 / 48, or a quarter, of the way down. Values beyond the range land outside the
    // plot, and the two ends must differ, or this divides by zero.
    return getPlotArea().getRelativePoint (0.0f, (gains.top - decibels) / (gains.top - gains.bottom)).y;
}

float FilterVisualiser::yOfGain (float gain) const
{
    // A gain of zero has no finite value in decibels; this floor keeps the curve's points finite.
    constexpr float silence = -100.0f;
    return yOfDecibels (juce::Decibels::gainToDecibels (gain, silence));
}

juce::Rectangle<float> FilterVisualiser::labelAt (float x, float width) const
{
    const auto row = getPlotArea().removeFromBottom ((float) labelHeight);
    // Centred on x, then pushed back into the row, so labels at the edges stay whole: a 30-pixel
    // label at the row's left end moves from -15..15 to 0..30.
    return row.withWidth (width).withCentre ({ x, row.getCentreY() }).constrainedWithin (row);
}

void FilterVisualiser::paintFrequencyGrid (juce::Graphics& g) const
{
    struct Line
    {
        float frequency;
        const char* label;
    };

    const auto area = getPlotArea();
    g.setFont (theme.getRegularFont11());

    for (const auto& line : { Line { 20.0f, "20" },
                              Line { 100.0f, "100" },
                              Line { 500.0f, "500" },
                              Line { 1000.0f, "1k" },
                              Line { 2000.0f, "2k" },
                              Line { 5000.0f, "5k" },
                              Line { 20000.0f, "20k" } })
    {
        // Whole pixels keep the line sharp; a fraction would smear it over two columns.
        const float x = std::floor (getAxis().xOf (line.frequency));
        g.setColour (accent.withAlpha (0.12f));
        g.fillRect (area.withX (x).withWidth (1.0f).withTrimmedBottom ((float) labelHeight));
        g.setColour (accent.withAlpha (0.8f));
        g.drawText (line.label, labelAt (x), juce::Justification::centred);
    }

    g.setColour (juce::Colours::white.withAlpha (0.1f));
    g.fillRect (area.getX(), std::floor (yOfDecibels (0.0f)), area.getWidth(), 1.0f);
}

void FilterVisualiser::paintMarker (juce::Graphics& g, float frequency) const
{
    g.setColour (accent.withAlpha (0.45f));
    // Unlike the grid lines, the marker runs the full height, through the label row too.
    g.fillRect (getPlotArea().withX (std::floor (getAxis().xOf (frequency))).withWidth (1.0f));
}

void FilterVisualiser::paintCurve (juce::Graphics& g, const std::function<float (float)>& gain) const
{
    const auto area = getPlotArea();
    // About one step for each pixel. The minimum of 1 avoids a division by zero while the
    // component has no width.
    const int numSteps = juce::jmax (1, (int) area.getWidth());
    juce::Path curve;

    // Both ends count, so 300 steps make 301 points and the curve reaches the right edge.
    for (int i = 0; i <= numSteps; ++i)
    {
        const float proportion = (float) i / (float) numSteps;
        const juce::Point<float> point (area.getRelativePoint (proportion, 0.0f).x,
                                        yOfGain (gain (FrequencyAxis::at (proportion))));

        if (i == 0)
            curve.startNewSubPath (point);
        else
            curve.lineTo (point);
    }

    // Only this copy is closed along the bottom; the curve itself stays open, so its stroke
    // doesn't follow the plot's edges.
    auto below = curve;
    below.lineTo (area.getBottomRight());
    below.lineTo (area.getBottomLeft());
    below.closeSubPath();

    g.setGradientFill (juce::ColourGradient::vertical (
        curveColour.withAlpha (0.3f), area.getY(), areaColour.withAlpha (0.1f), area.getBottom()));
    g.fillPath (below);
    g.setColour (curveColour);
    g.strokePath (curve, { 2.0f, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
}

} // namespace halcyne
