// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthDriver.h"

#include "synth/sources/KeyZone.h"

namespace halcyne
{

using Kind = QueuedNoteEvent::Kind;

// Takes each run of samples through in spans short enough that nothing has to change within one.
// Events wait in a queue between nextEvent and numEvents, and renderBlock plays those that are
// due, lets findSpan choose the next length, moves the clock and the players on, starts a tick
// where one is due and renders. The snapshot is what ties this together: events and the keeper
// write it, and the voices read it. The buffer sized in prepare bounds each run, so prepare comes
// before any rendering.
SynthDriver::SynthDriver (const SourceServices& services, const ParameterSet& parameters, SynthDisplay& displayToFeed)
    : pool (services.voicePool), display (displayToFeed), keeper (services, parameters, snapshot), feed (display, snapshot, voices.voices)
{
}

// The expression and the pedal are cleared after reset(), not before: reset() still plays waiting
// controller events, which would otherwise bring old values back.
void SynthDriver::prepare (double sampleRate, int maxBlockSize)
{
    output.setSize ((int) VoiceAmplifier::numOutputs, maxBlockSize);
    keeper.prepare (sampleRate, maxBlockSize);
    voices.prepare (sampleRate);
    display.sampleRate = sampleRate;
    output.clear();
    reset();
    snapshot.expression = {};
    voices.setSustainPedal (false);
}

void SynthDriver::reset() noexcept
{
    voices.reset();

    // Waiting notes are dropped, but the pedal and the controllers are played, so they end where
    // they were last queued. The comparison relies on bend and all that follows it in Kind being
    // controllers.
    for (const auto& event : std::span (events).first (numEvents).subspan (nextEvent))
        if (event.kind == Kind::pedal || event.kind >= Kind::bend)
            play (event);

    numEvents = nextEvent = 0;
    // The first span after a reset then begins with a tick, which tells the voices that no samples
    // have elapsed.
    isTickDue = true;
    tickPosition = 0;
    keeper.reset();
    forgetKeys();

    for (auto& player : players)
        player->reset();
}

//==============================================================================
void SynthDriver::queue (const QueuedNoteEvent& event) noexcept
{
    // Better all of them early than one of them out of order.
    if (numEvents == events.size())
        playEventsBefore (std::numeric_limits<int>::max());

    // What passes here is used as an index without another check: the channel less one into the
    // expression, the note into the 128 keys. A value that is not a number has to stop here too,
    // since std::clamp would let it through.
    if (event.channel >= 1 && event.channel <= numMidiChannels && juce::isPositiveAndBelow (event.note, 128) && std::isfinite (event.value))
        events[numEvents++] = event;
}

// Plays what lies strictly before the sample and stops at the first later event, so the queue has
// to be in order. The array fills from its start again once nothing is waiting.
void SynthDriver::playEventsBefore (int sample) noexcept
{
    while (nextEvent < numEvents && events[nextEvent].sampleOffset < sample)
        play (events[nextEvent++]);

    if (nextEvent == numEvents)
        numEvents = nextEvent = 0;
}

void SynthDriver::play (const QueuedNoteEvent& event) noexcept
{
    auto& expression = snapshot.expression[(size_t) event.channel - 1];

    switch (event.kind)
    {
        case Kind::noteOn:
            return noteOn (event);
        case Kind::noteOff:
            return noteOff (event);
        case Kind::startVoice:
            return voices.startVoice ({ event.note, event.channel, event.value }, NoteOrigin::played);
        case Kind::releaseVoices:
            return voices.releaseVoices (event.note, event.channel, 0.0f, NoteOrigin::played);
        case Kind::pedal:
            return voices.setSustainPedal (event.value > 0.0f);
        case Kind::notePressure:
            return voices.setNotePressure (event.note, event.channel, event.value);
        case Kind::bend:
            expression.bend = std::clamp (event.value, -1.0f, 1.0f);
            return;
        case Kind::pressure:
            expression.pressure = synthMath::clamp01 (event.value);
            return;
        case Kind::timbre:
            expression.timbre = synthMath::clamp01 (event.value);
            return;
        case Kind::transportStop:
            return voices.fadeOutAllVoices();
        case Kind::releaseAll:
        case Kind::fadeOutAll:
            break;
    }

    // Both ways to end everything arrive here: the players are told, the keys are forgotten, and
    // only the last step differs, a fade or an ordinary release.
    for (auto& player : players)
        player->allNotesOff();

    forgetKeys();

    if (event.kind == Kind::fadeOutAll)
        voices.fadeOutAllVoices();
    else
        voices.releaseAllVoices();
}

void SynthDriver::noteOn (const QueuedNoteEvent& event) noexcept
{
    const auto knobs = snapshot.getKnobs();
    const auto& names = snapshot.names;
    const auto gain =
        KeyZone { knobs.whole (names.keyLow), knobs.whole (names.keyHigh), (KeyZone::Mode) knobs.whole (names.keyMode) }.gainOf (
            event.note);

    // A key outside the zone leaves no trace: it is not shown, sets no star values and reaches no
    // player.
    if (! gain.has_value())
        return;

    const SynthNote note { event.note, event.channel, synthMath::clamp01 (event.value), *gain };
    playedKeys.downSince[(size_t) note.note] = clock.now();
    playedKeys.setStarNote (note.note, note.velocity);
    showKey (note.note, true);

    // With the clock stopped, a key struck while nothing is held begins a phrase. This is asked
    // before the players and the voices get the note, or they would already be holding it.
    if (! clock.isPlaying() && ! voices.holdsNotes() && std::ranges::none_of (players, [] (auto& player) { return player->holdsKeys(); }))
        clock.startPhrase();

    // Fetched after startPhrase, so that the players and the voice below begin against the clock
    // as it stands now.
    snapshot.grid = clock.getGrid();
    auto origin = NoteOrigin::played;

    // Every player hears the key, even after one has claimed it. The origin then decides which
    // oscillators sound, and where that mask is 0 no voice starts.
    for (auto& player : players)
        if (player->keyDown (note, clock.now()))
            origin = NoteOrigin::playedWhileSequencing;

    if (snapshot.oscillatorsOf[(size_t) origin] != 0)
        voices.startVoice (note, origin);
}

// There is no key zone here, so a key struck before the zone was moved can still be released. The
// gate counts only lengths between 0 and 64 beats; one beat gives a star gate of 0.5, and two or
// more give 1.
void SynthDriver::noteOff (const QueuedNoteEvent& event) noexcept
{
    if (const auto since = std::exchange (playedKeys.downSince[(size_t) event.note], std::nullopt))
        if (const double beats = clock.now() - *since; beats > 0.0 && beats < 64.0)
            playedKeys.setStarGate (beats);

    showKey (event.note, false);
    bool isLatched = false;

    // The call stands to the right of |=, so each player hears the key rise. If one of them
    // latches it, the voices started while sequencing go on, while those simply played are
    // released either way.
    for (auto& player : players)
        isLatched |= player->keyUp (event.note, event.channel, clock.now());

    voices.releaseVoices (event.note, event.channel, event.value, NoteOrigin::played);

    if (! isLatched)
        voices.releaseVoices (event.note, event.channel, event.value, NoteOrigin::playedWhileSequencing);
}

void SynthDriver::forgetKeys() noexcept
{
    playedKeys.downSince = {};
    display.heldKeys = {};
}

// One bit for each key, in words of 64: note 70 is bit 6 of word 1.
void SynthDriver::showKey (int note, bool isDown) noexcept
{
    auto& word = display.heldKeys[(size_t) note / 64];
    const auto bit = juce::uint64 { 1 } << note % 64;
    word = isDown ? word | bit : word & ~bit;
}

//==============================================================================
void SynthDriver::renderBlock (const SourceBlock& block) noexcept
{
    const juce::ScopedNoDenormals noDenormals;
    const int numSamples = std::min (block.numSamples, output.getNumSamples());
    startRun (block);

    for (int position = 0; position < numSamples;)
    {
        // One past the position, so that an event on this very sample is played before the sample
        // is rendered.
        playEventsBefore (position + 1);
        const auto limit = findSpan (position, numSamples);
        // The grid is taken before the clock advances, and so belongs to the span's first sample.
        keeper.startSpan (clock.getGrid(), position, limit.numSamples);

        const auto beats = clock.advance (limit.numSamples);
        voices.moveStartBeats (beats);

        for (auto& player : players)
            player->play (beats);

        // Asked after the players, which may just have started voices. A voice is updated only in
        // startTick, so a new one must not wait for the next regular tick.
        if (voices.takeHasStartedVoices() || isTickDue)
            startTick();

        // Set after startTick, which puts tickPosition back to 0.
        snapshot.span = { tickPosition, limit.numSamples };
        renderSpan (position);

        position += limit.numSamples;
        tickPosition += limit.numSamples;
        isTickDue = limit.endsAtEvent || tickPosition == SynthTick::length;
    }

    // Events beyond the last rendered sample are played now, since their offsets would mean
    // nothing in the next run.
    playEventsBefore (std::numeric_limits<int>::max());
    feed.endRun (numSamples);
}

void SynthDriver::startRun (const SourceBlock& block) noexcept
{
    // The clock goes first because the tempo is read from it below. A tick that is already due
    // stays due, hence the |=.
    clock.startRun (block, snapshot.sampleRate);
    isTickDue |= keeper.startRun (block, clock.getTempo(), std::ranges::any_of (voices.voices, &SynthVoice::isActive));
    voices.voiceCap = keeper.getVoiceCap();
    display.hostBpm = clock.getTempo();
    numSplits = 0;

    for (auto& player : players)
        player->startRun (block);
}

// Starts from what is left of the run or the tick, whichever is shorter, and shortens that for
// notes, LFO steps and players. At position 40 with 64 samples possible, a note at 70 gives 30.
// Once the splits are used up, the events within the length are played at its start instead:
// early, but in order.
SpanLimit SynthDriver::findSpan (int position, int numSamples) noexcept
{
    constexpr int maxSplits = 32; // each may cost a tick
    isTickDue |= voices.takeHasStartedVoices();
    int length = std::min (numSamples - position, SynthTick::length - (isTickDue ? 0 : tickPosition));

    const auto end = events.begin() + (long) numEvents;
    const auto next = std::find_if (events.begin() + (long) nextEvent, end, [] (auto& event) { return event.kind < Kind::bend; });

    if (next != end && next->sampleOffset < position + length)
    {
        if (next->sampleOffset > position && ++numSplits <= maxSplits)
            length = next->sampleOffset - position;
        else
            playEventsBefore (position + length);
    }

    SpanLimit limit { length };

    // A step exactly at the end counts as well, since the next span then has to begin with a tick.
    if (const int toStep = keeper.getSamplesUntilLfoStep (clock.getGrid()); toStep <= length)
        limit = { toStep, true };

    for (auto& player : players)
        player->limitSpan (limit);

    // At least 1, or renderBlock would never advance; at most length, so that no player can push
    // the span past a tick or an event.
    limit.numSamples = std::clamp (limit.numSamples, 1, length);
    return limit;
}

void SynthDriver::startTick() noexcept
{
    // The samples the last tick really lasted, which is less than a full tick if an event cut it
    // short.
    const int elapsed = std::exchange (tickPosition, 0);
    const bool wasSilent = ! std::exchange (hasSounded, false);

    // The keeper goes first, as the level and the voices below read the snapshot it keeps. The
    // level is squared: a knob at half gives 0.25, about -12 dB.
    keeper.startTick (elapsed, findNewestVoice (voices.voices));
    voices.keepHeadroom();
    outputGain.aim (juce::square (snapshot.getKnobs().share (snapshot.names.outputLevel)), { elapsed, wasSilent });

    for (auto& voice : voices.voices)
        if (voice.isActive())
            voice.update (snapshot, elapsed);
}

void SynthDriver::renderSpan (int position) noexcept
{
    std::array<SynthVoice*, numSynthVoices> active;
    size_t numActive = 0;
    int cost = 0;

    for (auto& voice : voices.voices)
    {
        if (voice.isActive())
        {
            active[numActive++] = &voice;
            cost += voice.getCost();
        }
    }

    hasSounded |= numActive > 0;
    keeper.renderAir (std::span (active).first (numActive));

    // Waking a worker takes as long as some plain voices do, so each gets a good share or none.
    constexpr int leastWork = 32 * SynthTick::length;
    // In a full tick, a cost of 100 gives 100 / 32 = 3 groups, though never more than there are
    // voices or mixes. Without voices one empty group remains, which still clears the first mix.
    const auto numGroups = std::clamp (
        (size_t) (cost * snapshot.span.length / leastWork), size_t (1), std::clamp (numActive, size_t (1), maxGroups));

    // Neighbouring groups share a boundary, so each voice is rendered once: 10 voices in 3 groups
    // become 0-2, 3-5 and 6-9. Each group writes a mix of its own.
    auto renderGroup = [&] (int group) {
        const size_t first = numActive * (size_t) group / numGroups, end = numActive * (size_t) (group + 1) / numGroups;
        renderVoices (std::span (active).subspan (first, end - first), mixes[(size_t) group]);
    };

    pool.parallelFor ((int) numGroups, renderGroup);

    // Added in the order of the groups, so the sum does not depend on which worker finishes first.
    for (size_t group = 1; group < numGroups; ++group)
        mixes[0].add (mixes[group]);

    const auto& mix = mixes[0];
    float *left = output.getWritePointer (0, position), *right = output.getWritePointer (1, position);

    for (int i = 0; i < snapshot.span.length; ++i)
    {
        left[i] = mix.outputs[0][(size_t) i] * outputGain.at (snapshot.span.start + i);
        right[i] = mix.outputs[1][(size_t) i] * outputGain.at (snapshot.span.start + i);
    }

    // Channels 2 and 3 belong to oscillator 0, 4 and 5 to the next. They go out without the output
    // gain, and a channel that is not exported keeps its old samples.
    for (size_t channel = 2; channel < mix.outputs.size(); ++channel)
        if (snapshot.oscillators[channel / 2 - 1].isExported)
            output.copyFrom ((int) channel, position, mix.outputs[channel].data(), snapshot.span.length);

    feed.addSpan (mix, outputGain.to, left, right);
}

// Goes over the group once for each stage rather than once for each voice, because the voices
// share the filter banks. Each finish() has to come after the last voice of its stage and before
// the next stage. The mix is cleared first, as it still holds the previous span.
void SynthDriver::renderVoices (std::span<SynthVoice*> group, VoiceMix& mix) const noexcept
{
    RumbleFilterBank rumbleFilters (snapshot.span, snapshot.sampleRate);
    LadderBank ladders (snapshot.span, snapshot.sampleRate);
    mix = {};

    for (auto* voice : group)
        voice->renderUpToFilters (snapshot, rumbleFilters, mix);

    rumbleFilters.finish();

    for (auto* voice : group)
        voice->renderFilters (snapshot, ladders, mix);

    ladders.finish();

    for (auto* voice : group)
        voice->renderSeriesFilters (snapshot, ladders);

    ladders.finish();

    for (auto* voice : group)
        voice->renderOutput (snapshot, mix);
}

} // namespace halcyne
