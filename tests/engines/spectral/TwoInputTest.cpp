// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/engines/spectral/SpectralSignals.h"

using namespace halcyne;
using namespace spectralTests;

namespace
{
// Half a second at 48 kHz. Tones at even whole frequencies complete whole cycles in it, 500 of
// them at 1000 Hz, so a measurement over this length isn't blurred by a cut cycle.
constexpr int length = 24000;
// Shared by several tests and constant, so whoever needs another level scales a copy.
const auto noise = signals::noise (length);
} // namespace

TEST (RingMod, makesSumAndDifferenceAndPassesTheCarrierWithoutDepthOrModifier)
{
    const auto carrier = tones ({ 1000.0 }, length, 1.0f);
    auto modifier = tones ({ 300.0 }, length, 1.0f);
    // Gives the right channel a modifier of its own, 200 Hz instead of 300 Hz. If the engine used
    // the left modifier for both sides, the right output would have nothing at 1200 Hz.
    modifier.copyFrom (1, 0, tones ({ 200.0 }, length, 1.0f), 0, 0, length);
    const auto output = play ("ringmod", { { "depth", 80.0f } }, carrier, modifier);
    // Measures channel 1. The factor 2 / length turns the magnitude of a sine summed over the
    // block into its amplitude.
    EXPECT_NEAR (signals::magnitudeAt (output, 1200.0, rate, 1) * 2.0 / length, 0.4, 0.001) << "by the modifier's right side";
    // A product of two sines of level 1 splits into two tones of level 0.5, at the difference and
    // the sum of their frequencies. A depth of 80 % makes them 0.4 each and leaves 0.2 of the
    // carrier.
    EXPECT_NEAR (levelAt (output, 700.0), 0.4, 0.001);
    EXPECT_NEAR (levelAt (output, 1300.0), 0.4, 0.001);
    EXPECT_NEAR (levelAt (output, 1000.0), 0.2, 0.001);

    // The difference must be exactly 0: without depth, or without a modifier, the samples come out
    // unchanged, not merely close.
    EXPECT_EQ (signals::difference (play ("ringmod", { { "depth", 0.0f } }, noise, modifier), noise), 0.0f);
    EXPECT_EQ (signals::difference (play ("ringmod", {}, noise), noise), 0.0f);
}

TEST (TwoInput, stayNearTheirLevelWhenTheModifierGoesAndComesBack)
{
    const auto music = tones ({ 261.6, 329.6, 392.0 }, length, 0.1f);

    // The type is spelled out because a braced list of pairs has none that the loop could deduce.
    // Engines appear more than once where another setting takes a different path.
    for (const auto& [id, settings] : std::vector<std::pair<const char*, Settings>> { { "crosssynthesis", {} },
                                                                                      { "crosssynthesis", { { "morph", 100.0f } } },
                                                                                      { "crosssynthesis", { { "mode", 3.0f } } },
                                                                                      { "liveconvolve", {} },
                                                                                      { "liveconvolve", { { "smooth", 80.0f } } },
                                                                                      { "spectralmorph", {} },
                                                                                      { "spectralgate", {} },
                                                                                      { "vocoder", {} },
                                                                                      { "spectralstyle", {} } })
    {
        // The first modifier shares the carrier's lowest note. The second lies apart from all
        // three notes and is ten times quieter.
        for (const auto& modifier : { tones ({ 261.6 }, length, 0.1f), tones ({ 1000.0 }, length, 0.01f) })
        {
            EngineRunner runner (id);
            runner.set (settings);
            // One runner plays all four stretches, so its state carries over from one to the next.
            // The first result is thrown away, which keeps the start out of the usual level.
            runner.process (music, modifier);
            // The carrier's own peak is the least that counts as usual. Otherwise an engine whose
            // output is quiet with this modifier would fail merely for returning to the carrier's
            // level.
            const float usual = std::max (signals::peak (music), signals::peak (runner.process (music, modifier)));
            EXPECT_LT (signals::peak (runner.process (music, noModifier)), 1.3f * usual) << id;
            EXPECT_LT (signals::peak (runner.process (music, modifier)), 1.3f * usual) << id;
        }
    }
}

