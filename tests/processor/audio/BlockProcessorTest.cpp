// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/PlayingProcessor.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestEngine.h"
#include "tests/support/TestSignals.h"

using namespace halcyne;

namespace
{
// A single full-scale sample in silence marks a moment: fed to a settled processor, the place
// where it comes out gives the delay of the whole path, which findImpulse reads. position has to
// lie from 0 to numSamples - 1.
std::vector<float> impulseAt (int position, int numSamples)
{
    std::vector<float> signal ((size_t) numSamples, 0.0f);
    signal[(size_t) position] = 1.0f;
    return signal;
}

/** Where the first channel's only impulse stands, or -1 when it isn't alone. */
int findImpulse (const juce::AudioBuffer<float>& buffer, float expectedLevel = 1.0f)
{
    // -1 also means "none yet", so a buffer of silence returns it as well.
    int found = -1;

    for (int i = 0; i < buffer.getNumSamples(); ++i)
    {
        // Below -80 dB counts as silence, so that small remnants don't pass for a second impulse.
        if (std::abs (buffer.getSample (0, i)) < 1.0e-4f)
            continue;

        // Signals that should coincide but don't fail here: parts of 0.5, 0.5 and 1.0 at different
        // places are no single 2.0, and the result is -1.
        if (found >= 0 || std::abs (buffer.getSample (0, i) - expectedLevel) > 0.01f)
            return -1;

        found = i;
    }

    return found;
}

// Reads the end of a block, where a change made before it has had the whole block to take effect.
// The buffer must hold at least one sample.
float lastSample (const juce::AudioBuffer<float>& buffer)
{
    return buffer.getSample (0, buffer.getNumSamples() - 1);
}

/** Lets ramps and fades end. */
void settle (PlayingProcessor& processor, float level = 0.0f)
{
    // Ten blocks of 512 samples last about 107 ms at 48 kHz. Delays are left holding this level
    // afterwards, so a test settles at the level from which it wants to go on.
    for (int i = 0; i < 10; ++i)
        processor.play (level);
}
} // namespace

// Paths of unequal length have to wait for the slowest before they are summed. The first engine is
// 100 samples late, its dry share and the second layer are not, so an impulse at 10 has to stand
// at 110 in all three.
TEST (BlockProcessor, bringsEnginesDrySignalsAndLayersIntoTime)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine", "test_engine" });
    processor.setEngineParameter (0, 0, "latency", 100.0f);
    // Half wet and half dry make 0.5 + 0.5, and the second layer adds 1.0: the 2.0 expected below
    // comes about only if they meet on one sample.
    processor.set (poolSlotFromId (processor->getEngineMixParamId (0, 0)), 0.5f);
    processor->addLayer();
    processor.setEngines (1, { "test_engine" });
    settle (processor);

    // Half wet, half dry and the second layer all come out as one impulse.
    EXPECT_EQ (findImpulse (processor.play (impulseAt (10, 512)), 2.0f), 110);

    // The latency that the host sees is brought up to date by deferred work, so it is polled by
    // hand before the value is read.
    processor->getDeferredWork().poll();
    EXPECT_EQ (processor->getLatencySamples(), 100);

    // Engines of one layer run one after the other, so their latencies add up: 100 + 300 = 400.
    processor.setEngineParameter (0, 1, "latency", 300.0f);
    processor.play();
    processor.play();
    processor->getDeferredWork().poll();
    EXPECT_EQ (processor->getLatencySamples(), 400) << "an engine's setting moved the latency";
}

// A layer can read one with a smaller index in the same run. One with a larger index has yet to be
// rendered, so its output of the run before is taken, which makes a fixed delay of 256 samples
// whatever the size of the host's blocks.
TEST (BlockProcessor, readsOtherLayersAsTheyAreOrOneRunAgo)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    processor->addLayer();
    processor.setEngines (1, { "test_engine" });
    settle (processor);

    // A later layer hears the earlier one in the same block.
    processor->setLayerSource (1, { SourceType::layerOutput, 0 });
    // With the source muted, the one impulse in the mix comes from the layer that listens to it;
    // both together would give 2.0 and fail.
    processor->setLayerMuted (0, true);
    settle (processor);
    EXPECT_EQ (findImpulse (processor.play (impulseAt (7, 512))), 7) << "muting a layer doesn't take it from others";

    // An earlier layer hears the later one exactly 256 samples late.
    processor->setLayerMuted (0, false);
    processor->setLayerMuted (1, true);
    // The second layer goes back to its default source before the first one listens to it, or the
    // two would read each other.
    processor->setLayerSource (1, {});
    processor->setLayerSource (0, { SourceType::layerOutput, 1 });
    settle (processor);
    // Thirteen samples shift the next block off the grid of 256, so the delay has to hold wherever
    // in a run the block begins.
    processor.play (std::vector<float> (13));
    EXPECT_EQ (findImpulse (processor.play (impulseAt (7, 3000))), 7 + 256);
}

