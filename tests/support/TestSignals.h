// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

/** Stereo signals to feed into audio code, and measures of what comes out. */
namespace signals
{
using Signal = juce::AudioBuffer<float>;

Signal silence (int numSamples);

/** One sample at full level, then silence. */
Signal impulse (int numSamples);
Signal sine (double frequency, double sampleRate, int numSamples, float level = 0.5f);

/** White noise that is the same at every call and differs between the channels. */
Signal noise (int numSamples, float level = 0.5f);

/** The part from a position to the end. */
Signal from (const Signal&, int start);

/** The magnitude of the signal's spectrum at one frequency. Of an impulse response, it is the gain there. */
double magnitudeAt (const Signal&, double frequency, double sampleRate, int channel = 0);
double magnitudeInDecibels (const Signal&, double frequency, double sampleRate, int channel = 0);

float peak (const Signal&);

/** The sharpest bend between neighbouring samples: below 0.002 for a deep tone at half level, far above it for a click. */
float sharpestBend (const Signal&);
float rms (const Signal&, int channel = 0);

/** The largest difference between two signals of the same length. */
float difference (const Signal&, const Signal&);
bool isFinite (const Signal&);
} // namespace signals
