// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthSource.h"
#include "synth/sources/particles/ParticleEngine.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/WaveTableFiles.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Checks that restoring a patch finds or renews what its sources depend on: wave tables from the
// user's folder, tables carried by the state itself, and samples stretched to a tempo. The tests
// build a state tree from one processor and restore it into another or the same one. sourceOf()
// fetches a layer's source afterwards and throws if it is of another type.
template <typename Source = SynthSource>
Source& sourceOf (const PlayingProcessor& processor, int layer = 0)
{
    return dynamic_cast<Source&> (*processor->getPatch().getLayer (layer).source.object);
}
} // namespace

TEST (PatchRestorer, findsAWaveTableThatAnotherInstanceHasImported)
{
    // Declared before anything that can fail, so the folder is emptied even if an ASSERT ends the
    // test.
    const juce::ScopeGuard tidy ([] { getUserWaveTableFolder().deleteRecursively(); });
    PlayingProcessor importing (Edition::instrument), other (Edition::instrument);
    ASSERT_EQ (other->getSourceServices().waveTables.indexOf ("Mine/new.wav"), -1); // it has its list from here on

    writeWaveTable (getUserWaveTableFolder().getChildFile ("Mine/new.wav"), makeSineFrames (1));
    sourceOf (importing).setOscWaveTableName (2, "Mine/new.wav");

    // The other instance listed its tables before the file existed, so it has to look again to
    // find this one.
    ASSERT_TRUE (other->restoreStateTree (importing->buildStateTree()));
    EXPECT_GE (sourceOf (other).getOscWaveTableIndex (2), 0);
}

TEST (PatchRestorer, givesParticlesTheTableThatALaterSynthesiserBrings)
{
    const juce::ScopeGuard tidy ([] { getUserWaveTableFolder().deleteRecursively(); });
    PlayingProcessor saved (Edition::instrument), other (Edition::instrument);
    writeWaveTable (getUserWaveTableFolder().getChildFile ("Both.wav"), makeSineFrames (1));
    saved->addLayer();
    ASSERT_TRUE (saved->setLayerSourceWithDefaults (0, { SourceType::particles }));
    ASSERT_TRUE (saved->setLayerSourceWithDefaults (1, { SourceType::synthesiser }));
    // The built-in tables have the indices below this number, so this is the first one from the
    // library.
    saved.setSourceParameter (0, "table", numBuiltInParticleTables);
    sourceOf<SynthSource> (saved, 1).setOscWaveTableName (0, "Both.wav");

    const auto state = saved->buildStateTree();
    // With the files gone, the table can only come out of the state. It is the synthesiser in
    // layer 1 that brings it, while the particles in layer 0 need it too.
    getUserWaveTableFolder().deleteRecursively();
    ASSERT_TRUE (other->restoreStateTree (state));
    EXPECT_EQ (sourceOf<ParticleEngine> (other, 0).getTablePaths().getLibraryIndex (numBuiltInParticleTables), 0);
}

TEST (PatchRestorer, stretchesSamplesToTheTempoThatPlays)
{
    PlayingProcessor processor (Edition::instrument);
    processor.position.setBpm (90.0);

    for (int block = 0; block < 50; ++block) // long enough for the tempo to count
        processor.play();

    sourceOf (processor).setOscGrainSample (0, std::vector (4800, 0.5f), {}, 48000.0, 440.0, "loop");
    sourceOf (processor).setOscGrainSourceBpm (0, 100.0f);
    sourceOf (processor).bakeGrainStretch (0, true, 90.0f, 0.0f, 0.0f);

    ASSERT_TRUE (processor->restoreStateTree (processor->buildStateTree()));
    // The sample's own tempo is 100 BPM, so 90 shows that the stretch follows the host.
    EXPECT_EQ (sourceOf (processor).getOscSlot (0).bakedHostBpm, 90.0f);
}
