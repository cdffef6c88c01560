// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterSpectrum.h"
#include "engines/dynamics/exciter/ExciterTransformer.h"
#include "tests/engines/dynamics/DynamicsSupport.h"

using namespace halcyne;

namespace
{
constexpr double rate = 48000.0;
// A tenth of a second, in which every multiple of 10 Hz fits a whole number of times. The tones
// measured here are such multiples, so they don't leak into each other's readings.
constexpr int window = 4800;

/** The last tenth of a second of a tone, once everything has settled. */
signals::Signal excite (const ParameterValues& values, double frequency, float level, int numSamples = 4 * window)
{
    EngineRunner runner ("exciter");
    runner.set (values);
    return signals::from (runner.process (signals::sine (frequency, rate, numSamples, level)), numSamples - window);
}

double levelAt (const signals::Signal& signal, double frequency, int channel = 0)
{
    // Turns a sum over the window into the amplitude of a sine. It is right only for signals of
    // exactly one window.
    return signals::magnitudeAt (signal, frequency, rate, channel) * 2.0 / window;
}
} // namespace

TEST (Exciter, onlyDelaysWithoutAnyAmount)
{
    // The latency doesn't grow evenly with the rate: 48 kHz has less than 44.1 kHz.
    for (const auto& [sampleRate, latency] : { std::pair { 44100.0, 158 }, { 48000.0, 136 }, { 96000.0, 205 } })
    {
        EngineRunner runner ("exciter", sampleRate);
        // Clarity and demud are fully up, yet an amount of zero must silence them too. The output
        // has to be the input bit for bit, only later.
        runner.set ({ { "amount", 0.0f }, { "clarity", 100.0f }, { "demud", 100.0f } });
        EXPECT_EQ (runner.engine->getLatencySamples(), latency);
        EXPECT_EQ (signals::difference (signals::from (runner.process (signals::impulse (latency + 100)), latency),
                                        signals::impulse (100)),
                   0.0f);
    }
}

TEST (Exciter, makesNoneEvenOrOddHarmonicsByItsCharacter)
{
    // A square makes the second harmonic and a cube the third, so they grow with the second and
    // third power of the level: 0.04 and 0.008 times the gain.
    constexpr double gain = 0.5 * ExciterHighSection::fullBoost, level = 0.2;

    for (const auto& [character, second, third] :
         { std::tuple { 0.0f, 0.0, 0.0 }, { 50.0f, gain * level * level, 0.0 }, { 100.0f, 0.0, gain * level * level * level } })
    {
        const auto output = excite ({ { "character", character }, { "high_tune", 550.0f } }, 2000.0, (float) level);
        // The small fixed part of the tolerance is for the cases that expect zero, where two
        // percent would allow nothing.
        EXPECT_NEAR (levelAt (output, 4000.0), second, 0.02 * second + 1.0e-5) << character;
        EXPECT_NEAR (levelAt (output, 6000.0), third, 0.02 * third + 1.0e-5) << character;
    }

    // The third harmonic of 15 kHz is 45 kHz, beyond half the rate, and would be mirrored to 48 -
    // 45 = 3 kHz.
    EXPECT_LT (levelAt (excite ({ { "character", 100.0f }, { "drive", 6.0f } }, 15000.0, 0.5f), 3000.0), 1.0e-4); // no alias
}

TEST (Exciter, keepsTheHarmonicsOfALoudHitWithinReason)
{
    const ParameterValues values { { "character", 100.0f }, { "drive", 6.0f }, { "high_amount", 100.0f }, { "high_tune", 550.0f } };
    EXPECT_LT (signals::peak (excite (values, 2000.0, 1.0f)), 10.0f);
}

TEST (Exciter, addsWhatEachSectionPromises)
{
    struct Case
    {
        const char* what;
        ParameterValues values;
        double frequency;
        float level;
        double added;
    };

    // The bass grows 2.12 times at a level of 0.1. At a level of 1 that would be 2.12, but the cap
    // holds it at 0.708. Demud takes away three quarters, so from 0.4 the part it changes is 0.3.
    const Case cases[] {
        { "quiet highs get both boosts", { { "high_amount", 100 }, { "character", 0 }, { "high_tune", 550 } }, 1650, 0.001f, 0.002455 },
        { "loud ones don't", { { "high_amount", 100 }, { "character", 0 }, { "high_tune", 550 } }, 2000, 0.5f, 0.0 },
        { "sibilants get a quarter", { { "high_amount", 100 }, { "high_tune", 550 } }, 6700, 0.01f, 0.0054 },
        { "bass", { { "low_amount", 100 }, { "low_tune", 100 } }, 100, 0.1f, 0.212 },
        { "bass at its cap", { { "low_amount", 100 }, { "low_tune", 100 } }, 100, 1.0f, 0.708 },
        { "mud", { { "demud", 100 } }, 400, 0.4f, 0.3 },
    };

    // Copied, not referenced, because the values are added to inside the loop.
    for (auto [what, values, frequency, level, added] : cases)
    {
        // Inserting doesn't replace what is there, so a case keeps its own amounts and only the
        // unnamed sections are switched off. Listening to the added part alone shows small changes
        // without the tone itself.
        values.insert ({ { "high_amount", 0.0f }, { "low_amount", 0.0f }, { "listen_added", 1.0f } });
        EXPECT_NEAR (levelAt (excite (values, frequency, level), frequency), added, 0.03 * added + 1.0e-6) << what;
    }
}

