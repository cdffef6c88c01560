// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/LiveSpectrum.h"

#include "engines/shared/FrequencyAxis.h"

namespace halcyne
{

namespace
{
constexpr float levelAtStart = -120.0f;
constexpr float lowestLevel = -180.0f;
constexpr float rise = 0.85f, fall = 0.15f; // shares of the way covered in one frame

constexpr float topLevel = 12.0f, bottomLevel = -60.0f;
constexpr juce::uint32 topColour = 0x1a88bbdd, bottomColour = 0x474488cc, lineColour = 0x8c99ccee;
} // namespace

LiveSpectrum::LiveSpectrum()
{
    levels.fill (levelAtStart);
}

void LiveSpectrum::update (const SignalRing& signal) noexcept
{
    signal.readLatest (std::span (work).first (size));
    window.multiplyWithWindowingTable (work.data(), (size_t) size);
    transform.performFrequencyOnlyForwardTransform (work.data(), true);

    for (size_t bin = 0; bin < levels.size(); ++bin)
    {
        const float level = juce::Decibels::gainToDecibels (work[bin] / (float) numBins, lowestLevel);
        levels[bin] += (level - levels[bin]) * (level > levels[bin] ? rise : fall);
    }
}

void LiveSpectrum::paint (juce::Graphics& g, juce::Rectangle<float> area, double sampleRate) const
{
    const int numColumns = juce::jmax (1, (int) area.getWidth());
    juce::Path outline, line;
    outline.startNewSubPath (area.getBottomLeft());

    const auto binAt = [&] (int column)
    {
        const float frequency = FrequencyAxis::at ((float) column / (float) numColumns);
        return juce::jlimit (1.0f, (float) (numBins - 1), frequency * (float) size / (float) sampleRate);
    };

    for (int column = 0; column < numColumns; ++column)
    {
        const auto pointFor = [&] (float level)
        {
            const float depth = juce::jlimit (0.0f, 1.0f, (topLevel - level) / (topLevel - bottomLevel));
            return area.getRelativePoint ((float) column / (float) numColumns, depth);
        };

        // A column of high frequencies covers many bins: the area shows the loudest, the line goes through the first.
        const auto* first = levels.data() + (int) binAt (column);
        const auto* last = levels.data() + (int) std::ceil (binAt (column + 1));
        outline.lineTo (pointFor (*std::max_element (first, last + 1)));

        if (column == 0)
            line.startNewSubPath (pointFor (*first));
        else
            line.lineTo (pointFor (*first));
    }

    outline.lineTo (area.getBottomRight());
    outline.closeSubPath();

    g.setGradientFill (juce::ColourGradient::vertical (
        juce::Colour (topColour), area.getY(), juce::Colour (bottomColour), area.getBottom()));
    g.fillPath (outline);
    g.setColour (juce::Colour (lineColour));
    g.strokePath (line, juce::PathStrokeType (1.0f));
}

} // namespace halcyne
