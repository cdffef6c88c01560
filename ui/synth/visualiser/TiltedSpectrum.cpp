// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/visualiser/TiltedSpectrum.h"

#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Added to each column's level: 4 kHz is two octaves above the pivot and gains 9 dB, 250 Hz loses
// 9 dB.
constexpr float tiltPerOctave = 4.5f, tiltPivotHz = 1000.0f;
constexpr float silenceDb = -140.0f, shownRangeDb = 60.0f;
constexpr float invisibleDb = -90.0f, opaqueDb = -70.0f;
constexpr float tallest = 0.9f; // of the area

// clang-format off
constexpr std::pair<double, juce::uint32> rainbow[] { { 0.0, 0xf2ff4a5a }, { 0.16, 0xf2ffa53d }, { 0.33, 0xebffe14a },
                                                      { 0.5, 0xcc4fe07a }, { 0.66, 0xb24cc3f0 }, { 0.83, 0xa63d9bff },
                                                      { 1.0, 0x9ec070ff } };
// clang-format on
} // namespace

// Unrolls the ring from its oldest sample, transforms it and blends the result into magnitudes,
// which carry the smoothing from one call to the next.
void TiltedSpectrum::listen (const Ring& ring, int oldest, Magnitudes& magnitudes)
{
    static_assert (size == SynthDisplay::scopeRingLength);
    constexpr float newShare = 0.45f, fullScale = size / 4.0f, loudest = 1.0e6f, quietest = 1.0e-12f;

    for (size_t i = 0; i < samples.size(); ++i)
    {
        const float sample = ring[((size_t) oldest + i) % ring.size()];
        // A single NaN would spread to every bin of the transform, and the limit keeps the squares
        // taken below from overflowing.
        samples[i] = std::isfinite (sample) ? juce::jlimit (-loudest, loudest, sample) : 0.0f;
    }

    fft.forwardWindowed (samples.data(), bins.data());

    // Moves 45 % of the way to the new magnitude: from 0 towards 1 it goes 0.45, then about 0.70.
    // The smoothing is per call, not per second.
    for (size_t i = 0; i < magnitudes.size(); ++i)
        magnitudes[i] = juce::jmax (quietest, juce::jmap (newShare, magnitudes[i], std::sqrt (std::norm (bins[i])) / fullScale));
}

bool TiltedSpectrum::update (const SynthDisplay& synth, bool showsPost, int numColumns, float elapsedSeconds)
{
    listen (synth.preFilterRing, synth.ringWriteIndex, pre);
    listen (synth.outputRing, synth.ringWriteIndex, post);
    // Two at least, because the step divides by the number of columns less one.
    heights.resize ((size_t) juce::jmax (2, numColumns));

    // The floor keeps the bins from having no width while the sample rate is still 0.
    const float binWidth = (float) juce::jmax (8000.0, (double) synth.sampleRate) / size;
    // Half a column is a factor and not a distance in hertz: each column reads from bin /
    // halfColumn to bin * halfColumn.
    const float step = 1.0f / (float) (heights.size() - 1), halfColumn = FrequencyAxis::at (0.5f * step) / FrequencyAxis::lowest;
    float loudest = silenceDb;

    for (size_t i = 0; i < heights.size(); ++i)
    {
        const float frequency = FrequencyAxis::at (step * (float) i), bin = frequency / binWidth;
        const float level = juce::Decibels::gainToDecibels (
            readSpectrumColumn (showsPost ? post : pre, bin / halfColumn, bin * halfColumn), silenceDb);
        // Taken before the tilt, so that the opacity follows the real level and not the lift given
        // to the treble.
        loudest = juce::jmax (loudest, level);
        heights[i] = level + tiltPerOctave * std::log2 (frequency / tiltPivotHz);
    }

    // It rises at once, and sinks with a time constant of a second.
    const float target = juce::jmax (std::ranges::max (heights), lowestReferenceDb);
    // With the reference at -20 and the target at -40, one second brings it to about -32.6.
    referenceDb = juce::jmax (target, juce::jmap (std::exp (-elapsedSeconds), target, referenceDb));

    for (auto& height : heights)
        height = synthMath::clamp01 (1.0f + (height - referenceDb) / shownRangeDb);

    // At -80 dB the picture is half opaque. The former opacity counts too, so that the caller gets
    // one more true in which to clear what was painted.
    const float formerOpacity = std::exchange (opacity, synthMath::clamp01 ((loudest - invisibleDb) / (opaqueDb - invisibleDb)));
    return opacity > 0.0f || formerOpacity > 0.0f;
}

void TiltedSpectrum::paint (juce::Graphics& g, juce::Rectangle<float> area) const
{
    if (opacity <= 0.0f)
        return;

    juce::ColourGradient gradient;
    gradient.point1 = area.getTopLeft();
    gradient.point2 = area.getTopRight();
    gradient.isRadial = false;

    for (const auto& [place, colour] : rainbow)
        gradient.addColour (place, juce::Colour (colour).withMultipliedAlpha (opacity));

    std::vector<float> ys (heights);

    for (auto& y : ys)
        y = area.getBottom() - y * tallest * area.getHeight();

    g.setGradientFill (gradient);
    g.fillPath (closeCurve (makeCurveThrough (ys, area), area, area.getBottom()));
}

} // namespace halcyne
