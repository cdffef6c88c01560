// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** The gains of both channels for a pan from -1, left, to 1. Their squares add up to 1, so the centre is 3 dB down. */
inline StereoSample equalPowerGains (float pan) noexcept
{
    constexpr float eighthTurn = juce::MathConstants<float>::pi / 4.0f;
    return makeStereo (std::sin ((1.0f - pan) * eighthTurn), std::sin ((1.0f + pan) * eighthTurn));
}

} // namespace halcyne
