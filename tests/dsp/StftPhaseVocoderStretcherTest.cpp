// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/StftPhaseVocoderStretcher.h"

#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestSignals.h"

using namespace halcyne;
using signals::Signal;

namespace
{
// Plays whole sounds through the stretcher in short runs and checks level, pitch, timing and the
// match between the sides. One helper makes a new stretcher for each sound, sets its size, resets
// it and then asks for output run by run. The stretcher keeps its place in the source between the
// runs, and processing must not trip the realtime guard.
constexpr double rate = 48000.0;

Signal stretched (const Signal& source, int length, const Stretch& stretch, int fftSize = 1, int runLength = 256)
{
    // This and the output are allocated before the guard is set up, as the guard watches all that
    // follows.
    const auto stretcher = std::make_unique<StftPhaseVocoderStretcher>();
    auto output = signals::silence (length);
    const RealtimeGuard guard;
    stretcher->setFftSize (fftSize, rate);
    stretcher->reset();

    // Each run is given the whole source, not a piece of it, so the stretcher itself has to know
    // where it is.
    const auto channel = [&] (int index) { return std::span (source.getReadPointer (index), (size_t) source.getNumSamples()); };

    for (int i = 0; i < length; i += runLength)
        stretcher->process ({ channel (0), channel (1) },
                            { output.getWritePointer (0, i), output.getWritePointer (1, i) },
                            std::min (runLength, length - i),
                            stretch);

    EXPECT_EQ (guard.violations(), "");
    return output;
}
} // namespace

TEST (StftPhaseVocoderStretcher, passesTheSoundUnchangedFromItsFirstSample)
{
    const auto noise = signals::noise (12000);

    // Nothing is shifted before the comparison, so the stretcher may not add any delay.
    for (int size = 0; size < StftPhaseVocoderStretcher::numFftSizes; ++size)
        EXPECT_LT (signals::difference (stretched (noise, 12000, {}, size), noise), 1.0e-4f) << size;
}

TEST (StftPhaseVocoderStretcher, aToneKeepsItsLevelAndIsPureAtItsNewPitch)
{
    for (const double frequency : { 98.0, 1000.0 })
    {
        const auto tone = signals::sine (frequency, rate, 100000);

        for (const Stretch stretch : { Stretch { 1.0, 1.5 }, { 1.0, 0.5 }, { 2.0, 1.0 }, { 0.7, 1.26 }, { 1.0, 4.0 }, { 0.5, 0.25 }, { 1.0, 1.0, 2.0 } })
        {
            // The ratio of the duration leaves the pitch alone, while the rate factor moves it as
            // well: { 1.0, 1.0, 2.0 } turns 1000 Hz into 2000.
            const double expected = frequency * stretch.pitch * stretch.rateFactor;
            const auto output = stretched (tone, 24000, stretch);
            const auto pure = signals::sine (expected, rate, 24000);
            // Measured at the expected frequency against a sine made there, so a tone that is off
            // pitch or smeared falls short.
            EXPECT_NEAR (signals::magnitudeInDecibels (output, expected, rate), signals::magnitudeInDecibels (pure, expected, rate), 0.3)
                << frequency << " " << stretch.ratio << " " << stretch.pitch;

            // The first 3000 samples are checked in six pieces, because a dip in one of them would
            // vanish in the measure of the whole.
            for (int start = 0; start < 3000; start += 500)
                EXPECT_NEAR (output.getMagnitude (0, start, 500), 0.5f, 0.03f) << "no dip after the start";
        }
    }
}

TEST (StftPhaseVocoderStretcher, whatBothSidesShareStaysWholeInMonoAfterAnAttackInOne)
{
    auto source = signals::sine (100.0, rate, 48000);
    // The burst is on the left alone, while the sine is the same on both sides. At ratio 2 it
    // sounds from 28800 on, well before the part that is measured.
    source.addFrom (0, 14400, signals::noise (2400), 0, 0, 2400);

    for (const double ratio : { 0.7, 1.3, 2.0 })
    {
        // The 4800 samples that remain are ten cycles of 100 Hz.
        auto output = signals::from (stretched (source, 50400, { .ratio = ratio }, 2), 45600); // whole cycles
        const float level = signals::rms (output, 1);
        output.addFrom (0, 0, output, 1, 0, 4800);
        // Two equal sines add up to twice the level, but to 2 * cos (phi / 2) if they are phi
        // apart. The limit of 1.98 allows about 16 degrees between the sides.
        EXPECT_NEAR (signals::rms (output) / level, 2.0f, 0.02f) << ratio;
    }
}

TEST (StftPhaseVocoderStretcher, aBurstArrivesWhenTheRatioSaysAtAnyRunLength)
{
    auto source = signals::silence (30000);
    source.copyFrom (0, 20000, signals::sine (2000.0, rate, 2000), 0, 0, 2000);

    for (const Stretch stretch : { Stretch { 1.5, 1.0 }, { 0.6, 1.0 }, { 1.0, 2.0 }, { 1.0, 0.5 }, { 1.5, 4.0 }, { 0.6, 0.25 } })
    {
        const auto output = stretched (source, 36000, stretch);
        const std::span samples (output.getReadPointer (0), 36000);
        // Half of the sine's amplitude counts as the onset. If nothing gets that loud the result
        // is 36000, which is far from each expected place.
        const auto onset = std::ranges::find_if (samples, [] (float sample) { return sample > 0.25f; }) - samples.begin();
        // The pitch plays no part: a ratio of 1.5 puts the burst at 30000 and 0.6 at 12000,
        // whatever the shift.
        EXPECT_NEAR ((double) onset, 20000 * stretch.ratio, 150.0);
        // Runs of 7 samples must give exactly what runs of 256 give, so no decision may depend on
        // where a run ends.
        EXPECT_EQ (signals::difference (output, stretched (source, 36000, stretch, 1, 7)), 0.0f);
    }
}
