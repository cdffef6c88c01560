// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"

#include <algorithm>
#include <span>
#include <vector>

namespace halcyne
{

/** Takes signals apart into overlapping spectra, lets its user change each one, and puts them together again.

        frame.process (inputs, outputs, numSamples, [this]
        {
            for (auto& bin : frame.spectrum (0))
                bin *= 0.5f;
        });

    Each input has its spectrum, and the first spectra, as the callback leaves them, become the outputs. Both windows are
    periodic Hann windows; a sine of amplitude 1 shows as N/4 in its bin. Spectra that are left alone come out at the same
    level exactly N samples later (at an overlap of 4 or more). Only the constructor allocates.
*/
class SpectralFrame
{
public:
    /** For frames of up to 2^maxOrder samples; it starts with that size and an overlap of 4. */
    explicit SpectralFrame (int maxOrder, int numInputs = 1, int numOutputs = 1);

    /** Frames of 2^order samples from now on. Starts from silence, like reset(). */
    void setOrder (int order) noexcept;

    /** How many frames cover each sample: a power of two, from 2 on. What is under way goes on. */
    void setOverlap (int newOverlap) noexcept { overlap = newOverlap; }

    void reset() noexcept;

    int getOrder() const noexcept { return fft.getOrder(); }
    int getSize() const noexcept { return fft.getSize(); } // and the delay
    int getNumBins() const noexcept { return fft.getNumBins(); }
    int getHop() const noexcept { return getSize() / overlap; }
    int getSamplesUntilFrame() const noexcept { return hopUnderWay - filled; }

    /** What the first output will be until the next frame: no input changes that any more. */
    const float* getComingOutput() const noexcept { return channels.front().sum.data() + filled; }

    /** During the callback: bins 0 to N/2. */
    std::span<Bin> spectrum (int channel = 0) noexcept
    {
        return { channels[(size_t) channel].bins.data(), (size_t) getNumBins() };
    }

    /** A transform of the present size that is free during the callback, for a cepstrum, say. */
    RealFft& getTransform() noexcept { return fft; }

    /** Inputs and outputs may be the same memory. An input that is null is silent. */
    template <typename Callback>
    void process (const float* const* inputs, float* const* outputs, int numSamples, Callback&& changeSpectra) noexcept
    {
        for (int done = 0; done < numSamples;)
        {
            const int length = std::min (numSamples - done, getSamplesUntilFrame());
            exchange (inputs, outputs, done, length);
            done += length;
            runFrameIfDue (changeSpectra);
        }
    }

    /** The same for one input and one output, inside a feedback loop. */
    template <typename Callback>
    float processSample (float input, Callback&& changeSpectrum) noexcept
    {
        auto& channel = channels.front();
        channel.history[(size_t) (getSize() - hopUnderWay + filled)] = input;
        const float output = channel.sum[(size_t) filled++];
        runFrameIfDue (changeSpectrum);
        return output;
    }

private:
    struct Channel
    {
        std::vector<float> history; // the frame that is being filled, oldest sample first
        std::vector<float> sum;     // of the frames so far, from the start of this hop on; empty without an output
        std::vector<Bin> bins;
    };

    template <typename Callback>
    void runFrameIfDue (Callback& changeSpectra) noexcept
    {
        if (filled == hopUnderWay)
        {
            analyse();
            changeSpectra();
            synthesise();
        }
    }

    void exchange (const float* const* inputs, float* const* outputs, int offset, int length) noexcept;
    void analyse() noexcept;
    void synthesise() noexcept;

    RealFft fft;
    std::vector<Channel> channels;
    const int numInputs, numOutputs;
    int overlap = 4;
    int hopUnderWay = 0, filled = 0;
};

} // namespace halcyne