// At a gain of 0 nothing reaches the second engine from the first, so the impulse can only arrive
// as the modifier, and it has to do so on the sample on which it went in.
TEST (BlockProcessor, rendersTheSameWithTheModifierOfALayerOfOne)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine", "test_modifier_engine" });
    processor.setEngineParameter (0, 0, "gain", 0.0f);
    processor->setEngineModifierSource (0, 1, ModifierType::pluginInput);
    settle (processor);
    EXPECT_EQ (findImpulse (processor.play (impulseAt (20, 512))), 20);
}

// 10,000 samples are far more than the usual 512 and no multiple of 256: 39 runs make 9984 and
// leave 16, so a short rest has to be rendered, too.
TEST (BlockProcessor, leavesNoSampleOfALongBlockUnrendered)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    processor.setEngineParameter (0, 0, "gain", 0.5f);
    settle (processor);

    const auto output = processor.play (std::vector<float> (10'000, 1.0f));
    for (int i = 512; i < output.getNumSamples(); ++i)
        ASSERT_FLOAT_EQ (output.getSample (1, i), 0.5f) << i;
}

TEST (BlockProcessor, survivesSamplesThatAreNoNumbers)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    settle (processor, 0.5f);

    auto input = std::vector<float> (512, 0.5f);
    // Sample 300, checked below, comes after both bad ones; that it is 0.5 shows that neither of
    // them stays behind in some state.
    input[100] = std::numeric_limits<float>::quiet_NaN();
    input[200] = std::numeric_limits<float>::infinity();
    const auto output = processor.play (input);
    EXPECT_TRUE (std::isfinite (output.getMagnitude (0, 512)));
    EXPECT_FLOAT_EQ (output.getSample (0, 300), 0.5f);
    // Bypass takes the input past the engines, so that path has to keep bad samples out by itself.
    processor->setBypassed (true);
    EXPECT_TRUE (std::isfinite (processor.play (input).getMagnitude (0, 512)));
    processor->setBypassed (false);
    settle (processor, 0.5f);

    // The gains make these infinite.
    for (const char* id : { "global_inputGain", "global_outputLevel" })
        processor->getParameterTree().getParameter (id)->setValueNotifyingHost (1.0f);
    // The input is still a proper float, about 3.4e37, so looking at the input alone wouldn't be
    // enough: it takes a gain of more than 10, or 20 dB, to overflow inside.
    const auto huge = processor.play (std::numeric_limits<float>::max() / 10.0f);
    for (int i = 0; i < 512; ++i)
        ASSERT_TRUE (std::isfinite (huge.getSample (0, i))) << i;
    // The middle of the host's range from 0 to 1 has to be unity gain here, since the rest of the
    // test expects 0.5 to come out as exactly 0.5.
    for (const char* id : { "global_inputGain", "global_outputLevel" })
        processor->getParameterTree().getParameter (id)->setValueNotifyingHost (0.5f);
    for (int i = 0; i < 40; ++i) // the limiter lets go
        processor.play (0.5f);

    auto& engine = dynamic_cast<TestEngine&> (*processor->getEngine (0, 0));
    // The engine may have been reset in the blocks before, so what counts is the increase from
    // here.
    const int resets = engine.numResets;
    processor.setEngineParameter (0, 0, "bad", 1.0f);
    // An engine that goes bad silences the whole block, and it is reset, so that nothing bad lives
    // on in its state.
    EXPECT_FLOAT_EQ (processor.play (0.5f).getMagnitude (0, 512), 0.0f);
    EXPECT_GT (engine.numResets, resets);

    processor.setEngineParameter (0, 0, "bad", 0.0f);
    // The end of the block is read, which leaves the processor time to come back from silence.
    EXPECT_FLOAT_EQ (lastSample (processor.play (0.5f)), 0.5f);
}

