// SPDX-License-Identifier: AGPL-3.0-or-later
// CMakeLists.txt gives this file the options that turn its loops into vector instructions.
#include "dsp/StftPhaseVocoderStretcher.h"

#include "dsp/Avx2.h"
#include "dsp/CubicDelayLine.h"

namespace halcyne
{

namespace
{
constexpr int hopsPerFrame = 4;
constexpr double quickestCatchUp = 1.5;    // of the source's pace
constexpr float overlapGain = 2.0f / 3.0f; // four squared Hann windows add up to 1.5

constexpr int fractionBits = 48;
constexpr std::int64_t oneSample = (std::int64_t) 1 << fractionBits;
constexpr size_t longestResampling = 256;

/** Fetches first and computes afterwards, because only that can be done for many samples at once. */
HALCYNE_ALSO_FOR_AVX2 void resample (const float* input, std::int64_t position, std::int64_t step, std::span<float> output) noexcept
{
    float around[longestResampling][4];
    std::uint32_t fractions[longestResampling];

    for (size_t i = 0; i < output.size(); ++i, position += step)
    {
        std::memcpy (around[i], input + (position >> fractionBits), sizeof (around[i]));
        fractions[i] = (std::uint32_t) (position >> (fractionBits - 32));
    }

    for (size_t i = 0; i < output.size(); ++i)
    {
        const float t = (float) (std::int32_t) (fractions[i] >> 1) * 0x1p-31f;
        output.data()[i] = interpolateCubic (around[i][0], around[i][1], around[i][2], around[i][3], t);
    }
}

/** Frame after frame, up or down from a position. */
HALCYNE_ALSO_FOR_AVX2 void readFrames (const float* source, double position, int direction, int count, float* __restrict output) noexcept
{
    const float* at = source + (std::ptrdiff_t) position - (direction > 0 ? 0 : count - 1);
    const auto t = (float) (position - std::floor (position));

    for (int i = 0; i < count; ++i)
        output[i] = at[i] + (at[i + 1] - at[i]) * t;

    if (direction < 0)
        std::reverse (output, output + count);
}
} // namespace

/** One for each channel, on the stack, where an array of Bins would be cleared first. */
struct StftPhaseVocoderStretcher::Spectra
{
    struct alignas (32) Spectrum
    {
        float parts[2 * PhaseLocker::maxBins];
    };