TEST (Exciter, doublesTheSideAboveItsClarityFrequencyInPhase)
{
    for (const auto& [frequency, gain] : { std::pair { 500.0, 1.0 }, { 5000.0, 2.0 } })
    {
        EngineRunner runner ("exciter");
        runner.set ({ { "high_amount", 0.0f }, { "low_amount", 0.0f }, { "clarity", 100.0f } });
        auto input = signals::sine (frequency, rate, 2 * window, 0.01f);
        // Turns the right channel over, so the sound is all side and has no middle.
        input.applyGain (1, 0, 2 * window, -1.0f);
        // Twice the amplitude is possible only if the added part is in phase with the side; any
        // shift would make the sum smaller.
        EXPECT_NEAR (levelAt (signals::from (runner.process (input), window), frequency, 1), 0.01 * gain, 1.0e-4);
    }
}

TEST (Exciter, sweepsItsHighTuneOverABassWithoutCrackle)
{
    EngineRunner runner ("exciter");
    const auto bass = signals::sine (100.0, rate, window, 0.3f);
    runner.set ("high_tune", 550.0f);
    runner.process (bass);

    // One jump up and one back, over a bass of ten whole periods a run, so that no run starts with
    // a break of its own.
    for (const float tune : { 16000.0f, 550.0f })
    {
        runner.set ("high_tune", tune);
        EXPECT_LT (signals::sharpestBend (runner.process (bass)), 0.002f) << tune;
    }
}

TEST (Exciter, wakesItsClarityWithoutAClick)
{
    EngineRunner awake ("exciter"), woken ("exciter");
    // 120 samples are a quarter of a 100 Hz period. The rest is 40 whole periods, so the second
    // run carries on smoothly from the first, and the knob turns at the loudest point.
    const auto input = signals::from (signals::sine (100.0, rate, 4 * window + 120, 0.9f), 120); // from a crest
    awake.set ("clarity", 100.0f);

    for (auto* runner : { &awake, &woken })
        runner->process (input);

    woken.set ("clarity", 100.0f);
    EXPECT_LT (signals::difference (woken.process (input), awake.process (input)), 1.0e-4f); // it has nothing to add to a bass

    const auto noise = signals::noise (window);
    // After the bass both engines must agree on noise too, so nothing of the late start may be
    // left in the woken one.
    EXPECT_LT (signals::difference (woken.process (noise), awake.process (noise)), 1.0e-4f);
}

TEST (Exciter, keepsTheLoudnessButNotBelowTheGate)
{
    const ParameterValues values { { "high_amount", 0.0f }, { "low_amount", 0.0f }, { "demud", 80.0f }, { "auto_gain", 1.0f } };
    // Demud at 80 would leave 0.4 of the tone. Given 2.4 seconds, the automatic gain has to bring
    // it back to 0.1.
    EXPECT_NEAR (levelAt (excite (values, 400.0, 0.1f, 24 * window), 400.0), 0.1, 0.001);
    // At -80 dB the gain is not made up, so the cut to 0.4 stays.
    EXPECT_NEAR (levelAt (excite (values, 400.0, 1.0e-4f, 10 * window), 400.0), 0.4e-4, 1.0e-6);
}

TEST (Exciter, showsACutWhereItIsAndNoWidthForMono)
{
    EngineOnStage stage ("exciter");
    const auto visualiser = stage.makeVisualiser();
    stage.set ("demud", 100.0f);
    ExciterSpectrum spectrum;
    const auto noise = signals::noise (60 * 512);

    for (int start = 0; start < noise.getNumSamples(); start += 512)
    {
        // The two pointers mark the beginning and end of the samples to copy. Only the left
        // channel is used, so the engine gets mono.
        stage.processor.play ({ noise.getReadPointer (0, start), noise.getReadPointer (0, start) + 512 });
        spectrum.update (dynamic_cast<ExciterTransformer&> (stage.engine()).getCore().getDisplay());
    }

    // The place runs from 0 to 1 and is scaled to the last band's index, then rounded to the
    // nearest band.
    const auto band = (size_t) std::lround (ExciterSpectrum::placeOf (400.0f) * (ExciterSpectrum::numBands - 1));
    // Demud at its full 100 leaves a quarter, which is -12 dB. Noise makes the bands waver, hence
    // the wide tolerance.
    EXPECT_NEAR (spectrum.wet[band] - spectrum.dry[band], -12.0f, 2.0f);
    EXPECT_LT (std::ranges::max (spectrum.width), 0.001f);
}
