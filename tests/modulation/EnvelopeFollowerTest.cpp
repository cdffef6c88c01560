// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/EnvelopeFollower.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
constexpr double sampleRate = 48000.0;

/** A follower whose gain is 1 and that hears the same level for a whole block. */
struct ListeningFollower
{
    ListeningFollower()
    {
        follower.prepare (sampleRate, 0);
        follower.setParameter ("sensitivity", 5.0f);
    }

    // Plays a constant level as one block, 960 samples for 0.02 s, and returns the monitor value,
    // which rests at 0 where getValue() rests at -1. The state carries over between calls, so
    // their order matters.
    float hear (float left, float right, double seconds)
    {
        const std::vector<float> l ((size_t) (seconds * sampleRate), left), r (l.size(), right);
        follower.advance ({ .inputLeft = l.data(), .inputRight = r.data(), .inputSamples = (int) l.size() });
        return follower.getMonitorValue();
    }

    EnvelopeFollower follower;
};

// 1 - 1 / e, the part of the way an exponential glide has covered after one time constant.
constexpr float wayAfterOneTimeConstant = 0.632121f;
} // namespace

TEST (EnvelopeFollower, risesAndFallsInItsTimes)
{
    ListeningFollower listening;
    listening.follower.setParameter ("attack", 20.0f);
    listening.follower.setParameter ("release", 5000.0f);

    EXPECT_FLOAT_EQ (listening.follower.getValue(), -1.0f);
    // The block lasts as long as the attack, one time constant. The right channel is negative, so
    // its magnitude must count.
    EXPECT_NEAR (listening.hear (0.0f, -1.0f, 0.02), wayAfterOneTimeConstant, 1.0e-3f) << "the louder channel counts";
    // Five seconds are one release: 0.632 * 0.368 = 0.233 is left.
    EXPECT_NEAR (listening.hear (0.0f, 0.0f, 5.0), wayAfterOneTimeConstant * (1.0f - wayAfterOneTimeConstant), 1.0e-3f);

    // Louder than full scale it rises faster, but no higher than 1.
    listening.follower.setParameter ("sensitivity", 100.0f);
    EXPECT_FLOAT_EQ (listening.hear (1.0f, 1.0f, 0.02), 1.0f);
    EXPECT_FLOAT_EQ (listening.follower.getValue(), 1.0f);
}

TEST (EnvelopeFollower, testsTheGateBeforeTheGain)
{
    // The gate of -20 dB is a level of 0.1, which itself still passes. With the sensitivity turned
    // up, 0.0999 would pass too if the gain came before the gate.
    for (const auto& [level, isHeard] : { std::pair { 0.1f, true }, { 0.0999f, false } })
    {
        ListeningFollower listening;
        listening.follower.setParameter ("sensitivity", 100.0f);
        listening.follower.setParameter ("gate", -20.0f);
        EXPECT_EQ (listening.hear (level, level, 0.1) > 0.0f, isHeard) << level;
        EXPECT_FLOAT_EQ (listening.follower.getInputPeak(), level);
    }
}

TEST (EnvelopeFollower, fadesSlowlyWhenItsSourceHasGone)
{
    ListeningFollower listening;
    const float before = listening.hear (1.0f, 1.0f, 0.1);
    // While the source is missing, a whole block counts as one sample of release: a factor of
    // 0.9999 instead of the 0.948 that 512 samples would give.
    const float afterOneSample = before * std::exp (-1.0f / 9600.0f); // of the release of 200 ms

    const std::array<float, 512> audio {};
    // The fraction is cut off, so 3.7 selects the third layer. The context has buffers for three
    // layers, but numLayers decides and says two.
    listening.follower.setParameter ("source", 3.7f);
    listening.follower.advance ({ .inputLeft = audio.data(),
                                  .inputSamples = 512,
                                  .layerLeft = { audio.data(), audio.data(), audio.data() },
                                  .layerSamples = { 512, 512, 512 },
                                  .numLayers = 2 });
    EXPECT_FLOAT_EQ (listening.follower.getMonitorValue(), afterOneSample) << "the patch has no third layer";

    listening.follower.setParameter ("source", (float) EnvelopeFollower::sidechainSource);
    // No sidechain is passed, so a second single step follows the first.
    listening.follower.advance ({ .inputLeft = audio.data(), .inputSamples = 512 });
    EXPECT_FLOAT_EQ (listening.follower.getMonitorValue(), afterOneSample * std::exp (-1.0f / 9600.0f));
}

TEST (EnvelopeFollower, hearsSilenceInSamplesThatAreNoNumbers)
{
    for (const float bad : { std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity() })
    {
        ListeningFollower listening;
        const float before = listening.hear (0.5f, 0.5f, 0.1);
        const float after = listening.hear (bad, bad, 0.01);
        // Comparisons with NaN are false, so a NaN that had got into the follower's state would
        // fail here as well.
        EXPECT_TRUE (after > 0.0f && after < before) << after;
    }
}
