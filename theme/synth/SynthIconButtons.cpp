// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/synth/SynthIconButtons.h"

#include "resources/Pictures.h"
#include "theme/DrawingBasics.h"
#include "theme/HardwareDrawing.h"
#include "theme/PicturePixels.h"

namespace halcyne
{

namespace
{
constexpr float lineThickness = 1.5f;
}

void SoloButton::paintButton (juce::Graphics& g, bool highlighted, bool down)
{
    // A button without getState is never lit.
    const bool lit = getState != nullptr && getState() != 0;
    const juce::Colour accent (isMuteButton ? 0xffe23b3b : 0xfff4c20a);
    const auto area = getLocalBounds().toFloat();
    // The lower limit keeps the font's height above zero when the button has no height yet.
    const juce::FontOptions font (juce::jmax (0.1f, 0.6f * area.getHeight()), juce::Font::bold);

    // A lit key also looks pressed, so the state stays visible after the mouse is released.
    drawKeyButtonBody (g, area, accent, down || lit, lit, highlighted, isEnabled());
    drawGlowText (g, area, isMuteButton ? "M" : "S", font, accent, accent.withAlpha (0.75f), down || lit, lit);
}

SynthKeyIconButton::SynthKeyIconButton() : Button ("KeyZone")
{
    leaveKeysToHost (*this);
    setTooltip ("Key zone - split keyboard, set the note range and keyboard amplitude");
}

void SynthKeyIconButton::paintButton (juce::Graphics& g, bool, bool)
{
    // Loaded at the first painting and then kept. If that fails, nothing is drawn and the next
    // painting tries again.
    if (picture.isNull())
        picture = loadPicture (resources::pictures::keyboardIcon);

    // Without this, a width of 0 would have the picture halved until it is one row high.
    if (picture.isNull() || getWidth() < 1)
        return;

    // The width in pixels of the screen, not in the component's units, so that a high-resolution
    // display gets the finer picture.
    const float pixels = (float) getWidth() * g.getInternalContext().getPhysicalPixelScaleFactor();
    g.setOpacity (1.0f);
    // A button 24 wide at a scale of 2 needs 48 pixels: a picture 256 wide is halved to 64, and
    // drawing does the rest. A picture smaller than the button keeps its size.
    g.drawImage (halveDownTo (picture, (int) std::ceil (pixels)),
                 getLocalBounds().toFloat(),
                 juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
}

void WaveMaxIconButton::drawIcon (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const float length = 0.35f * juce::jmin (area.getWidth(), area.getHeight());

    for (const auto corner : { area.getTopLeft(), area.getTopRight(), area.getBottomLeft(), area.getBottomRight() })
    {
        // The signs of this vector point each arm into the area. At the top right corner x is
        // negative and y positive, so the arms run left and down.
        const auto inwards = area.getCentre() - corner;
        g.drawLine ({ corner, corner.translated (std::copysign (length, inwards.x), 0.0f) }, lineThickness);
        g.drawLine ({ corner, corner.translated (0.0f, std::copysign (length, inwards.y)) }, lineThickness);
    }
}

void GrainViewIconButton::drawIcon (juce::Graphics& g, juce::Rectangle<float> area) const
{
    using Dots = std::span<const juce::Point<float>>;
    static constexpr juce::Point<float> few[] { { 0.35f, 0.45f }, { 0.55f, 0.55f }, { 0.62f, 0.38f } };
    // clang-format off
    static constexpr juce::Point<float> many[] { { 0.2f, 0.3f },   { 0.45f, 0.2f }, { 0.72f, 0.32f },
                                                 { 0.3f, 0.55f },  { 0.58f, 0.5f }, { 0.82f, 0.6f },
                                                 { 0.22f, 0.78f }, { 0.5f, 0.8f },  { 0.75f, 0.82f } };
    // clang-format on
    const float size = 2.0f * juce::jmax (0.09f * area.getWidth(), 0.9f);

    // The two arrays differ in length and so in type. As spans they can share one conditional
    // expression.
    for (const auto dot : getToggleState() ? Dots (many) : Dots (few))
        g.fillEllipse (juce::Rectangle (size, size).withCentre (area.getRelativePoint (dot.x, dot.y)));
}

void ModIconButton::drawIcon (juce::Graphics& g, juce::Rectangle<float> area) const
{
    constexpr int numSteps = 40;
    juce::Path wave;
    wave.startNewSubPath (area.getRelativePoint (0.0f, 0.5f));

    for (int i = 1; i <= numSteps; ++i)
    {
        const float phase = (float) i / numSteps;
        // One full period across the area. Subtracting puts the crest first, as y grows downwards:
        // at step 10 the sine is 1 and the height 0.5 - 0.3 = 0.2.
        wave.lineTo (area.getRelativePoint (phase, 0.5f - 0.3f * std::sin (juce::MathConstants<float>::twoPi * phase)));
    }

    g.strokePath (wave, juce::PathStrokeType (lineThickness));
}

} // namespace halcyne
