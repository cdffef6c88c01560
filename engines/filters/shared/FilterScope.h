// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SignalRing.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

/** What a filter's visualiser shows: the signal on either side of the engine, and which of the two it is.

    The choice is saved with the patch.
*/
struct FilterScope
{
    SignalRing pre, post;
    std::atomic<double> sampleRate { 48000.0 };
    std::atomic<bool> showsPost { false };

    const SignalRing& shown() const noexcept { return showsPost ? post : pre; }

    juce::var getState() const;
    void setState (const juce::var&);
};

} // namespace halcyne
