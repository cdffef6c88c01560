// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/twoinput/CrossSynthesisTransformer.h"
#include "engines/spectral/twoinput/DualSourceSpectralVisualiserPanel.h"

namespace halcyne
{

/** Both spectra, with a badge that names the mode. */
class CrossSynthesisVisualiserPanel final : public DualSourceSpectralVisualiserPanel
{
public:
    CrossSynthesisVisualiserPanel (DesignSystem& themeToUse, const CrossSynthesisTransformer& engineToShow)
        : DualSourceSpectralVisualiserPanel (themeToUse, engineToShow, 0x20d8f8, 0xf58220)
    {
    }

    // Runs after the component and its children are painted, so the spectra can't cover the badge.
    void paintOverChildren (juce::Graphics& g) override
    {
        // Indexed by the mode parameter, so the order has to be that of
        // CrossSynthesisTransformer::Mode.
        static constexpr std::array names { "MORPH", "SWAP", "iSWAP", "MULTIPLY" };
        constexpr float cornerSize = 4.0f;
        // Placed from the right edge: in a width of 400 it spans 296 to 392, which leaves a margin
        // of 8.
        const juce::Rectangle<float> badge ((float) getWidth() - 104.0f, 8.0f, 96.0f, 22.0f);

        // The first byte is the alpha, 0x8c of 0xff or about 55%, so the spectra shine through.
        g.setColour (juce::Colour (0x8cedf2f5));
        g.fillRoundedRectangle (badge, cornerSize);
        g.setColour (theme.getPaletteColour (DesignSystem::outline).withAlpha (0.6f));
        g.drawRoundedRectangle (badge, cornerSize, 1.0f);

        g.setColour (theme.getPaletteColour (DesignSystem::titleText).withAlpha (0.95f));
        g.setFont (theme.getMediumFont14());
        g.drawText (names[(size_t) engine.getParameters().getInt (CrossSynthesisTransformer::Parameter::mode)],
                    badge,
                    juce::Justification::centred);
    }
};

} // namespace halcyne
