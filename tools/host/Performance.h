// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "Options.h"

#include <juce_audio_processors/juce_audio_processors.h>

/** The audio and the notes that the options name, at one rate, played to a plug-in block by block. */
class Performance
{
public:
    explicit Performance (const Options&);

    double getRate() const noexcept { return rate; }
    int getBlockSize() const noexcept { return blockSize; }

    /** Plays it once, as fast as it goes, and writes what comes out. */
    void render (juce::AudioPluginInstance&, const juce::File&) const;

    /** Plays it over and over, at its own pace, while the function runs. */
    void loopDuring (juce::AudioPluginInstance&, const std::function<void()>&) const;

private:
    /** Keeps a plug-in ready to play. */
    class Player;

    double rate = 0.0;
    int blockSize = 0, length = 0;
    bool hasSidechain = false;
    juce::AudioBuffer<float> mainInput, sidechain;
    juce::MidiBuffer notes;
};
