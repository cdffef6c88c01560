// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Xorshift.h"
#include "synth/engine/ziduraze/Listener.h"
#include "synth/engine/ziduraze/PitchRules.h"
#include "synth/engine/ziduraze/Theme.h"

namespace halcyne::ziduraze
{

/** What the user has asked for; the amounts are 0..1. */
struct Settings
{
    /** A trip leads away from the theme and back to it, in 2 to 8 phrases. */
    int tripLength() const noexcept { return (int) std::lround ((1.0f - gravity) * 6.0f) + 2; }

    /** 0 for the first phrase of a trip, 1 for its last. */
    double placeInTrip (int phrase) const noexcept { return wrap (phrase, tripLength()) / (tripLength() - 1.0); }

    /** 0 at both ends of a trip, 1 in its middle. */
    float wanderAt (int phrase) const noexcept { return (float) (1.0 - std::abs (2.0 * placeInTrip (phrase) - 1.0)); }

    int keyRoot = 0;
    Scale scale = Scale::major;
    float drift = 0.35f, gravity = 0.6f, harmony = 0.6f, self = 0.0f, chords = 0.0f;
};

/** All that a phrase is made from. The theme has notes. */
struct PhraseContext
{
    bool isPlayerBusy() const noexcept { return player.activity > 0.5; }
    ZidurazeChord chordAt (double time) const noexcept { return chordPlan.chordAt (time, bars.length); }

    const Theme& theme;
    const ThemeRhythm& rhythm;
    const Progression& chordPlan;
    const PlayerHabits& player;
    const Settings& settings;
    const PitchRules pitches;
    const Bars bars;
};

/** The chance in one phrase: Marsaglia's xorshift generator, so that the same seed gives the same phrase everywhere. */
class PhraseRandom
{
public:
    explicit PhraseRandom (std::uint32_t seed) noexcept : state (seed) {}

    double unit() noexcept { return (draw() & 0xffffff) * 0x1.0p-24; }
    int below (int count) noexcept { return (int) (draw() % (std::uint32_t) count); }
    bool bit() noexcept { return (draw() & 1) != 0; }
    int direction() noexcept { return bit() ? 1 : -1; }

private:
    std::uint32_t draw() noexcept { return stepXorshift (state); }

    std::uint32_t state;
};

inline constexpr double longestRest = 2.0; // from one onset of a phrase to the next

} // namespace halcyne::ziduraze
