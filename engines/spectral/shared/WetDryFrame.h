// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "dsp/DelayLine.h"
#include "dsp/Glide.h"
#include "dsp/SpectralFrame.h"
#include "plugin/transformer/ProcessContext.h"

namespace halcyne
{

/** A stereo frame for engines with a MIX knob: it analyses the input without its offset, and keeps the dry signal in time
    with the wet one. */
class WetDryFrame
{
public:
    explicit WetDryFrame (int order) : frame (order, 2, 2), dryDelay (2 << order) {}

    void prepare (double sampleRate) noexcept
    {
        constexpr double mixSeconds = 0.01;
        blocker.prepare (sampleRate);
        mixGlide.prepare (mixSeconds, sampleRate);
    }

    void reset() noexcept
    {
        frame.reset();
        dryDelay.clear();
        blocker.reset();
        mixGlide.reset();
    }

    std::span<Bin> spectrum (size_t channel) noexcept { return frame.spectrum ((int) channel); }

    /** addToWet (left, right, numSamples) gets silence to add to, for the samples that lead up to the next frame. */
    template <typename ChangeSpectra, typename AddToWet>
    void process (EngineOutput& block, float mix, ChangeSpectra&& changeSpectra, AddToWet&& addToWet) noexcept
    {
        for (int done = 0, length = 0; done < block.numSamples; done += length)
        {
            length = std::min ({ block.numSamples - done, frame.getSamplesUntilFrame(), pieceLength });
            take (block.left + done, block.right + done, length);
            addToWet (added[0].data(), added[1].data(), length);

            float* const channels[] { wet[0].data(), wet[1].data() };
            frame.process (channels, channels, length, changeSpectra);
            mixInto (block.left + done, block.right + done, length, mix);
        }
    }

private:
    static constexpr int pieceLength = 256;
    using Piece = std::array<std::array<float, pieceLength>, 2>;

    void take (const float* left, const float* right, int length) noexcept;
    void mixInto (float* left, float* right, int length, float mix) noexcept;

    SpectralFrame frame;
    DelayLine dryDelay;
    DCBlocker blocker;
    Glide mixGlide;
    Piece dry {}, wet {}, added {};
};

} // namespace halcyne
