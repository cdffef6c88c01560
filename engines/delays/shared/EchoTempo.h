// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

namespace halcyne::delays
{

/** No echo follows a tempo of this or less, in beats per minute. */
inline constexpr double slowestEchoTempo = 20.0;

/** The tempo that echoes follow. */
inline double echoTempo (double hostTempo) noexcept
{
    return hostTempo > slowestEchoTempo ? hostTempo : 120.0;
}

} // namespace halcyne::delays
