// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/ziduraze/Murmuration.h"

#include "theme/synth/SynthStyle.h"

namespace halcyne
{

namespace
{
// Draws the title: a spiral of birds above two lines of text, at a given brightness and phase.
// drawZidurazeTitle lays out the area, and drawMurmuration interpolates each bird between
// neighbouring keyframes. No animation state is kept here, so the same phase gives the same
// picture and the caller has to advance it. Keyframe positions are in a square of designSize,
// which is scaled to the square on screen.
constexpr float designSize = 512.0f, pi = juce::MathConstants<float>::pi;

// The position is in the design square, and the scale multiplies the bird's own units: its 19
// units of wingspan at 4.223 are about 80 wide.
struct MurmurationKeyframe
{
    float x, y, headingDegrees, scale;
    juce::uint32 colour;
    float alpha;
};

// The keyframes run from the outer end of the spiral to the inner one, and their order is the path
// of flight. Each is also the place of one bird at phase 0, so adding a row adds a bird.
constexpr MurmurationKeyframe keyframes[] {
    { 148.7f, 78.9f, -13.7f, 4.223f, 0xfffde08a, 1.00f },
    { 221.0f, 101.0f, 2.2f, 3.876f, 0xfff7c76d, 0.99f },
    { 285.5f, 103.6f, 7.0f, 4.202f, 0xfff4b75b, 0.98f },
    { 328.0f, 132.0f, 23.5f, 3.887f, 0xfff0a94b, 0.97f },
    { 362.7f, 157.6f, 34.2f, 3.399f, 0xffee9c3c, 0.96f },
    { 391.3f, 203.1f, 53.0f, 3.370f, 0xffeb902f, 0.95f },
    { 414.6f, 233.5f, 71.5f, 3.770f, 0xffe88522, 0.94f },
    { 419.6f, 277.3f, 70.4f, 3.383f, 0xffe67a16, 0.93f },
    { 412.1f, 313.8f, 97.6f, 3.397f, 0xffe4700a, 0.92f },
    { 399.7f, 355.1f, 114.2f, 3.476f, 0xffe16802, 0.91f },
    { 379.4f, 371.5f, 120.0f, 3.281f, 0xffdc6502, 0.90f },
    { 338.2f, 409.0f, 143.1f, 3.098f, 0xffd86202, 0.89f },
    { 303.9f, 414.1f, 151.1f, 3.496f, 0xffd45f02, 0.88f },
    { 271.3f, 442.4f, 155.3f, 3.313f, 0xffd05c02, 0.87f },
    { 239.8f, 426.1f, 177.7f, 2.617f, 0xffcd5902, 0.86f },
    { 210.9f, 440.4f, -173.3f, 2.935f, 0xffc95702, 0.86f },
    { 168.4f, 416.4f, -164.0f, 2.943f, 0xffc55402, 0.85f },
    { 152.5f, 403.9f, -149.5f, 2.456f, 0xffc25102, 0.84f },
    { 109.4f, 398.9f, -146.4f, 2.710f, 0xffbe4f02, 0.83f },
    { 103.2f, 360.9f, -133.9f, 2.637f, 0xffbb4c03, 0.82f },
    { 85.7f, 349.7f, -118.3f, 2.726f, 0xffb74903, 0.81f },
    { 97.3f, 318.0f, -108.9f, 2.534f, 0xffb44703, 0.80f },
    { 93.5f, 303.4f, -96.0f, 2.507f, 0xffb04403, 0.79f },
    { 90.7f, 277.0f, -76.3f, 2.408f, 0xffad4203, 0.78f },
    { 118.5f, 267.7f, -67.5f, 2.060f, 0xffaa4003, 0.77f },
    { 126.9f, 251.6f, -53.7f, 2.266f, 0xffa73d03, 0.76f },
    { 142.6f, 242.4f, -37.7f, 2.150f, 0xffa33b03, 0.75f },
    { 171.2f, 234.9f, -18.1f, 1.955f, 0xffa03903, 0.74f },
    { 189.1f, 244.9f, -12.3f, 1.717f, 0xff9d3603, 0.73f },
    { 204.3f, 247.5f, 1.6f, 1.659f, 0xff9a3403, 0.72f },
};

constexpr int numBirds = (int) std::size (keyframes);

// The bird lies around the origin, so that scaling and turning it leave it in place. The path is
// built on the first call and then shared.
const juce::Path& getZidurazeBirdPath()
{
    static const auto bird = [] {
        juce::Path path;
        path.startNewSubPath (-9.5f, -3.2f);
        path.quadraticTo (-4.6f, -3.4f, 0.0f, 0.9f);
        path.quadraticTo (4.6f, -3.4f, 9.5f, -3.2f);
        path.quadraticTo (4.6f, 0.6f, 0.0f, 4.2f);
        path.quadraticTo (-4.6f, 0.6f, -9.5f, -3.2f);
        path.closeSubPath();
        return path;
    }();

    return bird;
}

void drawMurmuration (juce::Graphics& g, juce::Rectangle<float> square, float brightness, float phase)
{
    constexpr float flapsPerCycle = 15.0f;
    const auto toSquare = juce::AffineTransform::scale (square.getWidth() / designSize).translated (square.getPosition());
    // Phase 0.05 with 30 birds gives 1.5 places: one is complete and the next is half done, so
    // eased is 0.5. At phase 1 the birds are back where they began, which closes the loop. The
    // phase must not be negative, or the indices would be too.
    const int placesFlown = (int) (numBirds * phase);
    const float eased = 0.5f - 0.5f * std::cos (pi * (numBirds * phase - (float) placesFlown));

    for (int bird = 0; bird < numBirds; ++bird)
    {
        // The remainder sends a bird at the last keyframe on to the first.
        const auto &from = keyframes[(bird + placesFlown) % numBirds], &to = keyframes[(bird + placesFlown + 1) % numBirds];
        // The remainder picks the shorter turn. From 177.7 to -173.3 degrees the difference is
        // -351, which becomes 9.
        const float heading = from.headingDegrees + eased * std::remainder (to.headingDegrees - from.headingDegrees, 360.0f);
        const float scale = std::lerp (from.scale, to.scale, eased);
        // A whole number of flaps per cycle lets the wings match where the phase wraps. The share
        // of the bird's index keeps them out of step.
        const float flap = 1.0f + 0.16f * std::sin (0.7f * (float) bird + 2.0f * pi * flapsPerCycle * phase);

        g.setColour (juce::Colour (from.colour)
                         .interpolatedWith (juce::Colour (to.colour), eased)
                         .withAlpha (brightness * std::lerp (from.alpha, to.alpha, eased)));
        g.fillPath (getZidurazeBirdPath(),
                    juce::AffineTransform::scale (scale, scale * flap)
                        .rotated (juce::degreesToRadians (heading))
                        .translated (std::lerp (from.x, to.x, eased), std::lerp (from.y, to.y, eased))
                        .followedBy (toSquare));
    }
}
} // namespace

void drawZidurazeTitle (juce::Graphics& g, juce::Rectangle<float> area, float brightness, float phase)
{
    // The birds' square starts at 0.1 of the height and the text 0.07 below its end. An area of
    // 200 by 300 gives a side of 124, a size of 33 and text that starts 175 down.
    const float height = area.getHeight(), side = std::min (0.52f * height, 0.62f * area.getWidth());
    const float size = std::clamp (0.11f * height, 18.0f, 40.0f), top = area.getY() + 0.17f * height + side;

    // A tall and narrow window has no room for the full size.
    const auto drawLine = [&] (const char* text, juce::Font font, float y, float lineHeight, float alpha) {
        g.setColour (juce::Colours::white.withAlpha (alpha * brightness));
        // Width follows height, so one ratio is enough: text 250 wide in an area of 200 is scaled
        // by 196 / 250 = 0.78. The limit of 1 keeps short text from growing.
        g.setFont (font.withHeight (
            font.getHeight() * std::min (0.98f * area.getWidth() / juce::GlyphArrangement::getStringWidth (font, text), 1.0f)));
        g.drawText (text, area.withY (y).withHeight (lineHeight), juce::Justification::centred, false);
    };

    drawMurmuration (g, { area.getCentreX() - 0.5f * side, area.getY() + 0.1f * height, side, side }, brightness, phase);
    drawLine ("ZIDURAZE", makeTrackedFont (size).withExtraKerningFactor (0.42f), top, 1.4f * size, 0.92f);
    drawLine ("ACCOMPANIMENT ENGINE",
              makeTrackedFont (std::clamp (0.4f * size, 8.5f, 13.0f)).withExtraKerningFactor (0.3f),
              top + 1.5f * size,
              size,
              0.38f);
}

} // namespace halcyne
