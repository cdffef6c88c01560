// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreVisualiser.h"

#include "engines/reverbs/shared/Liveliness.h"

namespace halcyne
{

namespace
{
// Shows the sound of the plate as a receding landscape, with a glow on the horizon and a line of
// settings below. For each frame the latest samples are taken from the engine's scope,
// transformed, gathered into bands and pushed into the landscape as a new row of levels. The
// levels carry over from frame to frame to smooth the motion, so its speed depends on the frame
// rate. Painting only draws what the last frames left.
constexpr double lowestFrequency = 60.0, highestFrequency = 18000.0;
const juce::Colour horizonGlow (0x1a8ed6e8), readoutColour (0xa67088a4);
} // namespace

LustreVisualiser::LustreVisualiser (DesignSystem& themeToUse, const LustreTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

// False only if the landscape was empty and has stayed so. The frame in which it becomes empty
// still gives true.
bool LustreVisualiser::advanceFrame()
{
    const bool wasEmpty = landscape.isEmpty();
    analyse();
    landscape.push (levels);
    return ! (wasEmpty && landscape.isEmpty());
}

void LustreVisualiser::analyse()
{
    std::array<float, fftSize> signal;
    std::array<Bin, fftSize / 2 + 1> bins;
    engine.getScope().readLatest (signal);
    fft.forwardWindowed (signal.data(), bins.data());

    // The bands are evenly spaced in pitch: halfway along lies about 1039 Hz, the geometric mean
    // of 60 and 18000. At 48 kHz, 60 Hz falls on bin 3. The clamp leaves out bin 0, the constant
    // part, and keeps low sample rates within the transform.
    const auto firstBinOf = [&] (size_t band) {
        const double frequency = lowestFrequency * std::pow (highestFrequency / lowestFrequency, (double) band / (double) levels.size());
        return (size_t) std::clamp (juce::roundToInt (frequency * fftSize / engine.getSampleRate()), 1, fftSize / 2 - 1);
    };

    for (size_t band = 0; band < levels.size(); ++band)
    {
        // Low bands can be narrower than a bin. Each still gets at least one, so neighbours may
        // show the same bin.
        const size_t first = firstBinOf (band), end = std::max (firstBinOf (band + 1), first + 1);
        float peak = 0.0f;

        for (size_t bin = first; bin < end; ++bin)
            peak = std::max (peak, std::abs (bins[bin]));

        // The cube root lifts quiet sounds: a peak of 20 gives 1, and from 160 upwards the level
        // stays at 2.
        const float level = std::min (std::cbrt (0.05f * peak), 2.0f);
        // Quick to rise and slow to fall: a step from 0 to 1 reaches 0.55 in one frame, while one
        // from 1 to 0 only gets down to 0.8.
        levels[band] += (level - levels[band]) * (level > levels[band] ? 0.55f : 0.2f);
    }
}

void LustreVisualiser::paint (juce::Graphics& g)
{
    landscape.paint (g, getLocalBounds());

    // The gradient reaches full transparency exactly at the rim of the ellipse, so the glow has no
    // visible edge.
    const auto horizon = getLocalBounds().toFloat().getRelativePoint (0.5f, 0.04f);
    const float radius = 0.18f * (float) std::min (getWidth(), getHeight());
    g.setGradientFill ({ horizonGlow, horizon, horizonGlow.withAlpha (0.0f), horizon.translated (radius, 0.0f), true });
    g.fillEllipse (ellipseAround (horizon, 2.0f * radius, 2.0f * radius));

    paintReadout (g);
}

void LustreVisualiser::paintReadout (juce::Graphics& g) const
{
    using enum LustreTransformer::Parameter;
    // The fraction is cut off, not rounded: 49.9 is shown as 49%.
    const auto percent = [this] (LustreTransformer::Parameter parameter) {
        return juce::String ((int) engine.getParameters()[parameter]) + "%";
    };

    g.setColour (readoutColour);
    g.setFont (juce::FontOptions (11.0f, juce::Font::bold));
    g.drawText ("DECAY " + percent (decay) + "   SIZE " + percent (size) + "   DAMP " + percent (damp),
                getLocalBounds().reduced (8).removeFromBottom (14),
                juce::Justification::bottomLeft);
}

} // namespace halcyne
