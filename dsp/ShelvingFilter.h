// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/OnePoleLowPass.h"

namespace halcyne
{

/** A first-order shelf: what lies on one side of a corner gets a gain, the rest stays.

    It never overshoots either of its two gains, so it is safe inside a feedback loop. A StereoSample has four lanes, so
    one filter of that kind also serves four lines of a reverb.
*/
template <typename Sample>
class ShelvingFilter
{
public:
    /** Corners are in Hz and gains are factors. What the filter remembers is kept. */
    void setLowShelf (double corner, float gain, double sampleRate) noexcept { set (corner, gain, 1.0f, sampleRate); }
    void setHighShelf (double corner, float gain, double sampleRate) noexcept { set (corner, 1.0f, gain, sampleRate); }

    /** Cheap enough for every sample: the corner stays. */
    void setGains (float belowCorner, float aboveCorner) noexcept
    {
        inputGain = aboveCorner;
        lowGain = belowCorner - aboveCorner;
    }

    void reset() noexcept { lowPass.reset(); }

    forcedinline Sample process (Sample input) noexcept { return input * inputGain + lowPass.process (input) * lowGain; }

private:
    void set (double corner, float belowCorner, float aboveCorner, double sampleRate) noexcept
    {
        lowPass.prepare (corner, sampleRate);
        setGains (belowCorner, aboveCorner);
    }

    OnePoleLowPass<Sample> lowPass;
    float inputGain = 1.0f, lowGain = 0.0f;
};

} // namespace halcyne
