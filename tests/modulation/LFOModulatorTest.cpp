// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/LFOModulator.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
constexpr double sampleRate = 48000.0;

/** An LFO in a host at 120 BPM. */
struct PlayingLFO
{
    explicit PlayingLFO (LFOModulator::Shape shape, std::initializer_list<std::pair<const char*, float>> parameters = {})
    {
        lfo.setParameter ("shape", (float) shape);

        for (const auto& [id, value] : parameters)
            lfo.setParameter (id, value);
    }

    // The LFO sees the song position of the block's start; the position moves on afterwards, and
    // only while the host plays. 4800 samples at 120 BPM are 0.2 of a quarter note.
    float play (int numSamples)
    {
        context.numSamples = numSamples;
        lfo.advance (context);

        if (context.isPlaying)
            context.ppqPosition += numSamples / sampleRate * context.tempoBpm / 60.0;

        return lfo.getValue();
    }

    LFOModulator lfo;
    ModulatorBlockContext context { .tempoBpm = 120.0, .sampleRate = sampleRate };
};

float sawAt (double cycles)
{
    // floor also wraps negative positions upwards: -0.75 cycles become 0.25 and give -0.5. The
    // count-in needs this.
    return (float) (2.0 * (cycles - std::floor (cycles)) - 1.0);
}
} // namespace

TEST (LFOModulator, drawsItsShapes)
{
    // clang-format off
    const struct
    {
        LFOModulator::Shape shape;
        std::array<float, 4> quarters; // at the phases 0, 1/4, 1/2 and 3/4
    } cases[] { { LFOModulator::sine, { 0.0f, 1.0f, 0.0f, -1.0f } },    { LFOModulator::triangle, { -1.0f, 0.0f, 1.0f, 0.0f } },
                { LFOModulator::square, { 1.0f, 1.0f, -1.0f, -1.0f } }, { LFOModulator::saw, { -1.0f, -0.5f, 0.0f, 0.5f } },
                { LFOModulator::ramp, { 1.0f, 0.5f, 0.0f, -0.5f } } };
    // clang-format on

    for (const auto& c : cases)
        for (int i = 0; i < 4; ++i)
            EXPECT_NEAR (lfoShapeValue (c.shape, (float) i * 0.25f), c.quarters[(size_t) i], 1.0e-6f) << c.shape << ' ' << i;
}

TEST (LFOModulator, showsTheSameWaveWhateverTheBlockSize)
{
    for (const int blockSize : { 10, 480, 4096 })
    {
        PlayingLFO free (LFOModulator::saw, { { "rate", 1.3f } });
        PlayingLFO locked (LFOModulator::saw, { { "sync", 1.0f }, { "beatdiv", 7.0f } });
        // At 0.01 Hz the square stays at 1 for 50 seconds, far longer than the test, so what is
        // seen is the smoothing alone on its way from 0 to 1.
        PlayingLFO smoothed (LFOModulator::square, { { "rate", 0.01f }, { "smooth", 500.0f } });
        locked.context.isPlaying = true;
        locked.context.ppqPosition = -3.0; // in the count-in

        for (int position = 0; position < 96000; position += blockSize)
        {
            const double start = position / sampleRate, end = (position + blockSize) / sampleRate;
            // The free LFO is compared at the block's end, the locked one at the position of the
            // block's start. Its cycle is four quarter notes long, so the first block is at -3 / 4
            // of a cycle, which reads -0.5.
            ASSERT_NEAR (free.play (blockSize), sawAt (1.3 * end), 1.0e-4f) << blockSize << ' ' << position;
            ASSERT_NEAR (locked.play (blockSize), sawAt ((-3.0 + 2.0 * start) / 4.0), 1.0e-4f) << blockSize << ' ' << position;
            ASSERT_NEAR (smoothed.play (blockSize), 1.0 - std::exp (-end / 0.5), 1.0e-4f) << blockSize << ' ' << position;
        }
    }
}

