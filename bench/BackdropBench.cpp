// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/ImageStretcher.h"
#include "ui/backdrop/Nebula.h"
#include "ui/backdrop/StarField.h"

#include <benchmark/benchmark.h>

using namespace halcyne;

// Times the drawing of a backdrop: a frame of clouds, a frame of stars, and the scaling of a cloud
// picture to 2500 by 930 pixels. The images are software images, drawn in memory, so no display is
// needed. Images and objects are made before the loops, which keeps their cost out of the times.
static void nebulaFrame (benchmark::State& state)
{
    juce::Image image (juce::Image::RGB, nebula::width, nebula::height, true, juce::SoftwareImageType());
    float time = 0.0f;

    // A new time in each pass keeps the clouds from being one still picture.
    for (auto _ : state)
        nebula::render (image, time += 0.012f, 1.5f);
}
BENCHMARK (nebulaFrame)->Unit (benchmark::kMillisecond);

static void starFrame (benchmark::State& state)
{
    juce::Image image (juce::Image::RGB, 1300, 500, true, juce::SoftwareImageType());
    juce::Graphics g (image);
    StarField stars;

    for (auto _ : state)
    {
        stars.advance (0.5f);
        stars.paint (g, image.getBounds().toFloat());
    }
}
BENCHMARK (starFrame)->Unit (benchmark::kMillisecond);

static void stretchClouds (benchmark::State& state)
{
    juce::Image clouds (juce::Image::RGB, nebula::width, nebula::height, true, juce::SoftwareImageType());
    juce::Image picture (juce::Image::RGB, 2500, 930, true, juce::SoftwareImageType());
    ImageStretcher stretcher;

    for (auto _ : state)
        stretcher.stretch (clouds, picture);
}
BENCHMARK (stretchClouds)->Unit (benchmark::kMillisecond);
