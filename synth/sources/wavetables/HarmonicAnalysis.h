// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/MipSet.h"

namespace halcyne
{

float findPeak (const WaveFrame&);

/** The fundamental of a sound between 60 and 1,000 Hz, by Schroeder's harmonic product spectrum; 0 when it is too short. */
double estimateFundamentalHz (std::span<const float> samples, double sampleRate);

/** A sound as a wavetable: every few milliseconds its harmonics are measured and built into one cycle. */
struct HarmonicAnalysis
{
    WaveFrames framesLeft, framesRight; // at most 1,024; none when the sound has fewer than 4,096 samples
};

HarmonicAnalysis analyseHarmonicFrames (std::span<const float> left, std::span<const float> right, double sampleRate, int note);

} // namespace halcyne
