// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/TransformerPanel.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** As the accessibility guidelines for the web measure it, with their allowance for flare. */
float luminanceOf (juce::Colour colour)
{
    // Undoes the sRGB curve, since the weights below hold for linear light. Near black the curve
    // is a straight line.
    const auto linear = [] (float v) { return v <= 0.04045f ? v / 12.92f : std::pow ((v + 0.055f) / 1.055f, 2.4f); };
    // The weights add up to 1, so with the allowance black is 0.05 and white 1.05.
    return 0.2126f * linear (colour.getFloatRed()) + 0.7152f * linear (colour.getFloatGreen())
           + 0.0722f * linear (colour.getFloatBlue()) + 0.05f;
}

/** Between a label's colour and what lies right beside its letters, on average. */
float measureContrast (juce::Component& panel, juce::Label& label)
{
    // The picture is taken of the panel, as the ground belongs to it and not to the label, so the
    // label's bounds are needed in the panel's coordinates.
    const auto area = panel.getLocalArea (&label, label.getLocalBounds());
    const auto colour = label.findColour (juce::Label::textColourId);

    // Without its letters a label shows the ground with its shadow; they are where two colours of text differ.
    const auto paintIn = [&] (juce::Colour text) {
        label.setColour (juce::Label::textColourId, text);
        return panel.createComponentSnapshot (area);
    };
    const auto ground = paintIn (juce::Colours::transparentBlack), dark = paintIn (juce::Colours::black),
               light = paintIn (juce::Colours::white);
    // The label gets its own colour back, so the panel is as before for the next picture.
    label.setColour (juce::Label::textColourId, colour);

    // White minus black text is 0 where no letter lies and 255 where one covers the pixel fully;
    // smoothed edges are in between.
    const auto cover = [&] (int x, int y) { return light.getPixelAt (x, y).getGreen() - dark.getPixelAt (x, y).getGreen(); };
    float sum = 0.0f, count = 0.0f;

    // Takes pixels that are mostly free of ink but have a well covered neighbour above, below or
    // beside them. A neighbour outside the picture reads as transparent and counts as free.
    for (int y = 0; y < area.getHeight(); ++y)
        for (int x = 0; x < area.getWidth(); ++x)
            if (cover (x, y) < 64 && std::max ({ cover (x - 1, y), cover (x + 1, y), cover (x, y - 1), cover (x, y + 1) }) > 128)
            {
                sum += luminanceOf (ground.getPixelAt (x, y));
                ++count;
            }

    // The sum over the count is the mean luminance of the ground, and the text's is divided by it.
    const float ratio = luminanceOf (colour) * count / sum;
    // The lighter goes over the darker, so light text on dark and dark text on light are measured
    // alike.
    return std::max (ratio, 1.0f / ratio);
}
} // namespace

TEST (EngineCards, haveCaptionsThatCanBeReadInAndOutOfFocus)
{
    DesignSystem theme;
    PlayingProcessor processor;
    PictureSheet sheet ("engine-cards");

    for (const auto* id : { "lpf", "phaser", "octave_filter", "bitfold", "spectralstyle" })
    {
        processor.setEngines (0, { id });
        const auto panel = processor->createEnginePanel (0, 0, theme);

        for (const float focus : { 0.0f, 1.0f })
        {
            panel->setLabelTint (focus);
            sheet.add (*panel, processor->getEngine (0, 0)->getPanelWidth(), 226);
            // The highest contrast there is, white on black: 1.05 / 0.05.
            float lowest = 21.0f;

            // Hidden and faded labels are left out, and the worst of the others decides.
            for (auto* child : panel->getChildren())
                if (auto* label = dynamic_cast<juce::Label*> (child); label != nullptr && label->isVisible() && label->getAlpha() >= 1.0f)
                    lowest = std::min (lowest, measureContrast (*panel, *label));

            EXPECT_GE (lowest, 4.5f) << id << (focus > 0.0f ? " in focus" : "");
        }
    }
}
