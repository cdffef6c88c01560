// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/neural/NeuralModelSlot.h"

#include "plugin/services/SavedPaths.h"

namespace halcyne
{

namespace
{
// Loads a neural model from a file, hands it over to the audio thread through models, and fades it
// in and out there. For each chunk the audio thread calls startChunk(), and process() only if that
// returned true. Name, path and folder are guarded by textLock, which the audio thread's methods
// don't take.
constexpr double fadeSeconds = 0.01;
constexpr auto pathKey = "namModelPath", folderKey = "lastNamDir";
} // namespace

juce::Result NeuralModelSlot::loadModel (const juce::File& file)
{
    try
    {
        // Read before the lock is taken, so a slow file holds up nobody who asks for the name or
        // the state. If this throws, the old model and its texts are still untouched.
        std::shared_ptr model = nam::get_dsp (file);

        const juce::ScopedLock held (textLock);
        models.set (std::move (model));
        modelName = file.getFileNameWithoutExtension();
        modelPath = file.getFullPathName();
        lastModelDir = file.getParentDirectory();
        return juce::Result::ok();
    }
    catch (const std::exception& error)
    {
        return juce::Result::fail (juce::String::fromUTF8 (error.what()));
    }
    catch (...)
    {
        return juce::Result::fail ("Unknown exception");
    }
}

juce::String NeuralModelSlot::getModelName() const
{
    const juce::ScopedLock held (textLock);
    return modelName;
}

juce::File NeuralModelSlot::getLastFolder() const
{
    const juce::ScopedLock held (textLock);
    return lastModelDir;
}

juce::var NeuralModelSlot::getState() const
{
    const juce::ScopedLock held (textLock);
    auto state = std::make_unique<juce::DynamicObject>();

    if (modelPath.isNotEmpty())
        state->setProperty (pathKey, modelPath);

    if (lastModelDir.isDirectory())
        state->setProperty (folderKey, lastModelDir.getFullPathName());

    return state.release();
}

void NeuralModelSlot::setState (const juce::var& state)
{
    const auto path = state[pathKey].toString();
    const auto folder = savedPaths::absolute (state[folderKey].toString());

    {
        // The saved folder goes in first, because a load that succeeds below replaces it with the
        // model's own folder.
        const juce::ScopedLock held (textLock);

        if (folder.isDirectory())
            lastModelDir = folder;
    }

    if (const auto file = savedPaths::absolute (path); file.existsAsFile() && loadModel (file).wasOk())
        return;

    // Reached with an empty path, a file that is gone or a load that failed. An empty path, or the
    // one already held, leaves the present model in place.
    const juce::ScopedLock held (textLock);

    // The model's drive may only be away, and the next save must not lose it. Until then no other one stands in for it.
    if (path.isNotEmpty() && path != modelPath)
    {
        models.set (nullptr);
        modelName = {};
        modelPath = path;
    }
}

//==============================================================================
void NeuralModelSlot::prepare (double sampleRate) noexcept
{
    share.prepare (fadeSeconds, sampleRate);
    reset();
}

void NeuralModelSlot::reset() noexcept
{
    share.reset();
    isStarting = true;
}

bool NeuralModelSlot::startChunk (bool isWanted) noexcept
{
    // Models are exchanged only here, at a start or with the share at 0, so a change makes no
    // click.
    const bool isUnheard = std::exchange (isStarting, false) || share.restsAt (0.0f);

    if (isUnheard)
        models.take();

    // A waiting model makes the share aim at 0. The old one fades out, and the first chunk that
    // finds the share at rest takes the new one.
    const bool shouldPlay = isWanted && models.current() != nullptr && ! models.isWaiting();

    if (shouldPlay && isUnheard)
        models.current()->reset(); // what it remembers is old

    share.aim (shouldPlay ? 1.0f : 0.0f);
    return ! share.restsAt (0.0f);
}

void NeuralModelSlot::process (Chunk& samples, Chunk& shares, int numSamples) noexcept
{
    // The model is used without a check for null, so startChunk() must have returned true for this
    // chunk.
    models.current()->process (samples.data(), samples.data(), numSamples);
    std::generate_n (shares.begin(), numSamples, [this] { return share.next(); });
}

} // namespace halcyne
