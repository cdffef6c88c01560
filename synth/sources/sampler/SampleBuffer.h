// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/audio/AudioText.h"
#include "synth/sources/sampler/SampleNames.h"

#include <span>

namespace halcyne
{

/** A loaded sample and what is known of it. It never changes, so voices, views and savers share it without a lock. */
struct SampleBuffer
{
    /** Where the name gives no tempo, the length may: the hint is the tempo to come nearest to. */
    SampleBuffer (AudioText::Pointer, const juce::String& name, float tempoHint);

    int getNumSamples() const noexcept { return recording->numFrames(); }
    double getSampleRate() const noexcept { return recording->sampleRate(); }
    double getSeconds() const noexcept { return getNumSamples() / getSampleRate(); }

    std::span<const float> getChannel (int index) const noexcept
    {
        return { recording->audio().getReadPointer (index), (size_t) getNumSamples() };
    }

    AudioText::Pointer recording;
    juce::String name;
    SampleNameInfo detected;
    bool isMono; // both channels are the same, so one need be played
};

/** The note that plays a sample at its own pitch unless the user says otherwise: the one in its name, or middle C. */
inline int getDetectedRoot (const SampleBuffer* sample) noexcept
{
    return sample != nullptr && sample->detected.rootNote >= 0 ? sample->detected.rootNote : 60;
}

struct DecodeResult
{
    std::shared_ptr<const SampleBuffer> sample {};
    bool truncated = false;
    juce::String message {}; // why there is no sample

    bool ok() const noexcept { return sample != nullptr; }
};

/** Reads a file, brings it to the host's rate (0: keeps its own) and raises its peak to just below full scale. */
DecodeResult readSampleFile (const juce::File&, double hostRate, float tempoHint);

} // namespace halcyne