// A host lines up its tracks by the latency it was told, so the bypassed input has to be just as
// late, or the track would shift: 10 + 50 = 60.
TEST (BlockProcessor, bypassPassesTheInputAsLateAsTheOutput)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    processor.setEngineParameter (0, 0, "latency", 50.0f);
    // The wet path is silent, so the impulse found below can only be the bypassed input.
    processor.setEngineParameter (0, 0, "gain", 0.0f);
    settle (processor);
    processor->setBypassed (true);
    // A block of silence lets the change to bypass finish, so that the impulse comes at its full
    // level.
    processor.play();
    EXPECT_EQ (findImpulse (processor.play (impulseAt (10, 512))), 60);

    // Neither change clicks: a constant input moves by small steps only.
    settle (processor, 0.5f);
    float last = 0.5f;
    // The gain is still 0, so leaving the bypass takes the output from 0.5 to silence, and
    // entering it takes it back.
    for (const bool bypassed : { false, true })
    {
        processor->setBypassed (bypassed);
        for (int block = 0; block < 3; ++block)
        {
            const auto output = processor.play (0.5f);
            for (int i = 0; i < 512; ++i)
            {
                // Steps of 0.002 at most spread a change of 0.5 over at least 250 samples. last is
                // carried over the borders of blocks and from one switch to the next, so a jump
                // there fails as well.
                ASSERT_NEAR (output.getSample (0, i), last, 0.002f) << bypassed << " " << block << " " << i;
                last = output.getSample (0, i);
            }
        }
    }
}

// The delay that lines a layer up belongs to that layer and not to its index: when a layer before
// it goes, the sound that waits has to move along with it.
TEST (BlockProcessor, keepsDelayedSoundWithItsLayer)
{
    PlayingProcessor processor;
    for (int layer = 0; layer < 3; ++layer)
    {
        if (layer > 0)
            processor->addLayer();
        processor.setEngines (layer, { "test_engine" });
        // The middle layer alone is heard; it has no latency of its own but waits 500 samples for
        // the last one.
        processor.setEngineParameter (layer, 0, "gain", layer == 1 ? 1.0f : 0.0f);
    }
    processor.setEngineParameter (2, 0, "latency", 500.0f);
    settle (processor);

    processor.play (impulseAt (400, 512));
    // The impulse is due at 400 + 500 = 900, which is sample 388 of the next block. In between,
    // its layer moves from index 1 to index 0.
    processor->removeLayer (0);
    EXPECT_EQ (findImpulse (processor.play()), 388);

    // Another patch doesn't repeat what the last one heard.
    processor.play (impulseAt (400, 512));
    // The impulse waits in the delay again and would come out at 388, were the delays not emptied.
    processor->getBlocks().patchWasReplaced();
    EXPECT_EQ (processor.play().getMagnitude (0, 512), 0.0f);
}

TEST (BlockProcessor, playsTheFirstSampleAtFullLevel)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    // After preparation the first sample has to be at full level, not at the foot of a fade.
    processor->prepareToPlay (48000.0, 512);
    EXPECT_EQ (findImpulse (processor.play (impulseAt (0, 512))), 0);

    processor.setEngineParameter (0, 0, "latency", 50.0f);
    // The level is below the 1.0e-4 that findImpulse takes for silence, so it doesn't disturb the
    // search, yet it isn't digital silence either.
    settle (processor, 8.0e-5f);
    // Eight samples are fewer than the 50 of the delay, so the end of the faint sound is still on
    // its way when the transport starts.
    processor.play (std::vector<float> (8));
    processor.position.setIsPlaying (true);
    EXPECT_EQ (findImpulse (processor.play (impulseAt (0, 512))), 50) << "a song begins in the end of a tail";
}

