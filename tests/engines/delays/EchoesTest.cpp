// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/engines/delays/EchoMeasures.h"

using namespace halcyne;
using namespace signals;
using namespace echoes;

// Sends impulses, tones and noise through the delay and pitch engines and measures where, how loud
// and at what pitch they come back. Tests that need no history use play, which builds a new engine
// per call, so no tail leaks from one case into the next. Those that need one, for a parameter
// jump or a change of quality, keep a single EngineRunner over several process calls. Positions
// are in samples and depend on sample rate and tempo, which are 48 kHz and 120 beats a minute
// unless a case says otherwise.
TEST (Echoes, standWhereTheirTimesSay)
{
    struct Case
    {
        const char* id;
        Values values;
        double sampleRate, tempo;
        int left, right;
    };

    // The nimbraldelay times count eighths of a beat: 40 at tempo 24 would be 12.5 s, and halved
    // it is 6.25 s, or 275625 samples. Its 2.6 is rounded to 3, and 18000 samples at 96 kHz mean
    // that a tempo of zero counts as 120. The stereoecho's long division comes down to 1.2 s at
    // tempo 100. At 119.9, four beats are just over 2 s, and the echo is held at 2 s (88200
    // samples) instead of being halved once more.
    for (const auto& [id, values, sampleRate, tempo, left, right] : std::vector<Case> {
             { "delay", {}, 48000.0, 120.0, 14831, 24001 },
             { "delay", { { "sync", 1.0f } }, 48000.0, 20.0, 12000, 24000 },
             { "delay", { { "sync", 1.0f }, { "beatdiv", 14.0f } }, 192000.0, 240.0, 12000, 24000 },
             { "stereoecho", { { "hicut", 20000.0f } }, 44100.0, 120.0, 22050, 16538 },
             { "delay", { { "sync", 1.0f }, { "beatdiv", 0.0f } }, 192000.0, 300.0, 307200, 614400 }, // halved, like the next two
             { "nimbraldelay", { { "centervol", 0.0f }, { "left", 40.0f } }, 44100.0, 24.0, 275625, 165375 },
             { "stereoecho", { { "hicut", 20000.0f }, { "syncL", 1.0f }, { "syncR", 1.0f }, { "beatdivL", 0.0f } }, 44100.0, 100.0, 52920, 39690 },
             { "stereoecho", { { "hicut", 20000.0f }, { "syncL", 1.0f }, { "syncR", 1.0f }, { "beatdivL", 0.0f } }, 44100.0, 119.9, 88200, 33103 }, // 2.002 s
             { "nimbraldelay", { { "centervol", 0.0f } }, 44100.0, 105.0, 18900, 37800 },
             { "nimbraldelay", { { "sidevol", 0.0f }, { "center", 2.6f } }, 96000.0, 0.0, 18000, 18000 },
         })
    {
        // The buffer ends 1000 samples after the later echo, so both fall inside it.
        const auto response = play (id, values, impulse (std::max (left, right) + 1000), sampleRate, tempo);
        EXPECT_EQ (loudestAt (response, 0), left) << id;
        EXPECT_EQ (loudestAt (response, 1), right) << id;
    }
}

TEST (Echoes, neverGrowAtFullFeedback)
{
    for (const auto& [id, values] : std::vector<std::pair<const char*, Values>> {
             { "stereoecho", { { "fbackL", 100.0f }, { "fbackR", 100.0f }, { "timeL", 20.0f }, { "timeR", 7.0f }, { "locut", 300.0f } } },
             { "nimbraldelay", { { "feedback", 100.0f }, { "center", 1.0f }, { "hp", 20.0f }, { "inloop", 1.0f } } },
             { "nimbraldelay", { { "feedback", 100.0f }, { "center", 1.0f }, { "hp", 20.0f }, { "wow", 100.0f } } },
         })
    {
        // A tenth of a second of noise is left to circulate for four seconds; then the last second
        // is compared with the first.
        const auto output = play (id, values, padded (noise (4800, 0.1f), 192000));
        EXPECT_LT (rms (from (output, 144000)), rms (part (output, 0, 48000))) << id;
    }
}

