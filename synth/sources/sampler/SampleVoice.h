// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/sampler/SampleAdsr.h"
#include "synth/sources/sampler/SamplePlayback.h"
#include "synth/sources/sampler/SampleVoiceFilter.h"

namespace halcyne
{

/** What all voices of a bank share in one run, beside the PlaybackSettings. */
struct SampleVoiceSettings
{
    SampleAdsr::Settings amp, filter;
    SampleVoiceFilter::Mode filterMode = SampleVoiceFilter::Mode::lowPass;
    float cutoff = SampleVoiceFilter::highestCutoff;
    float resonance = 0.0f;
    float filterOctaves = 0.0f; // at the envelope's peak
    float keyTrack = 0.0f;
    float velocityExponent = 1.0f;
};

/** One note of a sample: a playhead, a filter and their two envelopes. It renders into a buffer of its own. */
class SampleVoice
{
public:
    struct Note
    {
        int number = -1;
        int semitonesFromRoot = 0;
        float velocity = 1.0f;
        float keyGain = 1.0f;
    };

    void prepare (double sampleRate, int maxBlockSize);

    /** Silence at once. */
    void reset() noexcept;

    /** A voice that still sounds goes on from its envelopes' levels. */
    void start (const Note&) noexcept;

    /** A note that ends before it has begun gets one run of its attack, or the short ones of drum machines would be lost. */
    void release() noexcept;

    /** Frees the voice. What it was playing dies away within a few milliseconds. */
    void stop() noexcept;

    /** The sample starts again, and the envelopes go on. */
    void rewind() noexcept;

    bool isActive() const noexcept { return ! ampEnvelope.isIdle(); }
    bool isAudible() const noexcept { return isActive() || declicker.isFading(); }
    const Note& getNote() const noexcept { return note; }
    double getPosition() const noexcept { return playback.getPosition(); }

    void render (const PlaybackSettings&, const SampleVoiceSettings&, int numSamples) noexcept;
    const float* getOutput (int channel) const noexcept { return output.getReadPointer (channel); }

private:
    static constexpr int declickSamples = 192;

    void shape (const SampleVoiceSettings&, float* left, float* right, int numSamples) noexcept;

    Note note;
    bool isStarting = false, releasesAfterStart = false;

    SampleAdsr ampEnvelope, filterEnvelope;
    SampleVoiceFilter filter;
    ControlClock clock;
    Declicker filterInput { declickSamples }, declicker { declickSamples };
    juce::AudioBuffer<float> output;
    SamplePlayback playback;
};

} // namespace halcyne
