// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"

namespace halcyne
{

/** A one-pole low-pass whose pole lies at exp (-2 pi cutoff / rate), as an RC circuit's does when it is sampled.

    Unlike OnePoleLowPass it has no zero at half the rate, so at its top it leaves the highest octave almost alone. Its
    cutoff glides.
*/
template <typename Sample>
class ToneFilter
{
public:
    void prepare (double newSampleRate) noexcept
    {
        constexpr double glideSeconds = 0.005;
        sampleRate = newSampleRate;
        share.prepare (glideSeconds, sampleRate);
        reset();
    }

    void reset() noexcept
    {
        state = Sample {};
        share.reset();
    }

    /** As after a long time at this level. */
    void settleAt (Sample level) noexcept { state = level; }

    /** In Hz. */
    void setCutoff (double cutoff) noexcept { targetShare = shareAtCutoff (cutoff, sampleRate); }

    Sample process (Sample input) noexcept { return state += (input - state) * share.next (targetShare); }

private:
    double sampleRate = 48000.0;
    float targetShare = 1.0f;
    Glide share;
    Sample state {};
};

} // namespace halcyne