TEST (Echoes, noChangeClicks)
{
    // Each is a parameter, where it stands and where it jumps to. Delay times are left out: they glide audibly in pitch.
    using Jumps = std::vector<std::tuple<const char*, float, float>>;

    for (const auto& [id, values, jumps] : std::vector<std::tuple<const char*, Values, Jumps>> {
             { "delay", { { "time", 10.0f } }, { { "taps", 4, 1 }, { "taps", 2, 3 }, { "panorama", 0, 100 }, { "supcom", 100, -100 }, { "feedback", 70, 0 }, { "smear", 0, 100 } } },
             { "stereoecho", { { "timeL", 30.0f }, { "timeR", 41.0f } }, { { "drive", 100, 0 }, { "xfeed", 0, 100 }, { "locut", 2000, 20 }, { "fbackL", 70, 0 } } },
             { "nimbraldelay", { { "center", 1.0f }, { "left", 1.0f } }, { { "wow", 100, 0 }, { "inloop", 0, 1 }, { "sidevol", 0, 100 }, { "feedback", 70, 0 } } },
             { "pitchshifter", {}, { { "fftsize", 2, 0 } } },
         })
    {
        for (const auto& [parameter, before, after] : jumps)
        {
            EngineRunner runner (id);
            runner.set (values);
            auto tone = sine (110.0, 48000.0, 36000, 0.1f);
            tone.applyGainRamp (0, 4800, 0.0f, 1.0f);

            runner.set (parameter, before);
            // The jump comes after 24100 samples, or 55.23 periods of the tone, so the input is
            // near its crest and not at a zero crossing, where a step could hide.
            const auto first = runner.process (part (tone, 0, 24100));
            runner.set (parameter, after);
            const auto second = runner.process (from (tone, 24100));

            for (int channel = 0; channel < 2; ++channel)
            {
                // The tone has served as input by now, so its buffer is reused to join both
                // outputs. Measured apart, they would not show a click at the seam.
                tone.copyFrom (channel, 0, first, channel, 0, first.getNumSamples());
                tone.copyFrom (channel, 24100, second, channel, 0, second.getNumSamples());
            }

            EXPECT_LT (sharpestBend (from (tone, 20000)), 0.003f) << id << " " << parameter;
        }
    }
}

TEST (Echoes, keepAShiftedSoundInTheMiddleAfterAWideOne)
{
    for (const auto& [id, values] : std::vector<std::pair<const char*, Values>> {
             { "pitchshifter", { { "shift", 7.0f } } },
             { "nimbraldelay", { { "cshift", 7.0f }, { "center", 1.0f }, { "sidevol", 0.0f }, { "feedback", 0.0f } } },
         })
    {
        EngineRunner runner (id);
        runner.set (values);
        // This output is dropped: the noise only gives the engine a past that differs between the
        // channels.
        runner.process (noise (24000));
        const auto output = from (runner.process (sine (220.0, 48000.0, 24000)), 12000);
        auto apart = output;
        // Channel 0 becomes left minus right, which cancels as far as the two are equal.
        apart.addFrom (0, 0, output, 1, 0, output.getNumSamples(), -1.0f);
        EXPECT_LT (rms (apart), 0.02f * rms (output)) << id;
    }
}

TEST (DelayTransformer, placesItsTapsAndRepeatsThem)
{
    const auto input = padded (sine (1000.0, 48000.0, 960, 0.2f), 9600);
    const Values one { { "taps", 1.0f }, { "time", 50.0f }, { "feedback", 50.0f }, { "panorama", 0.0f } };
    const auto output = play ("delay", one, input);
    // 50 ms are 2400 samples. The tap peaks at 0.2 times the root of two, about 0.283, and its
    // repeat at 4800 has half of that. Each window ends before the next echo starts.
    EXPECT_NEAR (peak (part (output, 2400, 2000)), 0.2f * 1.4142f, 0.002f);
    EXPECT_NEAR (peak (part (output, 4800, 2000)), 0.1f * 1.4142f, 0.005f);
    EXPECT_LT (rms (output, 1), 1.0e-6f); // hard left

    const auto narrowed = play ("delay", { { "taps", 1.0f }, { "time", 50.0f }, { "panorama", 100.0f } }, input);
    // With gains that follow sine and cosine, a tap 0.425 of the way from left to right has a
    // channel ratio of tan (0.425 * pi / 2), about 0.79.
    EXPECT_NEAR (rms (narrowed, 1) / rms (narrowed, 0), std::tan (0.425f * 1.5708f), 0.001f);
}

TEST (DelayTransformer, smearFeedsEachTapIntoTheOthers)
{
    for (const float smear : { 0.0f, 100.0f })
    {
        const auto response = play ("delay", { { "smear", smear }, { "panorama", 0.0f } }, impulse (40000));
        // Sample 38832 is the sum of two tap times. Repeats of one tap alone fall on multiples
        // such as 29662 or 48002, so a pulse here has passed through both: about 0.34 at full
        // smear, nothing without it.
        EXPECT_NEAR (response.getSample (0, 14831 + 24001), 0.0034f * smear, 0.02f);
    }
}

