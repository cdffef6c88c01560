// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/control/SynthControls.h"

namespace halcyne
{

// Takes over new targets and moves the knobs towards them in straight lines, with a count of
// samples left for each parameter. A target that has not changed is passed over, so a glide under
// way keeps its pace.
void SynthControls::take (const ParameterSet& parameters, const Set& jumping) noexcept
{
    const auto gliding = SynthParameters::get().gliding & ~jumping;

    for (size_t i = 0; i < targets.size(); ++i)
    {
        const float target = parameters[i];

        if (target == std::exchange (targets[i], target))
            continue;

        samplesLeft[i] = gliding[i] ? glideLength : 0;
        longestLeft = std::max (longestLeft, samplesLeft[i]);

        if (! gliding[i])
            knobs[i] = target;
    }
}

void SynthControls::advance (int numSamples) noexcept
{
    if (longestLeft == 0)
        return;

    longestLeft = std::max (0, longestLeft - numSamples);

    for (size_t i = 0; i < knobs.size(); ++i)
    {
        if (auto& left = samplesLeft[i]; left > 0)
        {
            // With 64 samples left, 16 cover a quarter of the way; the next 16 cover a third of
            // the rest, so the line stays straight.
            knobs[i] = numSamples >= left ? targets[i] : synthMath::mix (knobs[i], targets[i], (float) numSamples / (float) left);
            left = std::max (0, left - numSamples);
        }
    }
}

} // namespace halcyne
