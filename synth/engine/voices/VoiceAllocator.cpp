// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/voices/VoiceAllocator.h"

#include "dsp/pitch/Pitches.h"

namespace halcyne
{

using State = SynthVoice::State;

namespace
{
// A stolen voice can still be active while it fades, but it no longer takes up a place under the
// cap.
bool counts (const SynthVoice& voice) noexcept { return voice.isActive() && voice.getState() != State::stolen; }

bool plays (const SynthVoice& voice, int note, int channel) noexcept
{
    return voice.isActive() && voice.getStart().note.note == note && voice.getStart().note.channel == channel;
}

// Both numbers become array indices in openNotes, so notes are clamped at startVoice and
// releaseVoices before they go further.
int validNote (int note) noexcept { return std::clamp (note, 0, 127); }
int validChannel (int channel) noexcept { return std::clamp (channel, 1, numMidiChannels); }
} // namespace

const SynthVoice* findNewestVoice (const SynthVoices& voices) noexcept
{
    // Orders count up from 0, so the -1 of a voice that has not begun can win only when none has
    // begun.
    const auto& newest =
        *std::ranges::max_element (voices, {}, [] (auto& voice) { return voice.hasBegun() ? voice.getStart().order : -1; });
    return newest.hasBegun() ? &newest : nullptr;
}

void VoiceAllocator::prepare (double sampleRate)
{
    for (int index = 0; auto& voice : voices)
        voice.prepare (sampleRate, index++);

    reset();
}

void VoiceAllocator::reset() noexcept
{
    // The pedal's state and the voice cap outlast a reset.
    std::ranges::for_each (voices, &SynthVoice::reset);
    openNoteCounts = {};
    startCounter = 0;
    // Zero stands for no earlier note, so the next one starts at its own frequency and does not
    // glide.
    lastFrequency = 0.0f;
}

juce::uint8& VoiceAllocator::openNotes (NoteOrigin origin, int note, int channel) noexcept
{
    // Nothing is checked here: callers pass a clamped note and channel, or those of a voice's
    // start, which were clamped before. Channels count from 1.
    return openNoteCounts[(size_t) origin][(size_t) channel - 1][(size_t) note];
}

// Clears the sender's count for a voice that is about to be stolen. A voice that was already let
// go has no claim on the count, which may belong to a newer note on the same key.
void VoiceAllocator::forgetOpenNotes (const SynthVoice& voice) noexcept
{
    if (const auto& start = voice.getStart(); voice.getState() == State::held)
        openNotes (start.origin, start.note.note, start.note.channel) = 0;
}

// Goes by start order, not by loudness or state, and gives nullptr if no active voice passes the
// test.
template <typename Test>
SynthVoice* VoiceAllocator::findOldest (Test&& test) noexcept
{
    SynthVoice* oldest = nullptr;

    for (auto& voice : voices)
        if (voice.isActive() && test (voice) && (oldest == nullptr || voice.getStart().order < oldest->getStart().order))
            oldest = &voice;

    return oldest;
}

//==============================================================================
void VoiceAllocator::startVoice (SynthNote note, NoteOrigin origin) noexcept
{
    const auto knobs = block.getKnobs();
    note.note = validNote (note.note);
    note.channel = validChannel (note.channel);
    // The clamp keeps the base of the power from being negative. A share of 1 gives the exponent
    // 0.5, so a velocity of 0.25 becomes 0.5; a share of 0 leaves the velocity as it is.
    note.velocity = std::pow (synthMath::clamp01 (note.velocity), std::exp2 (-knobs.share (block.names.velocityCurve)));
    hasStartedVoices = true;
    hasSenderPlayed |= isSender (origin);
    // This comes before the retrigger, so that a lowered cap takes hold even when the note needs
    // no new voice.
    keepToCap (origin);

    if (! retrigger (note, origin))
    {
        const int unisonCount = findUnisonCount (note);
        // A note that only retriggers does not get here, so the next glide still starts from the
        // last note that began afresh.
        const float frequency = frequencyOfNote ((float) note.note), previous = std::exchange (lastFrequency, frequency);

        for (int i = 0; i < unisonCount; ++i)
        {
            // A unison may use every voice, a single note only as many as the cap allows. If no
            // voice can be had, this member of the unison is left out and the loop goes on.
            if (auto* voice = findVoice (origin, unisonCount > 1 ? numSynthVoices : voiceCap))
            {
                auto start = describe (note, origin);
                start.unisonCount = unisonCount;
                start.unisonIndex = i;
                // A glide knob below 1, or no earlier note, makes the glide start where it ends.
                start.glideFrom = knobs[block.names.glide] >= 1.0f && previous > 0.0f ? previous : frequency;
                voice->start (block, start);
            }
        }
    }

    // Counting has to wait until here, because stealing a voice on this same key sets its count to
    // zero. A note that got no voice is counted too, as its note-off will come all the same. The
    // count stops at 255 rather than wrap to 0.
    if (auto& open = openNotes (origin, note.note, note.channel); isSender (origin) && open < 255)
        ++open;
}

// Every call uses up an order number and a random value, so it is made once for each voice, and
// the members of a unison differ in both.
SynthVoice::Start VoiceAllocator::describe (const SynthNote& note, NoteOrigin origin) noexcept
{
    return { .note = note,
             .origin = origin,
             .order = startCounter++,
             .random = random.nextFloat(),
             .beat = clock.now(),
             .isOnGrid = clock.isInChordWindow() };
}

bool VoiceAllocator::retrigger (const SynthNote& note, NoteOrigin origin) noexcept
{
    bool hasFound = false;

    // A played key that was let go rings on beside its new note.
    for (auto& voice : voices)
    {
        // For origins other than played, a released voice on the key is taken up again too, unless
        // it is fading out. All voices of a unison match and are retriggered together.
        if (plays (voice, note.note, note.channel) && voice.getStart().origin == origin && ! voice.isFadingOut()
            && (origin != NoteOrigin::played || voice.getState() == State::held))
        {
            voice.retrigger (block, describe (note, origin));
            hasFound = true;
        }
    }

    return hasFound;
}

int VoiceAllocator::findUnisonCount (const SynthNote& note) noexcept
{
    const auto& unison = block.names.unison;
    // No voice exists yet to supply modulation, so the routes are evaluated once with the values a
    // note starts from. The random value is drawn for this alone and is not the one the voices
    // get.
    const float modulation = block.routes.evaluateOnce (
        unison, VoiceModulators::getStartValues (block, note, random.nextFloat()), block.globalViaValues);
    // With the knob at 1, a modulation of 0.2 adds 3 and gives four voices.
    return (int) std::lround (std::clamp (block.getKnobs()[unison] + 15.0f * modulation, 1.0f, (float) numSynthVoices));
}

/** The cap may have come down since the voices began. Those in unison may exceed it. */
void VoiceAllocator::keepToCap (NoteOrigin origin) noexcept
{
    const auto isAlone = [] (const SynthVoice& voice) { return counts (voice) && voice.getStart().unisonCount == 1; };

    // With a cap of 8 and ten single voices, two are to be stolen. A negative excess skips the
    // loop.
    for (auto excess = std::ranges::count_if (voices, isAlone) - voiceCap; excess > 0; --excess)
        stealVoice (origin);
}

SynthVoice* VoiceAllocator::findVoice (NoteOrigin origin, int cap) noexcept
{
    SynthVoice* victim = nullptr;

    // At the cap, one voice has to go first. If the origin may take none, the note gets no voice.
    if (std::ranges::count_if (voices, counts) >= cap)
        if (victim = stealVoice (origin); victim == nullptr)
            return nullptr;

    // A free voice is preferred even after a steal, so that the stolen one can fade out in its own
    // place.
    if (const auto free = std::ranges::find (voices, false, &SynthVoice::isActive); free != voices.end())
        return &*free;

    // All voices are active here. If none had to be stolen, fewer than the cap count, so with a
    // cap of at most numSynthVoices one is already stolen, and the oldest of those is taken over.
    return victim != nullptr ? victim : findOldest (std::not_fn (counts));
}

/** Ends the voice that a note of this origin may take, if there is one. */
SynthVoice* VoiceAllocator::stealVoice (NoteOrigin origin) noexcept
{
    auto* victim = findVictim (origin);

    if (victim != nullptr)
    {
        // This must come before the steal, since it acts only while the voice's state is still
        // held.
        forgetOpenNotes (*victim);
        victim->steal();
    }

    return victim;
}

SynthVoice* VoiceAllocator::findVictim (NoteOrigin origin) noexcept
{
    const auto isOwn = [=] (const SynthVoice& voice) { return voice.getStart().origin == origin; };
    const auto isReleased = [] (const SynthVoice& voice) { return voice.getState() == State::released; };
    const auto isSent = [] (const SynthVoice& voice) { return isSender (voice.getStart().origin); };
    const auto isAny = [] (const SynthVoice&) { return true; };

    // Tries the tests in order and keeps the first find. A voice that meets an earlier test goes
    // before an older one that meets only a later test.
    const auto firstOf = [this] (auto... tests) {
        SynthVoice* found = nullptr;
        ((found = found != nullptr ? found : findOldest ([&] (const SynthVoice& voice) { return counts (voice) && tests (voice); })), ...);
        return found;
    };

    // A sender never takes a voice from the player.
    if (isSender (origin))
        return firstOf ([&] (const SynthVoice& voice) { return isOwn (voice) && isReleased (voice); }, isOwn, isSent);

    // While sequencing, the player's note takes from the senders first, then a released voice,
    // then the oldest of all. Otherwise age alone decides, even if that voice is held.
    return origin == NoteOrigin::playedWhileSequencing ? firstOf (isSent, isReleased, isAny) : firstOf (isAny);
}

//==============================================================================
void VoiceAllocator::letGo (SynthVoice& voice) noexcept
{
    if (isPedalDown)
        voice.sustain();
    else
        voice.release (block);
}

void VoiceAllocator::releaseVoices (int note, int channel, float releaseVelocity, NoteOrigin origin) noexcept
{
    note = validNote (note);
    channel = validChannel (channel);

    // With two open notes the first note-off leaves one and returns, and the second goes on to
    // release. Played notes are never counted, so their count is 0 and the first note-off passes.
    if (auto& open = openNotes (origin, note, channel); open > 0 && --open > 0)
        return;

    for (auto& voice : voices)
    {
        if (plays (voice, note, channel) && voice.getState() == State::held && voice.getStart().origin == origin)
        {
            // Lift is stored even if the pedal goes on holding the voice.
            voice.touch.lift = releaseVelocity;
            letGo (voice);
        }
    }
}

void VoiceAllocator::setSustainPedal (bool isDown) noexcept
{
    // The flag must be set before the loop, because letGo reads it to choose between sustaining
    // and releasing.
    isPedalDown = isDown;

    for (auto& voice : voices)
        if (voice.getState() == State::sustained)
            letGo (voice);
}

void VoiceAllocator::setNotePressure (int note, int channel, float pressure) noexcept
{
    // The voice's state is not looked at, so a key that was let go still takes pressure while it
    // rings.
    for (auto& voice : voices)
        if (plays (voice, note, channel) && ! isSender (voice.getStart().origin))
            voice.touch.pressure = synthMath::clamp01 (pressure);
}

void VoiceAllocator::releaseAllVoices() noexcept
{
    constexpr double longestRing = 0.8;
    openNoteCounts = {};

    for (auto& voice : voices)
    {
        // Calls release directly rather than letGo, so that a pressed pedal cannot hold the
        // voices.
        if (voice.getState() == State::held || voice.getState() == State::sustained)
            voice.release (block);

        // Voices that were in their release before this call are limited as well.
        if (voice.isActive())
            voice.fadeOut (longestRing);
    }
}

void VoiceAllocator::fadeOutAllVoices() noexcept
{
    openNoteCounts = {};

    // Stolen voices no longer count, so new notes have the whole cap at once.
    for (auto& voice : voices)
        if (voice.isActive())
            voice.steal();
}

void VoiceAllocator::keepHeadroom() noexcept
{
    constexpr int headroom = 4;

    // With 32 voices of which 30 count, the excess is 2, and the two oldest released ones are
    // ended. If fewer are released, fewer end; held notes are left alone.
    for (auto excess = std::ranges::count_if (voices, counts) - (numSynthVoices - headroom); excess > 0; --excess)
        if (auto* voice = findOldest ([] (const SynthVoice& v) { return v.getState() == State::released; }))
            voice->steal();
}

void VoiceAllocator::moveStartBeats (const BeatSpan& span) noexcept
{
    // With a span that starts at beat 8, a start at 8.1 moves back to 8 and one at 7.5 stays,
    // unless the clock has jumped.
    for (auto& voice : voices)
        if (span.hasJumped || voice.touch.startBeat > span.start)
            voice.touch.startBeat = span.start;
}

bool VoiceAllocator::holdsNotes() const noexcept
{
    return std::ranges::any_of (
        voices, [] (const SynthVoice& voice) { return voice.getState() == State::held || voice.getState() == State::sustained; });
}

} // namespace halcyne
