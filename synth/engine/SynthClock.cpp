// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthClock.h"

namespace halcyne
{

// Places the synthesiser's beats on the host's: startRun() takes the host's position as the
// anchor, then advance() cuts the run into spans that count samples from it. While the host
// stands, each span simply goes on from the last one's end.
void SynthClock::startRun (const SourceBlock& block, double sampleRate) noexcept
{
    if (block.isPlaying && ! playing)
        ++gridVersion;

    playing = block.isPlaying;
    tempo = block.tempo > 1.0 ? block.tempo : 120.0;
    beatsPerSample = tempo / (60.0 * sampleRate);
    runStart = block.ppqPosition;
    samplesIntoRun = 0;
}

bool SynthClock::willJump() const noexcept
{
    constexpr double jitter = 0.05; // of a host's position
    return playing != wasPlaying || (playing && position - jitter > now());
}

BeatSpan SynthClock::advance (int numSamples) noexcept
{
    constexpr double largestGap = 0.25;
    // Must come before the fields below change, as now() and willJump() read them. After an end at
    // 4.0, a host at 3.97 has not jumped; one at 3.9 has.
    BeatSpan span { now(), now() + numSamples * beatsPerSample, playing, willJump() };

    // A small gap is played, not skipped: nothing in it may get lost.
    if (wasPlaying && position > 0.0 && position < span.start && span.start - position < largestGap)
        span.start = position;

    wasPlaying = playing;
    position = span.end;
    samplesIntoRun += numSamples;
    return span;
}

void SynthClock::startPhrase() noexcept
{
    phraseStart = position;
    ++gridVersion;
}

} // namespace halcyne
