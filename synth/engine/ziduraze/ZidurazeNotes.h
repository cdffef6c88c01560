// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <optional>

/** The parts that Ziduraze is made of. All times and lengths in here are beats. */
namespace halcyne::ziduraze
{

struct ZidurazeNote
{
    bool operator== (const ZidurazeNote&) const = default;

    double time = 0.0, length = 0.0;
    int note = 60;
    float velocity = 0.8f;
};

inline constexpr double tolerance = 1.0e-9;
inline constexpr double sameOnset = 1.0e-6;
inline constexpr double chordWindow = 0.15; // notes that begin closer together are one chord
inline constexpr double shortestNote = 0.125;
inline constexpr double barLead = 0.25; // a note so much before a bar line belongs to the bar that follows
inline constexpr double longAgo = -1.0e18;

inline float validVelocity (double velocity) noexcept { return (float) std::clamp (velocity, 0.05, 1.0); }
inline double snapToGrid (double beats, double grid) noexcept { return std::round (beats / grid) * grid; }
constexpr int wrap (int value, int count) noexcept { return (value % count + count) % count; }
constexpr size_t pitchClassOf (int note) noexcept { return (size_t) wrap (note, 12); }

//==============================================================================
/** A theme, a phrase or a recording. It never allocates: what does not fit is dropped. */
class NoteList
{
public:
    static constexpr int capacity = 96;

    int size() const noexcept { return count; }
    bool isEmpty() const noexcept { return count == 0; }
    bool isFull() const noexcept { return count == capacity; }

    ZidurazeNote& operator[] (int index) noexcept { return notes[(size_t) index]; }
    const ZidurazeNote& operator[] (int index) const noexcept { return notes[(size_t) index]; }
    const ZidurazeNote& last() const noexcept { return (*this)[count - 1]; }

    ZidurazeNote* begin() noexcept { return notes.data(); }
    ZidurazeNote* end() noexcept { return notes.data() + count; }
    const ZidurazeNote* begin() const noexcept { return notes.data(); }
    const ZidurazeNote* end() const noexcept { return notes.data() + count; }

    void clear() noexcept { count = 0; }

    void add (const ZidurazeNote& note) noexcept
    {
        if (! isFull())
            (*this)[count++] = note;
    }

    void remove (int index) noexcept
    {
        std::copy (begin() + index + 1, end(), begin() + index);
        --count;
    }

    /** By insertion: equal times keep their order, and std::stable_sort would allocate. */
    void sortByTime() noexcept
    {
        for (auto* note = begin(); note != end(); ++note)
            std::rotate (std::ranges::upper_bound (begin(), note, note->time, {}, &ZidurazeNote::time), note, note + 1);
    }

    void moveInTime (double beats) noexcept
    {
        for (auto& note : *this)
            note.time += beats;
    }

    /** These four want at least one note. */
    int lowestPitch() const noexcept { return std::ranges::min (*this, {}, &ZidurazeNote::note).note; }
    int highestPitch() const noexcept { return std::ranges::max (*this, {}, &ZidurazeNote::note).note; }
    float loudest() const noexcept { return std::ranges::max (*this, {}, &ZidurazeNote::velocity).velocity; }

    double meanPitch() const noexcept
    {
        double sum = 0.0;

        for (const auto& note : *this)
            sum += note.note;

        return sum / count;
    }

private:
    std::array<ZidurazeNote, capacity> notes;
    int count = 0;
};

//==============================================================================
/** The bar lines. Themes and phrases count from one of them, so their own origin is 0. */
struct Bars
{
    double positionOf (double beat) const noexcept { return beat - lineBefore (beat); }
    double lineBefore (double beat) const noexcept { return origin + length * std::floor ((beat - origin) / length + tolerance); }
    double lineFrom (double beat) const noexcept { return origin + length * std::ceil ((beat - origin - tolerance) / length); }

    /** How many bars it takes to hold so many beats; one at least. */
    double countHolding (double beats) const noexcept { return std::max (std::ceil (beats / length - tolerance), 1.0); }

    bool isDownbeat (double beat) const noexcept { return positionOf (beat) < onBeat; }
    bool isMiddle (double beat) const noexcept { return std::abs (positionOf (beat) - 0.5 * length) < onBeat; }

    static constexpr double onBeat = 0.126; // a 32nd note is still on it

    double length = 4.0, origin = 0.0;
};

//==============================================================================
/** One step of a hash, never 0. Whatever Ziduraze leaves to chance follows from its theme's seed through this. */
constexpr std::uint32_t mixHash (std::uint32_t state, std::uint32_t value) noexcept
{
    const std::uint32_t a = state ^ 0x9e3779b9u;
    const std::uint32_t h = (a ^ ((a >> 2) + 0x85ebca6bu + (a << 6) + value)) * 0xc2b2ae35u;
    return std::max (h ^ (h >> 15), 1u);
}

} // namespace halcyne::ziduraze
