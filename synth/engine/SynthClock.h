// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/AudioSource.h"
#include "synth/engine/SynthBasics.h"

namespace halcyne
{

/** The beats of one span. Each begins where the last one ended, unless the clock has jumped. */
struct BeatSpan
{
    double start = 0.0, end = 0.0;
    bool isPlaying = false;
    bool hasJumped = false; // the transport has started, stopped or gone back
};

/** The synthesiser's musical time, in beats: the host's while that plays, and running on by itself while it stands. */
class SynthClock
{
public:
    void startRun (const SourceBlock&, double sampleRate) noexcept;

    /** Moves on by a span. */
    BeatSpan advance (int numSamples) noexcept;

    /** The beat of the next sample. */
    double now() const noexcept { return playing ? runStart + samplesIntoRun * beatsPerSample : position; }

    bool isPlaying() const noexcept { return playing; }
    double getTempo() const noexcept { return tempo; }
    double getBeatsPerSample() const noexcept { return beatsPerSample; }

    /** What hasJumped will be for the next span. */
    bool willJump() const noexcept;

    /** While the host stands, synced LFOs, envelopes and grains count from the first key after a rest. */
    void startPhrase() noexcept;
    bool isInChordWindow() const noexcept { return ! playing && juce::isPositiveAndBelow (position - phraseStart, 0.05); }
    GridPlace getGrid() const noexcept { return { playing ? now() : position - phraseStart, beatsPerSample, gridVersion }; }

private:
    bool playing = false, wasPlaying = false;
    double tempo = 120.0, beatsPerSample = 0.0;
    double runStart = 0.0;
    int samplesIntoRun = 0;
    double position = 0.0; // where the last span ended
    double phraseStart = 0.0;
    juce::uint32 gridVersion = 0;
};

} // namespace halcyne
