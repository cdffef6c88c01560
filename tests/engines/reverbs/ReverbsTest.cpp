// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/blackhole/AllpassChain.h"
#include "engines/reverbs/blackhole/SwingingDelays.h"
#include "engines/reverbs/fdn/FDNParticles.h"
#include "engines/reverbs/fdn/ReverseGrains.h"
#include "engines/reverbs/lustre/LustreTank.h"
#include "engines/reverbs/shared/PreDelay.h"
#include "tests/engines/reverbs/ReverbMeasures.h"

using namespace halcyne;
using namespace reverbMeasures;

// Checks what sets each reverb apart, mostly by ear: a chord, noise or an impulse goes in, and the
// level, onset or spectrum of what comes out is compared with a second setting or a known number.
// Helper lambdas build a fresh Reverb for each measurement, so no tail leaks from one setting into
// the next. The tests of single parts instead feed in a counting signal, whose values tell when
// each sample went in, or compare the part with a plain model of it.
TEST (NightSkyReverb, toneDarkensTheTailAndShimmerFeedsIt)
{
    const auto tailOf = [] (const Settings& settings, double frequency) {
        Reverb reverb ("nightsky", settings);
        reverb.playChord (frequency);
        reverb.ring (0.8);
        return reverb.decibelsOfNext (0.4);
    };

    EXPECT_LT (tailOf ({ { "tone", 100.0f } }, 6000.0), tailOf ({ { "tone", 0.0f } }, 6000.0) - 30.0f);
    EXPECT_NEAR (tailOf ({ { "tone", 100.0f } }, 150.0), tailOf ({ { "tone", 0.0f } }, 150.0), 1.0f);
    // The level covers all frequencies, so what the shimmer moves to another pitch counts as well.
    EXPECT_GT (tailOf ({ { "shimmer", 100.0f } }, 500.0), tailOf ({}, 500.0) + 1.0f);
}

// At full decay a boost inside the loop would push it past a gain of one. The tail still has to
// come out 9 dB louder, from the first half second after the chord.
TEST (NightSkyReverb, aBoostThatTheLoopHasNoRoomForIsStillHeard)
{
    const auto levelAt = [] (float low) {
        Reverb reverb ("nightsky", { { "decay", 100.0f }, { "low", low } });
        reverb.playChord (80.0);
        return reverb.decibelsOfNext (0.5);
    };

    EXPECT_NEAR (levelAt (9.0f), levelAt (0.0f) + 9.0f, 1.0f);
}

// The two measured seconds follow each other directly, so their difference is the loss per second.
// At a decay of 30 that is 60 / 1.053, or about 57 dB, and at 50 it is 60 / 3.969, or about 15 dB,
// each with a tolerance of a tenth.
TEST (FdnReverb, losesSixtyDecibelsInItsDecayTime)
{
    for (const auto& [decay, seconds] : { std::pair { 30.0f, 1.053f }, { 50.0f, 3.969f } })
    {
        Reverb reverb ("fdnreverb", { { "decay", decay } });
        reverb.playChord (500.0);
        // Lets the echoes build up first, as the level falls evenly only after that.
        reverb.ring (0.3);
        const float early = reverb.decibelsOfNext (1.0);
        EXPECT_NEAR (early - reverb.decibelsOfNext (1.0), 60.0f / seconds, 6.0f / seconds) << decay;
    }
}

TEST (FdnReverb, isOneCleanEchoWithoutWeave)
{
    // The four diffusers add up to 1780 samples, so the first echo comes at 7403. The next one
    // that is heard follows two line lengths later, 11246 samples on at 18649, which still fits
    // into the 24000 samples of the response.
    constexpr int diffusers = 179 + 359 + 523 + 719, line = 5623;
    const auto response = Reverb ("fdnreverb", { { "weave", 0.0f }, { "smear", 0.0f } }).strike (0.5);
    EXPECT_EQ (onsetOf (response), diffusers + line);

    // Every other repeat is cancelled, since half of the lines turn their sign.
    EXPECT_EQ (onsetOf (signals::from (response, diffusers + line + 1)) + 1, 2 * line);
}

