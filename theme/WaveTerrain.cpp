// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/WaveTerrain.h"

namespace halcyne
{

namespace
{
// Serves both as the tolerance for angles in degrees and as the least divisor in the projection.
constexpr float tiny = 0.0001f;

// Leaves out the image, whose size the caller compares. The samples are not compared either, so
// new data shows only if the version changes with it.
bool showsTheSame (const TerrainImageCache& a, const TerrainImageCache& b)
{
    return a.version == b.version && a.large == b.large && a.frames == b.frames && a.colour == b.colour
           && std::abs (a.yaw - b.yaw) < tiny && std::abs (a.pitch - b.pitch) < tiny;
}

/** Blends thin, smooth lines straight into a picture's pixels. Stroking the frames as paths takes ten times as long, too long
    for a landscape that is being turned or modulated. */
class HairlineCanvas
{
public:
    HairlineCanvas (juce::Image& rgbImage, float lineWidth) : pixels (rgbImage, juce::Image::BitmapData::readWrite), width (lineWidth) {}

    void drawLine (juce::Point<float> from, juce::Point<float> to, juce::PixelARGB colour)
    {
        // An axis holds the number of pixels along it and the bytes from one to the next. Swapping
        // the two lets one routine draw both flat and steep lines.
        const Axis across { pixels.width, pixels.pixelStride }, down { pixels.height, pixels.lineStride };

        // The conversions to int further down are undefined for NaN and infinity.
        if (! (from.isFinite() && to.isFinite()))
            return;

        // The slope thus stays within -1..1. A line from (0, 0) to (2, 8) is drawn as one from (0,
        // 0) to (8, 2), with the axes exchanged.
        if (std::abs (to.x - from.x) >= std::abs (to.y - from.y))
            drawFlatLine (from, to, across, down, colour);
        else
            drawFlatLine ({ from.y, from.x }, { to.y, to.x }, down, across, colour);
    }

private:
    struct Axis
    {
        /** Calls the function with each pixel's offset in the picture, and the part of the stretch that lies in it. */
        template <typename Function>
        void cover (float start, float end, Function&& function) const
        {
            // Clips the stretch to the picture, so no offset can fall outside it. A stretch wholly
            // outside ends up empty.
            start = std::clamp (start, 0.0f, (float) size);
            end = std::min (end, (float) size);

            // A stretch from 2.25 to 4.5 covers pixel 2 from 2.25 to 3, all of pixel 3, and pixel
            // 4 up to 4.5.
            for (int pixel = (int) start; (float) pixel < end; ++pixel)
                function (pixel * stride, std::max (start, (float) pixel), std::min (end, (float) (pixel + 1)));
        }

        int size, stride;
    };

    /** One that runs further along x than along y. */
    void drawFlatLine (juce::Point<float> from, juce::Point<float> to, Axis x, Axis y, juce::PixelARGB colour)
    {
        // Only a line without length gets here with equal ends, as the longer direction is always
        // passed as x. It then covers no column and draws nothing.
        const float slope = juce::exactlyEqual (to.x, from.x) ? 0.0f : (to.y - from.y) / (to.x - from.x);
        // Half the line's extent along y. It grows with the slope to keep the width across the
        // line the same: at a slope of 1 it is 1.41 times as much.
        const float reach = 0.5f * width * std::sqrt (1.0f + slope * slope);

        x.cover (std::min (from.x, to.x), std::max (from.x, to.x), [&] (int column, float left, float right) {
            // The line's height at the middle of the part of this column that it covers, which
            // matters at the ends, where that is less than a whole pixel.
            const float middle = from.y + slope * (0.5f * (left + right) - from.x);

            y.cover (middle - reach, middle + reach, [&] (int row, float top, float bottom) {
                // The covered area scales the colour's opacity, with 256 for a whole pixel. Half a
                // column by half a row gives 64.
                reinterpret_cast<juce::PixelRGB*> (pixels.data + column + row)
                    ->blend (colour, (juce::uint32) (int) (256.0f * (right - left) * (bottom - top)));
            });
        });
    }

