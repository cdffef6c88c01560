// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/WaveTerrain.h"

namespace halcyne
{

namespace
{
constexpr float tiny = 0.0001f;

bool showsTheSame (const TerrainImageCache& a, const TerrainImageCache& b)
{
    return a.version == b.version && a.large == b.large && a.frames == b.frames && a.colour == b.colour
           && std::abs (a.yaw - b.yaw) < tiny && std::abs (a.pitch - b.pitch) < tiny;
}

/** From the back to the front, ever brighter. */
void drawFrames (juce::Graphics& g, const TerrainProjection& view, const float* data, int frames, int samples, juce::Colour colour)
{
    const bool firstIsFarthest = view.cosYaw * view.cosPitch >= 0.0f;
    juce::Path path;

    for (int rank = 0; rank < frames; ++rank)
    {
        const int frame = firstIsFarthest ? rank : frames - 1 - rank;
        const float nearness = frames > 1 ? (float) rank / (float) (frames - 1) : 1.0f;
        const float depth = frames > 1 ? (float) frame / (float) (frames - 1) - 0.5f : 0.0f;

        path.clear();
        projectWaveFrameToPath (view, data + (size_t) frame * (size_t) samples, samples, depth, path);
        g.setColour (juce::Colour (0xff0a0d12).interpolatedWith (colour, 0.8f + 0.2f * nearness).withAlpha (juce::jmin (1.0f, 0.45f + 0.55f * nearness)));
        g.strokePath (path, juce::PathStrokeType (0.6f));
    }
}
} // namespace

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
    const juce::Rectangle pixels (juce::jmax (1, (int) std::ceil (area.getWidth() * scale)),
                                  juce::jmax (1, (int) std::ceil (area.getHeight() * scale)));

    if (const TerrainImageCache wanted { {}, version, large, frames, yaw, pitch, colour };
        cache.image.getBounds() != pixels || ! showsTheSame (cache, wanted))
    {
        cache = wanted;
        cache.image = juce::Image (juce::Image::ARGB, pixels.getWidth(), pixels.getHeight(), true);

        juce::Graphics picture (cache.image);
        picture.addTransform (juce::AffineTransform::translation (-area.getPosition()).scaled (scale));

        if (samples > 1)
            drawFrames (picture, view, data, frames, samples, colour);
    }

    g.setGradientFill (juce::ColourGradient::vertical (juce::Colours::black, juce::Colour (0xff011062), area));
    g.fillRect (area);
    g.setColour (juce::Colours::white);
    g.drawImage (cache.image, area);

    if (currentFrame != nullptr)
    {
        juce::Path current;
        projectWaveFrameToPath (view, currentFrame, samples, currentDepth, current);
        g.strokePath (current, juce::PathStrokeType (1.6f));
    }
}

} // namespace halcyne
