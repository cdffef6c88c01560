// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Biquad.h"
#include "dsp/StereoSample.h"

namespace halcyne
{

/** Presence and air from one knob, for the wet signal of a delay or a reverb: a bell at 3.5 kHz of up to 8 dB and a shelf
    from 10 kHz on of up to 5 dB. The amount may jump; the filters glide after it. */
class SparkleEq
{
public:
    /** Leaves it flat. */
    void prepare (double newSampleRate) noexcept;

    /** Forgets the signal and keeps the amount. */
    void reset() noexcept;

    /** 0..1. It costs nothing while the amount stays the same. */
    void setAmount (float newAmount) noexcept;

    /** While this holds, process() changes nothing and may be left out. */
    bool isFlat() const noexcept { return amount <= 0.0f && samplesToGlide == 0; }

    forcedinline StereoSample process (StereoSample input) noexcept
    {
        if (samplesToGlide > 0)
            glide();

        return processAtRest (input);
    }

    /** While it doesn't glide, a loop over this can keep the filters in registers. */
    forcedinline StereoSample processAtRest (StereoSample input) noexcept { return shelf.filter.process (bell.filter.process (input)); }
    bool glides() const noexcept { return samplesToGlide > 0; }

private:
    struct Band
    {
        void approach (double share) noexcept;

        BiquadCoefficients present, target;
        Biquad<StereoSample> filter;
    };

    void design() noexcept;
    void glide() noexcept;

    double sampleRate = 48000.0;
    double glideShare = 0.01;
    float amount = 0.0f;
    int samplesToGlide = 0;
    Band bell, shelf;
};

} // namespace halcyne
