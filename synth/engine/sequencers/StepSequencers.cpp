// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/sequencers/StepSequencers.h"

#include "modulation/sequencer/SequencerStateText.h"
#include "modulation/sequencer/StepPlayback.h"
#include "modulation/sequencer/StepTiming.h"
#include "synth/engine/SynthDriver.h"

#include <bit>

namespace halcyne
{

namespace
{
/** Keeps rounding from deciding on which side of a sample an event falls that lies right on it. */
constexpr double sampleMargin = 1.0e-7;

/** Where the beats of the clock's next sample begin. An event belongs to the first sample that is not before it: a key
    or a loop that ends on a step then comes first, however the host rounds, and leaves no stray note. */
double startOfSample (const SynthClock& clock) noexcept { return clock.now() - clock.getBeatsPerSample() + sampleMargin; }

constexpr double graceSeconds = 0.01;          // in which a late key still plays the step that has begun
constexpr double secondsForLastNoteOffs = 0.1; // longer than a block

/** Evenly spread, and the same for the same numbers: the finaliser of SplitMix64. */
std::uint64_t scramble (std::uint64_t x) noexcept
{
    x = (x ^ x >> 30) * 0xbf58476d1ce4e5b9;
    x = (x ^ x >> 27) * 0x94d049bb133111eb;
    return x ^ x >> 31;
}
} // namespace

StepSequencers::StepSequencers (SynthDriver& driverToPlay)
    : driver (driverToPlay),
      sequencers { { { *this, NoteOrigin::sequencer1, "sourceSynthSeqState" }, { *this, NoteOrigin::sequencer2, "sourceSynthSeqState2" } } }
{
    juce::Random seeds;

    for (auto& sequencer : sequencers)
        sequencer.tracker.random.setSeed ((std::uint32_t) seeds.nextInt());
}

void StepSequencers::setZidurazeMix (float gateScale, float velocityScale, float skipChance) noexcept
{
    for (auto& sequencer : sequencers)
        sequencer.tracker.mix = clampZidurazeMix ({ gateScale, velocityScale, skipChance });
}

void StepSequencers::allNotesOff() noexcept
{
    NoteCallbacks nowhere; // the driver ends all voices itself
    numLatchedKeys = 0;

    for (auto& sequencer : sequencers)
        sequencer.tracker.releaseAll (nowhere);
}

//==============================================================================
void StepSequencers::startRun (const SourceBlock&) noexcept
{
    unsigned sequenced = 0;

    for (auto& sequencer : sequencers)
    {
        followSettings (sequencer);

        if (sequencer.state.enabled)
        {
            followTransport (sequencer);
            sequenced |= driver.snapshot.oscillatorsOf[(size_t) sequencer.origin];
        }
    }

    driver.snapshot.oscillatorsOf[(size_t) NoteOrigin::playedWhileSequencing] = allOscillators & ~sequenced;
    driver.snapshot.lanes = sequencers[0].state.enabled ? this : nullptr;
    releaseLiveVoices();
}

void StepSequencers::followSettings (Sequencer& sequencer) noexcept
{
    auto& state = sequencer.state;
    const bool wasEnabled = state.enabled;

    if (sequencer.slot.applyPendingSequencerState())
        state = sequencer.slot.getLive();

    state.retrigger = sequencer.slot.getLive().retrigger || ! driver.clock.isPlaying();
    driver.snapshot.oscillatorsOf[(size_t) sequencer.origin] = state.oscRoute[0] * 1u | state.oscRoute[1] * 2u | state.oscRoute[2] * 4u;

    if (wasEnabled && ! state.enabled)
        sequencer.tracker.releaseAll (sequencer);
    else if (state.enabled && ! state.latch)
        sequencer.tracker.dropReleasedNotes (sequencer);
}

void StepSequencers::followTransport (Sequencer& sequencer) noexcept
{
    const auto& clock = driver.clock;
    double beat = clock.now();

    if (! clock.willJump() && sequencer.tracker.lastEndBeat.value_or (beat) < beat + largestBeatGap)
        return;

    // A song's last notes may end a block after it has stopped, and must not strike once more before that.
    if (! clock.isPlaying())
        beat += secondsForLastNoteOffs * clock.getTempo() / 60.0;

    // Many hosts tell of a loop only in the block after its start. Keys that keep to the grid stay on it all the same.
    if (const double step = StepGrid (sequencer.state).getStepBeats(); clock.isPlaying() && sequencer.state.quantiseIn && step > 0.0)
        beat = std::floor ((beat + clock.getBeatsPerSample() - sampleMargin) / step) * step;

    sequencer.tracker.transportReset (beat, sequencer);
    laneSeed = sequencer.tracker.random.nextBits();
}

void StepSequencers::limitSpan (SpanLimit& limit) noexcept
{
    const double beatsPerSample = driver.clock.getBeatsPerSample();
    spanStart = startOfSample (driver.clock);
    sampleEnd = spanStart + beatsPerSample;

    for (const auto& sequencer : sequencers)
    {
        if (! sequencer.state.enabled || ! sequencer.tracker.hasNotes())
            continue;

        // The sample after the span counts too: a tick begins at every event, wherever the host has cut its blocks.
        const double end = sampleEnd + limit.numSamples * beatsPerSample;

        if (const auto next = advanceSequencerToNextEvent (sequencer.tracker, sequencer.state, spanStart, end, sampleEnd))
        {
            if (const int samples = std::max ((int) ((*next - spanStart) / beatsPerSample), 1); samples < limit.numSamples)
                limit = { samples };

            limit.endsAtEvent = true;
        }
    }
}

void StepSequencers::play (const BeatSpan&) noexcept
{
    for (auto& sequencer : sequencers)
    {
        if (! sequencer.state.enabled)
            continue;

        auto& tracker = sequencer.tracker;
        tracker.nextBendChannel = nextBendChannel;
        advanceStepSequencer (tracker, sequencer.state, spanStart, startOfSample (driver.clock), sequencer);
        nextBendChannel = tracker.nextBendChannel;

        const auto chordStart = tracker.chordStart();
        sequencer.playStep =
            StepGrid (sequencer.state)
                .stepIndexAtTime (chordStart.has_value() && sequencer.state.retrigger, sampleEnd, chordStart.value_or (0.0));
    }

    releaseLiveVoices();
}

void StepSequencers::readLanes (std::optional<double> startBeat, Xorshift&, std::span<float, 4> values) const noexcept
{
    const auto& [state, tracker] = std::tie (sequencers[0].state, sequencers[0].tracker);
    const bool hasOwnCount = startBeat.has_value() && ! tracker.hasNotes();
    const int counter =
        hasOwnCount ? StepGrid (state).stepIndexAtTime (state.retrigger, sampleEnd, *startBeat) : (int) sequencers[0].playStep;

    // A step comes up or doesn't, for as long as it lasts. Voices read side by side, so nothing is drawn and kept.
    const auto draw = scramble (std::bit_cast<std::uint64_t> (tracker.chordStartBeat) ^ laneSeed) + (std::uint64_t) counter * values.size();

    for (size_t i = 0; i < values.size(); ++i)
    {
        const auto& lane = state.lanes[firstModulationLane + i];
        const auto step = resolveStep (lane, state, counter);
        values[i] = ! lane.muted && step.on && scramble (draw + i) % (std::uint64_t) step.chance == 0 ? step.value : 0.0f;
    }
}

//==============================================================================
bool StepSequencers::keyDown (const SynthNote& note, double beat) noexcept
{
    const NoteKey key { note.note, note.channel };
    bool isTaken = false;

    // The bend of a step that is long over is not for this key.
    auto& bend = driver.snapshot.expression[(size_t) key.channel - 1].bend;

    if (juce::exactlyEqual (bend, std::exchange (ownBends[(size_t) key.channel - 1], 0.0f)))
        bend = 0.0f;

    for (auto& sequencer : sequencers)
    {
        if (! sequencer.state.enabled)
            continue;

        auto& tracker = sequencer.tracker;
        const bool replaces = sequencer.state.latch && tracker.hasReleasedNotes() && ! tracker.hasKeysDown();
        const double step = sequencer.state.quantiseIn ? StepGrid (sequencer.state).getStepBeats() : 0.0;

        if (replaces && step <= 0.0)
            tracker.dropReleasedNotes (sequencer);

        tracker.noteIn ({ key, note.velocity, note.gain },
                        beat,
                        { step, step > 0.0 ? graceSeconds * driver.clock.getTempo() / 60.0 : 0.0, replaces });
        isTaken = true;
    }

    numLatchedKeys = (size_t) (std::remove (latchedKeys.begin(), latchedKeys.begin() + (long) numLatchedKeys, key) - latchedKeys.begin());
    releaseLiveVoices();
    return isTaken;
}

bool StepSequencers::keyUp (int note, int channel, double) noexcept
{
    const NoteKey key { note, channel };

    for (auto& sequencer : sequencers)
        sequencer.tracker.noteOff (key, sequencer, sequencer.state.latch);

    if (std::ranges::count (std::span (latchedKeys).first (numLatchedKeys), key) > 0)
        return holds (key);

    if (! holds (key) || numLatchedKeys == latchedKeys.size())
        return false;

    latchedKeys[numLatchedKeys++] = key;
    return true;
}

void StepSequencers::releaseLiveVoices() noexcept
{
    for (size_t i = numLatchedKeys; i-- > 0;)
    {
        if (const auto key = latchedKeys[i]; ! holds (key))
        {
            driver.voices.releaseVoices (key.note, key.channel, 0.0f, NoteOrigin::playedWhileSequencing);
            latchedKeys[i] = latchedKeys[--numLatchedKeys];
        }
    }
}

bool StepSequencers::holds (NoteKey key) const noexcept
{
    return std::ranges::any_of (sequencers, [=] (const Sequencer& sequencer) { return sequencer.tracker.contains (key); });
}

bool StepSequencers::holdsKeys() const noexcept
{
    return std::ranges::any_of (sequencers, [] (const Sequencer& sequencer) { return sequencer.tracker.hasNotes(); });
}

bool StepSequencers::bendChannel (int channel, float semitones) noexcept
{
    if (std::ranges::any_of (sequencers, [=] (const Sequencer& sequencer) { return sequencer.tracker.usesChannel (channel); }))
        return false;

    auto& snapshot = driver.snapshot;
    const float range = std::max (snapshot.getKnobs()[snapshot.names.mpeBendRange], 1.0f);
    snapshot.expression[(size_t) channel - 1].bend = ownBends[(size_t) channel - 1] = semitones / range;
    return true;
}

void StepSequencers::Sequencer::noteOn (const TrackedNote& note, double) noexcept
{
    owner.driver.voices.startVoice ({ note.key.note, note.key.channel, note.velocity, note.gain }, origin);
}

void StepSequencers::Sequencer::noteOff (NoteKey key) noexcept
{
    owner.driver.voices.releaseVoices (key.note, key.channel, 0.0f, origin);
}

//==============================================================================
void StepSequencers::writeState (juce::DynamicObject& layer) const
{
    for (const auto& sequencer : sequencers)
        if (const auto state = sequencer.slot.getPending(); state != SequencerState {})
            layer.setProperty (sequencer.stateKey, juce::String (serializeSequencerState (state)));
}

void StepSequencers::readState (const juce::var& layer)
{
    for (auto& sequencer : sequencers)
    {
        SequencerState state; // which is what a missing or damaged text leaves
        parseSequencerState (layer[sequencer.stateKey].toString().toStdString(), state);
        sequencer.slot.setPending (state);
    }
}

} // namespace halcyne
