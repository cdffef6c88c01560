// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/binaural/BinauralVisualiserPanel.h"

#include "engines/dynamics/binaural/BinauralTransformer.h"
#include "engines/dynamics/Inks.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
using Parameter = BinauralTransformer::Parameter;

// Draws a wire-frame head and the sound source around it, seen by a camera that the mouse turns.
// Shapes are described in space, with x to the right, y up and z ahead of the nose, and project()
// turns each place into a pixel and a depth. paint() draws the head first, then the source, then
// the text, so later parts cover earlier ones. The head has a radius of 1, stretched upwards by
// headHeight.
const juce::Colour purple (0xffa64dff), grey (0xffeeeeee);
constexpr float pi = juce::MathConstants<float>::pi;
// The camera has to stay further out than anything drawn, or the division in project() would meet
// zero or turn the picture over.
constexpr float headHeight = 1.25f, sourceDistance = 2.2f, cameraDistance = 4.0f;
} // namespace

BinauralVisualiserPanel::BinauralVisualiserPanel (DesignSystem& themeToUse, const BinauralTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

void BinauralVisualiserPanel::mouseDown (const juce::MouseEvent& event)
{
    // Drags are measured from the press and not from the previous event, so a mouse that returns
    // to its start brings back the same view.
    cameraAtPress = camera;
    mouseAtPress = event.position;
}

void BinauralVisualiserPanel::mouseDrag (const juce::MouseEvent& event)
{
    constexpr float radiansPerPixel = 0.01f, steepestPitch = 1.2f;
    const auto turn = (event.position - mouseAtPress) * radiansPerPixel;
    // 100 pixels turn the camera by one radian. The pitch stops at 1.2, about 69 degrees, so the
    // view can't tip over the pole; the yaw may go round without end.
    camera = { cameraAtPress.yaw + turn.x, std::clamp (cameraAtPress.pitch + turn.y, -steepestPitch, steepestPitch) };
    repaint();
}

BinauralVisualiserPanel::Projection BinauralVisualiserPanel::project (Place place) const noexcept
{
    // First the turn about the vertical axis, then the tilt; the other order would make the head
    // lean sideways. With both angles at zero the camera is behind the head and looks the way the
    // nose points.
    const auto [x, forward] = juce::Point (place.x, place.z).rotatedAboutOrigin (-camera.yaw);
    const auto [y, depth] = juce::Point (place.y, forward).rotatedAboutOrigin (camera.pitch);
    const auto area = getArea();
    // Depth grows away from the camera. With a shorter side of 200 pixels, one unit is 60 pixels
    // at the centre, 133 at a depth of -2.2 and 39 at 2.2.
    const float scale = 0.3f * std::min (area.getWidth(), area.getHeight()) * cameraDistance / (depth + cameraDistance);
    return { area.getCentre() + juce::Point (x, -y) * scale, depth };
}

void BinauralVisualiserPanel::paint (juce::Graphics& g)
{
    paintHead (g);
    paintSource (g);

    // The cast drops the fraction, so -12.7 is shown as -12.
    const auto whole = [this] (Parameter parameter) { return juce::String ((int) engine.getParameters()[parameter]); };
    const juce::String degrees (u8"°");
    g.setColour (theme.getPaletteColour (DesignSystem::panelText));
    g.setFont (theme.getRegularFont11());
    drawLabel (g,
               "AZ " + whole (Parameter::azimuth) + degrees + "  EL " + whole (Parameter::elevation) + degrees + "  W " + whole (Parameter::width) + "%",
               getArea().removeFromBottom (14.0f));
}

/** A line through the places for 0..1, fainter where it is further away. */
void BinauralVisualiserPanel::paintWire (juce::Graphics& g,
                                         int numSegments,
                                         juce::Colour colour,
                                         const std::function<Place (float)>& placeAt) const
{
    // Each end becomes the next start, so no place is projected twice.
    auto from = project (placeAt (0.0f));

    for (int i = 1; i <= numSegments; ++i)
    {
        const auto to = project (placeAt ((float) i / (float) numSegments));
        const float depth = std::clamp (0.5f * (from.depth + to.depth), -1.0f, 1.0f);
        // Multiplies the colour's own alpha by 0.8 at the near side, 0.6 at the centre and 0.4 at
        // the far side. The clamp keeps the sine within its rising part.
        g.setColour (colour.withMultipliedAlpha (0.6f - 0.2f * std::sin (0.5f * pi * depth)));
        g.drawLine ({ std::exchange (from, to).point, to.point }, 0.8f);
    }
}

void BinauralVisualiserPanel::paintHead (juce::Graphics& g) const
{
    // Longitude 0 is straight ahead and a quarter turn is to the right.
    const auto onHead = [] (float longitude, float latitude) -> Place {
        return { std::sin (longitude) * std::cos (latitude), headHeight * std::sin (latitude), std::cos (longitude) * std::cos (latitude) };
    };

    for (const float latitude : { -60.0f, -30.0f, 0.0f, 30.0f, 60.0f })
        paintWire (g, 36, grey, [&] (float share) { return onHead (2.0f * pi * share, juce::degreesToRadians (latitude)); });

    // Goes over the grey line at latitude 0 to mark ear level.
    paintWire (g, 48, purple.withAlpha (0.55f), [&] (float share) { return onHead (2.0f * pi * share, 0.0f); });

    // Half circles from the lower pole to the upper one, 45 degrees apart, which join into four
    // full circles.
    for (int meridian = 0; meridian < 8; ++meridian)
        paintWire (g, 24, grey, [&] (float share) { return onHead (0.25f * pi * (float) meridian, pi * (share - 0.5f)); });

    juce::Path nose;
    // The triangle lies in the plane between the ears, so it shrinks to a line when seen from
    // straight behind or ahead.
    nose.addTriangle (project ({ 0.0f, 0.0f, 1.25f }).point, project ({ 0.0f, 0.1f, 1.02f }).point, project ({ 0.0f, -0.1f, 1.02f }).point);
    g.setColour (purple.withAlpha (0.85f));
    g.fillPath (nose);

    // The ears keep their size in pixels at every distance and take the colour set for the nose.
    for (const float ear : { -1.15f, 1.15f })
        g.fillEllipse (juce::Rectangle (6.0f, 10.0f).withCentre (project ({ ear, 0.1f, 0.0f }).point));
}

/** A point on a line to the head, or a cone that opens towards it with the width. */
void BinauralVisualiserPanel::paintSource (juce::Graphics& g) const
{
    constexpr float narrowestCone = 0.03f; // radians
    constexpr int numRays = 12;
    const auto& parameters = engine.getParameters();
    const float azimuth = juce::degreesToRadians (parameters[Parameter::azimuth]);
    const float elevation = juce::degreesToRadians (parameters[Parameter::elevation]);
    // Up to 45 degrees at full width. A width below about 4 % falls under narrowestCone and is
    // drawn as a line.
    const float halfAngle = 0.25f * pi * parameters.getShare (Parameter::width);

    // Where a place would be if the listener had turned to face the source.
    const auto facingSource = [&] (Place place) {
        // The elevation has to come before the azimuth: the source is raised while it is still
        // ahead, then swung round at that height.
        const auto [forward, y] = juce::Point (place.z, place.y).rotatedAboutOrigin (elevation);
        const auto [z, x] = juce::Point (forward, place.x).rotatedAboutOrigin (azimuth);
        return project ({ x, y, z }).point;
    };

    const auto source = facingSource ({ 0.0f, 0.0f, sourceDistance });

    if (halfAngle <= narrowestCone)
    {
        g.setColour (purple.withAlpha (0.65f));
        // The centre of the area is where the middle of the head is projected, whatever the camera
        // does.
        g.drawLine ({ getArea().getCentre(), source });
        fillDot (g, source, 20.0f, purple.withAlpha (0.4f));
    }
    else
    {
        const auto rimAt = [&] (int ray) {
            // The rim is a circle around the line to the source, with a point every 30 degrees. At
            // full width its radius is 1.1 * 0.707, about 0.78, so it lies inside the head.
            const auto [x, y] = juce::Point (0.5f * sourceDistance * std::sin (halfAngle), 0.0f)
                                    .rotatedAboutOrigin (2.0f * pi * (float) ray / numRays);
            return facingSource ({ x, y, 0.3f * sourceDistance });
        };

        g.setColour (purple.withAlpha (0.45f));

        for (int ray = 0; ray < numRays; ++ray)
            g.drawLine ({ source, rimAt (ray) }, 0.6f);

        auto base = makePolyline (numRays, rimAt);
        base.closeSubPath();
        g.setColour (purple.withAlpha (0.3f));
        g.fillPath (base);
        stroke (g, base, 0.8f, purple.withAlpha (0.65f));
    }

    // Drawn last in both cases, so the source stays visible on top of its line or cone.
    fillDot (g, source, 8.0f, purple);
}

} // namespace halcyne
