// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/PitchVocoder.h"
#include "dsp/pitch/ShimmerFeed.h"
#include "dsp/SparkleEq.h"
#include "tests/support/TestSignals.h"

using namespace halcyne;
using namespace signals;

namespace
{
// Checks the pitch shifters and their relatives by sound alone. A signal is sent sample by sample
// through a callable, and the result is compared with the delayed input or measured for the level
// of a tone at one frequency. The callables hold a processor by reference, so its state carries on
// from one signal to the next until the test makes a new one. Delays stay in the output, which is
// why the comparisons reckon with the frame size.
constexpr double rate = 48000.0;

// Takes the signal by value, so the caller's input stays as it was and can be compared with the
// result. The callable runs once per sample in order, which lets a lambda count samples with a
// variable of its own.
template <typename Process>
Signal through (Signal signal, Process&& process)
{
    for (int i = 0; i < signal.getNumSamples(); ++i)
        signal.setSample (0, i, process (signal.getSample (0, i)));

    // Whatever the second channel held is replaced, so both sides of the result are the same.
    signal.copyFrom (1, 0, signal, 0, 0, signal.getNumSamples());
    return signal;
}

/** The amplitude of a steady tone, after the first quarter of a second. */
double levelAt (const Signal& signal, double frequency)
{
    const auto steady = from (signal, 12000);
    // A sine of amplitude A summed against its own frequency over N samples gives about A * N / 2.
    // With A = 0.5 and N = 12000 that is 3000, and 2 * 3000 / 12000 is 0.5 again.
    return 2.0 * magnitudeAt (steady, frequency, rate) / steady.getNumSamples();
}
} // namespace

TEST (SparkleEq, liftsPresenceAndAirByItsAmount)
{
    for (const float amount : { 0.0f, 1.0f })
    {
        SparkleEq equaliser;
        equaliser.prepare (rate);
        equaliser.setAmount (amount);
        // The left side is fed zeros and the right side is read, so the response is that of the
        // right channel.
        const auto filter = [&] (float x) { return rightOf (equaliser.process (makeStereo (0.0f, x))); };
        // The output is thrown away. The run gives anything that still moves towards the new
        // amount 2000 samples, about 42 ms, because a changing filter has no single response.
        through (silence (2000), filter);
        const auto response = through (impulse (2000), filter);

        // The amount scales the decibels: at 0 all three frequencies must stay at 0 dB, at 1 they
        // must reach 0, 8 and 5 dB.
        for (const auto& [frequency, decibels] : { std::pair { 50.0, 0.0 }, { 3500.0, 8.0 }, { 22000.0, 5.0 } })
            EXPECT_NEAR (magnitudeInDecibels (response, frequency, rate), amount * decibels, 0.1) << frequency;
    }
}

TEST (PitchShifters, unshiftedSoundComesOutOneFrameLateAndThreeTimesAsLoud)
{
    const auto input = noise (12000);
    // The first samples, as many as the latency, must be zero, and from there on the input follows
    // at three times its level. A failed assertion leaves just this lambda, so the sizes after it
    // are still checked.
    const auto check = [&] (const Signal& output, int latency) {
        for (int i = 0; i < input.getNumSamples(); ++i)
            ASSERT_NEAR (output.getSample (0, i), i < latency ? 0.0f : 3.0f * input.getSample (0, i - latency), 2.0e-5f)
                << latency << " " << i;
    };

    StftShifter shifter;
    check (through (input, [&] (float x) { return shifter.processSample (x, 1.0f); }), 1024);
    // One vocoder serves all sizes. As the check wants silence at the start, a change of size must
    // also drop the sound of the size before.
    PitchVocoder vocoder;

    // The size is 512 << quality, as in 512 << 1 = 1024, and a quality out of range goes to the
    // nearest end: 9 gives 4096 and -1 gives 512.
    for (const auto& [quality, size] : { std::pair { 9, 4096 }, { -1, 512 }, { 1, 1024 }, { 2, 2048 } })
    {
        vocoder.setFftSize (quality);
        // The remainders make the formant 1, -1, 1 and 0 in turn. At unison none of them may
        // change the sound.
        check (through (input, [&] (float x) { return vocoder.process (x, { .formant = (float) (quality % 2) }); }), size);
    }
}

TEST (PitchShifters, aToneComesOutAtItsRatio)
{
    for (const float ratio : { 0.25f, 0.5f, 0.75f, 1.5f, 2.0f })
    {
        StftShifter shifter;
        PitchVocoder vocoder (2);

        for (const auto& output : { through (sine (1730.0, rate, 24000), [&] (float x) { return shifter.processSample (x, ratio); }),
                                    through (sine (1730.0, rate, 24000), [&] (float x) { return vocoder.process (x, { ratio }); }) })
        {
            // The input has an amplitude of 0.5 and comes out three times as loud, at 1.5, so this
            // allows a loss of half, or 6 dB.
            EXPECT_GT (levelAt (output, 1730.0 * ratio), 0.75) << ratio;
            // What is left at the old pitch may be a thirtieth of the full 1.5 at most.
            EXPECT_LT (levelAt (output, 1730.0), 0.05) << ratio;
        }
    }
}

