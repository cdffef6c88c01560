// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/PhaseLocker.h"
#include "dsp/SampleCursor.h"

#include <array>
#include <cstdint>

namespace halcyne
{

/** How a recording is to be played: its length and its pitch, each as a factor. */
struct Stretch
{
    double ratio = 1.0; // output duration over source duration; followed from 1/4 to 4
    double pitch = 1.0;
    double rateFactor = 1.0; // the recording's sample rate over the output's

    /** The sound is made this much longer at its own pitch... */
    double lengthening() const noexcept { return std::clamp (pitch * std::clamp (ratio, 0.25, 4.0), 1.0 / 16.0, 16.0); }

    /** ...and then played this much faster. The work grows with it, hence the limit. */
    double resamplingStep() const noexcept { return std::min (pitch * rateFactor, 16.0); }

    double sourceFramesPerOutputFrame() const noexcept { return resamplingStep() / lengthening(); }
};

/** Plays a recording at a length and a pitch that are independent of each other.

    A phase vocoder, followed by a resampler. It reads ahead in the recording, so it has no latency. Only its constructor
    allocates; it is some 110 kB large, and works on the stack.
*/
class StftPhaseVocoderStretcher
{
public:
    static constexpr int numFftSizes = 4; // 512, 1024, 2048, 4096

    using Source = std::array<std::span<const float>, PhaseLocker::maxChannels>;
    using Output = std::array<float*, PhaseLocker::maxChannels>;

    StftPhaseVocoderStretcher();

    /** The index is meant for recordings of 44.1 or 48 kHz. Each doubling of the rate takes the next size, so that deep notes
        stay as far apart. Holds from the next reset(). */
    void setFftSize (int index, double recordingRate) noexcept;

    /** The next output begins at this place of the recording, at full level. Of a mono one, whose channels are the same, only
        the first is worked on. */
    void reset (SampleCursor from = {}, bool isMono = false) noexcept;

    int getFftSize() const noexcept { return fft->getSize(); }

    /** The source has at least one frame. */
    void process (const Source&, const Output&, int numSamples, const Stretch&, const SampleLoop& = {}) noexcept;

private:
    static constexpr int highestOrder = PhaseLocker::highestOrder, lowestOrder = highestOrder - numFftSizes + 1;
    static constexpr int maxSize = 1 << highestOrder;
    static constexpr int history = 3; // what the cubic resampler needs of the hop before

    struct Channel
    {
        std::array<float, maxSize> analysis {};          // the newest frames of the source
        std::array<float, history + maxSize> overlap {}; // the sum of the frames made; its first hop is complete
    };

    int getHop() const noexcept;
    std::span<Channel> used() noexcept { return std::span (channels).first (numChannels); }
    void makeFrame (const Source&, double lengthening, const SampleLoop&) noexcept;
    void startOutput (Channel&) const noexcept;
    void readSource (const Source&, int count, const SampleLoop&) noexcept;

    struct Spectra;
    PhaseLocker::Channels analyse (Spectra&) const noexcept;
    void processFrame (int analysisHop) noexcept;

    std::array<std::shared_ptr<const FftPlan>, numFftSizes> plans;
    const FftPlan* fft = nullptr;
    size_t nextSize = numFftSizes - 1;

    SampleCursor cursor;
    double progress = 0.0;         // of the source, from the newest frame's first sample on
    std::int64_t readPosition = 0; // in overlap, as a fixed-point number
    bool hasStarted = false;

    std::array<Channel, PhaseLocker::maxChannels> channels;
    size_t numChannels = 0;
    PhaseLocker locker;
};

} // namespace halcyne
