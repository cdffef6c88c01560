// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleEngine.h"

#include "dsp/SampleMath.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/WaveTableFiles.h"

#include <gtest/gtest.h>

#include <set>

using namespace halcyne;

namespace
{
// Renders particles with nearly all chance switched off, so that pitch, level and number of births
// can be told in advance. Particles builds a library in a temporary folder and an engine upon it,
// applies plain settings and then those of the case. Its play moves the song position along with
// the sound and checks for allocations and for finite samples, while births and live pitches come
// from the engine's display. Song position and birth counts carry on from one play to the next.
constexpr int rate = 48000;
using Settings = std::vector<std::pair<const char*, float>>;

/** Plain sines at A4 that neither scatter nor move, and what a case changes of that. */
struct Particles
{
    // The case's settings come second, so they win over the plain ones, and prepare follows once
    // both are in.
    explicit Particles (const Settings& settings = {})
    {
        set ({ { "track", 0 },
               { "children", 0 },
               { "table", 0 },
               { "wt_pos", 0 },
               { "wt_pos_var", 0 },
               { "rate", 20 },
               { "rate_var", 0 },
               { "life_var", 0 },
               { "level", 100 },
               { "level_var", 0 },
               { "pitch_mode", 0 },
               { "centre", 69 },
               { "range", 0 },
               { "pitch_drift", 0 },
               { "pan_spread", 0 },
               { "env1_a", 0 },
               { "env1_s", 100 },
               { "env1_r", 0 },
               { "env2_amt", 0 } });
        set (settings);
        engine->prepare (rate, 256);
    }

    ~Particles() { root.deleteRecursively(); }

    // Values go in by order, so a list that names "burst" twice, 0 and then 1, makes a new rise.
    void set (const Settings& settings) const
    {
        for (const auto& [id, value] : settings)
            engine->setParameter (id, value);
    }

    /** Returns the left side. */
    std::vector<float> play (int numSamples, int blockSize = 256)
    {
        std::vector<float> left ((size_t) numSamples), right (left);
        const RealtimeGuard guard;

        for (int done = 0; done < numSamples; done += blockSize)
        {
            block.numSamples = std::min (blockSize, numSamples - done);
            engine->startBlock (block);
            engine->render (left.data() + done, right.data() + done, block.numSamples);
            // The next block must start where this one ended, or the grid would take the
            // difference for a jump. At 120 BPM a beat is 24000 samples.
            block.ppqPosition += block.numSamples * block.tempo / 60.0 / rate;
        }

        EXPECT_EQ (guard.violations(), "");
        EXPECT_TRUE (samples::areFinite (left.data(), numSamples));
        return left;
    }

    // Dots with a negative progress are not alive. The set drops repeats, so it tells which
    // pitches occur and not how often.
    std::set<int> getLivePitches() const
    {
        std::set<int> pitches;

        for (const auto& dot : display.dots)
            if (dot.progress >= 0.0f)
                pitches.insert (juce::roundToInt ((float) dot.pitchAtBirth));

        return pitches;
    }

    // The total grows from the engine's start on, so a test for a stretch of time has to subtract
    // what was there before.
    unsigned countBirths() const { return std::accumulate (display.pitchClassBirths.begin(), display.pitchClassBirths.end(), 0u); }

    // The order of these members matters: the library needs the folder, the engine the library,
    // and the display reference the engine.
    const juce::File root = juce::File::createTempFile ("particles");
    WaveTableLibrary library { { root.getChildFile ("factory"), root.getChildFile ("user"), root.getChildFile ("cache") } };
    const std::unique_ptr<ParticleEngine> engine = std::make_unique<ParticleEngine> (library);
    const ParticleDisplay& display = engine->getDisplay();
    SourceBlock block;
};

float findPeak (const std::vector<float>& sound)
{
    return samples::peakOf (sound.data(), (int) sound.size());
}

/** The largest second difference: tiny for a low sine, large at a click. */
float findRoughness (const std::vector<float>& sound)
{
    float roughness = 0.0f;

    for (size_t i = 2; i < sound.size(); ++i)
        roughness = std::max (roughness, std::abs (sound[i] - 2.0f * sound[i - 1] + sound[i - 2]));

    return roughness;
}

// Counts steps from below zero to zero or above. Silence gives 0, and a sine that starts at zero
// loses its first rise, hence the tolerance of one in the tests.
int countCycles (const std::vector<float>& sound)
{
    int cycles = 0;

    for (size_t i = 1; i < sound.size(); ++i)
        cycles += sound[i - 1] < 0.0f && sound[i] >= 0.0f ? 1 : 0;

    return cycles;
}

// With "active" at 0 only the burst gives birth: one particle that lives for two seconds.
const Settings oneBurst { { "active", 0 }, { "burst_size", 1 }, { "life", 2 }, { "burst", 1 } };
} // namespace

