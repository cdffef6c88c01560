// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/neural/NeuralAmpCore.h"

namespace halcyne
{

namespace
{
// Runs the mono mix through a neural model, then a tone filter and an output gain, and blends the
// result over the input by the shares that the model slot gives for each sample. Blocks are cut
// into chunks that fit the slot's buffers. The slot decides whether a chunk is processed at all;
// otherwise the samples stay as they came.
constexpr double glideSeconds = 0.005, meterSeconds = 0.033;
constexpr double darkestCutoff = 800.0, cutoffSpan = 25.0; // up to 20 kHz
constexpr float unfilteredFrom = 0.99f;
} // namespace

void NeuralAmpCore::prepare (double sampleRate) noexcept
{
    for (auto* glide : { &inputGain, &outputGain, &filteredShare })
        glide->prepare (glideSeconds, sampleRate);

    modelSlot.prepare (sampleRate);
    toneFilter.prepare (sampleRate);
    meterInterval.prepare (meterSeconds, sampleRate);
    reset();
}

void NeuralAmpCore::reset() noexcept
{
    modelSlot.reset();
    restartAroundModel();
}

// Leaves the model slot alone, because processChunk() also calls this while the slot is changing
// models.
void NeuralAmpCore::restartAroundModel() noexcept
{
    for (auto* glide : { &inputGain, &outputGain, &filteredShare })
        glide->reset();

    toneFilter.reset();
    outputPeak = peak = 0.0f;
}

void NeuralAmpCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    // The cutoff rises exponentially: a tone of 0 gives 800 Hz, 0.5 gives 4 kHz and 1 gives 20
    // kHz.
    toneFilter.setCutoff (darkestCutoff * std::pow (cutoffSpan, settings.tone));

    for (int start = 0; start < numSamples; start += NeuralModelSlot::chunkLength)
        if (modelSlot.startChunk (true))
            processChunk (settings, left + start, right + start, std::min (NeuralModelSlot::chunkLength, numSamples - start));
}

void NeuralAmpCore::processChunk (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    NeuralModelSlot::Chunk sound, shares;

    for (size_t i = 0; i < (size_t) numSamples; ++i)
        sound[i] = 0.5f * (left[i] + right[i]) * inputGain.next (settings.inputGain);

    modelSlot.process (sound, shares, numSamples);

    for (size_t i = 0; i < (size_t) numSamples; ++i)
    {
        // The filter runs on while it is bypassed, so that it can come back without a click.
        const float toned = std::lerp (
            sound[i], toneFilter.process (sound[i]), filteredShare.next (settings.tone < unfilteredFrom ? 1.0f : 0.0f));
        const float amplified = toned * outputGain.next (settings.outputGain);
        // A share of 0 keeps the input, and 1 replaces both channels with the same mono sound.
        left[i] = std::lerp (left[i], amplified, shares[i]);
        right[i] = std::lerp (right[i], amplified, shares[i]);
        peak = std::max (peak, std::abs (amplified));

        // The meter gets the highest peak of each 33 ms, and the search starts again from zero.
        if (meterInterval.endsNow())
            outputPeak = std::exchange (peak, 0.0f);
    }

    if (shares[(size_t) numSamples - 1] <= 0.0f) // it has faded out for another
        restartAroundModel();
}

} // namespace halcyne