TEST (SpectralMorph, takesTheGeometricMeanOfAShiftedModifier)
{
    const auto carrier = tones ({ 1500.0 }, length, 0.8f);
    // The geometric mean of the two levels is sqrt (0.8 * 0.05) = 0.2. The arithmetic mean would
    // be 0.425.
    EXPECT_NEAR (levelAt (play ("spectralmorph", {}, carrier, tones ({ 1500.0 }, length, 0.05f)), 1500.0), 0.2, 0.002);

    const auto octaveBelow = tones ({ 750.0 }, length, 0.05f);
    // The modifier has next to nothing at 1500 Hz, and a geometric mean with nothing is nothing. A
    // shift of 12 semitones moves its 750 Hz up to 1500 Hz, and the tone comes back.
    EXPECT_LT (levelAt (play ("spectralmorph", {}, carrier, octaveBelow), 1500.0), 0.002);
    EXPECT_GT (levelAt (play ("spectralmorph", { { "shift", 12.0f } }, carrier, octaveBelow), 1500.0), 0.15);
    EXPECT_LT (levelAt (play ("spectralmorph", { { "smooth", 100.0f } }, carrier), 1500.0), 0.03);
}

TEST (Vocoder, opensTheModifiersBandsUpToFourTimesAndShiftsThem)
{
    const auto carrier = tones ({ 500.0, 2000.0 }, length, 0.1f), modifier = tones ({ 500.0 }, length, 1.0f);
    const auto output = play ("vocoder", {}, carrier, modifier);
    // The modifier is ten times louder than the carrier, but a band's gain ends at 4, so 0.1
    // becomes 0.4. The band at 2000 Hz stays shut because the modifier has no tone there.
    EXPECT_NEAR (levelAt (output, 500.0), 0.4, 0.01);
    EXPECT_LT (levelAt (output, 2000.0), 0.001);

    // 24 semitones are two octaves: the band opened by 500 Hz now opens 2000 Hz, and the two tones
    // swap their parts.
    const auto shifted = play ("vocoder", { { "formant", 24.0f } }, carrier, modifier);
    EXPECT_LT (levelAt (shifted, 500.0), 0.001);
    EXPECT_GT (levelAt (shifted, 2000.0), 0.3);
}

TEST (Vocoder, letsNothingThroughBelowItsFirstBand)
{
    const auto silent = signals::silence (length);
    // The noise also has energy below the lowest band. With a silent modifier that part must be
    // multiplied by 0 too, so the peak is compared with exactly 0.
    EXPECT_EQ (signals::peak (play ("vocoder", { { "side", 100.0f } }, noise, silent)), 0.0f);
    EXPECT_EQ (signals::peak (play ("spectralgate", { { "side", 100.0f }, { "range", 0.0f } }, noise, silent)), 0.0f);
}

TEST (SpectralGate, comparesWithTheLoudestBandAndKeepsItsRangeAsAFloor)
{
    const auto carrier = tones ({ 500.0, 4000.0 }, length), faint = tones ({ 500.0 }, length, 0.001f);
    // The faint modifier still opens its band, as that band is the loudest the modifier has. The
    // band at 4000 Hz hears nothing and falls to the range of 10 %: 0.2 becomes 0.02.
    const auto output = play ("spectralgate", { { "bands", 16.0f }, { "range", 10.0f } }, carrier, faint);
    EXPECT_NEAR (levelAt (output, 500.0), 0.2, 0.002);
    EXPECT_NEAR (levelAt (output, 4000.0), 0.02, 0.001);
    // With a threshold of 0 even a band without any modifier opens fully.
    EXPECT_NEAR (levelAt (play ("spectralgate", { { "threshold", 0.0f } }, carrier, faint), 4000.0), 0.2, 0.002);

    auto fading = tones ({ 500.0 }, length);
    // From sample 8000 on, for 16000 samples, the 500 Hz tone drops to a hundredth. The 4000 Hz
    // tone added next is then the loudest band, so the 500 Hz band must close although it was open
    // at first.
    fading.applyGain (length / 3, 2 * length / 3, 0.01f);
    fading.addFrom (0, 0, tones ({ 4000.0 }, length, 0.1f), 0, 0, length);
    const auto gated = play ("spectralgate", {}, carrier, fading);
    EXPECT_LT (levelAt (gated, 500.0), 0.01) << "a modifier that has gone quiet";
    EXPECT_NEAR (levelAt (gated, 4000.0), 0.2, 0.002) << "the treble that is left";
}

