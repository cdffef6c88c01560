// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/neural/NeuralModel.h"
#include "engines/dynamics/LinearFade.h"
#include "plugin/services/HandOver.h"

namespace halcyne
{

/** The place of an engine's neural model: it loads one, remembers where from, and plays it.

    A model stays until another has been loaded, or a state names one that can't be; any other load that fails changes
    nothing that is heard. One model fades out before the next fades in.
*/
class NeuralModelSlot
{
public:
    /** The most samples that process() takes. */
    static constexpr int chunkLength = 256;
    using Chunk = std::array<float, chunkLength>;

    // For any thread but the audio thread.

    /** A failure's text is meant for the user. */
    juce::Result loadModel (const juce::File&);

    /** Of the model that plays; empty without one. */
    juce::String getModelName() const;
    bool hasModel() const { return models.get() != nullptr; }
    juce::File getLastFolder() const;

    /** An object, to which an engine may add. */
    juce::var getState() const;
    void setState (const juce::var&);

    // For the audio thread.

    void prepare (double sampleRate) noexcept;
    void reset() noexcept;

    /** Says whether the model should be heard. True while it is, in part at least: then call process() for the chunk. */
    bool startChunk (bool isWanted) noexcept;

    /** Runs the model in place, and tells for each sample how much of it belongs into the engine's sound, 0..1. */
    void process (Chunk& samples, Chunk& shares, int numSamples) noexcept;

private:
    HandOver<nam::DSP> models;
    LinearFade share;
    bool isStarting = true;

    juce::CriticalSection textLock; // hosts save and restore on threads of their own
    juce::String modelName, modelPath;
    juce::File lastModelDir;
};

} // namespace halcyne
