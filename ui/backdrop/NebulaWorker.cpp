// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/backdrop/NebulaWorker.h"

#include "ui/backdrop/Nebula.h"

namespace halcyne
{

namespace
{
// Keeps a cloud picture ready that fits the screen. advance() only moves atomic clocks;
// prepareNextPicture() wakes run(), which makes a picture in back and swaps it with front under
// frontLock. paint() draws front and stores the size it wants for the next one. The keys, the
// stretcher and back are left to the worker once it has started, so they need no lock.
juce::Image makeImage (int width, int height)
{
    return { juce::Image::RGB, width, height, false, juce::SoftwareImageType() };
}

/** True when it had to be made anew. */
bool giveSize (juce::Image& image, int width, int height)
{
    if (image.getWidth() == width && image.getHeight() == height)
        return false;

    image = makeImage (width, height);
    return true;
}
} // namespace

NebulaWorker::NebulaWorker() : juce::Thread ("Halcyne Nebula"), width (nebula::width), height (nebula::height)
{
    front = makeImage (nebula::width, nebula::height);
    nebula::render (front, 0.0f, 0.0f);
    // Images share their pixels when assigned, so each key gets a real copy that can be rendered
    // over on its own.
    older.small = front.createCopy();
    newer.small = front.createCopy();
    // Started last, because run() uses the keys set up above.
    startThread (juce::Thread::Priority::low);
}

NebulaWorker::~NebulaWorker()
{
    signalThreadShouldExit();
    notify();
    stopThread (-1); // one picture takes some milliseconds
}

void NebulaWorker::advance (float level, bool isResting)
{
    constexpr float paletteStep = 0.0025f;
    time = time + (juce::jmin (1.0f, 2.0f * level) * 0.4f + 1.0f) * timePerTick;
    // Wraps at 5, so a full round of palettes takes 2000 ticks.
    paletteTime = std::fmod (paletteTime + paletteStep, (float) nebula::numPalettes);
    // Taken over only with the next key, so a blend under way keeps its pace.
    ticksForNextKey = isResting ? restingTicksPerKey : ticksPerKey;
    ++ticksSinceKey;
}

void NebulaWorker::paint (juce::Graphics& g, juce::Rectangle<int> area)
{
    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    width = juce::jmax (1, juce::roundToInt (scale * (float) area.getWidth()));
    height = juce::jmax (1, juce::roundToInt (scale * (float) area.getHeight()));

    const std::lock_guard guard (frontLock);

    if (front.getWidth() == width && front.getHeight() == height)
    {
        g.drawImageTransformed (front, juce::AffineTransform::scale (1.0f / scale));
        return;
    }

    g.drawImage (front, area.toFloat());
    notify();
}

void NebulaWorker::run()
{
    while (wait (-1) && ! threadShouldExit())
    {
        makePicture();
        const std::lock_guard guard (frontLock);
        std::swap (front, back);
    }
}

void NebulaWorker::makePicture()
{
    // Read once, so that both keys and back agree even if paint() changes the size meanwhile.
    const int wantedWidth = width, wantedHeight = height;
    const bool needsKey = ticksSinceKey >= ticksToBlend;

    if (needsKey)
    {
        ticksSinceKey = 0;
        ticksToBlend = ticksForNextKey;
        // The key just reached becomes the start of the next blend, so the clouds don't jump; the
        // outdated one is rendered over.
        std::swap (older, newer);
        nebula::render (newer.small, time, paletteTime);
    }

    for (auto* key : { &older, &newer })
        if (giveSize (key->large, wantedWidth, wantedHeight) || (needsKey && key == &newer))
            stretcher.stretch (key->small, key->large);

    giveSize (back, wantedWidth, wantedHeight);
    // 3 of 8 ticks blend by 0.375. The limit covers ticks that advance() adds during a slow
    // render.
    blendImages (older.large, newer.large, juce::jmin (1.0f, (float) ticksSinceKey / (float) ticksToBlend), back);
}

} // namespace halcyne