TEST (FdnReverb, skewLetsOneSideRingOnAndBoostsDoNotLengthenIt)
{
    const auto tailOf = [] (const Settings& settings, int channel, double frequency = 150.0) {
        Reverb reverb ("fdnreverb", settings);
        reverb.playChord (frequency);
        reverb.ring (1.0);
        return reverb.decibelsOfNext (0.5, channel);
    };

    EXPECT_GT (tailOf ({ { "skew", 100.0f } }, 0), tailOf ({ { "skew", 100.0f } }, 1) + 60.0f);
    EXPECT_GT (tailOf ({ { "skew", -100.0f } }, 1), tailOf ({ { "skew", -100.0f } }, 0) + 60.0f);
    // Measured more than a second into the tail, where a boost that acted on every round would
    // have added up to far more than 1 dB.
    EXPECT_NEAR (tailOf ({ { "low", 9.0f } }, 0), tailOf ({}, 0), 1.0f);
    EXPECT_NEAR (tailOf ({ { "high", 12.0f } }, 0, 6000.0), tailOf ({}, 0, 6000.0), 1.0f);
    // Room for the boost is made by turning the rest down: the highs keep their level above, while
    // 150 Hz lies 12 dB lower. It does so once and not per round, or the gap would be wider.
    EXPECT_NEAR (tailOf ({ { "high", 12.0f } }, 0), tailOf ({}, 0) - 12.0f, 1.0f);
    EXPECT_LT (tailOf ({ { "high", -18.0f } }, 0, 6000.0), tailOf ({}, 0, 6000.0) - 10.0f);
}

TEST (FdnReverb, boostsStayBelowWhereTheMasterMutes)
{
    // The shortest lines with the longest decay, no weave and both boosts at once, played at full
    // level.
    Reverb reverb ("fdnreverb", { { "decay", 100.0f }, { "size", 0.0f }, { "weave", 0.0f }, { "low", 12.0f }, { "high", 12.0f } });
    EXPECT_LE (signals::peak (reverb.playNoise (1.0, 1.0f)), 8.0f);
}

// The input counts the samples, so each value that comes out tells when it went in. During a grain
// that value has to fall by one per sample.
TEST (FdnReverb, grainsPlayBackwardsAtTheirOwnSpeed)
{
    // At a rate of 1000 a grain lasts 1.5 seconds. The loop covers two full cycles of 2999 samples
    // each.
    constexpr int length = 1500;
    ReverseGrains grains;
    grains.prepare (1000.0);
    grains.aim (true);
    WideRun run;

    for (int time = 0; time < 4 * length - 2; ++time)
    {
        // The input is worked on one run at a time and read sample by sample below, so the run has
        // to outlive the pass that filled it. Less one, the sample at each time has that time as
        // its value.
        if (time % ControlClock::interval == 0)
            run = grains.process (countedSamples() + (float) (time - 1));

        // Takes away the 0.3 of the direct signal and undoes the 0.7 of the grain, so that only
        // the grain is left.
        const float grain = (leftOf (run.at ((size_t) time % runLength)) - 0.3f * (float) time) / 0.7f;
        // Runs from -1499 to 1499. While it is negative nothing is heard yet. At time 2249 it is
        // 750, the window is fully open and the value is 2249 - 1500 = 749.
        const int position = time % (2 * length - 1) - (length - 1);
        const double window = position < 0 ? 0.0 : juce::square (std::sin (juce::MathConstants<double>::pi * position / length));
        ASSERT_NEAR (grain, window * (time - 2 * position), 0.1) << time;
    }
}

// The swarm lives on between the calls, so their order matters. Silence sends nothing, the jump to
// 0.5 sends eight particles, and the same peak again is no new transient, so the count stays at
// eight.
TEST (FdnReverb, aTransientSendsParticlesDownEveryLine)
{
    FDNParticles swarm;
    const auto countAfter = [&] (float inputPeak) {
        swarm.step ({}, inputPeak, 0.0f);
        return std::ranges::count (swarm.getParticles(), true, &FDNParticles::Particle::isAlive);
    };

    EXPECT_EQ (countAfter (0.0f), 0);
    EXPECT_EQ (countAfter (0.5f), 8);
    EXPECT_EQ (countAfter (0.5f), 8);
}

