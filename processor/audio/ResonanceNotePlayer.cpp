// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/ResonanceNotePlayer.h"

#include "dsp/pitch/Pitches.h"
#include "engines/spectral/resonance/ResonanceFieldTransformer.h"

namespace halcyne
{

namespace
{
// Turns what a resonance field hears into notes on the patch's first synthesiser. After each run,
// play checks that the synthesiser is still the same, then either passes on the field's chord
// notes or measures the input and lets one tracker per voice choose a note. The two ways keep
// separate records of what sounds, and taking one releases the notes of the other. The synth
// pointer may outlive its object, so changeSynth has to run before it is used.
constexpr float velocity = 100.0f / 127.0f;
constexpr int stepLength = maxRunLength;
// The level rises quickly and falls slowly: from 0 towards 1 it reaches 0.45 after one step and
// about 0.70 after two.
constexpr float levelRise = 0.45f, levelFall = 0.08f; // shares of the way in a step
constexpr float silentBelow = 0.00316f;               // -50 dB
constexpr float stableFrom = 0.75f;

AudioSource* findSynth (EngineTopology& patch) noexcept
{
    for (int layer = 0; layer < patch.getNumLayers(); ++layer)
        if (const auto& source = patch.getLayer (layer).source; source.from.type == SourceType::synthesiser)
            return source.object.get();

    return nullptr;
}

// Fields whose switch is off are passed over, so a later one can be found.
ResonanceFieldTransformer* findField (EngineTopology& patch) noexcept
{
    for (int index = 0; index < patch.getNumLayers(); ++index)
        for (auto& slot : patch.getLayer (index).getChain())
            if (auto* field = dynamic_cast<ResonanceFieldTransformer*> (slot.engine.get());
                field != nullptr && field->settings.playsSynth())
                return field;

    return nullptr;
}

bool isMidiNote (int note) noexcept
{
    return juce::isPositiveAndBelow (note, 128);
}
} // namespace

void ResonanceNotePlayer::play (EngineTopology& patch, int runLength) noexcept
{
    // The remainder carries over, so steps keep their average length whatever the run lengths are.
    const bool endsStep = samplesInStep + runLength >= stepLength;
    samplesInStep = (samplesInStep + runLength) % stepLength;

    if (auto* first = findSynth (patch); first != synth)
        changeSynth (patch, first);

    auto* field = synth != nullptr ? findField (patch) : nullptr;

    if (field != nullptr && field->settings.playsChords())
    {
        releaseTrackers();
        playChords (*field);
        return;
    }

    releaseChordNotes (nullptr);

    if (field != nullptr)
        listen (*field, runLength, endsStep);
    else
        releaseTrackers();
}

/** The former one only hears of it if it is still in the patch. */
void ResonanceNotePlayer::changeSynth (EngineTopology& patch, AudioSource* newSynth) noexcept
{
    // The old pointer is compared but not followed until a layer is found that still owns it.
    // Otherwise synth stays null and the releases below merely clear the records.
    AudioSource* former = std::exchange (synth, nullptr);

    for (int layer = 0; layer < patch.getNumLayers(); ++layer)
        if (patch.getLayer (layer).source.object.get() == former)
            synth = former;

    releaseChordNotes (nullptr);
    releaseTrackers();
    synth = newSynth;
}

void ResonanceNotePlayer::playChords (ResonanceFieldTransformer& field) noexcept
{
    for (const auto& event : field.getNoteTracker().takeEvents())
    {
        // Skips events that change nothing, so a note isn't started twice or released without
        // having begun.
        if (! isMidiNote (event.note) || chordNotes[(size_t) event.note] == event.isNoteOn)
            continue;

        chordNotes[(size_t) event.note] = event.isNoteOn;

        if (event.isNoteOn)
            start (event.note);
        else
            release (event.note);
    }

    // A field that was reset, or has taken another one's place, sends no note-offs for these.
    releaseChordNotes (&field);
}

void ResonanceNotePlayer::releaseChordNotes (ResonanceFieldTransformer* stillPlaying) noexcept
{
    for (int note = 0; note < (int) chordNotes.size() && chordNotes.any(); ++note)
    {
        if (chordNotes[(size_t) note] && (stillPlaying == nullptr || ! stillPlaying->getNoteTracker().holds (note)))
        {
            chordNotes[(size_t) note] = false;
            release (note);
        }
    }
}

void ResonanceNotePlayer::listen (const ResonanceFieldTransformer& field, int runLength, bool endsStep) noexcept
{
    // A value that isn't finite is left out, or it would spread into level and stay there.
    if (const float energy = juce::square (field.getInputLevel()) * (float) runLength; std::isfinite (energy))
        energyInStep += energy;

    if (endsStep)
        playVoices (field);
}

void ResonanceNotePlayer::playVoices (const ResonanceFieldTransformer& field) noexcept
{
    // The root of the mean square over the step: a steady input level of 0.5 gives about 0.5.
    const float heard = std::sqrt (std::exchange (energyInStep, 0.0f) / stepLength);
    level += (heard - level) * (heard > level ? levelRise : levelFall);

    const auto voices = level > silentBelow ? field.getVoiceFrequencies() : VoiceFrequencies {};
    const auto before = trackers;
    const bool isDetected = field.settings.getMode() == ResonanceFieldParameters::Mode::track;

    for (size_t i = 0; i < trackers.size(); ++i)
        trackers[i].follow (voices.values[i], isDetected, field.getTrackConfidence() >= stableFrom);

    // Voices may share a note or hand it on, so a note ends with the last of them and begins with the first.
    const auto has = [] (std::span<const Tracker> some, int note) { return std::ranges::find (some, note, &Tracker::note) != some.end(); };

    // Compares the notes before and after the step. If two voices hold 60 and one moves to 64,
    // then 60 goes on and 64 starts. Looking through the earlier trackers keeps a shared note from
    // being sent twice.
    for (size_t i = 0; i < trackers.size(); ++i)
        if (const int note = before[i].note; ! has (trackers, note) && ! has (std::span (before).first (i), note))
            release (note);

    for (size_t i = 0; i < trackers.size(); ++i)
        if (const int note = trackers[i].note; ! has (before, note) && ! has (std::span (trackers).first (i), note))
            start (note);
}

void ResonanceNotePlayer::releaseTrackers() noexcept
{
    for (auto& tracker : trackers)
        release (std::exchange (tracker, {}).note);

    level = energyInStep = 0.0f;
}

void ResonanceNotePlayer::start (int note) noexcept
{
    // Needs no test for null: play looks for a field only when there is a synthesiser.
    if (isMidiNote (note))
        synth->startVoice (note, velocity);
}

void ResonanceNotePlayer::release (int note) noexcept
{
    if (synth != nullptr && isMidiNote (note))
        synth->releaseVoices (note);
}

//==============================================================================
void ResonanceNotePlayer::Tracker::follow (float frequency, bool isDetected, bool isStable) noexcept
{
    constexpr float lowestFrequency = 20.0f, highestFrequency = 20000.0f;
    constexpr float hysteresis = 0.6f; // semitones
    constexpr int stepsToConfirm = 3;
    constexpr int semitonesOfFall = 12, stepsToConfirmFall = 10;

    int candidate = -1;

    if (frequency >= lowestFrequency && frequency < highestFrequency)
    {
        const float exact = noteOfFrequency (frequency);
        // A held note keeps a little more than its half semitone: with 60 held, 60.55 stays 60,
        // but with no note held it becomes 61.
        candidate = note >= 0 && std::abs (exact - (float) note) <= hysteresis ? note : (int) std::lround (exact);
    }

    // An unsure frequency restarts the count and leaves the note alone. Silence is exempt, so a
    // note can end even when the tracking isn't stable.
    if (candidate == note || (candidate >= 0 && ! isStable))
    {
        confirmations = 0;
        return;
    }

    // The same candidate has to come in consecutive steps; another one starts again at 1.
    confirmations = std::exchange (pendingNote, candidate) == candidate ? confirmations + 1 : 1;

    // While one note gives way to the next, the two together repeat like a third one, an octave or more below the first.
    const bool isFall = isDetected && candidate >= 0 && candidate <= note - semitonesOfFall;

    // From a detected 60, a fall to 48 takes ten steps and one to 49 takes three. The assignment
    // also clears the pending note and the count.
    if (confirmations >= (isFall ? stepsToConfirmFall : stepsToConfirm))
        *this = { .note = candidate };
}

} // namespace halcyne
