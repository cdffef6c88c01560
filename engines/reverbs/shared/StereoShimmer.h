// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/ShimmerFeed.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

/** A ShimmerFeed for each of a reverb's two networks. */
class StereoShimmer
{
public:
    void prepare (double sampleRate, std::array<std::uint32_t, 2> seeds)
    {
        // Different seeds give the two networks feeds that differ from each other. A seed of 0
        // leaves the usual one as it is.
        for (size_t side = 0; side < feeds.size(); ++side)
            feeds[side].prepare (sampleRate, ShimmerFeed::usualSeed ^ seeds[side]);
    }

    void reset() noexcept { resetEach (feeds); }

    void setSettings (const ShimmerFeed::Settings& settings) noexcept
    {
        for (auto& feed : feeds)
            feed.setSettings (settings);
    }

    // The sides alternate in a WideRun, so feed 0 takes the samples 0, 2, 4 and feed 1 takes 1, 3,
    // 5, each in order of time.
    forcedinline WideRun process (const WideRun& input, const WideRun& tankSound, const WideRun& loopGains) noexcept
    {
        // A feed that sleeps is not run and writes nothing, so its side has to be silent from the
        // start.
        WideRun voices (0.0f);

        for (size_t side = 0; side < feeds.size(); ++side)
            if (! feeds[side].sleeps())
                for (size_t i = side; i < 2 * runLength; i += 2)
                    voices.data()[i] = feeds[side].process (input.data()[i], tankSound.data()[i], loopGains.data()[i]);

        return voices;
    }

private:
    std::array<ShimmerFeed, 2> feeds;
};

} // namespace halcyne