TEST (ParticleEngine, aParticleSoundsAtItsPitchAndLevelAndThenIsGone)
{
    Particles particles (oneBurst);
    const auto sound = particles.play (2 * rate);
    EXPECT_NEAR (countCycles (sound), 880, 1);
    // A centred particle gives either side its peak of 0.5 times the root of a half, 0.354.
    EXPECT_NEAR (findPeak (sound), 0.5f * std::sqrt (0.5f), 0.002f);
    // A clean sine of 440 Hz with this peak has a second difference of about 0.0012, so a click at
    // birth or death would stand out.
    EXPECT_LT (findRoughness (sound), 0.002f);
    EXPECT_EQ (findPeak (particles.play (1000)), 0.0f);

    // From 1 down to 0.9 is no rise, so the count stays at one.
    particles.set ({ { "burst", 0.9f } });
    particles.play (100);
    EXPECT_EQ (particles.countBirths(), 1u) << "a burst needs a new rise";
}

TEST (ParticleEngine, envelopesAndLfosReachTheirDestinations)
{
    struct Case
    {
        Settings settings;
        int cycles; // in the second quarter of a second
        float peak;
    };

    // env2 is up at once and stays there, so that the amount alone decides how far a destination
    // moves.
    const Settings steady { { "env2_a", 0 }, { "env2_s", 100 }, { "env2_r", 0 }, { "lfo2_wave", 4 }, { "lfo2_phase", 1 } };

    // Unchanged, a quarter of a second has 110 cycles and a peak of 0.354. A raised pitch of one
    // octave gives 220, and a particle moved fully to the left has 0.5 there. An attack of one
    // second is halfway up at the end, 0.177. A drift of 24 semitones over two seconds of life is
    // an octave per second, and from 0.25 to 0.5 seconds that makes 143 cycles.
    for (const auto& c : { Case { { { "env2_dest", 0 }, { "env2_amt", 50 } }, 220, 0.354f },
                           Case { { { "env2_dest", 2 }, { "env2_amt", -100 } }, 110, 0.5f },
                           Case { { { "lfo2_dest", 3 }, { "lfo2_amt", -50 } }, 110, 0.177f },
                           Case { { { "lfo2_dest", 1 }, { "lfo2_amt", 100 } }, 0, 0.0f },
                           Case { { { "lfo2_amt", 50 }, { "lfo2_sync", 1 }, { "lfo2_div", 11 }, { "lfo2_var", 0 } }, 55, 0.354f },
                           Case { { { "env1_a", 1 } }, 110, 0.177f },
                           Case { { { "pitch_drift", 24 }, { "drift_var", 0 } }, 143, 0.354f },
                           Case { { { "env1_d", 0 }, { "env1_s", 0 } }, 110, 0.309f },
                           Case { { { "emit_mute", 1 } }, 0, 0.0f },
                           Case { { { "emit_mute", 1 }, { "emit_solo", 1 } }, 110, 0.354f } })
    {
        Particles particles (oneBurst);
        particles.set (steady);
        particles.set (c.settings);
        // The first quarter is played but not judged, as the expected values hold for the second.
        particles.play (rate / 4);
        const auto sound = particles.play (rate / 4);
        EXPECT_NEAR (countCycles (sound), c.cycles, 1) << c.settings[0].first;
        EXPECT_NEAR (findPeak (sound), c.peak, 0.005f) << c.settings[0].first;
    }
}

TEST (ParticleEngine, eachModeChoosesItsPitches)
{
    struct Case
    {
        Settings settings;
        std::vector<int> keys;
        std::set<int> pitches;
    };

    // Bits 0, 3 and 7, counted in semitones from C: C, E flat and G.
    constexpr float cMinorTriad = 0x89;

    // A range of 0.4 octaves is 4.8 semitones to either side, so around 64 the triad leaves 60, 63
    // and 67. In mode 4 the held D moves the triad to D, F and A. Mode 2 takes the held keys as
    // they are, wherever they lie, and the triad when there are none. In mode 3 the pitches are 1,
    // 2, 3 and 4 times 220 Hz to the nearest semitone. With "track" the held key stands in for the
    // centre.
    for (const auto& c : { Case { { { "pitch_mode", 1 }, { "notes", cMinorTriad } }, { 62 }, { 60, 63, 67 } },
                           Case { { { "pitch_mode", 4 }, { "notes", cMinorTriad }, { "centre", 66 } }, { 50 }, { 62, 65, 69 } },
                           Case { { { "pitch_mode", 2 } }, { 40, 90 }, { 40, 90 } },
                           Case { { { "pitch_mode", 2 }, { "notes", cMinorTriad } }, {}, { 60, 63, 67 } },
                           Case { { { "pitch_mode", 3 }, { "root", 9 }, { "range", 2.3f } }, {}, { 57, 69, 76, 81 } },
                           Case { { { "track", 1 }, { "range", 0 } }, { 45 }, { 45 } } })
    {
        // Pitches are drawn by chance, and 200 births make it all but certain that every allowed
        // one turns up.
        Particles particles ({ { "centre", 64 }, { "range", 0.4f }, { "active", 0 }, { "burst_size", 200 }, { "burst", 1 } });
        particles.set (c.settings);

        for (const int key : c.keys)
            particles.engine->noteOn (key, 1.0f, 1, 0);

        particles.play (32);
        EXPECT_EQ (particles.getLivePitches(), c.pitches);
    }
}