TEST (LiveConvolve, keepsTheCarriersPitchAndLoudnessFromTheStartAndWhenTheModifierJumps)
{
    const auto carrier = tones ({ 1000.0 }, length, 0.1f);
    const auto steady = play ("liveconvolve", {}, carrier, tones ({ 1000.0 }, length, 0.5f));
    EXPECT_LT (signals::peak (steady), 0.3f);
    // The carrier keeps its level of 0.1 although the modifier is five times as loud, so the
    // modifier's level doesn't scale the output.
    EXPECT_NEAR (levelAt (steady, 1000.0), 0.1, 0.005);

    auto jumping = tones ({ 1000.0 }, length, 0.5f);
    // The first half is 10,000 times quieter than the second. A gain that had settled on the quiet
    // half and followed too slowly would let the jump through far above the limit of 1.
    jumping.applyGain (0, length / 2, 0.0001f);
    EXPECT_LT (signals::peak (play ("liveconvolve", {}, carrier, jumping)), 1.0f);

    // 0.398 is 0.1 raised by 12 dB, half of the tilt's 24.
    EXPECT_NEAR (levelAt (play ("liveconvolve", { { "tilt", 24.0f } }, tones ({ 12000.0 }, length, 0.1f)), 12000.0), 0.398, 0.002);
}

TEST (LiveConvolve, writesItsDiagnostics)
{
    EngineRunner runner ("liveconvolve");
    // 2100 samples are two hops of 1024 and 52 more, which gives the two frames and the hop
    // counter expected below.
    runner.process (signals::noise (2100));
    juce::StringArray lines;
    runner.engine->writeDiagnostics (lines);

    // The lines are read by position and compared with their indentation. The count is asserted
    // first, so that a missing line ends the test before a wrong index is read.
    ASSERT_EQ (lines.size(), 22);
    EXPECT_EQ (lines[4], "      Latency:          4096 samples (85.3 ms)");
    EXPECT_EQ (lines[12], "      hasModifier:      YES");
    EXPECT_EQ (lines[13], "      framesProcessed:  2");
    EXPECT_EQ (lines[18], "      hopCounter:       52");
}

TEST (SpectralStyle, followsTheModifiersLevelWithin30DecibelsAndHoldsItWhenFrozen)
{
    const auto scaled = [] (float gain) {
        // Copies the shared noise, which stays as it is for the other tests.
        auto signal = noise;
        signal.applyGain (gain);
        return signal;
    };

    const Settings full { { "depth", 100.0f } };
    const float plain = lastRms (play ("spectralstyle", full, noise));
    // The square root turns a share of the power, 5/6, into a share of the RMS, about 0.913.
    const float inRange = std::sqrt (20000.0f / 24000.0f);
    // The modifier is 100 dB above the carrier, but the gain ends at 30 dB, a factor of 31.6:
    // 0.001 * 31.6 = 0.0316.
    EXPECT_NEAR (lastRms (play ("spectralstyle", full, scaled (0.001f), scaled (100.0f))) / plain, 0.0316f * inRange, 0.001f);

    EngineRunner runner ("spectralstyle");
    runner.set (full);
    // Lets the engine learn the modifier's level before the freeze, since a freeze can only hold
    // what has been heard. The gain from 0.1 to 1 is 20 dB, inside the limit.
    runner.process (scaled (0.1f), noise);
    runner.set ("freeze", 1.0f);
    EXPECT_NEAR (lastRms (runner.process (scaled (0.1f), noModifier)) / plain, inRange, 0.1f);
    runner.set ("freeze", 0.0f);
    // Without freeze or modifier the gain returns to 1 and the carrier is back at 0.1, this time
    // without the factor inRange.
    EXPECT_NEAR (lastRms (runner.process (scaled (0.1f), noModifier)) / plain, 0.1f, 0.001f);
}

TEST (CrossSynthesis, multipliesAtAboutTheCarriersLevelFromTheFirstNote)
{
    const auto tone = tones ({ 2000.0 }, length, 0.3f);
    EngineRunner runner ("crosssynthesis");
    runner.set ({ { "mode", 3.0f }, { "morph", 100.0f } });

    // The second note starts from the state that half a second of silence has left behind. A gain
    // that had crept up in the silence would show as a peak at its onset.
    for (int note = 0; note < 2; ++note)
    {
        EXPECT_LT (signals::peak (runner.process (tone, tone)), 0.7f);
        runner.process (signals::silence (length), signals::silence (length));
    }
}

