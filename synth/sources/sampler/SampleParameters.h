// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"
#include "plugin/parameters/ParameterDescriptor.h"

namespace halcyne
{

/** In the order of the player's slots in the pool. The effect has those before ampAttack. */
enum class SampleParameter
{
    start,
    end,
    loopStart,
    loopEnd,
    crossfade,
    speed,
    trigger,
    offset,
    level,
    mode,
    position,
    syncInterval,
    stretchOn,
    stretchMode,
    originalBpm,
    shift,
    fftSize,

    ampAttack,
    ampDecay,
    ampSustain,
    ampRelease,
    filterAttack,
    filterDecay,
    filterSustain,
    filterRelease,
    cutoff,
    resonance,
    filterDepth,
    filterMode,
    keyTrack,
    velocityCurve,
    voices,
    keyLow,
    keyHigh,
    keyMode,
    rootNote
};

enum class PlayMode
{
    oneShot,
    loopForwards,
    loopBackwards,
    pendulum,
    position,
    sync
};

constexpr bool isLooping (PlayMode mode) noexcept
{
    return mode >= PlayMode::loopForwards && mode <= PlayMode::pendulum;
}

/** The other modes run freely, also in the instrument. */
constexpr bool isPlayedByNotes (PlayMode mode) noexcept
{
    return mode <= PlayMode::pendulum;
}

enum class StretchMode
{
    off,   // notes change speed and pitch, as on a turntable
    pitch, // notes change the pitch, and the length stays
    bpm,   // the root follows the host's tempo; other notes change speed and pitch
    both   // every note follows the host's tempo
};

/** Patches from before "playback_mode" have -1 there, and only the switch. */
constexpr StretchMode toStretchMode (int playbackMode, bool stretchOn) noexcept
{
    return playbackMode >= 0 ? (StretchMode) playbackMode
           : stretchOn       ? StretchMode::pitch
                             : StretchMode::off;
}

std::vector<ParameterDescriptor> makeSampleParameters (Edition);

} // namespace halcyne
