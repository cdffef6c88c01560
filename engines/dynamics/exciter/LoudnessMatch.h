// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LongDelayLine.h"
#include "engines/dynamics/exciter/ExciterRun.h"

namespace halcyne
{

/** Finds the gain, within 12 dB, at which a processed signal is as loud as the dry one.

    Loudness is the momentary loudness of ITU-R BS.1770: K-weighted power over 400 ms. Below that standard's gate, -70 LUFS,
    the gain stays where it is.
*/
class LoudnessMatch
{
public:
    void prepare (double sampleRate);
    void reset() noexcept;

    /** While it is off it goes on listening, and the gain goes back to 1. */
    RunValues process (const ExciterRun& dry, const ExciterRun& wet, size_t length, bool isOn) noexcept;

    double getGain() const noexcept { return gain; }

private:
    class Meter
    {
    public:
        void prepare (double sampleRate);
        void reset() noexcept;

        /** The mean power of the window that ends at each sample. */
        RunValues process (const ExciterRun&, size_t length) noexcept;

    private:
        RunFilter shelf, highPass;
        LongDelayLine powers;
        double sum = 0.0, freshSum = 0.0;
        int numFresh = 0;
    };

    Meter dryMeter, wetMeter;
    double gain = 1.0, share = 1.0;
};

} // namespace halcyne
