// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** The magnetisation M of two tracks of tape in a field H, after Jiles and Atherton ("Theory of ferromagnetic
    hysteresis", 1986).

    Each sample is one Runge-Kutta step along the change of the field, not along time, so the model knows no rate. The
    tape stays magnetised when the field is gone.
*/
class JilesAthertonRK4
{
public:
    void reset() noexcept { field = magnetisation = 0.0f; }

    /** All three take 0..1. */
    void setDrive (float) noexcept;
    void setSaturation (float) noexcept;
    void setBias (float) noexcept;

    StereoSample processSample (StereoSample input) noexcept;

    StereoSample getField() const noexcept { return field; }
    StereoSample getMagnetisation() const noexcept { return magnetisation; }

private:
    StereoSample dMdH (StereoSample h, StereoSample m, StereoSample direction) const noexcept;

    StereoSample field { 0.0f }, magnetisation { 0.0f };
    float inputGain = 1.0f, outputGain = 1.0f;
    float saturation = 1.0f;            // Ms
    float inverseWidth = 1.0f / 0.063f; // 1 / a
    float pinning = 0.077f;             // k
};

} // namespace halcyne