TEST (BlockProcessor, editsWhileItPlaysWithoutAClick)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    processor.setEngineParameter (0, 0, "gain", 0.2f); // so that it is heard when this engine goes
    settle (processor, 0.5f);

    // The order matters, since the indices count on the edits before. The quiet engine moves from
    // index 0 to 1, so muting and replacing index 0 concern the new one, and removing index 1
    // takes the quiet one away: the level climbs from 0.1 to 0.5. Then the layer fades out and in
    // again.
    const std::vector<std::function<void()>> edits {
        [&] { processor->addEngine (0, "test_engine"); },
        [&] { processor->moveEngine (0, 0, 1); },
        [&] { processor->setEngineMuted (0, 0, true); },
        [&] { processor->replaceEngine (0, 0, "test_engine"); },
        [&] { processor->removeEngine (0, 1); },
        [&] { processor->setLayerMuted (0, true); },
        [&] { processor->setLayerMuted (0, false); },
    };

    // What settling has left: 0.5 at a gain of 0.2.
    float last = 0.1f;
    for (size_t edit = 0; edit < edits.size(); ++edit)
    {
        edits[edit]();
        for (int block = 0; block < 2; ++block)
        {
            const auto output = processor.play (0.5f);
            // std::exchange stores the new sample and hands back the one before, so the comparison
            // also runs across blocks and edits. At 0.003 a step, a change of 0.5 takes at least
            // 167 samples.
            for (int i = 0; i < 512; ++i)
                ASSERT_NEAR (output.getSample (0, i), std::exchange (last, output.getSample (0, i)), 0.003f) << edit << " " << i;
        }
    }
}

/** Plays a tone in blocks of one size, and lets something happen before each. */
static signals::Signal playTone (PlayingProcessor& processor, int blockSize, const std::function<void (int start)>& beforeBlock = {})
{
    // About a third of a second, with 240 samples to a wave. The buffer is input and result in
    // one: a stretch is read before its output is written over it.
    auto signal = signals::sine (200.0, 48000.0, 16384, 0.3f);

    for (int start = 0; start < signal.getNumSamples(); start += blockSize)
    {
        // An empty std::function equals nullptr, and calling it would throw.
        if (beforeBlock != nullptr)
            beforeBlock (start);

        const auto* first = signal.getReadPointer (0, start);
        // The last block is cut to what is left: 37 blocks of 441 make 16317 samples and leave 67.
        const auto output = processor.play ({ first, first + juce::jmin (blockSize, signal.getNumSamples() - start) });

        for (int channel = 0; channel < 2; ++channel)
            signal.copyFrom (channel, start, output, channel, 0, output.getNumSamples());
    }

    return signal;
}

// Were modulation to step with the host's blocks, a patch would sound different at another buffer
// size.
TEST (BlockProcessor, modulatesTheSameAtAnyBlockSize)
{
    // A processor of its own for each size, prepared for that size, so that no state passes from
    // one run to the next.
    const auto play = [] (int blockSize) {
        PlayingProcessor processor (Edition::effect, 48000.0, blockSize);
        processor.setEngines (0, { "lpf" });
        processor.setEngineParameter (0, 0, "cutoff", 100.0f);
        auto& modulation = processor->getModulation();
        processor.set (modulation.getBinding (0).allocation.slotOf ("rate"), 0.25f); // 5 Hz
        modulation.addRoute ({ .targetSlot = processor.slotOf (0, 0, "cutoff"), .depth = 0.3f });
        // This route depends on the sound itself and pulls the mix down as it gets louder, so the
        // follower, too, has to be independent of the block size.
        modulation.addRoute ({ .sourceKind = ModulationKind::envelopeFollower,
                               .targetSlot = poolSlotFromId (processor->getEngineMixParamId (0, 0)),
                               .depth = -0.3f });
        return playTone (processor, blockSize);
    };

    const auto expected = play (4096);

    // One sample is the smallest block there is, 64 divides a run of 256 evenly, and 441 doesn't
    // fit it at all.
    for (const int blockSize : { 1, 64, 441 })
        EXPECT_LT (signals::difference (play (blockSize), expected), 1.0e-5f) << blockSize;
}

// A chorus carries a sweep and past sound along, so a reset or a fade that an unrelated event sets
// off would show. The output has to equal that of an undisturbed run exactly, hence the difference
// of 0.
TEST (BlockProcessor, leavesAloneWhatAnEventDoesNotConcern)
{
    using Event = std::function<void (PlayingProcessor&)>;

    const auto play = [] (const Event& event) {
        PlayingProcessor processor;
        processor.setEngines (0, { "chorus" });
        processor->addLayer();
        // The layer is muted, so edits in it have no sound of their own that could explain a
        // difference.
        processor->setLayerMuted (1, true);
        // 8000 is 125 blocks of 64, so a block does begin there; at a size that doesn't divide it,
        // the event would not happen.
        return playTone (processor, 64, [&] (int start) { start == 8000 ? event (processor) : void(); });
    };

    const std::map<std::string, Event> events {
        { "an engine in a muted layer", [] (auto& processor) { processor->addEngine (1, "flanger"); } },
        { "removing that layer", [] (auto& processor) { processor->removeLayer (1); } },
        { "the transport under live input", [] (auto& processor) { processor.position.setIsPlaying (true); } },
        { "the same without a sample",
          [] (auto& processor) {
              // The start of the transport arrives here in a block without samples. It mustn't
              // count as a fresh start, since the input sounds on both sides of it.
              processor.position.setIsPlaying (true);
              processor.play (std::vector<float> {});
          } },
    };
    const auto expected = play ([] (auto&) {});

    for (const auto& [name, event] : events)
        EXPECT_EQ (signals::difference (play (event), expected), 0.0f) << name;
}

