// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/DualSourceSpectralVisualiserPanel.h"

namespace halcyne
{

// Draws the live spectra of an engine's two inputs and its output as one glowing picture. Each
// call of advanceFrame analyses the three taps, moves the smoothed levels towards them and redraws
// the layers that changed. If any did, compose mixes the layers into a single image, which paint
// only scales and mirrors. The levels carry over from frame to frame, so the speed of the motion
// depends on how often advanceFrame is called.
DualSourceSpectralVisualiserPanel::DualSourceSpectralVisualiserPanel (DesignSystem& themeToUse,
                                                                      const TwoInputTransformer& engineToShow,
                                                                      juce::uint32 carrierRgb,
                                                                      juce::uint32 modifierRgb)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), carrierColour (carrierRgb), modifierColour (modifierRgb)
{
    setOpaque (true);
}

bool DualSourceSpectralVisualiserPanel::advanceFrame()
{
    followLevels();
    // Turns a frequency into a bin: with 2048 samples at 48 kHz, 1000 Hz lies at about 42.7.
    const float binsPerHz = (float) (analyser.getSize() / engine.getSampleRate());
    bool hasChanged = false;

    for (const auto& [source, draw] : { std::pair { &carrier, &SpectrumGlow::drawMountains },
                                        { &modifier, &SpectrumGlow::drawMountains },
                                        { &excess, &SpectrumGlow::drawFlames } })
    {
        if (source->shown.update (source->levels))
        {
            (source->layer.*draw) (source->levels, binsPerHz);
            hasChanged = true;
        }
    }

    // The mixture needs all three layers, so it is made once after the loop, even if only one of
    // them changed.
    if (hasChanged)
        compose();

    return hasChanged;
}

/** 1 stands for a sine at -26 dB or more. */
SpectrumGlow::Levels DualSourceSpectralVisualiserPanel::analyse (const SignalRing& tap)
{
    constexpr float levelPerMagnitude = 40.0f / SpectrumGlow::numBins;
    // The analyser reads a whole frame from here, so twice numBins has to equal its size.
    std::array<float, 2 * SpectrumGlow::numBins> samples;
    std::array<Bin, SpectrumGlow::numBins + 1> bins;
    SpectrumGlow::Levels levels;

    tap.readLatest (samples);
    analyser.forwardWindowed (samples.data(), bins.data());
    // The transform yields one bin more than there are levels; the last one is left out.
    spectrum::magnitudes (std::span (bins).first (levels.size()), levels.data());

    for (auto& level : levels)
        level = std::min (1.0f, level * levelPerMagnitude);

    return levels;
}

void DualSourceSpectralVisualiserPanel::followLevels()
{
    constexpr float mountainSpeed = 0.199f, flameRise = 0.5f, flameFall = 0.08f; // shares of the way in a frame
    const auto first = analyse (engine.carrierTap), second = analyse (engine.modifierTap), output = analyse (engine.outputTap);

    for (size_t k = 0; k < SpectrumGlow::numBins; ++k)
    {
        // The square root lifts quiet parts: a level of 0.04 is shown as 0.2.
        carrier.levels[k] += (std::sqrt (first[k]) - carrier.levels[k]) * mountainSpeed;
        modifier.levels[k] += (std::sqrt (second[k]) - modifier.levels[k]) * mountainSpeed;

        // Only what the output has beyond both inputs counts: 0.5 against 0.2 and 0.05 leaves
        // 0.25, shown as 0.5. Where the output has less, the target is 0 and the flame dies down.
        const float change = std::sqrt (std::max (0.0f, output[k] - first[k] - second[k])) - excess.levels[k];
        // A flame jumps half of the way up in a frame but loses only 8% of the distance when it
        // falls, so short peaks stay visible.
        excess.levels[k] += change * (change > 0.0f ? flameRise : flameFall);
    }
}

/** The colours mix by their layers' brightness, and the brighter layer says how bright the mixture is. */
void DualSourceSpectralVisualiserPanel::compose()
{
    constexpr float boost = 1.15f / 256.0f, flameShare = 0.85f;
    const auto partsOf = [] (juce::Colour colour) {
        return std::array<float, 3> { (float) colour.getRed(), (float) colour.getGreen(), (float) colour.getBlue() };
    };
    const auto first = partsOf (carrierColour), second = partsOf (modifierColour);
    // Opened for writing only, so the loops have to set every pixel of the image.
    const juce::Image::BitmapData pixels (compositeImage, juce::Image::BitmapData::writeOnly);

    for (int x = 0; x < SpectrumGlow::width; ++x)
    {
        std::array<std::array<juce::uint8, SpectrumGlow::height>, 3> parts;
        const auto *a = carrier.layer[x].data(), *b = modifier.layer[x].data(), *flames = excess.layer[x].data();

        for (size_t y = 0; y < SpectrumGlow::height; ++y)
        {
            // With layers of 200 and 100, the weighted mean of the colours is scaled by 1.15 * 200
            // / 256. The lower limit of 1 avoids a division by zero where both are dark.
            const float gain = boost * (float) std::max (a[y], b[y]) / (float) std::max (1, a[y] + b[y]);

            for (size_t part = 0; part < parts.size(); ++part)
                parts[part][y] = (juce::uint8) std::min (
                    255, (int) ((first[part] * a[y] + second[part] * b[y]) * gain + flameShare * flames[y]));
        }

        // The cast relies on compositeImage being created in the RGB format.
        for (size_t y = 0; y < SpectrumGlow::height; ++y)
            reinterpret_cast<juce::PixelRGB*> (pixels.getPixelPointer (x, (int) y))->setARGB (255, parts[0][y], parts[1][y], parts[2][y]);
    }
}

void DualSourceSpectralVisualiserPanel::paint (juce::Graphics& g)
{
    const int upperHeight = getHeight() / 2;
    const float xScale = (float) getWidth() / SpectrumGlow::width;
    const float mirroredTop = (float) getHeight() - 0.25f; // pixels are read at their upper edges, which the mirror turns down

    g.setImageResamplingQuality (juce::Graphics::lowResamplingQuality); // a glow has no edges to smooth
    // The component is declared opaque, so paint has to cover all of it, including any strip the
    // two images leave free.
    g.fillAll (juce::Colours::black);
    g.drawImageTransformed (compositeImage, juce::AffineTransform::scale (xScale, (float) upperHeight / SpectrumGlow::height));
    // The negative scale flips the image and the translation moves it back into view. In a height
    // of 201 the upper half takes 100, and the mirror runs from 200.75 up to 99.75.
    g.drawImageTransformed (compositeImage,
                            juce::AffineTransform::scale (xScale, (float) (upperHeight - getHeight()) / SpectrumGlow::height)
                                .translated (0.0f, mirroredTop));
}

} // namespace halcyne
