// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/StftPhaseVocoderStretcher.h"

#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestSignals.h"

using namespace halcyne;
using signals::Signal;

namespace
{
constexpr double rate = 48000.0;

Signal stretched (const Signal& source, int length, const Stretch& stretch, int fftSize = 1, int runLength = 256)
{
    const auto stretcher = std::make_unique<StftPhaseVocoderStretcher>();
    auto output = signals::silence (length);
    const RealtimeGuard guard;
    stretcher->setFftSize (fftSize, rate);
    stretcher->reset();

    for (int i = 0; i < length; i += runLength)
        stretcher->process ({ source.getReadPointer (0), (size_t) source.getNumSamples() },
                            { output.getWritePointer (0, i), (size_t) std::min (runLength, length - i) },
                            stretch);

    EXPECT_EQ (guard.violations(), "");
    output.copyFrom (1, 0, output, 0, 0, length);
    return output;
}
} // namespace

TEST (StftPhaseVocoderStretcher, passesTheSoundUnchangedFromItsFirstSample)
{
    auto noise = signals::noise (12000);
    noise.copyFrom (1, 0, noise, 0, 0, 12000);

    for (int size = 0; size < StftPhaseVocoderStretcher::numFftSizes; ++size)
        EXPECT_LT (signals::difference (stretched (noise, 12000, {}, size), noise), 1.0e-4f) << size;
}

TEST (StftPhaseVocoderStretcher, aToneKeepsItsLevelAndIsPureAtItsNewPitch)
{
    for (const double frequency : { 98.0, 1000.0 })
    {
        const auto tone = signals::sine (frequency, rate, 100000);

        for (const Stretch stretch : { Stretch { 1.0, 1.5 }, { 1.0, 0.5 }, { 2.0, 1.0 }, { 0.7, 1.26 }, { 1.0, 4.0 }, { 1.0, 1.0, 2.0 } })
        {
            const double expected = frequency * stretch.pitch * stretch.rateFactor;
            const auto output = stretched (tone, 24000, stretch);
            const auto pure = signals::sine (expected, rate, 24000);
            EXPECT_NEAR (signals::magnitudeInDecibels (output, expected, rate), signals::magnitudeInDecibels (pure, expected, rate), 0.3)
                << frequency << " " << stretch.ratio << " " << stretch.pitch;

            for (int start = 0; start < 3000; start += 500)
                EXPECT_NEAR (output.getMagnitude (0, start, 500), 0.5f, 0.03f) << "no dip after the start";
        }
    }
}

TEST (StftPhaseVocoderStretcher, aBurstArrivesWhenTheRatioSaysAtAnyRunLength)
{
    auto source = signals::silence (30000);
    source.copyFrom (0, 20000, signals::sine (2000.0, rate, 2000), 0, 0, 2000);

    for (const Stretch stretch : { Stretch { 1.5, 1.0 }, { 0.6, 1.0 }, { 1.0, 2.0 } })
    {
        const auto output = stretched (source, 36000, stretch);
        const std::span samples (output.getReadPointer (0), 36000);
        const auto onset = std::ranges::find_if (samples, [] (float sample) { return sample > 0.25f; }) - samples.begin();
        EXPECT_NEAR ((double) onset, 20000 * stretch.ratio, 500.0);
        EXPECT_EQ (signals::difference (output, stretched (source, 36000, stretch, 1, 7)), 0.0f);
    }
}