TEST (BlackholeReverb, waitsForItsPreDelayAtEveryRate)
{
    for (const double rate : { 48000.0, 96000.0 })
    {
        // The impulse response has to be longer than the 1.5 seconds of pre-delay, or the onset
        // would fall beyond its end.
        const auto onsetWith = [=] (float preDelay) { return onsetOf (Reverb ("blackhole", { { "predelay", preDelay } }, rate).strike (1.6)); };
        // Taking the difference removes the time that the reverb itself needs, which leaves 72000
        // samples at 48 kHz and 144000 at 96 kHz.
        EXPECT_EQ (onsetWith (1500.0f) - onsetWith (0.0f), 1.5 * rate) << rate;
    }
}

// The peak of each resonance lies a little inside the band, at 206 Hz for a cut at 200. Where both
// cuts meet at 800 it lies right there.
TEST (BlackholeReverb, resonantCutsNeverGain)
{
    for (const auto& [low, high, peakAt] :
         { std::tuple { 200.0f, 20000.0f, 206.0 }, { 20.0f, 3000.0f, 2915.0 }, { 800.0f, 800.0f, 800.0 } })
    {
        // Without feedback and motion the all-passes leave the spectrum to the cuts.
        Reverb reverb ("blackhole",
                       { { "size", -10.0f },
                         { "gravity", 0.0f },
                         { "feedback", 0.0f },
                         { "moddepth", 0.0f },
                         { "reso", 100.0f },
                         { "low", low },
                         { "high", high } });
        auto impulse = signals::impulse (24000);
        // The impulse is halved here and the measured magnitudes are doubled below, so 1 stands
        // for an unchanged level.
        impulse.applyGain (0.5f);
        const auto response = reverb.process (impulse);

        // Allows 0.965 to 0.995, so the peak comes close to a gain of one but never reaches it.
        EXPECT_NEAR (2.0 * signals::magnitudeAt (response, peakAt, 48000.0), 0.98, 0.015) << low;
        // Looks on the side that is cut: at 50 Hz if the low cut is raised, otherwise at 12 kHz
        // above the high cut of 3000.
        EXPECT_LT (2.0 * signals::magnitudeAt (response, low > 25.0f ? 50.0 : 12000.0, 48000.0), 0.05) << low;
    }
}

TEST (BlackholeReverb, freezeHoldsTheTailPastTheCutsAndHearsNothingNew)
{
    Reverb left ("blackhole", { { "high", 500.0f } }), disturbed ("blackhole", { { "high", 500.0f } });

    // Both go through the same history, so they hold the same tail. The high cut is opened only
    // after the freeze, when the held sound must no longer depend on it.
    for (auto* reverb : { &left, &disturbed })
    {
        reverb->playNoise (0.5);
        reverb->set ("freeze", 1.0f);
        reverb->set ("high", 20000.0f);
        reverb->ring (0.5);
    }

    const auto held = left.ring (1.0);
    // One was fed silence and the other noise over the same second, so any noise that got through
    // would show here.
    EXPECT_LT (signals::difference (disturbed.playNoise (1.0), held), 1.0e-5f);

    left.ring (2.0);
    // Compares the fourth second with the first, so even a slow loss or gain per round would add
    // up.
    EXPECT_NEAR (signals::rms (left.ring (1.0)), signals::rms (held), 0.05f * signals::rms (held));

    // Freeze is still on. If the empty loop stayed closed, the level would be zero and miss the
    // held one by far more than the half that is allowed.
    left.engine->reset(); // then it holds what comes next
    left.playNoise (1.0);
    EXPECT_NEAR (signals::rms (left.ring (1.0)), signals::rms (held), 0.5f * signals::rms (held));
}

// Reverse is set with gravity left at its default, so the exact match with -50 also depends on
// that default. The last check makes sure that the two settings do anything at all.
TEST (BlackholeReverb, reverseIsGravityTurnedRound)
{
    const auto reversed = Reverb ("blackhole", { { "reverse", 1.0f } }).playNoise (0.2);
    EXPECT_EQ (signals::difference (reversed, Reverb ("blackhole", { { "gravity", -50.0f } }).playNoise (0.2)), 0.0f);
    EXPECT_GT (signals::difference (reversed, Reverb ("blackhole").playNoise (0.2)), 0.01f);
}