TEST (BlockProcessor, startsASyncedSweepWithTheSongWhateverHissedBefore)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "autopan" });
    processor.setEngineParameter (0, 0, "depth", 100.0f);
    processor.setEngineParameter (0, 0, "sync", 1.0f);
    processor.position.setBpm (120.0);
    // A hiss of about -90 dB is no digital silence, but it mustn't pass for live input either,
    // which would keep the sweep from starting anew with the transport.
    settle (processor, 3.0e-5f);
    processor.position.setIsPlaying (true);

    const auto output = processor.play (std::vector<float> (6000, 0.5f)); // a quarter of a cycle
    // A quarter of a cycle after its start the sweep is at one end: the left channel is almost
    // silent and the right one has nearly the whole 0.5.
    EXPECT_LT (output.getSample (0, 5999), 0.01f);
    EXPECT_GT (output.getSample (1, 5999), 0.45f);
}

// In blocks of 8 samples a fade goes on over many blocks, so a seam between two of them would show
// in the tone.
TEST (BlockProcessor, hidesTheSeamsOfLayersAndDelaysInShortBlocks)
{
    using Event = std::function<void (PlayingProcessor&)>;

    const std::map<std::string, Event> events {
        { "a new layer", [] (auto& processor) { processor->addLayer(); } },
        { "a removed layer", [] (auto& processor) { processor->removeLayer (1); } },
        { "a longer delay", [] (auto& processor) { processor.setEngineParameter (0, 0, "latency", 400.0f); } },
        { "a removed delay", [] (auto& processor) { processor.setEngines (0, { "chorus" }); } },
        { "a reset", [] (auto& processor) { processor->requestEnginesReset(); } },
        { "bypass", [] (auto& processor) { processor->setBypassed (true); } },
    };

    for (const auto& [name, event] : events)
    {
        // Each event gets a fresh processor, since some of them take away what others need.
        PlayingProcessor processor;
        processor.setEngines (0, { "test_engine", "chorus" });
        // The first layer is 70 samples late, so the second one waits for it; edits of layers or
        // latency thus also change a delay through which sound is passing.
        processor.setEngineParameter (0, 0, "latency", 70.0f);
        processor->addLayer();
        const auto output = playTone (processor, 8, [&] (int start) { start == 8000 ? event (processor) : void(); });
        EXPECT_LT (signals::sharpestBend (signals::from (output, 4000)), 0.025f) << name; // a jump would be about 0.3
    }
}

// The delay of the bypass follows the patch also when that changes during the bypass. Without the
// first engine no latency is left, so the impulse stays at 10 instead of coming at 60.
TEST (BlockProcessor, followsTheLatencyWhileBypassed)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine", "lpf" });
    processor.setEngineParameter (0, 0, "latency", 50.0f);
    settle (processor);
    processor->setBypassed (true);
    settle (processor);
    processor->removeEngine (0, 0);
    EXPECT_EQ (findImpulse (processor.play (impulseAt (10, 512))), 10);
}

TEST (BlockProcessor, leavesABypassWithNeitherAHoleNorOldSound)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    processor.setEngineParameter (0, 0, "latency", 400.0f);
    processor->addLayer(); // which waits for the first one
    // Negative before the bypass and positive in it, so that both old sound left in a delay and a
    // gap of silence would pull the lowest sample below 0.2.
    settle (processor, -0.25f);
    processor->setBypassed (true);
    settle (processor, 0.25f);
    processor->setBypassed (false);

    // Three blocks reach well beyond the 400 samples after which old sound would come out of the
    // delays.
    for (int block = 0; block < 3; ++block)
        EXPECT_GT (processor.play (0.25f).findMinMax (0, 0, 512).getStart(), 0.2f) << block;
}

