// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ModulationEngine.h"

#include "tests/support/HostProgram.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestEngine.h"

using namespace halcyne;

namespace
{
constexpr double sampleRate = 48000.0;

/** A processor whose modulation runs by itself. Slots from 900 on belong to nothing. */
struct RunningModulation
{
    explicit RunningModulation (Edition edition = Edition::instrument) : processor (edition) {}

    void run (int numSamples)
    {
        // Calls the modulation directly, with no engine or audio involved. The block carries no
        // tempo or song position, and 0 samples are allowed.
        modulation.process ({ .sampleRate = sampleRate, .numSamples = numSamples }, processor->getHostParameters());
    }

    /** Sets a macro's knob. */
    void setMacro (int index, float value) { processor.set (modulation.getBinding (8 + index).allocation.start, value); }

    // Returns the route's index, which the editing calls take, or -1 if the target is refused.
    // Indices shift when an earlier route is removed.
    int addRoute (ModulationKind kind, int index, int slot, float depth)
    {
        return modulation.addRoute ({ .sourceKind = kind, .sourceIndex = index, .targetSlot = slot, .depth = depth });
    }

    PlayingProcessor processor;
    // Refers into the processor, so the processor has to be declared, and thereby built, before
    // it.
    ModulationEngine& modulation = processor->getModulation();
};
} // namespace

class ModulationEngineInBothEditions : public testing::TestWithParam<Edition>
{
};

// The empty prefix leaves the suite's name as it is. The test below runs once for each edition.
INSTANTIATE_TEST_SUITE_P (, ModulationEngineInBothEditions, testing::Values (Edition::instrument, Edition::effect));

TEST_P (ModulationEngineInBothEditions, movesARealParameter)
{
    RunningModulation running (GetParam());
    auto& processor = running.processor;
    processor.setEngines (0, { "test_engine" });
    const int gain = processor.slotOf (0, 0, "gain"); // 0..2

    running.setMacro (2, 0.75f);
    running.addRoute (ModulationKind::macro, 2, gain, 0.4f);
    processor.play();
    // The offset is depth times source, 0.4 * 0.75 = 0.3. Added to the knob's normalised 0.5 it
    // makes 0.8, which is 1.6 in the range of 0 to 2.
    EXPECT_NEAR (processor->getEngine (0, 0)->getParameter ("gain"), 2.0f * (0.5f + 0.4f * 0.75f), 1.0e-5f);

    // The effect has no MIDI sources: what isn't there reads as the middle.
    running.modulation.clearRoutes();
    // In the instrument the wheel rests at the bottom and adds nothing, so the gain stays at 1. In
    // the effect the missing source reads as 0.5: 0.5 + 0.4 * 0.5 = 0.7, which is a gain of 1.4.
    running.addRoute (ModulationKind::midi, (int) MidiSource::modWheel, gain, 0.4f);
    processor.play();
    EXPECT_NEAR (processor->getEngine (0, 0)->getParameter ("gain"), GetParam() == Edition::instrument ? 1.0f : 1.4f, 1.0e-5f);
}

TEST (ModulationEngine, addsUpTheRoutesOfATarget)
{
    RunningModulation running;
    running.setMacro (0, 1.0f);
    running.addRoute (ModulationKind::macro, 0, 900, 0.5f);
    running.addRoute (ModulationKind::lfo, 4, 900, -0.5f); // no such LFO: the middle
    // 1024 and -1 lie outside the slots. Routes to them must neither disturb slot 900 nor mark
    // their target as modulated.
    running.addRoute (ModulationKind::macro, 0, 1024, 0.5f);
    running.addRoute (ModulationKind::macro, 0, -1, 0.5f);
    const int muted = running.addRoute (ModulationKind::macro, 0, 900, 0.5f);
    running.modulation.editRoute (muted, [] (auto& route) { route.muted = true; });
    running.run (512);

    // The macro adds 0.5 and the missing LFO 0.5 * -0.5 = -0.25, while the muted route adds
    // nothing. On a knob at 0.9 the sum would be 1.15, so the result is clamped to 1.
    EXPECT_FLOAT_EQ (running.modulation.getOffset (900), 0.25f);
    EXPECT_FLOAT_EQ (running.modulation.getModulatedValue (900, 0.9f), 1.0f);
    EXPECT_TRUE (running.modulation.isTargetModulated (900));
    EXPECT_FALSE (running.modulation.isTargetModulated (901));
    EXPECT_FALSE (running.modulation.isTargetModulated (1024));
}