/** Its bins are moved one by one, which costs some notes 6 dB. But what has sounded before may not take more. */
TEST (PitchVocoder, keepsEveryNoteOfAMelody)
{
    for (const float semitones : { -24.0f, -17.0f, -12.0f, -7.0f, -5.0f, -1.5f, 5.0f, 7.0f })
    {
        // The vocoder lives through all 24 notes, so phases left over from one note meet the next.
        // A new one per note would hide that.
        PitchVocoder vocoder (1);
        std::vector<float> levels;

        for (int note = 60; note < 84; ++note)
        {
            const auto output = through (sine (frequencyOfNote ((float) note), rate, 7200),
                                         [&] (float x) { return vocoder.process (x, { ratioOfSemitones (semitones) }); });
            // Of the 7200 samples the last 2400 are measured, 50 ms in which the change of note
            // has passed.
            levels.push_back (rms (from (output, 4800)));
        }

        const auto [quietest, loudest] = std::ranges::minmax (levels);
        EXPECT_LT (juce::Decibels::gainToDecibels (loudest / quietest), 7.0f) << semitones;
    }
}

/** The share of the output that is on pitch. */
TEST (PitchVocoder, keepsChordsAndBassesOnPitch)
{
    const std::vector<double> lone { 440.0 }, triad { 261.63, 329.63, 392.0 }, highTriad { 523.25, 659.26, 783.99 };
    std::vector<double> bass (16);
    // Adds up to the partials 65.41, 130.82 and so on to 1046.56, sixteen multiples of one bass
    // note.
    std::ranges::generate (bass, [partial = 0.0]() mutable { return partial += 65.41; });

    for (const auto& [tones, ratio, least] : { std::tuple { lone, 0.25f, 0.95 },
                                               { lone, 1.5f, 0.95 },
                                               { lone, 3.0f, 0.65 },
                                               { triad, 0.5f, 0.95 },
                                               { triad, 1.49831f, 0.75 },
                                               { triad, 2.0f, 0.65 },
                                               { highTriad, 0.917f, 0.98 },
                                               { bass, 0.5f, 0.8 },
                                               { bass, 1.49831f, 0.8 },
                                               { bass, 2.0f, 0.65 } })
    {
        auto input = silence (36000);

        // The level falls with the frequency: 440 Hz gets 0.045, and the partials of the bass get
        // 0.306 divided by their number. The left channel alone is filled, as it is the one that
        // is played.
        for (const double tone : tones)
            input.addFrom (0, 0, sine (tone, rate, 36000, (float) (20.0 / tone)), 0, 0, 36000);

        PitchVocoder vocoder (1);
        const auto output = through (input, [&, ratio = ratio] (float x) { return vocoder.process (x, { ratio }); });
        double onPitch = 0.0;

        // A sine of amplitude A has the power A * A / 2. The sum of these over the squared rms of
        // the same stretch is 1 if nothing sounds beside the wanted tones.
        for (const double tone : tones)
            onPitch += 0.5 * juce::square (levelAt (output, tone * ratio));

        EXPECT_GT (onPitch / juce::square (rms (from (output, 12000))), least) << tones.size() << " " << ratio;
    }
}

TEST (PitchVocoder, setsOutFromUnisonWithoutAGap)
{
    for (const float ratio : { 1.0001f, 0.9999f })
    {
        PitchVocoder vocoder (1);
        // Half of the run is at exact unison, then the ratio moves by a ten-thousandth, where a
        // switch between two ways of working would be heard.
        const auto output = through (sine (440.0, rate, 12000, 0.1f),
                                     [&, i = 0] (float x) mutable { return vocoder.process (x, { i++ < 6000 ? 1.0f : ratio }); });

        // The shifted tone is held against the unshifted one. It drifts by 0.044 Hz, which over
        // 6000 samples is 0.035 radians, or about 0.01 at an amplitude of 0.3, so the limit of
        // 0.02 leaves room for it.
        for (int i = 2000; i < output.getNumSamples(); ++i)
            ASSERT_NEAR (output.getSample (0, i), 0.3 * std::sin (juce::MathConstants<double>::twoPi * 440.0 * (i - 1024) / rate), 0.02)
                << ratio << " " << i;
    }
}

TEST (PitchVocoder, returnsToTheInputAtUnison)
{
    PitchVocoder vocoder (1);
    const auto input = noise (12000);
    const auto output = through (input, [&, i = 0] (float x) mutable { return vocoder.process (x, { i++ < 5000 ? 1.5f : 1.0f }); });

    // The shift ends at sample 5000, and 2000 samples later the output must be the input itself
    // again, with no phase left over from the shift.
    for (int i = 7000; i < output.getNumSamples(); ++i)
        ASSERT_NEAR (output.getSample (0, i), 3.0f * input.getSample (0, i - 1024), 2.0e-5f) << i;
}