TEST (DelayTransformer, sustainsWithinBoundsAtItsWildest)
{
    const auto output = play ("delay",
                              { { "time", 30.0f }, { "feedback", 100.0f }, { "smear", 100.0f }, { "taps", 4.0f } },
                              padded (noise (4800), 144000));
    // Two seconds in, the loop must still sound, yet stay below 0.9.
    EXPECT_GT (rms (from (output, 96000)), 0.02f);
    EXPECT_LT (peak (from (output, 96000)), 0.9f);
}

TEST (DelayTransformer, supComDucksTheRepeatsOrEvensThemOut)
{
    const auto levelOf = [] (float supCom, float level) {
        return rms (from (play ("delay",
                                { { "time", 20.0f }, { "feedback", 90.0f }, { "smear", 0.0f }, { "supcom", supCom } },
                                noise (36000, level)),
                          24000));
    };

    EXPECT_LT (levelOf (-100.0f, 0.2f), 0.6f * levelOf (0.0f, 0.2f));
    // Quiet noise shows the plain gain of the positive side, 1.778 or 5 dB. Loud noise, in the
    // next check, must come out lower than without it.
    EXPECT_NEAR (levelOf (100.0f, 0.005f) / levelOf (0.0f, 0.005f), 1.778f, 0.01f);
    EXPECT_LT (levelOf (100.0f, 0.3f), 0.7f * levelOf (0.0f, 0.3f));
}

TEST (StereoEchoTransformer, playsPingPongAtFullCrossFeed)
{
    auto input = padded (sine (2000.0, 48000.0, 960), 12000);
    // With only the left channel fed, whatever sounds on the right has crossed over.
    input.clear (1, 0, input.getNumSamples());
    const auto output = play ("stereoecho", { { "timeL", 50.0f }, { "timeR", 50.0f }, { "xfeed", 100.0f } }, input);

    for (int echo = 1; echo < 5; ++echo)
    {
        // Odd echoes belong to the left and even ones to the right. The floor falls by 0.35 per
        // echo: 0.25, 0.0875, 0.031, 0.011.
        EXPECT_GT (rms (part (output, 2400 * echo, 960), (echo + 1) % 2), 0.25f * std::pow (0.35f, (float) echo - 1.0f));
        EXPECT_LT (rms (part (output, 2400 * echo, 960), echo % 2), 1.0e-4f);
    }
}

TEST (StereoEchoTransformer, cutsAndDrivesItsEchoes)
{
    const auto repeats = play ("stereoecho",
                               { { "timeL", 50.0f }, { "timeR", 50.0f }, { "fbackL", 0.0f }, { "fbackR", 50.0f } },
                               padded (sine (1000.0, 48000.0, 960), 6000));
    // The second echo exists only through feedback, so at 4800 the left is silent while the right
    // still sounds.
    EXPECT_LT (rms (part (repeats, 4800, 960), 0), 1.0e-4f);
    EXPECT_GT (rms (part (repeats, 4800, 960), 1), 0.1f);

    // The first 4800 samples are cut off to leave a steady tone; the other 4800 hold 100 whole
    // periods of 1000 Hz.
    const auto toneAfter = [] (const char* parameter, float value) {
        return from (
            play ("stereoecho", { { "timeL", 10.0f }, { "fbackL", 0.0f }, { parameter, value } }, sine (1000.0, 48000.0, 9600)),
            4800);
    };

    EXPECT_NEAR (amplitudeAt (toneAfter ("hicut", 1000.0f), 1000.0), 0.125, 0.005);
    EXPECT_LT (
        amplitudeAt (from (play ("stereoecho", { { "timeL", 10.0f }, { "locut", 2000.0f } }, sine (50.0, 48000.0, 9600)), 4800),
                     50.0),
        0.05);
    EXPECT_LT (amplitudeAt (toneAfter ("drive", 0.0f), 3000.0), 1.0e-4);
    EXPECT_GT (amplitudeAt (toneAfter ("drive", 100.0f), 3000.0), 0.05);
    // A curve that treats both halves of the wave alike adds only odd harmonics to a sine, so 2000
    // Hz shows that the drive is lopsided.
    EXPECT_GT (amplitudeAt (toneAfter ("drive", 100.0f), 2000.0), 0.01);
}

TEST (NimbralDelayTransformer, repeatsOnTheBeatInAndOutOfTheLoop)
{
    for (const float inLoop : { 0.0f, 1.0f })
    {
        const auto response = play ("nimbraldelay",
                                    { { "sidevol", 0.0f }, { "center", 2.0f }, { "feedback", 50.0f }, { "inloop", inLoop } },
                                    impulse (20000));
        // Two eighths of a beat are 6000 samples at tempo 120. Half of 2.1 would be 1.05, so the
        // 0.94 below includes the filter's loss.
        EXPECT_NEAR (response.getSample (0, 6000), 2.1f, 0.001f);
        EXPECT_NEAR (response.getSample (0, 12000), 0.94f, 0.01f); // the loop's low-pass rounds it off
        EXPECT_EQ (loudestAt (response, 1, 13000), 18000);
    }
}

