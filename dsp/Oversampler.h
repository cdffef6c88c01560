// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/FirFilter.h"

namespace halcyne
{

/** Runs a distortion of one channel at up to four times the rate, so that its overtones don't fold back.

    Its user brings the low-pass, which serves on the way up and on the way down. Four taps fill a register, so two of
    these are faster for stereo than one of StereoSamples would be.
*/
class Oversampler
{
public:
    static constexpr int maxFactor = 4;

    /** The taps are meant for the raised rate and add up to 1. Allocates. */
    void prepare (std::span<const double> taps, int newFactor)
    {
        jassert (newFactor >= 1 && newFactor <= maxFactor && ! taps.empty());
        factor = (size_t) newFactor;
        latency = (int) ((taps.size() - 1) / factor);

        // Of the raised signal only every factor-th sample isn't zero, so each phase meets only every factor-th tap.
        numRows = (taps.size() + factor - 1) / factor;
        phaseTaps.assign (SampleHistory::roundedLength (numRows), Phases (0.0f));

        for (size_t i = 0; i < taps.size(); ++i)
            phaseTaps[i / factor].set (i % factor, (float) (taps[i] * newFactor));

        inputs.setLength (numRows);
        down.setTaps (taps);
    }

    void reset() noexcept
    {
        inputs.clear();
        down.reset();
    }

    /** Of a symmetric filter, both ways together, in samples of the outer rate. */
    int getLatencySamples() const noexcept { return latency; }

    /** Calls shape, a float (float), once for each sample of the raised rate, in their order. */
    template <typename Shaper>
    forcedinline float process (float input, Shaper&& shape) noexcept
    {
        alignas (Phases) float raised[maxFactor];
        interpolate (input).copyToRawArray (raised);

        down.push (shape (raised[0]));
        const float output = down.getOutput();

        for (size_t phase = 1; phase < factor; ++phase)
            down.push (shape (raised[phase]));

        return output;
    }

private:
    using Phases = juce::dsp::SIMDRegister<float>;

    forcedinline Phases interpolate (float input) noexcept
    {
        inputs.push (input);
        const float* past = inputs.newestFirst();
        const Phases* taps = phaseTaps.data();
        Phases even (0.0f), odd (0.0f);

        for (size_t row = 0; row < numRows; row += 2) // an odd count is filled up with zeros
        {
            even += taps[row] * past[row];
            odd += taps[row + 1] * past[row + 1];
        }

        return even + odd;
    }

    size_t factor = 1, numRows = 0;
    int latency = 0;
    std::vector<Phases> phaseTaps;
    SampleHistory inputs;
    FirFilter down;
};

} // namespace halcyne
