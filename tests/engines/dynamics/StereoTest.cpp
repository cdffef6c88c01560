// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/binaural/BinauralCore.h"
#include "engines/dynamics/levelpan/BallGame.h"
#include "engines/dynamics/widener/StereoWidenerTransformer.h"
#include "tests/engines/dynamics/DynamicsSupport.h"

using namespace halcyne;

TEST (LevelPan, scalesEachChannelByTheEqualPowerLaw)
{
    // One runner serves all the cases, so each starts from the gains of the one before, and 256
    // samples have to be enough to settle on the new ones.
    EngineRunner runner ("levelpan");

    for (const auto& [level, pan, left, right] : { std::tuple { 100.0f, 0.0f, 0.70711f, 0.70711f },
                                                   { 50.0f, -100.0f, 0.5f, 0.0f },
                                                   { 100.0f, 50.0f, 0.38268f, 0.92388f },
                                                   { 0.0f, 0.0f, 0.0f, 0.0f } })
    {
        runner.set ({ { "level", level }, { "pan", pan } });
        const auto output = runner.process (steady (1.0f, 256));
        // The tolerance is a share of the expected gain. Where that is zero no error is allowed,
        // so a muted side must be exactly silent.
        EXPECT_NEAR (last (output, 0), left, 1.0e-4f * left);
        EXPECT_NEAR (last (output, 1), right, 1.0e-4f * right);
    }
}

TEST (LevelPan, keepsItsBallInTheCourtAndCountsHits)
{
    const juce::Rectangle bounds (300.0f, 100.0f);
    // The walls cover x from 0 to 20 and from 280 to 300. The open court has the same bounds but
    // no walls, and the ball has to stay inside it all the same.
    const BallGame::Court walled { bounds, { bounds.withWidth (20.0f), bounds.withLeft (280.0f) } }, open { bounds, {} };
    BallGame game;

    // The same game goes on from the walled court into the open one, so the ball must cope with
    // walls that vanish, and the hits below add up over 600 frames.
    for (const auto& court : { walled, open })
        for (int frame = 0; frame < 300; ++frame)
        {
            game.advance (court);
            ASSERT_TRUE (bounds.expanded (0.1f).contains (game.getBall()));
        }

    for (const int hits : game.getHits())
        EXPECT_NEAR (hits, 8, 2);
}

TEST (AutoPan, swaysAtItsOwnRateOrTheHosts)
{
    // A beat at 90 BPM lasts 48000 * 60 / 90 = 32000 samples. At 10 BPM the expected cycle is
    // 24000, a beat at 120 BPM, and without a tempo it is the free rate's 48000.
    for (const auto& [sync, tempo, cycle] :
         { std::tuple { 0.0f, 90.0, 48000 }, { 1.0f, 90.0, 32000 }, { 1.0f, 10.0, 24000 }, { 1.0f, 0.0, 48000 } })
    {
        // A new engine for each case starts the sweep at the centre. It goes right first, so a
        // quarter of the cycle is hard right and three quarters hard left.
        EngineRunner runner ("autopan");
        runner.context.tempo = tempo;
        runner.set ({ { "sync", sync }, { "depth", 100.0f } });
        const auto output = runner.process (steady (1.0f, cycle));

        for (const auto& [quarter, left, right] : { std::tuple { 1, 0.0f, 1.0f }, { 2, 0.707f, 0.707f }, { 3, 1.0f, 0.0f } })
        {
            EXPECT_NEAR (output.getSample (0, quarter * cycle / 4), left, 0.003f) << tempo;
            EXPECT_NEAR (output.getSample (1, quarter * cycle / 4), right, 0.003f) << tempo;
        }
    }

    // At 960 BPM a beat is 3000 samples and this division a third of it, 1000. Sample 300250 is
    // thus a quarter into the cycle after the 300th, hard right, and a small error in the phase
    // step would have piled up by then.
    EngineRunner triplets ("autopan");
    triplets.context.tempo = 960.0;
    triplets.set ({ { "sync", 1.0f }, { "beatdiv", 16.0f }, { "depth", 100.0f } });
    EXPECT_NEAR (triplets.process (steady (1.0f, 300251)).getSample (1, 300250), 1.0f, 0.003f) << "on the beat after 300 cycles";

    EngineRunner still ("autopan");
    still.set ("depth", 0.0f);
    EXPECT_EQ (signals::difference (still.process (signals::noise (1000)), signals::noise (1000)), 0.0f);
}

