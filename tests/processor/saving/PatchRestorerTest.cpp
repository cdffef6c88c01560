// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthSource.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/WaveTableFiles.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
SynthSource& synthOf (const PlayingProcessor& processor)
{
    return dynamic_cast<SynthSource&> (*processor->getPatch().getLayer (0).source.object);
}
} // namespace

TEST (PatchRestorer, findsAWaveTableThatAnotherInstanceHasImported)
{
    const juce::ScopeGuard tidy ([] { getUserWaveTableFolder().deleteRecursively(); });
    PlayingProcessor importing (Edition::instrument), other (Edition::instrument);
    ASSERT_EQ (other->getSourceServices().waveTables.indexOf ("Mine/new.wav"), -1); // it has its list from here on

    writeWaveTable (getUserWaveTableFolder().getChildFile ("Mine/new.wav"), makeSineFrames (1));
    synthOf (importing).setOscWaveTableName (2, "Mine/new.wav");

    ASSERT_TRUE (other->restoreStateTree (importing->buildStateTree()));
    EXPECT_GE (synthOf (other).getOscWaveTableIndex (2), 0);
}

TEST (PatchRestorer, stretchesSamplesToTheTempoThatPlays)
{
    PlayingProcessor processor (Edition::instrument);
    processor.position.setBpm (90.0);

    for (int block = 0; block < 50; ++block) // long enough for the tempo to count
        processor.play();

    synthOf (processor).setOscGrainSample (0, std::vector (4800, 0.5f), {}, 48000.0, 440.0, "loop");
    synthOf (processor).setOscGrainSourceBpm (0, 100.0f);
    synthOf (processor).bakeGrainStretch (0, true, 90.0f, 0.0f, 0.0f);

    ASSERT_TRUE (processor->restoreStateTree (processor->buildStateTree()));
    EXPECT_EQ (synthOf (processor).getOscSlot (0).bakedHostBpm, 90.0f);
}
