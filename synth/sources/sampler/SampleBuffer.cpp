// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SampleBuffer.h"

namespace halcyne
{

namespace
{
constexpr double sameRateWithin = 0.1; // Hz
constexpr float normalPeak = 0.99f;
constexpr float silentPeak = 0.0001f;
constexpr const char* outOfMemory = "Not enough memory for this audio file.";

// One gain for all channels, so their balance stays: a peak of 0.33 is raised by 3. Near silence
// is left alone, which also avoids dividing by 0, and louder peaks are not lowered.
void normalise (juce::AudioBuffer<float>& audio)
{
    if (const float peak = audio.getMagnitude (0, audio.getNumSamples()); peak > silentPeak && peak < normalPeak)
        audio.applyGain (normalPeak / peak);
}
} // namespace

// The initialisers read members set before them, so the order of declaration matters: detected
// needs name, and isMono needs recording. Two channels are required.
SampleBuffer::SampleBuffer (AudioText::Pointer recordingToUse, const juce::String& nameToUse, float tempoHint)
    : recording (std::move (recordingToUse)),
      name (nameToUse),
      detected (parseSampleFileNameTempoKey (name)),
      isMono (std::memcmp (getChannel (0).data(), getChannel (1).data(), getChannel (0).size_bytes()) == 0)
{
    if (detected.bpm <= 0.0f)
        detected.bpm = estimateBpmFromLength (getSeconds(), tempoHint);
}

DecodeResult readSampleFile (const juce::File& file, double hostRate, float tempoHint)
try
{
    auto loaded = readAudioFile (file);
    const bool truncated = loaded.isTruncated();

    if (! loaded.ok())
        return { .message = loaded.error };

    // A host rate of 0 skips this. The new rate must be stored too, as the sample's length in
    // seconds is worked out from it.
    if (hostRate > 0.0 && std::abs (loaded.sampleRate - hostRate) > sameRateWithin)
    {
        loaded.audio = resampled (loaded.audio, loaded.sampleRate, hostRate);
        loaded.sampleRate = hostRate;
    }

    // After resampling, which can shift the peak.
    normalise (loaded.audio);
    auto recording = AudioText::encode (std::move (loaded.audio), loaded.sampleRate);

    if (recording == nullptr)
        return { .message = outOfMemory };

    return { std::make_shared<SampleBuffer> (std::move (recording), file.getFileNameWithoutExtension(), tempoHint), truncated };
}
catch (const std::bad_alloc&)
{
    // Also reached when reading, resampling or creating the buffer runs out of memory.
    return { .message = outOfMemory };
}

} // namespace halcyne