TEST (PitchVocoder, pullsPartialsToTheScale)
{
    // From A to the G of C major; one that is in tune already stays; and one halfway between two goes up.
    for (const auto& [tone, scale, note] : { std::tuple { 880.0, 6u, 783.99 }, { 440.0, 1u, 440.0 }, { 277.18, 1u, 293.66 } })
    {
        PitchVocoder vocoder (1);
        // A ratio is the same at any sample rate, but a scale names absolute pitches, so the
        // vocoder has to know the rate here.
        vocoder.prepare (rate);
        const auto& notes = pitchScales[scale];
        const auto output = through (sine (tone, rate, 36000), [&] (float x) { return vocoder.process (x, { .scale = &notes }); });
        EXPECT_GT (levelAt (output, note), 0.4) << scale;
        // The root of two times the rms is the amplitude that a pure sine of the same power would
        // have. So at least 95 % of it must lie on the note, which rules out a second tone beside
        // it.
        EXPECT_GT (levelAt (output, note), 0.95 * std::sqrt (2.0) * rms (from (output, 12000))) << scale;
    }
}

TEST (PitchVocoder, holdsOrDoublesTheMoveOfAFormant)
{
    Biquad<float> formant;
    formant.setCoefficients (BiquadCoefficients::bandPass (2000.0, 2.0, rate));
    // The input is ignored: a pulse every 240 samples makes a voice at 200 Hz, and the filter
    // gives it its formant at 2000 Hz.
    const auto vowel = through (silence (24000), [&, i = 0] (float) mutable { return formant.process (i++ % 240 == 0 ? 1.0f : 0.0f); });

    // With the ratio of 2 the formant goes to 2000 * 2^(1 - amount), so to 2000, 4000 and 8000 Hz.
    // All three are multiples of the new 400 Hz, so there is a partial to measure at each.
    for (const auto& [amount, loudest] : { std::pair { 1.0f, 2000.0 }, { 0.0f, 4000.0 }, { -1.0f, 8000.0 } })
    {
        PitchVocoder vocoder (2);
        const auto output = through (vowel, [&] (float x) { return vocoder.process (x, { .ratio = 2.0f, .formant = amount }); });

        for (const double frequency : { 2000.0, 4000.0, 8000.0 })
            EXPECT_GE (levelAt (output, loudest), levelAt (output, frequency)) << amount << " " << frequency;
    }
}

TEST (PitchScale, snapsToTheNearestNote)
{
    // A tie goes down unless told otherwise, as 61 to 60 shows. The last case is below zero: -2
    // lies nearer to 0 than to the next note of that scale beneath it.
    for (const auto& [note, scale, snapped] :
         { std::tuple { 61.0f, 1u, 60.0f }, { 61.2f, 1u, 62.0f }, { 60.8f, 1u, 60.0f }, { 62.3f, 6u, 64.0f }, { 61.7f, 6u, 60.0f }, { -2.0f, 6u, 0.0f } })
        EXPECT_EQ (snapNoteToScale (note, pitchScales[scale]), snapped) << note;

    EXPECT_EQ (snapNoteToScale (61.0f, pitchScales[1], OnATie::up), 62.0f);
    // Without a scale the note goes to the nearest semitone.
    EXPECT_EQ (snapNoteToScale (61.2f, {}), 61.0f);
}

TEST (ShimmerFeed, singsTwoVoicesOfItsSourceAndYieldsToTheTank)
{
    const auto play = [] (const ShimmerFeed::Settings& settings, float loopGain, std::uint32_t seed = 1) {
        ShimmerFeed feed;
        feed.prepare (rate, seed);
        feed.setSettings (settings);
        // The sine goes in as the second argument and the first stays zero, which tells the two
        // sources apart further down.
        return through (sine (500.0, rate, 18000, 0.1f), [&] (float x) { return feed.process (0.0f, x, loopGain); });
    };

    const auto full = play ({ .amount = 1.0f }, 0.0f);
    EXPECT_GT (levelAt (full, 1000.0), 0.1);
    EXPECT_GT (levelAt (full, 1501.0), 0.1);
    EXPECT_LT (levelAt (full, 500.0), 0.02);
    // The amount is multiplied by what the loop gain leaves free: 0.5 * (1 - 0.8) = 0.1 of the
    // full level.
    EXPECT_NEAR (rms (play ({ .amount = 0.5f }, 0.8f)), 0.1f * rms (full), 1.0e-4f);
    EXPECT_EQ (peak (play ({}, 0.0f)), 0.0f);
    EXPECT_EQ (peak (play ({ .amount = 1.0f, .source = ShimmerFeed::Source::input }, 0.0f)), 0.0f);
    // The settings are equal and the seeds differ, so the difference comes from the wander.
    EXPECT_GT (
        difference (play ({ .amount = 1.0f, .wander = 1.0f }, 0.0f), play ({ .amount = 1.0f, .wander = 1.0f }, 0.0f, 0xc0de)),
        0.05f);
}
