// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

/** An impulse response of two channels, at its own rate. */
struct ImpulseResponse
{
    juce::AudioBuffer<float> audio;
    double sampleRate = 44100.0;
    int preDelay = 0; // how many of the samples at its start are silence that shaping has added

    int length() const noexcept { return audio.getNumSamples(); }
};

/** What the knobs do to a response, in the order in which it is done. As it stands here, nothing. */
struct Shaping
{
    float offset = 0.0f; // the share that is skipped
    bool reverse = false;
    float size = 1.0f;    // length and pitch together
    float stretch = 1.0f; // length alone
    float warp = 0.0f;    // -1..1
    float decay = 1.0f;   // the share of the length after which it is 60 dB down
    float tiltDecibels = 0.0f;
    float preDelayMilliseconds = 0.0f;
};

/** The response as the knobs leave it: at least one sample, and at most 30 s. Slow, and it allocates. */
ImpulseResponse shapeImpulseResponse (ImpulseResponse, const Shaping&);

/** Fades the response out where what is left of its energy falls below -50 dB; at least 20 ms stay. */
void trimImpulseResponseTail (ImpulseResponse&);

/** The natural logarithm of the gain that a decay leaves at the end of the response. */
float decayExponent (float decay) noexcept;

/** From here on, the decay does nothing. */
inline constexpr float fullDecay = 0.99f;

} // namespace halcyne
