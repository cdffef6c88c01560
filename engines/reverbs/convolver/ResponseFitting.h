// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/convolver/MultiRateConvolver.h"
#include "engines/reverbs/convolver/ResponseShaping.h"

namespace halcyne
{

/** Brings a response to its playing level and to the host's rate, and makes the convolver that suits its length.

    Level and length are judged at the response's own rate, so that it sounds the same at every rate of the host; its
    energy counts as at 48 kHz, so that a file of another rate is as loud. A long response plays some 15 dB louder than a
    short one and keeps the silence at its ends. Which of the two it is goes by the number of samples that it was loaded
    with, so that no knob makes its level or its onset jump.
*/
std::shared_ptr<MultiRateConvolver> makeConvolver (ImpulseResponse, int loadedLength, double hostRate);

/** The sum of the squares of one channel. */
double energyOf (const juce::AudioBuffer<float>&, int channel) noexcept;

} // namespace halcyne