TEST (CrossSynthesis, changesItsSizeWithoutATickFromTheModifier)
{
    // The size changes after 10 ms, where the modifier is on its crest.
    const auto carrier = tones ({ 300.0 }, 2 * length, 0.4f), modifier = tones ({ 325.0 }, 2 * length, 0.4f);
    EngineRunner runner ("crosssynthesis");
    runner.set ({ { "mode", 1.0f }, { "morph", 100.0f } });
    runner.process (carrier, modifier);
    runner.set ("fftsize", 0.0f);
    const auto output = runner.process (carrier, modifier);
    float sharpestBend = 0.0f;

    // The second difference is near 0 where the signal runs straight and large where it jumps or
    // kinks. It needs two earlier samples, so the loop starts at 2. For a sine it peaks at level *
    // (2 pi f / rate)^2, here 0.4 * 0.0425^2 = 0.0007 for 325 Hz.
    for (int i = 2; i < output.getNumSamples(); ++i)
        sharpestBend = std::max (
            sharpestBend, std::abs (output.getSample (0, i) - 2.0f * output.getSample (0, i - 1) + output.getSample (0, i - 2)));

    EXPECT_LT (sharpestBend, 0.0008f); // the sines' own is 0.0007
}

TEST (CrossSynthesis, takesLevelsFromWhereItsModeSays)
{
    struct Case
    {
        Settings settings;
        double level;
    };

    const auto carrier = tones ({ 2000.0 }, 2 * length, 0.4f), modifier = tones ({ 2000.0 }, 2 * length, 0.1f);

    // The first case is the geometric mean, sqrt (0.4 * 0.1) = 0.2, and the second the modifier at
    // half gain. Mode 1 gives the modifier's level, unless a formant of 7 semitones moves its tone
    // from 2000 to about 2997 Hz. Modes 2 and 3 keep the carrier's 0.4. The tolerance has a fixed
    // part because 10 % of the expected 0 would allow nothing.
    for (const auto& [settings, level] : { Case { {}, 0.2 },
                                           Case { { { "morph", 100.0f }, { "modgain", 50.0f } }, 0.05 },
                                           Case { { { "mode", 1.0f }, { "morph", 100.0f } }, 0.1 },
                                           Case { { { "mode", 1.0f }, { "morph", 100.0f }, { "formant", 7.0f } }, 0.0 },
                                           Case { { { "mode", 1.0f }, { "morph", 100.0f }, { "freeze", 1.0f } }, 0.1 },
                                           Case { { { "mode", 1.0f }, { "morph", 100.0f }, { "density", 0.0f } }, 0.012 },
                                           Case { { { "mode", 2.0f }, { "morph", 100.0f } }, 0.4 },
                                           Case { { { "mode", 3.0f }, { "morph", 100.0f } }, 0.4 } })
        EXPECT_NEAR (levelAt (play ("crosssynthesis", settings, carrier, modifier), 2000.0), level, 0.002 + 0.1 * level) << level;

    EXPECT_LT (signals::peak (play ("crosssynthesis", {}, carrier)), 1.0e-4f);
    EXPECT_NEAR (signals::peak (play ("crosssynthesis", {}, signals::noise (length, 20.0f), signals::noise (length, 20.0f))), 5.6f, 0.03f);
}

TEST (CrossSynthesis, tiltsTheColourAndKeepsTheLevel)
{
    const auto tilted = play ("crosssynthesis", { { "morph", 0.0f }, { "tilt", -6.02f } }, tones ({ 2000.0, 4000.0 }, length));
    // A tilt of -6.02 dB an octave makes 4000 Hz half as loud as 2000 Hz. The sum of squares stays
    // at 2 * 0.2^2 = 0.08, so 1.25 * a^2 = 0.08, and a = 0.253 is the level at 2000 Hz and a / 2
    // the one at 4000 Hz.
    EXPECT_NEAR (levelAt (tilted, 2000.0), 0.4 * std::sqrt (0.4), 0.003);
    EXPECT_NEAR (levelAt (tilted, 4000.0), 0.2 * std::sqrt (0.4), 0.003);
}