TEST (SupermassiveReverb, followsTheHostWithinItsRange)
{
    // At 120 beats per minute 24000 samples are one beat. At 100, eight bars of four beats last
    // 19.2 seconds, and a sixteenth of that is 1.2 seconds or 57600 samples.
    for (const auto& [tempo, division, sampleRate, expected] : { std::tuple { 120.0, 11.0f, 48000.0, 24000 },
                                                                 { 0.0, 11.0f, 48000.0, 9600 },   // no tempo: the knob
                                                                 { 10.0, 11.0f, 48000.0, 24000 }, // taken for 120
                                                                 { 100.0, 0.0f, 48000.0, 57600 }, // a sixteenth of eight bars, which are too long
                                                                 { 120.0, 0.0f, 192000.0, 191901 } })
    {
        // Without warp and modulation the first echo comes exactly after the delay, so its onset
        // can be compared to the sample.
        Reverb reverb ("supermassive", { { "sync", 1.0f }, { "beatdiv", division }, { "warp", 0.0f }, { "moddepth", 0.0f } }, sampleRate);
        reverb.context.tempo = tempo;
        // An echo that comes more than 100 samples late isn't found, and the onset is then the
        // length of the signal, which fails as well.
        EXPECT_EQ (onsetOf (reverb.process (signals::impulse (expected + 100))), expected) << tempo << " " << division;
    }
}

// Full width has to differ between the sides and none has to make them equal. A negative width is
// the positive one with its sides swapped, which is why the left of one is compared with the right
// of the other.
TEST (SupermassiveReverb, widthGoesFromMirroredThroughMonoToWide)
{
    const auto play = [] (float width) { return Reverb ("supermassive", { { "width", width } }).playNoise (0.4); };
    const auto wide = play (100.0f), mirrored = play (-100.0f);
    EXPECT_GT (differenceOfSides (wide), 0.02f);
    EXPECT_LT (differenceOfSides (play (0.0f)), 1.0e-6f);

    for (int i = 0; i < wide.getNumSamples(); ++i)
        ASSERT_NEAR (mirrored.getSample (0, i), wide.getSample (1, i), 1.0e-5f);
}

// The tail is measured more than two seconds in. If a low density left some lines out of the loop,
// less would be ringing by then than in the fully mixed reference.
TEST (SupermassiveReverb, gemAndHydRingInAllTheirLinesAtEveryDensity)
{
    const auto tailAt = [] (float density, float mode = 0.0f) {
        Reverb reverb ("supermassive", { { "mode", mode }, { "density", density }, { "feedback", 100.0f } });
        reverb.playChord (2000.0);
        reverb.ring (2.0);
        return reverb.decibelsOfNext (0.5);
    };

    const float whenMixed = tailAt (100.0f);
    EXPECT_NEAR (tailAt (50.0f), whenMixed, 4.0f);
    EXPECT_NEAR (tailAt (10.0f), whenMixed, 4.0f);
    // The second mode is held against the reference of the first, so the two also have to be about
    // equally loud.
    EXPECT_NEAR (tailAt (50.0f, 1.0f), whenMixed, 4.0f);
}

// At a width of zero, echoes that cancel each other between the sides would show as a loss of
// level.
TEST (SupermassiveReverb, pleIsAsLoudInMonoAtEveryDensity)
{
    const auto inMono = [] (float density) {
        const auto played = Reverb ("supermassive", { { "mode", 4.0f }, { "width", 0.0f }, { "density", density } }).playNoise (0.6);
        return juce::Decibels::gainToDecibels (signals::rms (played));
    };

    EXPECT_NEAR (inMono (50.0f), inMono (0.0f), 2.0f);
}