TEST (ParticleEngine, withTrackItEmitsWhileAKeyOrThePedalHoldsANote)
{
    Particles particles ({ { "track", 1 } });
    // Plays a quarter of a second and a little more, then multiplies by four: five births stand
    // for a rate of 20.
    const auto birthsInNextSecond = [&] {
        const auto before = particles.countBirths();
        particles.play (rate / 4 + 64);
        return 4 * (particles.countBirths() - before);
    };

    EXPECT_EQ (birthsInNextSecond(), 0u);
    // The key is up again at sample 30, so nearly all that follows is held by the pedal alone.
    particles.engine->noteOn (60, 1.0f, 1, 10);
    particles.engine->sustainPedal (true, 20);
    particles.engine->noteOff (60, 0.0f, 1, 30);
    EXPECT_EQ (birthsInNextSecond(), 20u);
    particles.engine->sustainPedal (false, 0);
    EXPECT_EQ (birthsInNextSecond(), 0u);
}

TEST (ParticleEngine, theGridKeepsItsTripletsAndMeetsEachLineOnce)
{
    // The short run length doesn't divide the distance between lines, so that these fall inside
    // blocks.
    for (const int blockSize : { 256, 37 })
    {
        Particles particles ({ { "sync", 1 }, { "sync_div", 16 }, { "life", 0.01f } });
        particles.play (5);
        particles.block.isPlaying = true;
        // Thirds of a beat have no exact binary value, and far into a song the error must still
        // not move a line by a sample.
        particles.block.ppqPosition = 4000.0;
        const auto sound = particles.play (rate - 100, blockSize);
        // Lines are 8000 samples apart. The 47900 samples played meet those from 0 to 40000, six
        // in all, and stop just short of the next.
        EXPECT_EQ (particles.countBirths(), 6u);

        const auto isSound = [] (float sample) { return std::abs (sample) > 0.0f; };
        // The particle before this one lived 480 samples from 32000 on and is over by 39000. The
        // new one is born at 40000 and its sine starts at zero, so the first sound is one sample
        // later.
        EXPECT_EQ (std::find_if (sound.begin() + 39000, sound.end(), isSound) - sound.begin(), 40001);

        particles.play (100, blockSize);
        particles.block.ppqPosition = 4000.0; // a loop
        particles.play (1000, blockSize);
        EXPECT_EQ (particles.countBirths(), 7u);

        particles.play (7080, blockSize);
        // The loop has run 8080 samples, 80 past its second line. Stepping back 96 puts the song
        // 16 before that line, which it then passes again without a second birth.
        particles.block.ppqPosition -= 0.004; // 96 samples, back over the line
        particles.play (1000, blockSize);
        EXPECT_EQ (particles.countBirths(), 8u) << "a host's rounding is no jump";
    }
}

TEST (ParticleEngine, mutedParentsStillBreedForSoManyGenerations)
{
    Particles particles (oneBurst);
    particles.set ({ { "life", 0.1f },
                     { "children", 1 },
                     { "generations", 1 },
                     { "child_life", 100 },
                     { "child_level", 100 },
                     { "emit_mute", 1 } });
    // The parent's whole life of 4800 samples is silent. Its children come at its end, an octave
    // higher.
    EXPECT_EQ (findPeak (particles.play (4800)), 0.0f);
    EXPECT_GT (findPeak (particles.play (2400)), 0.01f);
    EXPECT_EQ (particles.getLivePitches(), std::set { 81 });
    particles.play (rate / 2);
    // The parent has three children and those have three each, then it ends.
    EXPECT_EQ (particles.countBirths(), 1u + 3u + 9u);
    EXPECT_EQ (particles.display.liveCount, 0);

    Particles onTheRight (oneBurst);
    onTheRight.set ({ { "life", 0.1f }, { "children", 1 }, { "child_life", 100 }, { "child_spread", 0 }, { "pan", 100 } });
    // play returns the left side, so silence there shows that the children also stayed on the
    // right.
    EXPECT_LT (findPeak (onTheRight.play (7200)), 1.0e-6f) << "children are born where their parents were";
}

