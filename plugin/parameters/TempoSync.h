// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterSet.h"
#include "plugin/parameters/TempoDivisions.h"

namespace halcyne
{

/** The tempo to work with. Hosts that know none report 0 or next to nothing. */
inline double usableTempo (double hostTempo) noexcept
{
    constexpr double lowestTempo = 20.0, usualTempo = 120.0;
    return hostTempo >= lowestTempo ? hostTempo : usualTempo;
}

/** How long the division that a parameter holds lasts. */
inline double syncedSeconds (float division, double hostTempo) noexcept
{
    return tempoDivisionSeconds (tempoDivisionFromValue (division), usableTempo (hostTempo));
}

/** A synced time that may be too long for its line. Half of it is still on the beat, the line's own end is not. But just
    beyond the end, a tempo that sways would make it jump back and forth. */
inline double halvedToFit (double seconds, double longest) noexcept
{
    constexpr double slack = 1.005;

    while (seconds > slack * longest)
        seconds /= 2.0;

    return std::min (seconds, longest);
}

/** The rate of an engine's LFO that can follow the host: one cycle per division, or the free rate while it doesn't
    follow or the host has no tempo. The engine's enum names the parameters rate, sync and division. */
template <typename Parameter>
float syncedRate (const ParameterSet& parameters, double hostTempo) noexcept
{
    const bool followsHost = parameters.isOn (Parameter::sync) && hostTempo > 0.0;
    const double beats = tempoDivisionBeats (tempoDivisionFromValue (parameters[Parameter::division]));
    return followsHost ? (float) (usableTempo (hostTempo) / 60.0 / beats) : parameters[Parameter::rate];
}

} // namespace halcyne
