// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/shared/FallingSpectrum.h"

#include "theme/Curves.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

namespace
{
// Follows a published spectrum with one level in dB per bin, and turns these levels into a closed
// curve. update() moves them on and makeShape() only reads them, so a picture calls update()
// first. The static methods need no levels, and draw what surrounds the curve.
constexpr DecibelAxis levelAxis { 0.0f, -90.0f };
}

FallingSpectrum::FallingSpectrum (const PublishedSpectrum& sourceToShow)
    : source (sourceToShow), levels ((size_t) source.getMaxBins(), levelAxis.bottom)
{}

bool FallingSpectrum::update()
{
    constexpr float fall = 0.25f, leastVisibleChange = 0.01f;
    bool hasChanged = false;

    for (int bin = 0; auto& level : levels)
    {
        // A rise is taken whole, a fall by a quarter of what is left: from 0 to -40 dB it goes
        // through -10 and -17.5. The change is the whole distance, not the step, so update() stays
        // true until a level is within 0.01 dB.
        const float change = juce::Decibels::gainToDecibels (source[bin++], levelAxis.bottom) - level;
        level += change > 0.0f ? change : fall * change;
        hasChanged = hasChanged || std::abs (change) > leastVisibleChange;
    }

    return hasChanged;
}

juce::Path FallingSpectrum::makeShape (juce::Rectangle<float> area, float sampleRate, juce::Range<float> frequencies) const
{
    // The last level counts as half the sample rate: 2049 levels at 48 kHz lie 11.72 Hz apart.
    const float binWidth = 0.5f * sampleRate / (float) (levels.size() - 1);
    return closeCurve (makeSpectrumCurve (levels, binWidth, area, levelAxis, frequencies), area, area.getBottom());
}

juce::Range<float> FallingSpectrum::makeAxis (float lowest, float sampleRate)
{
    return { lowest, std::clamp (0.5f * sampleRate, 4000.0f, FrequencyAxis::highest) };
}

void FallingSpectrum::paintGrid (juce::Graphics& g, juce::Rectangle<float> area, juce::Range<float> frequencies)
{
    paintFrequencyGrid (g, area, { 100.0f, 1000.0f, 10000.0f }, { juce::Colour (0x12ffffff), {}, g.getCurrentFont(), 0.0f }, frequencies);
}

void FallingSpectrum::paintStatus (
    juce::Graphics& g, juce::Rectangle<float> area, const juce::String& text, const juce::Font& font, float alpha)
{
    g.setColour (juce::Colours::white.withAlpha (alpha));
    g.setFont (font.withHeight (11.0f));
    g.drawText (text, area.reduced (8.0f).removeFromTop (14.0f), juce::Justification::topRight);
}

} // namespace halcyne
