// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/NoteDispatcher.h"

#include "processor/audio/Meters.h"

namespace halcyne
{

namespace
{
// Splits the MIDI of a run into groups that share a sample position, moves note-offs forward
// within a group where a held key is struck again, and hands the messages to the sources, the
// engines and the modulation. Messages are decoded in place as an Event. The reordering relies on
// keysDown, which is updated as notes are dispatched, so the runs of a block have to come in
// order.
enum Status
{
    noteOffStatus = 0x80,
    noteOnStatus = 0x90,
    notePressureStatus = 0xa0,
    controllerStatus = 0xb0,
    channelPressureStatus = 0xd0,
    pitchWheelStatus = 0xe0
};

enum Controller
{
    modWheel = 1,
    volume = 7,
    expression = 11,
    sustainPedal = 64,
    sostenutoPedal = 66,
    timbre = 74,
    allSoundOff = 120,
    resetAllControllers = 121,
    allNotesOffController = 123 // and the four mode messages above it
};

float toUnipolar (int value) noexcept { return (float) value / 127.0f; }
// Maps 0 to -1 and 127 to 1. No value gives exactly 0: 64 becomes about 0.008.
float toBipolar (int value) noexcept { return toUnipolar (value) * 2.0f - 1.0f; }
} // namespace

/** A channel message as it stands in the buffer; reading it makes no copy. */
struct NoteDispatcher::Event
{
    // The offset counts from the start of the run and is held inside it, so an event placed behind
    // the block lands on the last sample. With an empty run it is 0, which is enough where just
    // the kind of message matters.
    Event (const juce::MidiMessageMetadata& metadata, const Run& run) noexcept
        : offset (juce::jlimit (0, juce::jmax (0, run.numSamples - 1), metadata.samplePosition - run.firstSample))
    {
        // System messages, from 0xf0 up, and single bytes keep status 0 and so match none of the
        // tests below.
        if (metadata.numBytes >= 2 && metadata.data[0] >= noteOffStatus && metadata.data[0] < 0xf0)
        {
            status = metadata.data[0] & 0xf0;
            channel = (metadata.data[0] & 0x0f) + 1;
            data1 = metadata.data[1] & 0x7f;
            data2 = metadata.numBytes > 2 ? metadata.data[2] & 0x7f : 0;
        }
    }

    bool isNoteOn() const noexcept { return status == noteOnStatus && data2 > 0; }
    bool isNoteOff() const noexcept { return status == noteOffStatus || (status == noteOnStatus && data2 == 0); }

    // Errs towards yes: a pedal message counts whether it goes down or up. Controllers from 120 up
    // count as well, since resetting the controllers also lifts the pedal.
    bool mayEndNotes() const noexcept
    {
        return isNoteOff() || (status == controllerStatus && (data1 == sustainPedal || data1 == sostenutoPedal || data1 >= allSoundOff));
    }

    // Runs from 0 to 2047 and fits the Keys bitset: note 60 on channel 2 gives 128 + 60 = 188.
    size_t getKey() const noexcept { return (size_t) ((channel - 1) * 128 + data1); }

