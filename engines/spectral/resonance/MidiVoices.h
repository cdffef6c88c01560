// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>
#include <cstdint>

namespace halcyne
{

/** The fundamentals of the resonance field's voices, in Hz. */
struct VoiceFrequencies
{
    static constexpr size_t capacity = 12;

    std::array<float, capacity> values {};
    size_t count = 0;

    bool operator== (const VoiceFrequencies&) const = default;

    void add (float frequency) noexcept { values[count++] = frequency; }
    const float* begin() const noexcept { return values.data(); }
    const float* end() const noexcept { return values.data() + count; }
};

/** The voices that notes give the resonance field. Events wait until the run has reached them, so each frame hears the same
    notes at any block size. */
class MidiVoices
{
public:
    struct Settings
    {
        size_t polyphony = 8;
        float bendRange = 2.0f; // semitones
        bool glides = false, isLatched = false;
    };

    struct Event
    {
        enum class Kind
        {
            noteOn,
            noteOff,
            pitchWheel,
            allNotesOff
        };

        Kind kind;
        int sampleOffset;
        int note = 0;
        float bend = 0.0f;
    };

    void reset() noexcept;
    void add (const Event&, const Settings&) noexcept;

    /** Plays the events before this offset in the run. */
    void playUntil (int sampleOffset, const Settings&) noexcept;

    /** Moves each voice a share of the way to its note; once in a hop. */
    VoiceFrequencies glide (float share, const Settings&) noexcept;

private:
    struct MidiVoice
    {
        int note = -1;          // free
        float currentHz = 0.0f; // stays when the voice ends: the next note glides from here
        std::uint64_t age = 0;
        bool isKeyUp = false;
    };

    void play (const Event&, const Settings&) noexcept;
    void start (int note, const Settings&) noexcept;
    void endReleased (const Settings&) noexcept;
    float targetOf (const MidiVoice&, const Settings&) const noexcept;

    std::array<MidiVoice, VoiceFrequencies::capacity> voices;
    float pitchBend = 0.0f;
    std::uint64_t voiceAgeCounter = 0;

    std::array<Event, 128> waiting {};
    size_t numWaiting = 0;
};

} // namespace halcyne
