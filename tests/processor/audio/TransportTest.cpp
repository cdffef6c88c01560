// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/Transport.h"

using namespace halcyne;

// Feeds a Transport blocks of a hundredth of a second and checks that getSteadyTempo() takes up a
// tempo only after it has lasted, here between 0.3 and 0.4 s, and that an absurd tempo is limited.
TEST (Transport, waitsUntilATempoHolds)
{
    Transport transport;
    transport.prepare (48000.0);
    juce::AudioPlayHead::PositionInfo position;

    const auto play = [&] (double tempo, double seconds) {
        position.setBpm (tempo);
        // The transport keeps its state between calls, so two calls of 0.2 s at 140 BPM count as
        // 0.4 s.
        for (int samples = 0; samples < (int) (seconds * 48000.0); samples += 480)
            transport.update (position, 480);
        return transport.getSteadyTempo();
    };

    EXPECT_FLOAT_EQ (play (100.0, 0.3), 0.0f);
    EXPECT_FLOAT_EQ (play (100.0, 0.1), 100.0f);
    EXPECT_FLOAT_EQ (play (100.04, 1.0), 100.0f) << "jitter is no new tempo";
    EXPECT_FLOAT_EQ (play (140.0, 0.2), 100.0f);
    EXPECT_FLOAT_EQ (play (140.0, 0.2), 140.0f);
    EXPECT_FLOAT_EQ (transport.getTempo(), 140.0f);
    EXPECT_LE (play (1.0e30, 1.0), 10000.0f) << "what follows it counts beats";
    EXPECT_LE (transport.getTempo(), 10000.0f);
}