TEST (BlockProcessor, repeatsNothingAfterABypassOrAPause)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    settle (processor, 0.5f);
    processor->setBypassed (true);
    // The input is silent throughout the bypass, so sound after it could only be left over from
    // before.
    settle (processor);
    processor->setBypassed (false);
    EXPECT_EQ (processor.play().getMagnitude (0, 512), 0.0f);

    PlayingProcessor echo;
    echo.setEngines (0, { "delay" });
    echo.setEngineParameter (0, 0, "time", 50.0f);
    echo.position.setIsPlaying (true);
    settle (echo, 0.5f);
    echo.position.setIsPlaying (false);
    echo.play (std::vector<float> {}); // some hosts tell of the stop without a sample
    settle (echo);
    // Ten silent blocks after the stop, repeats of the 0.5 mustn't be heard any more.
    EXPECT_LT (echo.play().getMagnitude (0, 512), 0.01f);

    // The first processor plays live, the second renders offline, and the gate shows whether a
    // stream begins afresh, as it would otherwise fade or open late.
    PlayingProcessor bounce, gate;
    bounce->setNonRealtime (true);
    gate.setEngines (0, { "noisegate" });
    for (auto* each : { &processor, &bounce, &gate })
    {
        settle (*each, 0.5f);
        (*each)->reset();                   // as a host does when it stops the stream
        each->play (std::vector<float> {}); // it may go on sending its parameters
    }
    // Real time has to pass: live, a gap of this length means that the stream has paused and old
    // sound is dropped. Offline, the time between blocks says nothing about the song, so the sound
    // is still taken up where it was.
    juce::Thread::sleep (120);
    EXPECT_EQ (processor.play().getMagnitude (0, 512), 0.0f);
    EXPECT_GT (bounce.play().getMagnitude (0, 512), 0.1f) << "no clock has a say in it";
    EXPECT_EQ (gate.play (0.5f).getSample (0, 0), 0.5f) << "a song begins with its first sample";

    processor.setEngines (0, { "noisegate" });
    settle (processor, 0.5f);
    // No block carries this reset out before the preparation, which must not leave it, or a fade
    // from the old sound, to the first block.
    processor->requestEnginesReset();
    processor->prepareToPlay (48000.0, 512); // for a bounce
    EXPECT_EQ (processor.play (0.5f).getSample (0, 0), 0.5f) << "it doesn't join what was heard before";
}

// The input goes on while the engines start anew. A chorus would repeat an edge in what it is
// given, a compressor would be too loud until it has come down, and a gate that begins open would
// let noise through.
TEST (BlockProcessor, takesUpASoundThatGoesOnWithoutAnEdgeOrABurst)
{
    using Event = std::function<void (PlayingProcessor&)>;

    // Restoring its own state replaces the patch by an equal one, so the sound before and after
    // should match.
    const std::map<std::string, Event> events {
        { "another patch", [] (auto& processor) { processor->restoreStateTree (processor->buildStateTree()); } },
        { "the end of a bypass", [] (auto& processor) { processor->setBypassed (false); } },
        { "the end of a bypass in which the host paused",
          [] (auto& processor) {
              processor->reset();
              processor.play (std::vector<float> (8, 0.3f));
              processor->setBypassed (false);
          } },
    };

    for (const auto& [name, event] : events)
    {
        // The first event happens without a bypass; the others need one that is on until the event
        // ends it.
        const bool isBypass = name != "another patch";

        PlayingProcessor echo;
        echo.setEngines (0, { "chorus" });
        const auto output = playTone (echo, 8, [&] (int start) {
            // Both 4000 and 8040 are multiples of the block size of 8, without which they would be
            // passed over.
            if (start == 4000)
                echo->setBypassed (isBypass);
            if (start == 8040) // near a crest
                event (echo);
        });
        // The change itself is over 260 samples later; what could still bend the tone is an edge
        // that the chorus took in and now repeats.
        EXPECT_LT (signals::sharpestBend (signals::from (output, 8300)), 0.0005f) << name << ", in the echo";

        PlayingProcessor compressor;
        compressor.setEngines (0, { "compressor" });
        compressor.setEngineParameter (0, 0, "attack", 50.0f);
        // The attack is slow, so it gets sixty blocks, 640 ms at 48 kHz, to come to rest before
        // its level is noted.
        for (int i = 0; i < 60; ++i)
            compressor.play (0.5f);
        const float steady = lastSample (compressor.play (0.5f));
        compressor->setBypassed (isBypass);
        settle (compressor, 0.5f);
        event (compressor);
        compressor.play (0.5f);
        // Had it begun without gain reduction, the slow attack would still leave it louder than
        // before in this second block.
        EXPECT_NEAR (lastSample (compressor.play (0.5f)), steady, 0.05f * steady) << name;

        PlayingProcessor shutGate;
        // The noise sounds without input, so it is the gate alone that keeps the output silent.
        shutGate->setLayerSource (0, { SourceType::noise });
        shutGate.setEngines (0, { "noisegate" });
        shutGate.setEngineParameter (0, 0, "threshold", 0.0f);
        shutGate.setEngineParameter (0, 0, "release", 5.0f);
        settle (shutGate);
        shutGate->setBypassed (isBypass);
        settle (shutGate);
        event (shutGate);
        EXPECT_LT (shutGate.play().getMagnitude (0, 512), 0.001f) << name << ", under noise";
    }
}

