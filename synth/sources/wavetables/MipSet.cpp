// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/MipSet.h"

#include "dsp/RealFft.h"

#include <utility>

namespace halcyne
{

namespace
{
// Fills a MipSet with band-limited copies of each frame. The constructor allocates one block for
// both channels, then builds the left part and, in stereo, the right part behind it. Each frame is
// transformed once, and its levels are written one after the other from a spectrum that loses bins
// on the way.
constexpr int highestBin = waveFrameSize / 2;

/** The band limits only fall from level to level, so each takes a few more bins out of the same spectrum. */
void buildMipLevels (const WaveFrames& frames, float* levels)
{
    RealFft fft (waveFrameOrder);
    std::array<Bin, highestBin + 1> bins;

    for (const auto& frame : frames)
    {
        fft.forward (frame.data(), bins.data());
        // Without bin 0 no level carries an offset.
        bins[0] = {};

        for (int level = 0, lastLimit = highestBin; level < MipSet::numLevels; ++level, levels += waveFrameSize)
        {
            const int limit = MipSet::getBandLimit (level);
            std::fill (bins.begin() + limit + 1, bins.begin() + lastLimit + 1, Bin {});

            // Equal limits give equal cycles, so levels 1 to 3 and 23 are copied instead of
            // transformed. Level 0 has nothing before it in its frame to copy.
            if (std::exchange (lastLimit, limit) == limit && level > 0)
                std::copy_n (levels - waveFrameSize, waveFrameSize, levels);
            else
                fft.inverse (bins.data(), levels);
        }
    }
}
} // namespace

MipSet::MipSet (int frames, int channels)
    : numFrames (frames), numChannels (channels), values (new float[(size_t) channels * getValuesPerChannel()])
{
}

MipSet::MipSet (const WaveFrames& leftFrames, const WaveFrames& rightFrames) : MipSet ((int) leftFrames.size(), rightFrames.empty() ? 1 : 2)
{
    buildMipLevels (leftFrames, values.get());

    if (isStereo())
        buildMipLevels (rightFrames, values.get() + getValuesPerChannel());
}

int MipSet::getBandLimit (int level) noexcept
{
    // The limit suits the level's upper end: level 3 ends at 16 Hz, and 1378 is clamped to 1024;
    // level 4 ends at 22.6 Hz and keeps 974.
    const float topHz = MipPick::lowestHz * std::exp2 (0.5f * (float) (level + 1));
    return std::clamp ((int) (MipPick::highestHarmonicHz / topHz), 1, highestBin);
}

} // namespace halcyne
