// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/ImageStretcher.h"

#include <array>

namespace halcyne
{

/** The last seconds of ten bands as ridges of light that run off to a point on the horizon. */
class LustreLandscape
{
public:
    static constexpr size_t numBands = 10, numFrames = 120;
    using Levels = std::array<float, numBands>;

    /** The newest stands in front; the oldest is dropped. */
    void push (const Levels&);

    bool isEmpty() const noexcept { return numSilentFrames >= numFrames; }

    /** Covers the whole area, with the night behind the ridges. */
    void paint (juce::Graphics&, juce::Rectangle<int> area);

private:
    /** What the bands add up to in one cell. */
    struct Light
    {
        float red = 0.0f, green = 0.0f, blue = 0.0f, cover = 0.0f;
    };

    juce::Rectangle<int> addGlowToRidge (size_t band, size_t age);
    void addRidgeToLights (size_t band, juce::Rectangle<int> cells);
    void fillCoarseImage();

    std::array<Levels, numFrames> history {}; // the newest first
    size_t numSilentFrames = numFrames;

    std::vector<float> ridge; // of one band, 0..1
    std::vector<Light> lights;
    juce::Image coarse, fine;
    ImageStretcher stretcher;
};

} // namespace halcyne