TEST (LFOModulator, takesItsSpeedFromTheHostWhileItIsSynced)
{
    PlayingLFO playing (LFOModulator::saw, { { "rate", 1.0f }, { "sync", 1.0f } }); // a quarter note: 2 Hz
    // 4800 samples are 0.1 s: 0.2 of a cycle at the synced 2 Hz, where the LFO's own rate of 1 Hz
    // would give 0.1.
    playing.play (4800);
    EXPECT_NEAR (playing.lfo.getMonitorValue(), 0.2f, 1.0e-5f) << "it runs on while the host stands";

    playing.context.isPlaying = true;
    // Half a quarter note past a beat is phase 0.5, wherever the phase was before.
    playing.context.ppqPosition = 3.5;
    playing.play (4800);
    EXPECT_FLOAT_EQ (playing.lfo.getMonitorValue(), 0.5f) << "and jumps to the grid when it plays";

    playing.lfo.setParameter ("beatdiv", 16.0f); // an eighth's triplet: three in a quarter note
    // 400.5 quarter notes are 1201.5 triplets, so the phase is 0.5 again.
    playing.context.ppqPosition = 400.5;
    playing.play (4800);
    EXPECT_NEAR (playing.lfo.getMonitorValue(), 0.5f, 1.0e-5f) << "also after a hundred bars";
    playing.lfo.setParameter ("beatdiv", 11.0f);
    playing.context.ppqPosition = 3.5;
    playing.play (4800);

    // The last synced block left the phase at 0.5. Without a tempo, 0.1 s at the LFO's own 1 Hz
    // adds 0.1, even though the host still says that it plays.
    playing.context.tempoBpm = 0.0;
    playing.play (4800);
    EXPECT_NEAR (playing.lfo.getMonitorValue(), 0.6f, 1.0e-5f) << "without a tempo its own rate counts";
}

TEST (LFOModulator, drawsOneRandomValueForEachCycle)
{
    PlayingLFO held (LFOModulator::sampleAndHold, { { "rate", 10.0f } });
    PlayingLFO gliding (LFOModulator::random, { { "rate", 10.0f } });
    // Blocks of 48 samples are 1 ms, so a cycle at 10 Hz takes 100 of them.
    std::vector<float> values { held.play (48) };
    float last = gliding.play (48);

    for (int i = 1; i < 10'000; ++i)
    {
        if (const float value = held.play (48); ! juce::exactlyEqual (value, values.back()))
            values.push_back (value);

        const float next = gliding.play (48);
        // An even glide from -1 to 1 would move 0.02 a block. Twice that leaves room for a curved
        // one but catches a jump.
        ASSERT_LT (std::abs (next - last), 0.04f) << "the steepest part of a glide of 2 in 100 blocks";
        last = next;
    }

    // 10,000 blocks are 10 seconds or 100 cycles. The first value and one change at the end of
    // each cycle make 101.
    EXPECT_EQ (values.size(), 101u);
    EXPECT_LT (*std::min_element (values.begin(), values.end()), -0.5f);
    EXPECT_GT (*std::max_element (values.begin(), values.end()), 0.5f);

    // Faster than the blocks: every block has a value of its own.
    held.lfo.setParameter ("rate", 110.0f);
    // At 110 Hz a block of 480 samples holds 1.1 cycles, so at least one new cycle begins in it.
    EXPECT_NE (held.play (480), held.play (480));
}

TEST (LFOModulator, reportsThePeakOfTheBlock)
{
    PlayingLFO playing (LFOModulator::square, { { "rate", 1.0f } });
    // Stops 100 samples before the square falls at sample 24,000. The next block then begins at 1
    // and ends at -1: the value is that of its end, the display shows its highest.
    playing.play (23'900);
    EXPECT_FLOAT_EQ (playing.play (480), -1.0f);
    EXPECT_FLOAT_EQ (playing.lfo.getDisplayValue(), 1.0f);
}

TEST (LFOModulator, cutsTheFractionOffChoices)
{
    PlayingLFO playing (LFOModulator::sine);
    playing.lfo.setParameter ("shape", 6.9f);
    playing.lfo.setParameter ("smooth", 6.9f);
    // The shape is a choice and loses its fraction, while the smoothing time is continuous and
    // keeps it.
    EXPECT_FLOAT_EQ (playing.lfo.getParameter ("shape"), 6.0f);
    EXPECT_FLOAT_EQ (playing.lfo.getParameter ("smooth"), 6.9f);
}
