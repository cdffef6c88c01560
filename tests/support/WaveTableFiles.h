// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/MipSet.h"
#include "tests/support/AudioFileOnDisk.h"

/** Ready-made cycles: frame f is a sine of harmonic firstHarmonic + f. */
inline juce::AudioBuffer<float> makeSineFrames (int numFrames, int firstHarmonic = 1)
{
    constexpr int size = halcyne::waveFrameSize;
    juce::AudioBuffer<float> audio (1, numFrames * size);

    // i / size is a division of integers and gives the frame's number. The phase need not restart
    // with each frame: harmonics are whole numbers, so every frame begins at a multiple of a full
    // turn.
    for (int i = 0; i < audio.getNumSamples(); ++i)
        audio.setSample (0, i, 0.5f * (float) std::sin (juce::MathConstants<double>::twoPi * (firstHarmonic + i / size) * i / size));

    return audio;
}

inline void writeWaveTable (const juce::File& file, const juce::AudioBuffer<float>& audio, double sampleRate = 44100.0)
{
    file.getParentDirectory().createDirectory();
    // The temporary file object lives until the end of this statement, so its file is still there
    // to be copied.
    AudioFileOnDisk ("table.wav", audio, sampleRate).file.copyFileTo (file);
}
