// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** The magnetisation M of two tracks of tape in a field H, after Jiles and Atherton ("Theory of ferromagnetic
    hysteresis", 1986).

    Each sample is one Runge-Kutta step along the change of the field, not along time, so the model knows no rate. The
    tape stays magnetised when the field is gone.

    The four slopes of a step each wait for the one before, and that waiting is what the model costs. But M moves the
    Langevin function's argument only a little (by 0.05 from one saturation to the other), so the function is worked out
    beforehand for an M of a moment ago, and the slopes follow its tangent from there.
*/
class JilesAthertonRK4
{
public:
    JilesAthertonRK4() noexcept { reset(); }

    void reset() noexcept;

    /** All three take 0..1. */
    void setDrive (float) noexcept;
    void setSaturation (float) noexcept;
    void setBias (float) noexcept;

    StereoSample processSample (StereoSample input) noexcept;

    StereoSample getField() const noexcept { return field; }
    StereoSample getMagnetisation() const noexcept { return magnetisation; }

private:
    /** The terms of the equation at one field, as straight lines in M. */
    struct Tangent
    {
        StereoSample lag, lagPerM;               // how far M is behind the curve without hysteresis
        StereoSample reversible, reversiblePerM; // the part of the slope that is given back
        StereoSample pullGain;                   // what scales the rest

        Tangent upperHalf() const noexcept;
    };

    Tangent findTangent (StereoSample h, StereoSample m) const noexcept;

    StereoSample field, magnetisation, formerMagnetisation;
    Tangent atField;
    float inputGain = 1.0f, outputGain = 1.0f;
    float saturation = 1.0f;            // Ms
    float inverseWidth = 1.0f / 0.063f; // 1 / a
    float pinning = 0.077f;             // k
};

} // namespace halcyne