TEST (ModulationEngine, keepsItsOffsetsWhileARouteIsEdited)
{
    RunningModulation running;
    running.setMacro (0, 1.0f);
    const int index = running.addRoute (ModulationKind::macro, 0, 900, 0.5f);
    running.run (512);

    running.modulation.editRoute (index,
                                  [&] (auto& route) {
                                      route.depth = 0.25f;
                                      // Runs a block in the middle of the edit, when the depth has
                                      // already changed. That block must keep the offset of the
                                      // one before it, and the new depth counts from the first
                                      // block after the edit.
                                      running.run (512);
                                  });
    EXPECT_FLOAT_EQ (running.modulation.getOffset (900), 0.5f);

    running.run (512);
    EXPECT_FLOAT_EQ (running.modulation.getOffset (900), 0.25f);
}

TEST (ModulationEngine, letsFollowersRestUntilARouteReadsThem)
{
    RunningModulation running (Edition::effect);
    // The modulators share one numbering: four LFOs, then the followers, then the macros from 8
    // on. Follower 1 is therefore number 4 + 1 = 5.
    const auto& follower = running.modulation.getModulator (5);
    running.processor.play (0.5f);
    EXPECT_EQ (follower.getMonitorValue(), 0.0f);

    // The follower is the route's via here, not its source, and that has to be enough to wake it.
    running.modulation.addRoute (
        { .sourceKind = ModulationKind::voice, .targetSlot = 900, .viaKind = ModulationKind::envelopeFollower, .viaIndex = 1 });
    running.processor.play (0.5f);
    EXPECT_GT (follower.getMonitorValue(), 0.9f);
}

TEST (ModulationEngine, dropsWhatIsNoNumber)
{
    RunningModulation running;
    running.setMacro (0, 1.0f);
    running.addRoute (ModulationKind::macro, 0, 900, 0.5f);
    const int broken = running.addRoute (ModulationKind::macro, 0, 900, std::numeric_limits<float>::quiet_NaN());
    // Puts a slew on the route without a number. A slew feeds its state back into the next block,
    // so a NaN that once got in would stay there; the state is expected to be 0.
    running.modulation.setRouteVia (broken, ModulationKind::smooth, 0, 0.5f);
    running.run (512);

    EXPECT_FLOAT_EQ (running.modulation.getOffset (900), 0.5f);
    EXPECT_FLOAT_EQ (running.modulation.getModulatedValue (900, 0.1f), 0.6f);
    EXPECT_FLOAT_EQ (running.modulation.copyRoutes()[(size_t) broken].slewState.get(), 0.0f);
}

TEST (ModulationEngine, onlyTakesParametersFromAnEmptyBlock)
{
    RunningModulation running;
    const int index = running.addRoute (ModulationKind::macro, 0, 900, 1.0f);
    running.modulation.setRouteVia (index, ModulationKind::smooth, 0, 1.0f);
    // Settles the slew at the macro's 0, so that the change that follows has a known start.
    running.run (512);
    running.setMacro (0, 1.0f);
    // A block without samples still takes over the macro's new value but lets no time pass for the
    // slew.
    running.run (0);

    EXPECT_FLOAT_EQ (running.modulation.getModulator (8).getParameter ("value"), 1.0f);
    EXPECT_FLOAT_EQ (running.modulation.getOffset (900), 0.0f) << "a slew without time stands still";
    running.run (512);
    // The slew's time constant is 24,000 samples, half a second, so 512 samples cover 0.021 of the
    // way.
    EXPECT_NEAR (running.modulation.getOffset (900), 1.0f - std::exp (-512.0f / 24000.0f), 1.0e-5f);
}

TEST (ModulationEngine, glidesToMidiValuesAndSnapsWhenAsked)
{
    // Ten blocks of 24 samples or one of 240 make the same 5 ms and must arrive at the same value,
    // so the glide can't depend on the block size.
    for (const int blockSize : { 24, 240 })
    {
        RunningModulation running;
        auto& modulation = running.modulation;
        const auto read = [&] (MidiSource source) { return modulation.getSourceValue (ModulationKind::midi, (int) source); };

        EXPECT_EQ (read (MidiSource::aftertouch), -1.0f) << "nobody has touched a key yet";
        modulation.setExternalSource (MidiSource::pitchBend, 1.0f);
        modulation.setExternalSource (MidiSource::modWheel, 1.0f);

        for (int i = 0; i < 240; i += blockSize)
            running.run (blockSize);

        // One time constant has passed on the way from the bend's middle, 0, to 1.
        EXPECT_NEAR (read (MidiSource::pitchBend), 0.63212f, 1.0e-4f) << "after 5 ms";

        // A single block has to be enough to reach the bottom, -1. In the shorter one, 0.5 ms, a
        // glide would have covered only about a tenth of the way.
        modulation.restModWheel();
        running.run (blockSize);
        EXPECT_FLOAT_EQ (read (MidiSource::modWheel), -1.0f);
    }
}