    Spectrum spectra[PhaseLocker::maxChannels];
    Bin* bins[PhaseLocker::maxChannels];
};

StftPhaseVocoderStretcher::StftPhaseVocoderStretcher()
{
    for (int order = lowestOrder; auto& plan : plans)
        plan = FftPlan::forOrder (order++);

    reset();
}

void StftPhaseVocoderStretcher::setFftSize (int index, double recordingRate) noexcept
{
    const int doublings = (recordingRate > 64000.0) + (recordingRate > 128000.0);
    nextSize = (size_t) std::clamp (index + doublings, 0, numFftSizes - 1);
}

int StftPhaseVocoderStretcher::getHop() const noexcept
{
    return fft->getSize() / hopsPerFrame;
}

void StftPhaseVocoderStretcher::reset (SampleCursor from, bool isMono) noexcept
{
    fft = plans[nextSize].get();
    numChannels = isMono ? 1 : channels.size();
    cursor = from;
    progress = 0.0;
    hasStarted = false;
    readPosition = (getHop() + history - 1) * oneSample; // a hop before the first frame's first sample
}

void StftPhaseVocoderStretcher::process (
    const Source& source, const Output& output, int numSamples, const Stretch& stretch, const SampleLoop& loop) noexcept
{
    const auto step = std::max ((std::int64_t) (stretch.resamplingStep() * (double) oneSample), (std::int64_t) 1);
    const auto hop = getHop() * oneSample;

    for (size_t done = 0, count = 0; done < (size_t) numSamples; done += count)
    {
        for (; readPosition >= hop; readPosition -= hop)
            makeFrame (source, stretch.lengthening(), loop);

        const auto leftInHop = (size_t) ((hop - readPosition + step - 1) / step);
        count = std::min ({ leftInHop, (size_t) numSamples - done, longestResampling });

        for (size_t i = 0; i < numChannels; ++i)
            resample (channels[i].overlap.data(), readPosition, step, { output[i] + done, count });

        readPosition += step * (std::int64_t) count;
    }

    if (numChannels == 1)
        std::copy_n (output.front(), numSamples, output.back());
}

void StftPhaseVocoderStretcher::makeFrame (const Source& source, double lengthening, const SampleLoop& loop) noexcept
{
    const int size = fft->getSize(), hop = getHop();

    if (! std::exchange (hasStarted, true))
    {
        readSource (source, size, loop);
        std::ranges::for_each (used(), [this] (Channel& channel) { startOutput (channel); });
        locker.reset (size);
        return processFrame (hop);
    }

    // What a frame stands for lies at its middle, so that is what has to be where the source has got to. After the first
    // frame, and after a change, some longer or shorter steps lead there.
    const double hopInSource = hop / lengthening, middle = 0.5 * size;
    progress += hopInSource;
    const int longestHop = juce::roundToInt (std::max (middle, quickestCatchUp * hopInSource));
    int analysisHop = std::clamp (juce::roundToInt (progress + middle / lengthening - middle), 1, longestHop);
    progress -= analysisHop;

    if (analysisHop > size)
    {
        // On such a way a tone may turn once more without a trace in its phase. Another frame shows the last hop of it.
        Spectra spectra;
        readSource (source, analysisHop - hop, loop);
        locker.jumpTo (analyse (spectra));
        analysisHop = hop;
    }

    readSource (source, analysisHop, loop);

    for (auto& [analysis, overlap] : used())
    {
        const auto end = overlap.begin() + history + size;
        std::fill (std::copy (overlap.begin() + hop, end, overlap.begin()), end, 0.0f);
    }

    processFrame (analysisHop);
}

/** The recording itself stands in for the frames before the first one, so that an attack at the start keeps its edge. */
void StftPhaseVocoderStretcher::startOutput (Channel& channel) const noexcept
{
    const auto size = (size_t) fft->getSize(), hop = (size_t) getHop();
    const float* window = fft->getWindow();
    std::fill_n (channel.overlap.begin(), history + size, 0.0f);

    for (size_t earlier = hop; earlier < size; earlier += hop)
        for (size_t i = 0; i + earlier < size; ++i)
            channel.overlap[history + i] += channel.analysis[i] * juce::square (window[i + earlier]) * overlapGain;
}

void StftPhaseVocoderStretcher::readSource (const Source& source, int count, const SampleLoop& loop) noexcept
{
    const int size = fft->getSize();
    auto place = cursor;

    if (count > size)
        place.advance (count - size, loop);

    count = std::min (count, size);

    for (auto& [analysis, overlap] : used())
        std::copy (analysis.begin() + count, analysis.begin() + size, analysis.begin());

    for (int written = size - count, steps = 0; written < size; written += steps)
    {
        const int numPlain = place.countPlainSteps (1.0, (double) source.front().size(), loop, size - written);
        const auto tap = place.findTap (loop);
        steps = std::max (numPlain, 1);

        for (size_t i = 0; i < numChannels; ++i)
            if (float* const frame = channels[i].analysis.data() + written; numPlain > 0)
                readFrames (source[i].data(), place.position, place.direction, numPlain, frame);
            else
                *frame = tap.read (source[i]);

        place.advance (steps, loop);
    }

    cursor = place;
}

PhaseLocker::Channels StftPhaseVocoderStretcher::analyse (Spectra& result) const noexcept
{
    float space[FftPlan::spaceFor (highestOrder)];

    for (size_t i = 0; i < numChannels; ++i)
    {
        result.bins[i] = reinterpret_cast<Bin*> (result.spectra[i].parts);
        fft->forwardWindowed (channels[i].analysis.data(), result.bins[i], space);
    }

    return { result.bins, numChannels };
}

void StftPhaseVocoderStretcher::processFrame (int analysisHop) noexcept
{
    Spectra spectra;
    float space[FftPlan::spaceFor (highestOrder)];
    const auto bins = analyse (spectra);
    locker.process (bins, analysisHop, getHop());

    for (size_t i = 0; i < numChannels; ++i)
        fft->addInverseWindowed (bins[i], channels[i].overlap.data() + history, overlapGain, space);
}

} // namespace halcyne