TEST (StereoWidener, addsLateBandsThatCancelInMonoAtEveryRate)
{
    // Muting one band leaves the other to be timed: the low one comes after 25 ms, the high one
    // after 15. At 44100 Hz the 1102.5 samples of the low band are cut to 1102.
    for (const double rate : { 44100.0, 192000.0 })
        for (const auto& [mutedBand, seconds] : { std::pair { "width_hi", 0.025 }, { "width_lo", 0.015 } })
        {
            EngineRunner runner ("stereowidener", rate);
            runner.set (mutedBand, 0.0f);
            const int onset = (int) (seconds * rate), length = 2 * onset;
            auto output = runner.process (signals::impulse (length));
            // Sample 0 is left out because the dry impulse is there.
            EXPECT_EQ (output.getMagnitude (0, 1, onset - 1), 0.0f);
            EXPECT_NE (output.getSample (0, onset), 0.0f);

            // With the right channel added to the left, the late part must vanish exactly, so it
            // has to be equal and opposite on the two sides.
            output.addFrom (0, 0, output, 1, 0, length);
            EXPECT_EQ (output.getMagnitude (0, 1, length - 1), 0.0f);
        }
}

TEST (StereoWidener, leavesMonoAloneOnTheSideAndMetersTheCorrelation)
{
    const auto tone = signals::sine (5000.0, 48000.0, 24000);

    for (const auto& [side, correlation] : { std::pair { 1.0f, 1.0f }, { 0.0f, 0.0f } })
    {
        EngineRunner runner ("stereowidener");
        runner.set ({ { "side", side }, { "width", 100.0f }, { "width_hi", 100.0f } });
        // Both sides of this comparison are booleans: with "side" on, the mono tone must come out
        // unchanged, and with it off it must not.
        EXPECT_EQ (signals::difference (runner.process (tone), tone) == 0.0f, side > 0.0f);
        EXPECT_NEAR (runner.as<StereoWidenerTransformer>().getCore().getDisplay().correlation, correlation, 0.02f);
    }
}

TEST (Binaural, hasTheResponsesOfTheDummyHead)
{
    struct Case
    {
        float azimuth;
        size_t ear;
        float energy;
        int onset;
    };

    for (const auto& c : { Case { 0, 0, 1.11f, 38 },
                           Case { 0, 1, 1.11f, 38 },
                           Case { 90, 1, 1.777f, 29 },
                           Case { 90, 0, 0.453f, 56 },
                           Case { -30, 0, 1.54f, 33 },
                           Case { 180, 0, 0.81f, 40 } })
    {
        const auto taps = BinauralCore::interpolateHrir ({ c.azimuth, 0.0f })[c.ear];
        const float peak = std::abs (std::ranges::max (taps, {}, [] (float tap) { return std::abs (tap); }));
        // This is the root of the summed squares of the taps. At 90 degrees ear 1 gets 1.777 and
        // ear 0 only 0.453, so positive azimuths lie on the side of ear 1.
        EXPECT_NEAR (std::sqrt (std::inner_product (taps.begin(), taps.end(), taps.begin(), 0.0f)), c.energy, 0.006f) << c.azimuth;
        // The onset is the first tap that reaches a tenth of the peak. Ear 1 hears a source at 90
        // degrees at tap 29, ear 0 at tap 56.
        EXPECT_EQ (std::ranges::find_if (taps, [&] (float tap) { return std::abs (tap) >= 0.1f * peak; }) - taps.begin(), c.onset)
            << c.azimuth;
    }

    // Straight overhead the azimuth has no meaning, so any two must give identical taps.
    EXPECT_EQ (BinauralCore::interpolateHrir ({ 40.0f, 90.0f }), BinauralCore::interpolateHrir ({ -100.0f, 90.0f }));
}

TEST (Binaural, glidesToTheSideAndLeavesTheBassInTheMiddle)
{
    const auto balanceOf = [] (const signals::Signal& output) { return signals::rms (output, 1) / signals::rms (output, 0); };
    EngineRunner runner ("binaural");
    EXPECT_EQ (balanceOf (runner.process (signals::noise (2000))), 1.0f);

    runner.set ("azimuth", 90.0f);
    // The first 128 samples after the turn must still be nearly balanced, which rules out a jump
    // to the new place.
    EXPECT_LT (balanceOf (runner.process (signals::noise (128))), 1.2f);
    EXPECT_GT (balanceOf (signals::from (runner.process (signals::noise (12000)), 8000)), 3.0f);
    // A period of 30 Hz is 1600 samples. Dropping the first leaves two whole ones, so the level
    // does not depend on where the wave is cut.
    EXPECT_NEAR (balanceOf (signals::from (runner.process (signals::sine (30.0, 48000.0, 4800)), 1600)), 1.0f, 0.05f);

    // The untouched share comes with the front's response, and both when the engine says.
    const int latency = runner.engine->getLatencySamples();
    // This is the onset of the response from the front, as tested above.
    EXPECT_EQ (latency, 38);
    // The azimuth is still 90, so an output equal to the delayed impulse shows that full width
    // leaves nothing of the placed sound.
    runner.set ("width", 100.0f);
    runner.engine->reset();
    EXPECT_EQ (signals::difference (signals::from (runner.process (signals::impulse (500 + latency)), latency), signals::impulse (500)),
               0.0f);
}