TEST (ModulationEngine, restartsLfosWithNotesAndWithTheTransport)
{
    RunningModulation running;
    auto& processor = running.processor;
    auto& lfo = running.modulation.getModulator (0);
    const auto& allocation = running.modulation.getBinding (0).allocation;
    processor.set (allocation.slotOf ("retrig"), 1.0f);

    // The phase is that of the last step, at sample 256 of a block.
    constexpr float perSample = 1.0f / 48000.0f; // at 1 Hz
    juce::MidiBuffer midi;
    midi.addEvent (juce::MidiMessage::noteOn (1, 60, 1.0f), 100);
    // Lets the LFO run for a block first, so that its phase is away from 0 when the note restarts
    // it.
    processor.play();
    processor.play (std::vector<float> (512), midi);
    // The note comes at sample 100 and the last step is at 256, so the phase is 156 samples old. A
    // restart at the block's edge would give 256.
    EXPECT_NEAR (lfo.getMonitorValue(), 156 * perSample, 2.0f * perSample);

    processor.position.setIsPlaying (true);
    processor.play();
    // The start of the transport counts from the block's beginning, hence the full 256 samples,
    // this time without a note.
    EXPECT_NEAR (lfo.getMonitorValue(), 256 * perSample, 2.0f * perSample);
}

TEST (ModulationEngine, editsItsRoutes)
{
    RunningModulation running;
    auto& modulation = running.modulation;
    const int octave = running.processor->getPatch().getLayer (0).source.allocation.slotOf ("synth_osc2_octave");

    // The target is the first slot of another modulator. The refused route takes no index, so the
    // next four are numbered 0 to 3.
    EXPECT_EQ (running.addRoute (ModulationKind::lfo, 0, modulation.getBinding (3).allocation.start, 0.5f), -1)
        << "modulators don't modulate each other";

    for (const int slot : { octave, 900, 901, 902 })
        running.addRoute (ModulationKind::lfo, 1, slot, 0.5f);

    // A route to a parameter that moves the pitch knows its width in semitones; for this octave
    // choice it is 24.
    EXPECT_FLOAT_EQ (modulation.copyRoutes()[0].pitchSpan, 24.0f);
    EXPECT_EQ (modulation.findRoute (ModulationKind::lfo, 1, 902), 3);
    EXPECT_EQ (modulation.findRoute (ModulationKind::macro, 1, 902), -1);

    const auto counter = modulation.getRouteChangeCounter();
    // The second argument is a count. An empty range removes nothing and so mustn't report a
    // change.
    modulation.removeRoutesInSlotRange (900, 0);
    EXPECT_EQ (modulation.getRouteChangeCounter(), counter);
    modulation.removeRoutesInSlotRange (900, 2);
    EXPECT_NE (modulation.getRouteChangeCounter(), counter);
    // With 900 and 901 gone, the route to 902 has moved from index 3 to 1, behind the octave's at
    // 0.
    EXPECT_EQ (modulation.getRoutesForTarget (902), std::vector<int> { 1 });

    // Now the route to 902 moves on to index 0. Indices 7 and 1 then belong to no route, and the
    // calls with them are ignored.
    modulation.removeRoute (0);
    modulation.removeRoute (7);
    modulation.setRouteDepth (0, -0.25f);
    modulation.setRouteVia (0, ModulationKind::slow, 0, 2.0f);
    modulation.setRouteDepth (1, 1.0f);
    const auto routes = modulation.copyRoutes();
    ASSERT_EQ (routes.size(), 1u);
    EXPECT_FLOAT_EQ (routes[0].depth, -0.25f);
    // The via amount of 2 has been limited to 1.
    EXPECT_FLOAT_EQ (routes[0].viaAmount, 1.0f);
}

TEST (ModulationEngine, neitherAllocatesNorLocks)
{
    RunningModulation running;

    for (int i = 0; i < 100; ++i)
        running.modulation.addRoute ({ .sourceKind = (ModulationKind) (i % 5),
                                       .targetSlot = 900 + i,
                                       .depth = 0.5f,
                                       .viaKind = (ModulationKind) (i % 7),
                                       .viaAmount = 0.5f,
                                       .scale = i % 12 });

    // Set up after the routes, because adding them may allocate. From here on the blocks, the
    // empty one included, and the restart of the LFOs are watched.
    const RealtimeGuard guard;
    running.run (512);
    running.run (0);
    running.modulation.retriggerLfos();
    EXPECT_EQ (guard.violations(), "");
}
