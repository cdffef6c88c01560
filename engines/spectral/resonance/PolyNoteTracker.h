// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>
#include <optional>
#include <span>
#include <utility>

namespace halcyne
{

struct PitchTrackEvent
{
    bool isNoteOn;
    int note;
    float frequency;
};

/** Hears the notes of a chord in a spectrum, for PLAY SYNTH.

    A peak that is no harmonic of another one is a candidate, and becomes a held note when it stays for some frames. A note
    that has ended leaves an echo and shadows, so that what still rings of it isn't taken for new notes.
*/
class PolyNoteTracker
{
public:
    /** Forgets everything, without events. */
    void reset() noexcept { *this = {}; }

    /** Once in each hop. The hint is the pitch of a monophonic tracker, which is more exact than a peak; 0 for none. */
    void analyse (std::span<const float> magnitudes, float binWidth, float hint) noexcept;

    /** Ends every held note. */
    void releaseAll() noexcept;

    bool holds (int note) const noexcept;

    /** What has happened since the last call; valid until the next frame. */
    std::span<const PitchTrackEvent> takeEvents() noexcept { return { events.data(), std::exchange (numEvents, 0) }; }

private:
    struct Peak
    {
        float frequency = 0.0f, level = 0.0f;
    };

    class Spectrum;

    struct HeldNote
    {
        int note = -1; // free
        float frequency = 0.0f, reference = 0.0f, peakLevel = 0.0f;
        int weakFrames = 0, driftFrames = 0;
    };

    struct Candidate
    {
        Peak peak;
        int framesSeen = 0; // 0 is free
        bool isSeenNow = false;
    };

    struct Echo
    {
        Peak peak;
        int countdown = 0;
    };

    struct Shadow
    {
        Peak peak; // free without a level
        int misses = 0;
        bool isFundamental = false;
    };

    void follow (HeldNote&, const Spectrum&) noexcept;
    void release (HeldNote&, const Spectrum&) noexcept;
    void end (HeldNote&) noexcept;
    void begin (HeldNote& slot, Peak) noexcept;
    void addShadow (Peak, bool isFundamental) noexcept;
    static void age (Shadow&, const Spectrum&) noexcept;

    bool isExplained (Peak, std::span<const Peak> others) const noexcept;
    bool refineHeldNote (Peak) noexcept;
    void addCandidate (Peak) noexcept;
    bool isRipe (const Candidate&, int framesNeeded) const noexcept;
    void promoteCandidates (int framesNeeded, float hint) noexcept;
    void emit (bool isNoteOn, const HeldNote&) noexcept;

    std::array<HeldNote, 6> held;
    std::array<Candidate, 12> candidates;
    std::array<Echo, 6> echoes;
    size_t nextEcho = 0;
    std::array<Shadow, 24> shadows;

    std::array<PitchTrackEvent, 32> events {};
    size_t numEvents = 0;
};

} // namespace halcyne