// The sidechain carries the same signal as the input, but the engine before the gate delays the
// input by 400 samples. Unless the sidechain is delayed as well, the gate would open earlier with
// it. The gate has to be shut first, since its opening is where the two would differ.
TEST (BlockProcessor, bringsAGatesSidechainIntoTime)
{
    const auto play = [] (float detector) {
        PlayingProcessor processor;
        auto layout = processor->getBusesLayout();
        layout.inputBuses.getReference (1) = juce::AudioChannelSet::stereo();
        // JUCE wants the buses changed while the processor isn't prepared, hence the release
        // before and the preparation after.
        processor->releaseResources();
        EXPECT_TRUE (processor->setBusesLayout (layout));
        processor->prepareToPlay (48000.0, 512);

        processor.setEngines (0, { "test_engine", "noisegate" });
        processor.setEngineParameter (0, 0, "latency", 400.0f);
        processor.setEngineParameter (0, 1, "detectorSource", detector);
        for (int i = 0; i < 100; ++i) // until it is shut
            processor.play();
        return processor.play (std::vector<float> (2000, 0.5f)); // on the sidechain, too
    };

    constexpr float input = 0.0f, sidechain = 9.0f;
    EXPECT_EQ (signals::difference (play (sidechain), play (input)), 0.0f);
}

// No block is played and no deferred work polled: the latency has to be right when prepareToPlay
// returns, which is where hosts look for it.
TEST (BlockProcessor, isPreparedWithKnobsThatMovedWhileNoBlockPlayed)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    processor.setEngineParameter (0, 0, "latency", 400.0f);
    processor->prepareToPlay (48000.0, 512);
    EXPECT_EQ (processor->getLatencySamples(), 400);
}

TEST (BlockProcessor, startsARestoredPatchAtItsOwnLevels)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    processor.set (poolSlotFromId (processor->getEngineLevelParamId (0, 0)), 0.125f); // -18 dB
    processor->restoreStateTree (processor->buildStateTree());
    // A ramp down from full level would let the beginning of the block through at more than 0.125.
    EXPECT_LT (processor.play (1.0f).getMagnitude (0, 512), 0.127f);
}

TEST (BlockProcessor, neverAllocatesOrLocks)
{
    for (const auto edition : { Edition::instrument, Edition::effect })
    {
        PlayingProcessor processor (edition);

        for (int layer = 0; layer < maxLayers; ++layer)
        {
            if (layer > 0)
                processor->addLayer();

            processor.setEngines (layer, { "test_engine", "test_modifier_engine" });
            // Half the index gives several layers the same source: 0 reads itself, 1 reads 0, and
            // 2 and 3 read 1.
            processor->setEngineModifierLayer (layer, 1, layer / 2);
        }

        processor->getModulation().addRoute ({ .targetSlot = processor.slotOf (0, 0, "gain"), .depth = 0.5f });
        juce::AudioBuffer<float> buffer (juce::jmax (2, processor->getTotalNumInputChannels()), 512);
        buffer.clear();
        juce::MidiBuffer midi;
        // A note that ends where it starts and controller 121, which resets the controllers, take
        // the MIDI handling through its rarer cases.
        midi.addEvent (juce::MidiMessage::noteOn (1, 60, 0.5f), 3);
        midi.addEvent (juce::MidiMessage::noteOff (1, 60), 3);
        midi.addEvent (juce::MidiMessage::controllerEvent (1, 121, 0), 100);
        processor.position.setIsPlaying (true);

        // The guard stands only from here on, since adding layers, engines and events may well
        // allocate.
        const RealtimeGuard guard (RealtimeGuard::withWorkers);
        // The first block meets the new patch and the start of the transport, the second one goes
        // on from there.
        processor->processBlock (buffer, midi);
        processor->processBlock (buffer, midi);
        EXPECT_EQ (guard.violations(), "") << identityOf (edition).name;
    }
}

