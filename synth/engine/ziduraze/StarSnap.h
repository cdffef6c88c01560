// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/BarMemory.h"

namespace halcyne
{

/** What Ziduraze is doing at one moment, for its view. */
struct StarSnap
{
    static constexpr size_t maxNotes = 24;

    bool operator== (const StarSnap&) const = default;
    bool hasTheme() const noexcept { return themeCount > 0; }

    bool waiting = false; // for the player, or for the host to start
    int phraseIndex = 0, phrasesPerMovement = 4, movementBars = 4, movement = 0;
    std::array<float, 8> plannedDistance {}; // from the theme, 0..1: of this phrase and of those to come
    ziduraze::BarMemory::FormMeters scaleSimilarity = ziduraze::BarMemory::noForm;
    float accompaniment = 0.0f; // how busy the player is

    std::optional<ziduraze::Key> key;
    std::optional<ziduraze::ZidurazeChord> chord;

    size_t soundingCount = 0, themeCount = 0;
    std::array<int, maxNotes> soundingNotes {}, themeNotes {};
    std::array<std::uint64_t, 2> heldKeys {}; // 0..63 in the first word

    std::array<float, 4> sourceMeters {}; // note, velocity, shape, gate
};

} // namespace halcyne
