// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"
#include "engines/spectral/twoinput/SpectrumGlow.h"
#include "engines/spectral/twoinput/TwoInputTransformer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** The spectra of carrier and modifier as two glowing ranges of mountains, with white flames where the output has more than
    both together. The lower half mirrors the upper one. */
class DualSourceSpectralVisualiserPanel : public EngineVisualiser
{
public:
    /** The colours are 0xRRGGBB. */
    DualSourceSpectralVisualiserPanel (DesignSystem&, const TwoInputTransformer&, juce::uint32 carrierColour, juce::uint32 modifierColour);

    void paint (juce::Graphics&) override;

protected:
    const TwoInputTransformer& engine;

private:
    struct Source
    {
        SpectrumGlow::Levels levels {};
        SpectrumGlow layer;
        ShownValues shown { 0.0003f };
    };

    bool advanceFrame() override;
    SpectrumGlow::Levels analyse (const SignalRing&);
    void followLevels();
    void compose();

    const juce::Colour carrierColour, modifierColour;
    RealFft analyser { 11 };
    Source carrier, modifier, excess;
    juce::Image compositeImage { juce::Image::RGB, SpectrumGlow::width, SpectrumGlow::height, true, juce::SoftwareImageType() };
};

/** The same for an engine that only chooses the colours. */
template <juce::uint32 carrierRgb, juce::uint32 modifierRgb>
struct DualSourceVisualiserIn final : DualSourceSpectralVisualiserPanel
{
    DualSourceVisualiserIn (DesignSystem& themeToUse, const TwoInputTransformer& engineToShow)
        : DualSourceSpectralVisualiserPanel (themeToUse, engineToShow, carrierRgb, modifierRgb)
    {
    }
};

} // namespace halcyne
