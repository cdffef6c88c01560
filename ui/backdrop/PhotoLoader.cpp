// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/backdrop/PhotoLoader.h"

#include "resources/Pictures.h"

namespace halcyne
{

// Decodes one photo at a time and hands it to onLoaded. load() leaves a request and wakes run(),
// which decodes without holding the lock, stores the result and triggers handleAsyncUpdate(). The
// lock guards request, result and generation together; the last shows whether a load() or cancel()
// came in during the decoding.
PhotoLoader::PhotoLoader() : juce::Thread ("Halcyne Backdrop")
{
    startThread (juce::Thread::Priority::low);
}

PhotoLoader::~PhotoLoader()
{
    cancelPendingUpdate();
    signalThreadShouldExit();
    notify();
    stopThread (-1); // a picture takes some milliseconds
}

void PhotoLoader::load (int set, int index)
{
    {
        const std::lock_guard guard (lock);
        ++generation;
        request = Request { set, index };
        // An update already triggered for the old photo then finds nothing to deliver.
        result.reset();
    }

    notify();
}

void PhotoLoader::cancel()
{
    const std::lock_guard guard (lock);
    ++generation;
    request.reset();
    result.reset();
}

void PhotoLoader::run()
{
    while (! threadShouldExit())
    {
        std::optional<Request> next;
        int startedGeneration = 0;

        {
            const std::lock_guard guard (lock);
            next = std::exchange (request, {});
            startedGeneration = generation;
        }

        if (! next.has_value())
        {
            // A notify() that comes just before this is remembered, so no request is slept
            // through.
            wait (-1);
            continue;
        }

        auto photo = decode (*next);
        const std::lock_guard guard (lock);

        // If a second load() raises generation from 1 to 2 during the first decoding, that photo
        // is dropped and the loop takes up the second request.
        if (startedGeneration == generation)
        {
            result = std::move (photo);
            triggerAsyncUpdate();
        }
    }
}

void PhotoLoader::handleAsyncUpdate()
{
    std::optional<BackdropPhoto> photo;

    {
        const std::lock_guard guard (lock);
        // Taken out first, so that onLoaded runs without the lock and may itself call load() or
        // cancel().
        photo = std::exchange (result, {});
    }

    if (photo.has_value())
        juce::NullCheckedInvocation::invoke (onLoaded, *photo);
}

BackdropPhoto PhotoLoader::decode (const Request& request)
{
    const auto file = resources::pictures::backdropSets[(size_t) request.set].picture (request.index);
    const auto sharp = juce::ImageFileFormat::loadFrom (file.data, file.size);

    if (! sharp.isValid())
        return {};

    // Blurred at a quarter of the size: nobody sees the difference, and it takes a hundredth of the time.
    constexpr int shrinking = 4;
    constexpr int kernelSize = 5;
    constexpr float radius = 1.25f;
    auto small = sharp.rescaled (sharp.getWidth() / shrinking, sharp.getHeight() / shrinking);
    juce::ImageConvolutionKernel kernel (kernelSize);
    kernel.createGaussianBlur (radius);
    // Reads from a copy, as the blur needs neighbours that it would already have overwritten.
    kernel.applyToImage (small, small.createCopy(), small.getBounds());
    return { sharp, small };
}

} // namespace halcyne
