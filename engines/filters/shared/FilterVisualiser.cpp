// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/shared/FilterVisualiser.h"

namespace halcyne
{

namespace
{
// Draws a live spectrum of a filter's input or output, with layers behind and in front of it. The
// switch in the corner flips a flag in the FilterScope, and advanceFrame() feeds the spectrum from
// the side which that flag selects. The grid, marker and curve helpers share one plot area, and
// yOfGain() puts gains on the decibel axis.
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
        // Read once, so that the highlight and both labels agree even if the atomic changes during
        // painting.
        const bool showsPost = owner.scope.showsPost;

        g.setColour (juce::Colours::black.withAlpha (0.35f));
        g.fillRoundedRectangle (bounds, cornerSize);
        g.setColour (owner.primary.withAlpha (0.55f));
        g.fillRoundedRectangle (showsPost ? postHalf : preHalf, cornerSize);
        g.setColour (juce::Colours::white.withAlpha (0.25f));
        // Half a pixel in, because the outline is centred on its edge and its outer half would
        // otherwise be clipped.
        g.drawRoundedRectangle (bounds.reduced (0.5f), cornerSize, 1.0f);

        const auto paintLabel = [&] (const char* text, juce::Rectangle<float> half, bool selected) {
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
        // be changed.
        owner.scope.showsPost = ! owner.scope.showsPost;
        // Repaints the parent as well as the switch, since the spectrum lies outside the switch's
        // bounds.
        getParentComponent()->repaint();
    }

private:
    const FilterVisualiser& owner;
};

//==============================================================================
FilterVisualiser::FilterVisualiser (DesignSystem& themeToUse,
                                    const AudioTransformer& engine,
                                    FilterScope& scopeToUse,
                                    DecibelAxis range)
    : EngineVisualiser (themeToUse, engine),
      gains (range),
      scope (scopeToUse),
      scopeSwitch (std::make_unique<ScopeSwitch> (*this))
{
    addAndMakeVisible (*scopeSwitch);
}

// Defined here, where ScopeSwitch is a complete type, as the unique_ptr needs that to delete it.
FilterVisualiser::~FilterVisualiser() = default;

bool FilterVisualiser::advanceFrame()
{
    return spectrum.update (scope.shown());
}

void FilterVisualiser::resized()
{
    // Sits in the bottom right corner, raised by the height of the label row so that it doesn't
    // cover the labels.
    const auto corner = getPlotArea().getBottomRight().toInt();
    scopeSwitch->setBounds (corner.x - ScopeSwitch::width,
                            corner.y - labelHeight - ScopeSwitch::height,
                            ScopeSwitch::width,
                            ScopeSwitch::height);
}

void FilterVisualiser::paint (juce::Graphics& g)
{
    // From back to front: the response has to come last to lie over the spectrum.
    paintBehindSpectrum (g);
    spectrum.paint (g, getPlotArea(), scope.sampleRate);
    paintResponse (g);
}

//==============================================================================
float FilterVisualiser::yOfGain (float gain) const
{
    // A gain of 0 has no finite level in decibels, so it counts as -100 dB. A gain of 1 is 0 dB,
    // and 0.5 is about -6 dB.
    constexpr float silence = -100.0f;
    return gains.yOf (juce::Decibels::gainToDecibels (gain, silence), getPlotArea());
}

juce::Rectangle<float> FilterVisualiser::labelAt (float x, float width) const
{
    const auto row = getPlotArea().removeFromBottom ((float) labelHeight);
    // Centred on x but pushed back inside at the edges: a label 40 wide, centred 5 from the left
    // edge, starts at the edge instead of 15 before it.
    return row.withWidth (width).withCentre ({ x, row.getCentreY() }).constrainedWithin (row);
}

void FilterVisualiser::paintFrequencyGrid (juce::Graphics& g) const
{
    const auto area = getPlotArea();
    const GridStyle style { primary.withAlpha (0.12f), primary.withAlpha (0.8f), theme.getRegularFont11() };
    // The namespace is needed because this method hides the free function of the same name.
    halcyne::paintFrequencyGrid (g, area, { 20, 100, 500, 1000, 2000, 5000, 20000 }, style);

    g.setColour (juce::Colours::white.withAlpha (0.1f));
    // Marks a gain of 1, which is 0 dB. Rounding down to a whole pixel keeps the thin line sharp.
    g.fillRect (area.getX(), std::floor (yOfGain (1.0f)), area.getWidth(), 1.0f);
}

void FilterVisualiser::paintMarker (juce::Graphics& g, float frequency) const
{
    g.setColour (primary.withAlpha (0.45f));
    g.fillRect (getPlotArea().withX (std::floor (getAxis().xOf (frequency))).withWidth (1.0f));
}

void FilterVisualiser::paintCurve (juce::Graphics& g, const std::function<float (float)>& gain) const
{
    const auto area = getPlotArea();
    // The callback takes a frequency and returns a linear gain; the conversions from place to
    // frequency and from gain to height happen here.
    const auto curve = makeCurve (area, [&] (float place) { return yOfGain (gain (FrequencyAxis::at (place))); });

    g.setGradientFill (juce::ColourGradient::vertical (
        secondary.withAlpha (0.3f), area.getY(), tertiary.withAlpha (0.1f), area.getBottom()));
    // Only the fill uses the closed shape. The stroke follows the open curve, or it would also run
    // down the sides and along the bottom.
    g.fillPath (closeCurve (curve, area, area.getBottom()));
    g.setColour (secondary);
    g.strokePath (curve, { 2.0f, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
}

} // namespace halcyne
