// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ConvolveCore.h"

#include "dsp/SampleMath.h"

namespace halcyne
{

namespace
{
// Convolves stereo sound with the current response and adds the last 256 output samples, scaled,
// to the input. process() first looks for a newly offered convolver, then cuts the block into runs
// that end where the feedback memory wraps round. Each run is mixed with the memory, convolved and
// written back to the same place, so the memory is always read before it is overwritten. During a
// change of response two convolvers play side by side. Offers and clearing up belong to other
// threads than the audio thread.
constexpr double crossfadeSeconds = 0.05;

float trackPeak (SharedValue<float>& highest, const float* left, const float* right, int numSamples) noexcept
{
    const float peak = samples::peakOf (left, right, numSamples);
    highest = std::max<float> (highest, peak);
    return peak;
}
} // namespace

void ConvolveCore::prepare (double sampleRate) noexcept
{
    // At least one sample, because the fade divides by it.
    fadeLength = std::max (1, juce::roundToInt (crossfadeSeconds * sampleRate));
    reset();
}

void ConvolveCore::reset() noexcept
{
    if (playing != nullptr)
        playing->reset();

    // Dropping the old convolver and clearing hasPlayed lets the next offer start at full level,
    // with no crossfade from a sound that has been cut off anyway.
    fading = nullptr;
    hasPlayed = false;
    feedbackMemory = {};
    position = 0;
    feedbackGain.restart();
    outPeak = outputLevel = peak = 0.0f;
}

void ConvolveCore::offer (Convolver convolver)
{
    {
        // The list has to hold its reference before the hand-over, since the audio thread may take
        // the convolver at once.
        const std::scoped_lock held (offeredLock);
        offered.push_back (convolver);
    }

    latency = convolver->getLatency();
    handOver.set (std::move (convolver));
    collect();
}

void ConvolveCore::collect()
{
    handOver.collect();
    const std::scoped_lock held (offeredLock);
    // A count of one means that only this list still refers to it, so neither playing, fading nor
    // the hand-over needs it.
    std::erase_if (offered, [] (const Convolver& convolver) { return convolver.use_count() == 1; });
}

void ConvolveCore::takeOffer() noexcept
{
    // An offer that comes during a crossfade waits until it has ended, so no more than two
    // convolvers ever run.
    if (fading != nullptr || ! handOver.take())
        return;

    fading = hasPlayed ? playing : nullptr;
    playing = handOver.current()->shared_from_this();
    fadeLeft = fadeLength;
}

void ConvolveCore::process (float feedback, float* left, float* right, int numSamples) noexcept
{
    tracking.processCalls = tracking.processCalls + 1;
    takeOffer();

    if (playing == nullptr)
        return;

    hasPlayed = true;

    for (int start = 0, length = 0; start < numSamples; start += length)
    {
        // From position 200, a block of 512 samples is split into runs of 56, 256 and 200.
        length = std::min (numSamples - start, feedbackDelay - position);
        processRun (feedback, left + start, right + start, length);
        position = (position + length) % feedbackDelay;

        if (position == 0)
            updateMeters();
    }
}

void ConvolveCore::processRun (float feedback, float* left, float* right, int numSamples) noexcept
{
    const std::array channels { left, right };
    Run input, output;
    trackPeak (tracking.maxInPeak, left, right, numSamples);

    // No tone may grow from one pass to the next, or it would howl for ever.
    feedbackGain.aim (feedback / std::max (1.0f, playing->getHighestGain()))
        .applyGain (feedbackMemory[0].data() + position, feedbackMemory[1].data() + position, numSamples);

    for (size_t c : { 0u, 1u })
    {
        juce::FloatVectorOperations::add (input[c].data(), channels[c], feedbackMemory[c].data() + position, numSamples);
        // A single NaN would otherwise enter the convolver's history and come round again through
        // the feedback.
        samples::clearNonFinite (input[c].data(), numSamples);
    }

    trackPeak (tracking.maxPreConvPeak, input[0].data(), input[1].data(), numSamples);
    convolve (input, output, numSamples);
    peak = std::max (peak, trackPeak (tracking.maxPostConvPeak, output[0].data(), output[1].data(), numSamples));

    // A steady tone may still add up to twenty times its level.
    for (size_t c : { 1u, 0u })
    {
        std::copy_n (output[c].data(), numSamples, channels[c]);
        samples::clearNonFinite (output[c].data(), numSamples);
        juce::FloatVectorOperations::clip (feedbackMemory[c].data() + position, output[c].data(), -1.0f, 1.0f, numSamples);
    }
}

void ConvolveCore::convolve (Run& input, Run& output, int numSamples) noexcept
{
    const auto play = [&] (MultiRateConvolver& convolver, Run& result) {
        convolver.process (input[0].data(), input[1].data(), result[0].data(), result[1].data(), numSamples);
    };

    if (fading == nullptr)
        return play (*playing, output);

    Run old;
    play (*fading, old);

    // The new one fades in at its input: a sudden start there would come back as a click with every late reflection.
    for (size_t i = 0; i < (size_t) numSamples; ++i)
    {
        // At 48 kHz the fade takes 2400 samples: the old output falls from 2399/2400 to 0, while
        // the input of the new convolver rises from 1/2400 to 1. The count carries on from run to
        // run.
        fadeLeft = std::max (0, fadeLeft - 1);
        const float share = (float) fadeLeft / (float) fadeLength;

        for (size_t c : { 0u, 1u })
        {
            old[c][i] *= share;
            input[c][i] *= 1.0f - share;
        }
    }

    play (*playing, output);

    for (size_t c : { 0u, 1u })
        juce::FloatVectorOperations::add (output[c].data(), old[c].data(), numSamples);

    if (fadeLeft == 0)
        fading = nullptr;
}

void ConvolveCore::updateMeters() noexcept
{
    // The square root lifts quiet sounds on the display: a peak of 0.01 shows as 0.2, and 0.25
    // already fills it.
    const float level = outputLevel, target = std::min (1.0f, 2.0f * std::sqrt (peak));
    outputLevel = std::lerp (level, target, target > level ? 0.6f : 0.75f);
    outPeak = std::exchange (peak, 0.0f);
}

} // namespace halcyne