    int status = 0; // 0: not a channel message
    int channel = 1;
    int data1 = 0;
    int data2 = 0;
    int offset;
};

//==============================================================================
NoteDispatcher::NoteDispatcher (EngineTopology& p, ModulationEngine& m, Meters& meterTarget)
    : patch (p), modulation (m), meters (meterTarget)
{
}

template <typename Function>
void NoteDispatcher::forEachSource (Function&& function)
{
    // A layer may have no source object, and is then passed over.
    for (int i = 0; i < patch.getNumLayers(); ++i)
        if (auto& source = patch.getLayer (i).source.object)
            function (*source);
}

template <typename Function>
void NoteDispatcher::forEachEngine (Function&& function)
{
    for (int i = 0; i < patch.getNumLayers(); ++i)
        for (auto& slot : patch.getLayer (i).getChain())
            function (slot);
}

int NoteDispatcher::findNoteEvent (const juce::MidiBuffer& midi, int firstSample, int endSample) noexcept
{
    for (auto e = midi.findNextSamplePosition (firstSample); e != midi.end() && (*e).samplePosition < endSample; ++e)
        if (const Event event (*e, {}); event.isNoteOn() || event.mayEndNotes())
            return (*e).samplePosition;

    return endSample;
}

bool NoteDispatcher::hasNoteOnAt (const juce::MidiBuffer& midi, int sample) noexcept
{
    for (auto e = midi.findNextSamplePosition (sample); e != midi.end() && (*e).samplePosition == sample; ++e)
        if (Event (*e, {}).isNoteOn())
            return true;

    return false;
}

void NoteDispatcher::dispatch (const juce::MidiBuffer& midi, const Run& run)
{
    // The last run takes what lies behind the block too. Other runs stop before the first sample
    // of the next run, so no event is dispatched twice.
    const auto end = run.endsBlock ? midi.end() : midi.findNextSamplePosition (run.firstSample + run.numSamples);

    // The run at the start of a block begins with the first event of the buffer, whatever its
    // position.
    for (auto event = run.firstSample > 0 ? midi.findNextSamplePosition (run.firstSample) : midi.begin(); event != end;)
    {
        // The buffer is sorted by position, so the events of one sample lie next to each other.
        const auto next = std::find_if (event, end, [&] (const auto& e) { return e.samplePosition != (*event).samplePosition; });
        dispatchOneSample (event, next, run);
        event = next;
    }
}

void NoteDispatcher::dispatchOneSample (juce::MidiBufferIterator first, juce::MidiBufferIterator end, const Run& run)
{
    // The first pass just looks: it wants a key that is already down and has a note-on followed by
    // its note-off at this sample. If the key was up, the pair is a note without length and stays
    // as it is.
    Keys switchedOn, releasedEarly;
    bool offsGoFirst = false;

    for (auto event = first; event != end; ++event)
    {
        if (const Event e (*event, run); e.isNoteOn())
            switchedOn[e.getKey()] = true;
        else if (e.isNoteOff())
            offsGoFirst |= switchedOn[e.getKey()] && keysDown[e.getKey()];
    }

    // The second pass sends the early note-offs. Dispatching one clears its bit in keysDown, so a
    // second note-off for that key isn't pulled forward as well.
    for (auto event = first; offsGoFirst && event != end; ++event)
    {
        if (const Event e (*event, run); e.isNoteOff() && keysDown[e.getKey()])
        {
            releasedEarly[e.getKey()] = true;
            dispatch (e);
        }
    }

    // The third pass sends the rest in order and skips one note-off for each key released early.
    // With key 60 down, "on, off" thus goes out as "off, on" and the key stays down. Note-ons are
    // dropped when the run may not start notes, but note-offs and controllers still pass.
    for (auto event = first; event != end; ++event)
    {
        if (const Event e (*event, run); e.isNoteOff() && releasedEarly[e.getKey()])
            releasedEarly[e.getKey()] = false;
        else if (run.startsNotes || ! e.isNoteOn())
            dispatch (e);
    }
}

void NoteDispatcher::dispatch (const Event& event)
{
    // Counts system messages too, although nothing further happens to them.
    ++meters.midiEvents;

    if (event.isNoteOn())
    {
        // The key, the LFOs and the velocity source are set before the note goes out, so whatever
        // reads them at the start of the note finds the new values.
        ++meters.noteOns;
        keysDown[event.getKey()] = true;
        modulation.retriggerLfos();
        modulation.setExternalSource (MidiSource::velocity, toBipolar (event.data2));
        noteOn (event.data1, toUnipolar (event.data2), event.channel, event.offset);
    }
    else if (event.isNoteOff())
    {
        keysDown[event.getKey()] = false;
        noteOff (event.data1, toUnipolar (event.data2), event.channel, event.offset);
    }
    else if (event.status == pitchWheelStatus)
    {
        constexpr int centre = 8192;
        // Joins two 7-bit halves, low one first. The range isn't quite symmetric: 0 gives -1, 8192
        // gives 0 and 16383 gives 8191 / 8192.
        const float bend = (float) (event.data1 + event.data2 * 128 - centre) / (float) centre;

        modulation.setExternalSource (MidiSource::pitchBend, bend);
        forEachEngine ([&] (EngineSlot& slot) { slot.engine->pitchWheel (bend, event.offset); });
        forEachSource ([&] (AudioSource& source) { source.pitchBend (event.channel, bend, event.offset); });
    }
    else if (event.status == channelPressureStatus)
    {
        // Channel pressure has a single data byte, so its value is in data1, not data2.
        modulation.setExternalSource (MidiSource::aftertouch, toBipolar (event.data1));
        forEachSource ([&] (AudioSource& source) { source.channelPressure (event.channel, toUnipolar (event.data1), event.offset); });
    }
    else if (event.status == notePressureStatus)
    {
        // Pressure on a single key goes to the sources alone; the aftertouch modulation follows
        // the channel's pressure.
        forEachSource ([&] (AudioSource& source) {
            source.notePressure (event.data1, event.channel, toUnipolar (event.data2), event.offset);
        });
    }
    else if (event.status == controllerStatus)
    {
        handleController (event);
    }
}

void NoteDispatcher::handleController (const Event& event)
{
    const float bipolar = toBipolar (event.data2);

    switch (event.data1)
    {
        case modWheel:
            modulation.setExternalSource (MidiSource::modWheel, bipolar);
            break;

        case timbre:
            modulation.setExternalSource (MidiSource::slide, bipolar);
            forEachSource ([&] (AudioSource& source) { source.timbre (event.channel, toUnipolar (event.data2), event.offset); });
            break;

        case expression:
            modulation.setExternalSource (MidiSource::expression, bipolar);
            break;

        case volume:
            modulation.setExternalSource (MidiSource::volume, bipolar);
            break;

        case sustainPedal:
        case sostenutoPedal: // works like the sustain pedal
            // The upper half of the range, 64 to 127, is down.
            setSustain (event.data2 >= 64, event.offset);
            break;

        case allSoundOff:
            allNotesOff (true, event.offset);
            break;

        case resetAllControllers:
            resetControllers (event.channel, event.offset);
            break;

        default:
            // 123 to 127 let the notes end in their own time. 122 gets here as well and does
            // nothing.
            if (event.data1 >= allNotesOffController)
                allNotesOff (false, event.offset);
            break;
    }
}

void NoteDispatcher::setSustain (bool down, int sampleOffset)
{
    forEachSource ([=] (AudioSource& source) { source.sustainPedal (down, sampleOffset); });
}

void NoteDispatcher::resetControllers (int channel, int sampleOffset)
{
    // The pedal goes up for the sources without regard to the channel, while bend and pressure are
    // reset on the given one.
    setSustain (false, sampleOffset);
    forEachSource (
        [=] (AudioSource& source) {
            source.pitchBend (channel, 0.0f, sampleOffset);
            source.channelPressure (channel, 0.0f, sampleOffset);
        });
    forEachEngine ([=] (EngineSlot& slot) { slot.engine->pitchWheel (0.0f, sampleOffset); });

    // Volume and velocity keep their values.
    modulation.setExternalSource (MidiSource::pitchBend, 0.0f);
    // Pitch bend and slide rest in the middle, at 0. The three below rest at -1, which is what
    // toBipolar makes of a controller value of 0.
    modulation.setExternalSource (MidiSource::slide, 0.0f);
    modulation.setExternalSource (MidiSource::modWheel, -1.0f);
    modulation.setExternalSource (MidiSource::aftertouch, -1.0f);
    modulation.setExternalSource (MidiSource::expression, -1.0f);
}

//==============================================================================
void NoteDispatcher::noteOn (int note, float velocity, int channel, int sampleOffset)
{
    // The sources hear of the note first. Then the modifier samples go back to their start, before
    // any engine gets the note, so no engine begins it with a sample still running from the note
    // before.
    forEachSource ([=] (AudioSource& source) { source.noteOn (note, velocity, channel, sampleOffset); });
    forEachEngine (
        [=] (EngineSlot& slot) {
            if (slot.modifier.sample != nullptr)
                slot.modifier.sample->restart();
        });
    forEachEngine ([=] (EngineSlot& slot) { slot.engine->noteOn (note, velocity, sampleOffset); });
}

void NoteDispatcher::noteOff (int note, float velocity, int channel, int sampleOffset)
{
    forEachSource ([=] (AudioSource& source) { source.noteOff (note, velocity, channel, sampleOffset); });
    forEachEngine ([=] (EngineSlot& slot) { slot.engine->noteOff (note, sampleOffset); });
}

void NoteDispatcher::allNotesOff (bool atOnce, int sampleOffset)
{
    // Forgets the keys of all channels, or a later note without length would be taken for a key
    // struck again and be left sounding. atOnce matters to the sources; the engines get the same
    // call either way.
    keysDown.reset();
    forEachSource ([=] (AudioSource& source) { source.allNotesOff (atOnce, sampleOffset); });
    forEachEngine ([=] (EngineSlot& slot) { slot.engine->allNotesOff (sampleOffset); });
}

} // namespace halcyne