TEST (ParticleEngine, neitherAFullPoolNorAllSoundOffClicks)
{
    Particles particles ({ { "max", 2 },
                           { "rate", 200 },
                           { "life", 1 },
                           { "env1_r", 0.5f },
                           { "pitch_drift", -12 },
                           { "children", 1 },
                           { "child_pitch", 0 } });
    // In half a second a rate of 200 asks for a hundred births where only two particles may live.
    auto sound = particles.play (rate / 2);
    EXPECT_EQ (particles.display.liveCount, 2);

    particles.set ({ { "active", 0 } });
    particles.engine->allNotesOff (true, 0);
    const auto end = particles.play (480);
    // The two stretches are joined before they are judged, so that a click right at the cut counts
    // too.
    sound.insert (sound.end(), end.begin(), end.end());
    EXPECT_LT (findRoughness (sound), 0.004f);
    // All must have faded out within 480 samples, 10 ms.
    EXPECT_EQ (particles.display.liveCount, 0);
}

TEST (ParticleEngine, aThousandAreAboutAsLoudAsOne)
{
    Particles particles ({ { "active", 0 }, { "max", 1024 }, { "burst_size", 256 }, { "range", 2 } });

    // Five bursts of 256 ask for 1280 particles, which fills the pool of 1024.
    for (int i = 0; i < 5; ++i)
    {
        particles.set ({ { "burst", 0 }, { "burst", 1 } });
        particles.play (32);
    }

    const auto sound = particles.play (4800);
    // One centred particle has a peak of 0.354 and so an RMS of 0.25, and the crowd has to come
    // close to that.
    EXPECT_NEAR (std::sqrt (std::inner_product (sound.begin(), sound.end(), sound.begin(), 0.0) / 4800), 0.25, 0.06);

    particles.engine->reset();
    EXPECT_EQ (findPeak (particles.play (100)), 0.0f);
}

TEST (ParticleEngine, soundsTheSameAtEveryBlockSizeWhateverItsSettings)
{
    juce::Random random (5);

    for (int round = 0; round < 12; ++round)
    {
        Particles large, small;

        // Both engines get the same values in the same order. The stretch beyond 0 and 1 puts
        // nearly a fifth of the draws at either end of a range, and "table" runs from -1 to 21 to
        // go through its places by turns.
        for (const auto& parameter : large.engine->getParameterDescriptors())
        {
            const float value = parameter.id == "table"
                                    ? (float) (round * 2 - 1)
                                    : parameter.fromNormalised (juce::jlimit (0.0f, 1.0f, 1.6f * random.nextFloat() - 0.3f));
            large.engine->setParameter (parameter.id, value);
            small.engine->setParameter (parameter.id, value);
        }

        large.engine->noteOn (60, 0.5f, 1, 200);
        auto expected = large.play (6000), sound = small.play (196, 7);
        // The note must fall on sample 200 for both: offset 200 in the first large block, and here
        // 28 blocks of 7, 196 samples, plus 4.
        small.engine->noteOn (60, 0.5f, 1, 4);
        const auto rest = small.play (6000 - 196, 7);
        sound.insert (sound.end(), rest.begin(), rest.end());
        EXPECT_TRUE (sound == expected) << round;
    }
}

TEST (ParticleEngine, aLibraryTableTakesOverFromASineAndOutlastsARescan)
{
    Particles particles (oneBurst);
    particles.set ({ { "table", 18 }, { "centre", 57 } });
    writeWaveTable (particles.root.getChildFile ("user/third.wav"), makeSineFrames (1, 3));
    // The library has not served the file yet, so a sine at 220 Hz sounds: 55 cycles in a quarter
    // of a second.
    EXPECT_NEAR (countCycles (particles.play (rate / 4)), 55, 1);

    while (particles.library.getMipSet (0) == nullptr)
    {
        particles.library.serve();
        juce::Thread::sleep (1);
    }

    // The file holds three cycles per frame, so the same particle now gives three times 55.
    EXPECT_NEAR (countCycles (particles.play (rate / 4)), 165, 1);
    particles.library.rescan();
    particles.library.serve();
    EXPECT_NEAR (countCycles (particles.play (rate / 4)), 165, 1);
    // Lets the particle end after the rescan, inside play and thus under its guard.
    particles.play (2 * rate);
}