TEST (BlockProcessor, protectsEarsAndSpeakers)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    settle (processor, 0.5f);

    // The input is 40 dB above full scale; what gets out may not exceed 16, about 24 dB.
    EXPECT_LE (processor.play (100.0f).getMagnitude (0, 512), 16.0f);
    // Once tripped, the limiter stays shut also for a sound of ordinary level.
    EXPECT_FLOAT_EQ (lastSample (processor.play (0.5f)), 0.0f);
    // exchange reads the flag and clears it in one step.
    EXPECT_FLOAT_EQ (processor->getMeters().limiterTripped.exchange (0.0f), 1.0f);

    // 16800 samples, or 350 ms, make 32 whole blocks; after those the limiter has to have let go.
    for (int i = 0; i < 48000 * 35 / 100 / 512; ++i)
        processor.play (0.5f);
    EXPECT_FLOAT_EQ (lastSample (processor.play (0.5f)), 0.5f);
}

TEST (BlockProcessor, compressesAboveTheThreshold)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine" });
    settle (processor, 0.5f);
    EXPECT_FLOAT_EQ (lastSample (processor.play (0.5f)), 0.5f) << "a ratio of 0 is off";
    // Kept from before the compressor is switched on, for the last step below.
    const auto patch = processor->buildStateTree();

    // The host's side of a parameter runs from 0 to 1, so plain values go through the parameter's
    // own range first.
    const auto set = [&] (const char* id, float value) {
        auto* parameter = processor->getParameterTree().getParameter (id);
        parameter->setValueNotifyingHost (parameter->convertTo0to1 (value));
    };

    set ("global_compThreshold", -20.0f);
    set ("global_compRatio", 100.0f); // 20 : 1
    set ("global_compKnee", 0.0f);
    set ("global_compAttack", 0.1f);
    settle (processor, 0.5f);

    // -6.02 dB is 13.98 dB above the threshold; 19 parts of 20 of that are taken away.
    const float compressed = lastSample (processor.play (0.5f));
    // That makes -6.02 - 13.28 = -19.30 dB, a sample of about 0.108.
    EXPECT_NEAR (juce::Decibels::gainToDecibels (compressed), -6.02f - 13.98f * 0.95f, 0.05f);

    set ("global_compRelease", 10.0f);
    set ("global_compRatio", 0.0f);
    const auto released = processor.play (0.5f);
    EXPECT_NEAR (released.getSample (0, 0), compressed, 0.001f) << "switched off, it lets go as it would";
    // The release of 10 ms is 480 samples. After 512 of them exp (-1.07), about 34 %, of the 13.28
    // dB is left, so the block ends about 4.6 dB below the input.
    EXPECT_NEAR (juce::Decibels::gainToDecibels (lastSample (released)), -6.02f - 13.28f * std::exp (-512.0f / 480.0f), 0.05f);
    // 30 blocks are 32 times the release, enough for the gain to be exactly 1 again.
    for (int i = 0; i < 30; ++i)
        processor.play (0.5f);
    EXPECT_EQ (lastSample (processor.play (0.5f)), 0.5f);

    set ("global_compRatio", 100.0f);
    settle (processor, 0.5f);
    // A new patch doesn't wait for the release: the very next block already ends at the exact
    // input level, where a knob turned to 0 left 4.6 dB.
    processor->restoreStateTree (patch);
    EXPECT_EQ (lastSample (processor.play (0.5f)), 0.5f) << "another patch, in which it is off";
}

TEST (Meters, followTheInputInBypass)
{
    PlayingProcessor processor;
    processor.play (0.5f);
    processor->setBypassed (true);

    // Eight blocks give the peak of 0.5 from before the bypass time to go, so that the meter shows
    // 0.25 exactly and the layer's meter has fallen to 0.
    for (int block = 0; block < 8; ++block)
        processor.play (0.25f);

    EXPECT_EQ (processor->getMeters().input.getPeak (0), 0.25f);
    EXPECT_EQ (processor->getMeters().layerOutputPeaks[0].load(), 0.0f);
}