TEST (LustreReverb, keepsTheChannelsApartAndMakesMonoWide)
{
    auto leftOnly = signals::impulse (24000);
    // Only the left side sounds, so anything at all on the right would have crossed over inside
    // the reverb.
    leftOnly.clear (1, 0, leftOnly.getNumSamples());
    const auto response = Reverb ("lustre").process (leftOnly);
    EXPECT_GT (signals::rms (response, 0), 1.0e-4f);
    EXPECT_EQ (signals::rms (response, 1), 0.0f);

    // Without width and sines only their seeds tell the two plates apart.
    EXPECT_EQ (differenceOfSides (Reverb ("lustre", { { "width", 0.0f }, { "mod", 0.0f } }).strike (0.5)), 0.0f);
    // Drift brings in the random motion, whose seeds differ between the sides. That makes even a
    // mono impulse wide.
    EXPECT_GT (differenceOfSides (Reverb ("lustre", { { "width", 0.0f }, { "mod", 0.0f }, { "drift", 100.0f } }).strike (0.5)), 0.001f);
}

// An octave up and an octave down lead back to the first pitch, so the shimmer could feed itself
// in a circle. The two measured stretches start 2.5 seconds apart.
TEST (LustreReverb, aShimmerUpAndDownAgainDiesAwayWithAShortDecay)
{
    Reverb reverb ("lustre", { { "decay", 0.0f }, { "shimmer", 100.0f }, { "shift1", 12.0f }, { "shift2", -12.0f } });
    reverb.playNoise (0.5);
    const float early = reverb.decibelsOfNext (0.5);
    reverb.ring (2.0);
    EXPECT_LT (reverb.decibelsOfNext (0.5), early - 20.0f);
}

// The onset is the pre-delay plus 905 + 900 samples, so 6605 without sync and 25805 with it. Both
// lie within the 28800 samples of the response.
TEST (LustreReverb, waitsForItsPreDelay)
{
    constexpr int diffusers = 905, shortestLine = 900;

    for (const auto& [sync, expected] : { std::pair { 0.0f, 4800 }, { 1.0f, 24000 } })
    {
        Reverb reverb ("lustre", { { "predelay", 100.0f }, { "sync", sync }, { "size", 0.0f }, { "density", 0.0f }, { "mod", 0.0f } });
        EXPECT_NEAR (onsetOf (reverb.strike (0.6)), expected + diffusers + shortestLine, 1);
    }
}

// Each level is compared with the one without bloom after the same rest, so that the rest of the
// old tail doesn't distort the result. After 0.8 seconds the bloom has to start anew, while after
// 0.3 it is still mostly open.
TEST (LustreReverb, bloomsAgainAfterARest)
{
    const auto firstMomentAfter = [] (double rest, float bloom) {
        Reverb reverb ("lustre", { { "bloom", bloom }, { "decay", 0.0f }, { "size", 0.0f } });
        reverb.playNoise (1.0);
        reverb.ring (rest);
        return signals::rms (reverb.playNoise (0.1));
    };

    EXPECT_LT (firstMomentAfter (0.8, 50.0f), 0.15f * firstMomentAfter (0.8, 0.0f));
    EXPECT_GT (firstMomentAfter (0.3, 50.0f), 0.6f * firstMomentAfter (0.3, 0.0f));
}

TEST (LustreReverb, freezeHoldsALayerUnderTheLiveReverb)
{
    Reverb reverb ("lustre", { { "decay", 0.0f }, { "size", 0.0f } });
    reverb.playChord (6000.0, 0.3); // a round that isn't on whole samples would take some of it
    reverb.set ("freeze", 1.0f);
    // With the shortest decay the live tail is gone after this, so only the frozen layer is
    // measured next.
    reverb.ring (0.5);

    const float held = reverb.decibelsOfNext (0.5);
    EXPECT_GT (held, -60.0f);
    // The new noise has to be heard on top of the layer, which shows that the live reverb goes on.
    // Once it has died away the layer must be as loud as before, so none of the noise was caught.
    EXPECT_GT (juce::Decibels::gainToDecibels (signals::rms (reverb.playNoise (0.3, 0.5f))), held + 6.0f);
    reverb.ring (0.5);
    EXPECT_NEAR (reverb.decibelsOfNext (0.5), held, 1.0f);

    reverb.set ("freeze", 0.0f);
    // The layer has to fade when it is let go and not stop at once, yet be gone within 0.3
    // seconds.
    EXPECT_GT (reverb.decibelsOfNext (0.1), held - 4.0f);
    reverb.ring (0.2);
    EXPECT_LT (reverb.decibelsOfNext (0.1), -100.0f);
}

