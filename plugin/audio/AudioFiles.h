// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_formats/juce_audio_formats.h>

#include <limits>

namespace halcyne
{

/** Audio from outside, made safe to play: two channels (mono is on both), finite, and with no peak above 1. */
struct LoadedAudio
{
    juce::AudioBuffer<float> audio;
    double sampleRate = 0.0;

    int channelsInFile = 0;
    juce::int64 framesInFile = 0; // before any limit

    juce::String error; // for the user; empty on success

    bool ok() const noexcept { return error.isEmpty(); }
    bool isTruncated() const noexcept { return ok() && framesInFile > audio.getNumSamples(); }
};

/** How much is read at most. The rest is left out, and isTruncated() says so. */
struct AudioLimit
{
    double seconds = 600.0;
    int frames = std::numeric_limits<int>::max();
};

/** Reads WAV, AIFF, FLAC, Ogg or MP3. Rates outside 1,000 to 768,000 Hz, more than 64 channels and samples of less than 8 or
    more than 32 bits are refused, and a lack of memory is a failed load. Any thread but the audio thread. */
LoadedAudio readAudioFile (const juce::File&, AudioLimit = {});

/** The same checks for a reader that is open already. */
LoadedAudio readAudio (juce::AudioFormatReader&, AudioLimit = {});

/** Writes the first channels as a WAV file of 24 bits, whole or not at all. */
bool writeWav (const juce::AudioBuffer<float>&, int numChannels, double sampleRate, juce::OutputStream&);

/** Sets what is not finite to 0 and scales a peak above 1 down, so that writing whole numbers cannot clip. */
void fitToFullScale (juce::AudioBuffer<float>&);

/** The audio at another rate, by Lagrange interpolation. */
juce::AudioBuffer<float> resampled (const juce::AudioBuffer<float>&, double fromRate, double toRate);

} // namespace halcyne
