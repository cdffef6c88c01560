// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** How a wavetable's frames, one behind the other, fall onto the screen when seen from two angles, in degrees. */
struct TerrainProjection
{
    TerrainProjection (juce::Rectangle<float> area, float yaw, float pitch);

    /** Across and depth run from -0.5 (left, far) to 0.5; a value is a sample, -1..1. */
    juce::Point<float> project (float across, float depth, float value) const noexcept;

    float cosYaw, sinYaw;
    float fit; // keeps the turned floor within the width
    float cosPitch, sinPitch;
    float verticalScale, baseLine, amplitudeScale, centreX, width;
};

/** The frames as they were last painted, and what for. Each display owns one. */
struct TerrainImageCache
{
    juce::Image image;
    int version = 0;
    bool large = false;
    int frames = 0;
    float yaw = 0.0f, pitch = 0.0f;
    juce::Colour colour;
};

/** Appends one frame, of two samples or more, to a path. */
void projectWaveFrameToPath (const TerrainProjection&, const float* values, int count, float depth, juce::Path&);

/** Draws frames × samples values, frame after frame, as a landscape, and the current frame (or none) in white on top.
    The landscape is painted anew only when the version or the view has changed. */
void drawWavetableTerrain3D (juce::Graphics&,
                             juce::Rectangle<float> area,
                             TerrainImageCache&,
                             int version,
                             bool large,
                             const float* data,
                             int frames,
                             int samples,
                             float yaw,
                             float pitch,
                             juce::Colour,
                             const float* currentFrame,
                             float currentDepth);

} // namespace halcyne
