// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/noise/NoiseVisualiser.h"

#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Draws a noise layer's latest samples as a glowing line in a colour that follows the source's
// mix. paint() reads the mix, draws the centre line and the name, and passes the blended colour on
// to drawTrace().
const RegisteredSourceVisualiser registration (SourceType::noise, makeSourceView<NoiseVisualiser>);

struct NoiseColour
{
    const char* name;
    juce::uint32 argb;
};

constexpr NoiseColour colours[NoiseColours::numColours] {
    { "BROWN", 0xffaa6633 }, { "PINK", 0xffff77aa }, { "WHITE", 0xffeeeeee }, { "BLUE", 0xff4488ff }, { "VIOLET", 0xff9944ff }
};
} // namespace

void NoiseVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().reduced (4).toFloat();
    const auto [first, share] = source.getMix();
    // The next entry is read too, so first may be at most numColours - 2. With first 1 and share
    // 0.25, the colour is a quarter of the way from pink to white, and the name below is PINK.
    const auto colour = juce::Colour (colours[first].argb).interpolatedWith (juce::Colour (colours[first + 1].argb), share);

    g.setColour (juce::Colours::white.withAlpha (0.06f));
    g.fillRect (area.withY (std::floor (area.getCentreY())).withHeight (1.0f));

    g.setColour (colour.withAlpha (0.5f));
    g.setFont (10.0f);
    g.drawText (colours[share < 0.5f ? first : first + 1].name, 8, 6, 80, 14, juce::Justification::centredLeft);

    drawTrace (g, area, colour);
}

void NoiseVisualiser::drawTrace (juce::Graphics& g, juce::Rectangle<float> area, juce::Colour colour) const
{
    constexpr int maxPoints = 512;
    std::vector<float> samples ((size_t) juce::jmin ((int) area.getWidth(), maxPoints));
    source.getTrace().readLatest (samples);

    const auto pointAt = [&] (int i) {
        // Silence lies at 0.5, a sample of 1 at 0.1 and one of -1 at 0.9. Beyond 1.25 either way
        // the line stays at the edge.
        const float y = juce::jlimit (0.0f, 1.0f, 0.5f - 0.4f * samples[(size_t) i]);
        return area.getRelativePoint ((float) i / (float) samples.size(), y);
    };

    const auto trace = makePolyline ((int) samples.size(), pointAt);

    for (const auto& [alpha, thickness] : { std::pair { 0.12f, 4.0f }, { 0.8f, 1.2f } })
    {
        g.setColour (colour.withAlpha (alpha));
        g.strokePath (trace, { thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
    }
}

} // namespace halcyne
