// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/MidiVoices.h"

#include "dsp/pitch/Pitches.h"

#include <algorithm>
#include <limits>

namespace halcyne
{

// Turns queued note events into gliding voice frequencies. add queues an event, playUntil applies
// those that are due, and glide then moves the sounding voices and returns their pitches. Events
// play in the order they were added, so one that isn't due holds back those behind it. A reset
// also forgets the last pitches, so the next notes start without a glide.
void MidiVoices::reset() noexcept
{
    voices = {};
    pitchBend = 0.0f;
    numWaiting = 0;
}

void MidiVoices::add (const Event& event, const Settings& settings) noexcept
{
    // A full queue is played early: the events lose their timing, but none is dropped.
    if (numWaiting == waiting.size())
        playUntil (std::numeric_limits<int>::max(), settings);

    waiting[numWaiting++] = event;
}

void MidiVoices::playUntil (int sampleOffset, const Settings& settings) noexcept
{
    // Ends voices whose keys went up while latched, once the latch is off.
    endReleased (settings);
    size_t numPlayed = 0;

    while (numPlayed < numWaiting && waiting[numPlayed].sampleOffset < sampleOffset)
        play (waiting[numPlayed++], settings);

    std::shift_left (waiting.data(), waiting.data() + numWaiting, (std::ptrdiff_t) numPlayed);
    numWaiting -= numPlayed;
}

void MidiVoices::play (const Event& event, const Settings& settings) noexcept
{
    switch (event.kind)
    {
        case Event::Kind::noteOn:
            start (event.note, settings);
            break;

        case Event::Kind::noteOff:
            for (auto& voice : voices)
                voice.isKeyUp = voice.isKeyUp || voice.note == event.note;

            endReleased (settings);
            break;

        case Event::Kind::pitchWheel:
            pitchBend = std::clamp (event.bend, -1.0f, 1.0f);
            break;

        case Event::Kind::allNotesOff:
            voices = {};
            break;
    }
}

/** In the first free voice, or else in the oldest. */
void MidiVoices::start (int note, const Settings& settings) noexcept
{
    // Ages start at 1, so a free voice's 0 always wins. With ages 5 and 6 and no free voice, the 5
    // is replaced and becomes 7. The polyphony must be from 1 to 12.
    const auto claim = [] (const MidiVoice& voice) { return voice.note < 0 ? 0 : voice.age; };
    auto& voice = *std::ranges::min_element (voices.data(), voices.data() + settings.polyphony, {}, claim);
    // The old pitch is carried over as the start of the glide.
    voice = { .note = note, .currentHz = voice.currentHz, .age = ++voiceAgeCounter };

    if (! settings.glides || voice.currentHz <= 0.0f)
        voice.currentHz = targetOf (voice, settings);
}

void MidiVoices::endReleased (const Settings& settings) noexcept
{
    for (auto& voice : voices)
        if (voice.isKeyUp && ! settings.isLatched)
            voice.note = -1;
}

float MidiVoices::targetOf (const MidiVoice& voice, const Settings& settings) const noexcept
{
    return frequencyOfNote ((float) voice.note + settings.bendRange * pitchBend);
}

VoiceFrequencies MidiVoices::glide (float share, const Settings& settings) noexcept
{
    VoiceFrequencies frequencies;

    for (size_t i = 0; i < settings.polyphony; ++i)
    {
        if (auto& voice = voices[i]; voice.note >= 0)
        {
            // The target is worked out anew, so pitch bends glide too: at a share of 0.25, 220 Hz
            // goes to 275 on its way to 440.
            voice.currentHz = std::lerp (voice.currentHz, targetOf (voice, settings), share);
            frequencies.add (voice.currentHz);
        }
    }

    return frequencies;
}

} // namespace halcyne
