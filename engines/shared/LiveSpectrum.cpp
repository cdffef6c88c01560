// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/LiveSpectrum.h"

#include "dsp/SampleMath.h"
#include "theme/Curves.h"
#include "theme/ThinCurve.h"

namespace halcyne
{

namespace
{
// Keeps a decibel level for each bin of a mono signal and draws the levels as a filled curve with
// a thin line on top. Levels move towards the newest spectrum by a share per call of update, so
// their speed depends on the frame rate. The paint method reads only what update left behind.
constexpr float levelAtStart = -120.0f;
constexpr float lowestLevel = -180.0f;
constexpr float rise = 0.85f, fall = 0.15f; // shares of the way covered in one frame

constexpr DecibelAxis axis { 12.0f, -60.0f };
constexpr juce::uint32 topColour = 0x1a88bbdd, bottomColour = 0x474488cc, lineColour = 0x8c99ccee;
} // namespace

LiveSpectrum::LiveSpectrum()
{
    levels.fill (levelAtStart);
}

bool LiveSpectrum::update (const SignalRing& signal) noexcept
{
    signal.readLatest (latest);

    // No bin is louder than the signal's peak.
    const float peak = samples::peakOf (latest.data(), size);

    // While nothing shows, a peak under -60 dB spares the transform. Once something shows, the
    // work goes on so that the levels can fall out of sight.
    if (! showsAnything && juce::Decibels::gainToDecibels (peak, lowestLevel) < axis.bottom)
        return false;

    transform.forwardWindowed (latest.data(), bins.data());

    for (size_t bin = 0; bin < levels.size(); ++bin)
    {
        const float level = juce::Decibels::gainToDecibels (std::abs (bins[bin]) / (float) numBins, lowestLevel);
        // From -120 dB, a bin at -20 dB brings the level to -35 in one frame; the way back starts
        // with a step of 15% only.
        levels[bin] += (level - levels[bin]) * (level > levels[bin] ? rise : fall);
    }

    // The exchange yields the old flag before the right side reads the new one, so the frame in
    // which the curve vanishes still returns true.
    return std::exchange (showsAnything, std::ranges::max (levels) > axis.bottom) || showsAnything;
}

void LiveSpectrum::paint (juce::Graphics& g, juce::Rectangle<float> area, double sampleRate) const
{
    const auto line = makeSpectrumCurve (levels, (float) sampleRate / (float) size, area, axis);

    g.setGradientFill (juce::ColourGradient::vertical (
        juce::Colour (topColour), area.getY(), juce::Colour (bottomColour), area.getBottom()));
    g.fillPath (closeCurve (line, area, area.getBottom()));
    g.setColour (juce::Colour (lineColour));
    drawThinCurve (g, line);
}

} // namespace halcyne