    const juce::Image::BitmapData pixels;
    const float width;
};

/** From the back to the front, ever brighter. The view is of the picture's own pixels. */
void drawFrames (HairlineCanvas canvas, const TerrainProjection& view, const float* data, int frames, int samples, juce::Colour colour)
{
    // The sign tells whether a greater depth brings a frame nearer to the viewer. At a yaw of 180
    // and a pitch of 0 the cosine is -1, so the last frame is painted first.
    const bool firstIsFarthest = view.cosYaw * view.cosPitch >= 0.0f;
    std::vector<juce::Point<float>> points ((size_t) samples);

    for (int rank = 0; rank < frames; ++rank)
    {
        const int frame = firstIsFarthest ? rank : frames - 1 - rank;
        // The rank sets the brightness, the frame's own number its place on the floor. A single
        // frame is fully bright and stands in the middle.
        const float nearness = frames > 1 ? (float) rank / (float) (frames - 1) : 1.0f;
        const float depth = frames > 1 ? (float) frame / (float) (frames - 1) - 0.5f : 0.0f;
        // Of three frames, the farthest has an opacity of 0.45, the next 0.725 and the nearest 1.
        const auto shade = juce::Colour (0xff0a0d12)
                               .interpolatedWith (colour, 0.8f + 0.2f * nearness)
                               .withAlpha (juce::jmin (1.0f, 0.45f + 0.55f * nearness))
                               .getPixelARGB();

        // Needs at least two samples, or the division is by zero. The caller sees to that.
        for (int i = 0; i < samples; ++i)
            points[(size_t) i] = view.project ((float) i / (float) (samples - 1) - 0.5f, depth, data[frame * samples + i]);

        for (size_t i = 1; i < points.size(); ++i)
            canvas.drawLine (points[i - 1], points[i], shade);
    }
}

void drawSky (juce::Image& image)
{
    juce::Graphics g (image);
    g.setGradientFill (juce::ColourGradient::vertical (juce::Colours::black, juce::Colour (0xff011062), image.getBounds()));
    g.fillAll();
}
} // namespace

// Members are initialised in the order of their declaration: fit needs both yaw values, and
// amplitudeScale needs verticalScale. At a yaw of 45 degrees, fit is 1 / 1.41 = 0.71, which brings
// the corners of the turned floor back to the edges.
TerrainProjection::TerrainProjection (juce::Rectangle<float> area, float yaw, float pitch)
    : cosYaw (std::cos (juce::degreesToRadians (yaw))),
      sinYaw (std::sin (juce::degreesToRadians (yaw))),
      fit (1.0f / juce::jmax (std::abs (sinYaw) + std::abs (cosYaw), tiny)),
      cosPitch (std::cos (juce::degreesToRadians (pitch))),
      sinPitch (std::sin (juce::degreesToRadians (pitch))),
      verticalScale (0.46f * area.getHeight()),
      baseLine (area.getBottom() - 0.18f * area.getHeight()),
      amplitudeScale (0.16f * area.getHeight() / juce::jmax (verticalScale, tiny)),
      centreX (area.getCentreX()),
      width (area.getWidth())
{
}

// Turns the floor by the yaw, then tilts it by the pitch. Nearness runs from 0 to 1 and narrows
// what is far away to 0.55 of the width. With both angles and the value at 0, the front edge lies
// on the base line, at 0.82 of the area's height, and the back edge 0.46 higher, at 0.36.
juce::Point<float> TerrainProjection::project (float across, float depth, float value) const noexcept
{
    constexpr float farWidth = 0.55f;
    const float x = (across * cosYaw - depth * sinYaw) * fit;
    const float z = (across * sinYaw + depth * cosYaw) * fit;
    const float height = value * amplitudeScale;
    const float nearness = juce::jlimit (0.0f, 1.0f, z * cosPitch - height * sinPitch + 0.5f);

    return { centreX + juce::jmap (nearness, farWidth, 1.0f) * x * width,
             baseLine - (1.0f - nearness + z * sinPitch + height * cosPitch) * verticalScale };
}

void projectWaveFrameToPath (const TerrainProjection& view, const float* values, int count, float depth, juce::Path& path)
{
    // A single value only starts a sub-path, so the division below is never by zero.
    if (count < 1)
        return;

    path.startNewSubPath (view.project (-0.5f, depth, values[0]));

    for (int i = 1; i < count; ++i)
        path.lineTo (view.project ((float) i / (float) (count - 1) - 0.5f, depth, values[i]));
}

void drawWavetableTerrain3D (juce::Graphics& g,
                             juce::Rectangle<float> area,
                             TerrainImageCache& cache,
                             int version,
                             bool large,
                             const float* data,
                             int frames,
                             int samples,
                             float yaw,
                             float pitch,
                             juce::Colour colour,
                             const float* currentFrame,
                             float currentDepth)
{
    const TerrainProjection view (area, yaw, pitch);
    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    // Rounded up, and at least one pixel each way, so the image is never empty.
    const juce::Rectangle pixels (juce::jmax (1, (int) std::ceil (area.getWidth() * scale)),
                                  juce::jmax (1, (int) std::ceil (area.getHeight() * scale)));

    // A new cache has an image without size, which never equals these bounds, so the first call
    // always paints.
    if (const TerrainImageCache wanted { {}, version, large, frames, yaw, pitch, colour };
        cache.image.getBounds() != pixels || ! showsTheSame (cache, wanted))
    {
        cache = wanted;
        // The canvas writes RGB pixels straight into memory, hence the fixed format and the
        // software image. It need not be cleared, as the sky fills it.
        cache.image = juce::Image (juce::Image::RGB, pixels.getWidth(), pixels.getHeight(), false, juce::SoftwareImageType());
        drawSky (cache.image);

        // The image has its own projection, in its own pixels, so the line width is scaled as
        // well. With fewer than two samples only the sky remains.
        if (samples > 1)
            drawFrames ({ cache.image, 0.6f * scale }, { pixels.toFloat(), yaw, pitch }, data, frames, samples, colour);
    }

    // Images are drawn with the current colour's opacity, so it has to be full here. The stroke
    // below uses the white too.
    g.setColour (juce::Colours::white);
    g.drawImage (cache.image, area);

    // Drawn on every call and kept out of the cached image, so it can move without the landscape
    // being painted again. It must hold as many values as a frame has samples.
    if (currentFrame != nullptr)
    {
        juce::Path current;
        projectWaveFrameToPath (view, currentFrame, samples, currentDepth, current);
        g.strokePath (current, juce::PathStrokeType (1.6f));
    }
}

} // namespace halcyne