TEST (NimbralDelayTransformer, shiftsEachRepeatAgainOnlyInTheLoop)
{
    for (const float inLoop : { 0.0f, 1.0f })
    {
        // clang-format off
        const Values values { { "left", 8.0f },   { "right", 8.0f },     { "lshift", -12.0f }, { "cshift", 12.0f },
                              { "rshift", 7.0f }, { "feedback", 80.0f }, { "inloop", inLoop } };
        // clang-format on
        const auto output = play ("nimbraldelay", values, padded (sine (600.0, 48000.0, 12000, 0.1f), 60000));
        // The repeats fill 24000 to 36000 and 48000 to 60000; both windows lie well inside them.
        const auto first = part (output, 27000, 6000), second = part (output, 51000, 6000);
        EXPECT_GT (amplitudeAt (first, 300.0, 0), 0.08);
        EXPECT_GT (amplitudeAt (first, 899.0, 1), 0.08);
        EXPECT_GT (amplitudeAt (first, 1200.0), 0.08);
        // In the loop the centre goes up an octave per pass, from 600 to 1200 to 2400 Hz. Outside
        // it, the second repeat stays at 1200.
        EXPECT_GT (amplitudeAt (second, inLoop > 0.0f ? 2400.0 : 1200.0), 10.0 * amplitudeAt (second, inLoop > 0.0f ? 1200.0 : 2400.0));
    }
}

TEST (NimbralDelayTransformer, wowMovesItsEchoesByThreeMilliseconds)
{
    // The heads are read 2048 samples before the beat: near the top and the bottom of a swing of 8000 samples.
    const auto response = play ("nimbraldelay",
                                { { "wow", 100.0f }, { "centervol", 0.0f }, { "left", 6.0f }, { "right", 4.0f } },
                                impulse (16000),
                                48000.0,
                                180.0);
    // The left head is read at 12000 - 2048 = 9952, which is 1952 into a swing and close to its
    // quarter at 2000. The right one, at 5952, is close to three quarters. Three milliseconds are
    // 144 samples.
    EXPECT_NEAR (loudestAt (response, 0), 12000 + 144, 3.0);
    EXPECT_NEAR (loudestAt (response, 1), 8000 - 144, 3.0);
}

TEST (PitchShifterTransformer, reportsTheDelayThatItHas)
{
    EngineRunner runner ("pitchshifter");

    // The sizes go up and down on one running engine, so each change has to replace the latency
    // left by the one before: 1024, 4096, 512, 2048.
    for (const int quality : { 1, 3, 0, 2 })
    {
        runner.set ("fftsize", (float) quality);
        runner.process (silence (1000));
        const auto response = runner.process (impulse (5000));
        EXPECT_EQ (runner.engine->getLatencySamples(), 512 << quality);
        EXPECT_EQ (loudestAt (response, 1), 512 << quality);
        EXPECT_NEAR (peak (response), 3.0f, 0.001f);
    }
}

TEST (PitchShifterTransformer, snapsTheIntervalOrWithChordsEveryPartial)
{
    constexpr double lowest = 0.12; // of 0.3: its bins are moved one by one, which costs a lone tone up to 8 dB

    // Without a scale, 5.6 is first rounded to 6 and then lowered by 50 cents to 5.5. With scale
    // 1, fine tuning counts before the snap: 1.4 goes to 2.
    for (const auto& [values, semitones] : std::vector<std::pair<Values, double>> {
             { { { "shift", 5.6f }, { "fine", -50.0f } }, 5.5 },
             { { { "shift", 6.0f }, { "scale", 1.0f } }, 5.0 },
             { { { "shift", 1.0f }, { "fine", 40.0f }, { "scale", 1.0f } }, 2.0 },
             { { { "shift", 4.0f }, { "scale", 6.0f }, { "chords", 1.0f } }, 3.0 }, // from A to C
             { { { "shift", -4.0f }, { "chords", 1.0f } }, -4.0 },
         })
    {
        const auto output = from (play ("pitchshifter", values, sine (880.0, 48000.0, 16000, 0.1f)), 4000);
        // Over 12000 samples a tone is resolved to about 4 Hz, so a result one semitone off, some
        // 60 Hz away, would not pass for the right one.
        EXPECT_GT (amplitudeAt (output, 880.0 * std::exp2 (semitones / 12.0)), lowest) << semitones;
    }
}