// Freezes once the lines have been filled exactly once. In the second half the live lines give
// back what went in 192 samples earlier, and the frozen layer has to give the same values.
TEST (LustreReverb, freezesExactlyWhatTheLinesHeld)
{
    constexpr int length = 192;
    LustreTank tank;
    tank.prepare (10.0, 2 * length); // so slow that the fade takes one sample
    std::array<int, LustreTank::numLines> lengths;
    lengths.fill (length);

    for (int time = 0; time < 2 * length; time += (int) runLength)
    {
        // The frozen taps start at zero because the layer is added to them.
        LustreTank::Taps live, frozen {}, written;
        tank.setFrozen (time >= length);
        tank.read (lengths, 0.0f, live);
        tank.addFrozenTo (frozen);
        written.fill (countedSamples() + (float) (time - 1));
        // Written after both reads, so a line gives back what is a full length old. The counting
        // goes on while frozen, and a layer that still took in new samples would show the wrong
        // numbers.
        tank.write (written);

        for (size_t i = 0; i < runLength; ++i)
        {
            ASSERT_EQ (leftOf (frozen[3].at (i)), leftOf (live[3].at (i))) << time;
            ASSERT_EQ (rightOf (frozen[5].at (i)), rightOf (live[5].at (i))) << time;
        }
    }
}

// The line holds 100 samples and is asked for 500. As the input counts up from 1, the output has
// to lag by exactly 100, with zeros until the first sample arrives.
TEST (PreDelay, waitsAsLongAsItCanWhenAskedForMore)
{
    PreDelay preDelay;
    preDelay.prepare (48000.0, 100);

    for (int time = 0; time < 1000; time += (int) runLength, preDelay.endRun())
    {
        preDelay.aim (500);
        ASSERT_EQ (leftOf (preDelay.process (countedSamples() + (float) time).at (0)), (float) std::max (time + 1 - 100, 0));
    }
}

TEST (AllpassChain, soundsLikePlainAllpassesInARowThatSwingByTheirDepths)
{
    constexpr size_t count = 16;
    constexpr float gain = -0.8f, depth = 8.0f;
    SwingingDelays<count> delays;
    SwingingDelays<count>::Motions motions;
    AllpassChain<count> chain;
    std::array<LongDelayLine, count> plain;
    std::array<int, count> longest;
    juce::Random random (1);

    // The lengths go from 11 to 56 samples and swing by 8 either way, so the first moves between 3
    // and 19. Each line needs room for its length plus the full swing.
    for (size_t i = 0; i < count; ++i)
    {
        motions.lengths[i] = 11.0f + 3.0f * (float) i; // the first are now longer and now shorter than a run
        plain[i].setMaximumDelay (longest[i] = (int) (motions.lengths[i] + depth));
    }

    motions.depths.fill (depth);
    motions.rates.fill (10.0f);
    delays.prepare (48000.0, {});
    chain.setMaximumDelays (longest.data());

    // A rate of 10 at 48 kHz makes a swing of 4800 samples, so the loop covers exactly one.
    for (size_t end = runLength; end <= 4800; end += runLength, chain.endRun())
    {
        delays.move (motions);
        // The fourth length is 11 + 3 * 3 = 20. A quarter of the way through the swing it stands
        // at 28.
        ASSERT_NEAR (delays.getEnds()[3], 20.0f + depth * std::sin (6.2831853f * (float) end / 4800.0f), 0.05f);
        chain.startRun (delays.getStarts(), delays.getEnds(), gain);

        for (size_t index = 0; index < runLength; ++index)
        {
            float sample = random.nextFloat() - 0.5f;
            // The way reaches 1 on the last sample of a run, so the delay arrives at its end there
            // and the next run goes on without a step.
            const float output = rightOf (chain.process (index, sample)), way = (float) (index + 1) / runLength;

            for (size_t i = 0; i < count; ++i)
            {
                const float delay = std::lerp (delays.getStarts()[i], delays.getEnds()[i], way);
                // The read happens before this sample enters the line, so the newest one in it is
                // already one sample old. That is why the delay is one less.
                sample = passAll (plain[i], sample, plain[i].read (delay - 1.0f), gain);
            }

            ASSERT_NEAR (output, sample, 1.0e-3f) << end;
        }
    }
}
