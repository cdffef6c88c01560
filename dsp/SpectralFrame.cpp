// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/SpectralFrame.h"

namespace halcyne
{

// Collects input hop by hop, turns the latest frame into spectra and adds the changed frames up
// into output. exchange() moves samples until filled reaches hopUnderWay; then analyse(), the
// callback and synthesise() run in this order, and the last one opens the next hop. Inputs and
// outputs share channels: a history is there only for an input, a sum only for an output.
SpectralFrame::SpectralFrame (int maxOrder, int numInputsToUse, int numOutputsToUse)
    : fft (maxOrder), channels ((size_t) std::max (numInputsToUse, numOutputsToUse)), numInputs (numInputsToUse),
      numOutputs (numOutputsToUse)
{
    for (int index = 0; auto& channel : channels)
    {
        channel.history.resize (index < numInputs ? (size_t) getSize() : 0);
        channel.sum.resize (index < numOutputs ? (size_t) getSize() : 0);
        channel.bins.resize ((size_t) getNumBins());
        ++index;
    }

    reset();
}

void SpectralFrame::setOrder (int order) noexcept
{
    fft.setOrder (order);
    reset();
}

void SpectralFrame::reset() noexcept
{
    for (int index = 0; index < numInputs; ++index)
        std::fill_n (channels[(size_t) index].history.data(), getSize(), 0.0f);

    for (int index = 0; index < numOutputs; ++index)
        std::fill_n (channels[(size_t) index].sum.data(), getSize(), 0.0f);

    hopUnderWay = getHop();
    filled = 0;
}

void SpectralFrame::exchange (const float* const* inputs, float* const* outputs, int offset, int length) noexcept
{
    // Inputs are read before outputs are written, as both may be the same memory. With frames of
    // 1024 and a hop of 256, new samples go in from 768 on.
    for (int index = 0; index < numInputs; ++index)
    {
        float* destination = channels[(size_t) index].history.data() + getSize() - hopUnderWay + filled;

        if (inputs[index] != nullptr)
            std::copy_n (inputs[index] + offset, length, destination);
        else
            std::fill_n (destination, length, 0.0f);
    }

    for (int index = 0; index < numOutputs; ++index)
        std::copy_n (channels[(size_t) index].sum.data() + filled, length, outputs[index] + offset);

    filled += length;
}

void SpectralFrame::analyse() noexcept
{
    for (int index = 0; index < numInputs; ++index)
        fft.forwardWindowed (channels[(size_t) index].history.data(), channels[(size_t) index].bins.data());
}

void SpectralFrame::synthesise() noexcept
{
    // The mean of a squared Hann window is 3/8.
    const float gain = 8.0f / (3.0f * (float) overlap);
    const int size = getSize();

    for (int index = 0; index < numOutputs; ++index)
    {
        auto& channel = channels[(size_t) index];
        float* sum = channel.sum.data();
        // Drops the hop that has been played and clears the room at the end before the new frame
        // is added.
        std::fill_n (std::copy (sum + hopUnderWay, sum + size, sum), hopUnderWay, 0.0f);
        fft.addInverseWindowed (channel.bins.data(), sum, gain);
    }

    // A new hop length starts here: the sums had to move by the old one, the histories move by the
    // new one.
    hopUnderWay = getHop();
    filled = 0;

    for (int index = 0; index < numInputs; ++index)
    {
        float* history = channels[(size_t) index].history.data();
        std::copy (history + hopUnderWay, history + size, history);
    }
}

} // namespace halcyne
