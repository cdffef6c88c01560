// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/ResonanceNotePlayer.h"

#include "plugin/transformer/TransformerRegistry.h"
#include "tests/engines/spectral/SpectralSignals.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestSource.h"

#include <gmock/gmock.h>

using namespace halcyne;
using spectralTests::tones;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace
{
/** Keeps the notes that it is given; those that end are negative. */
struct ListeningSynth : TestSource
{
    // Room is made in advance, since notes are added while a RealtimeGuard watches; clear() keeps
    // that room.
    ListeningSynth() { notes.reserve (64); }

    void startVoice (int note, float) override { notes.push_back (note); }
    void releaseVoices (int note) override { notes.push_back (-note); }

    std::vector<int> notes;
};

/** A resonance field in TRACK mode in the first layer, and a synthesiser in the second. */
class ResonanceNotePlayerTest : public testing::Test
{
protected:
    ResonanceNotePlayerTest()
    {
        patch.addLayer (std::make_unique<ProcessorLayer>());
        patch.appendEngine (0, patch.makeSlot (TransformerRegistry::instance().createTransformer ("resonance_field", Edition::instrument)));
        // The patch owns the engine, so this pointer holds for as long as the engine stays in its
        // slot.
        field = patch.getLayer (0).engines[0].engine.get();
        field->prepare (spectralTests::rate, runLength);
        // 2 is TRACK; tests of the fixed voices change it to 0.
        field->setParameter ("mode", 2.0f);
        field->setParameter ("play_synth", 1.0f);

        patch.addLayer (std::make_unique<ProcessorLayer>());
        synth = putSynthIn (1);
    }

    // The patch owns the synthesiser. Putting another one into the same layer destroys the first,
    // and pointers to it with it.
    ListeningSynth* putSynthIn (int layer)
    {
        auto& source = patch.getLayer (layer).source;
        source.from.type = SourceType::synthesiser;
        source.object = std::make_unique<ListeningSynth>();
        return static_cast<ListeningSynth*> (source.object.get());
    }

    /** What the synthesiser is told meanwhile. */
    std::vector<int> hear (const std::vector<double>& frequencies, int numRuns = 100)
    {
        auto signal = tones (frequencies, numRuns * runLength, 0.1f);
        const auto noise = signals::noise (signal.getNumSamples(), hiss);

        for (int channel : { 0, 1 })
            signal.addFrom (channel, 0, noise, channel, 0, signal.getNumSamples());

        // The list begins empty, but the field and the player keep their state between calls: a
        // note struck in one call may thus end in the next.
        synth->notes.clear();

        for (int start = 0; start < signal.getNumSamples(); start += runLength)
        {
            EngineOutput output { signal.getWritePointer (0, start), signal.getWritePointer (1, start), runLength };
            // Field and player share one guard. The field goes first, as the player makes notes of
            // what it has found.
            const RealtimeGuard guard;
            field->process ({}, output);
            player.play (patch, runLength);
            EXPECT_EQ (guard.violations(), "");
        }

        return synth->notes;
    }

    // The field is prepared for 256 samples, so a test may make the runs shorter but not longer.
    int runLength = 256;
    float hiss = 0.0f;
    EngineTopology patch;
    ResonanceNotePlayer player;
    AudioTransformer* field;
    ListeningSynth* synth;
};
} // namespace

TEST_F (ResonanceNotePlayerTest, holdsATrackedPitchUntilItChangesOrEnds)
{
    EXPECT_THAT (hear ({ 440.0 }), ElementsAre (69));
    // 454 Hz is 69.54 and would round to 70. The note is held somewhat beyond the halfway point,
    // so that a wavering pitch doesn't strike new ones.
    EXPECT_THAT (hear ({ 454.0 }), IsEmpty()); // 0.54 semitones higher
    // Other notes may pass by on the way, so only the end of the old one and the start of the new
    // one are required.
    EXPECT_THAT (hear ({ 493.9 }), testing::AllOf (testing::Contains (-69), testing::Contains (71)));
    EXPECT_THAT (hear ({}), ElementsAre (-71));

    hear ({ 493.9 });
    field->setParameter ("play_synth", 0.0f);
    // One run is enough: switching the option off ends the note although the tone goes on.
    EXPECT_THAT (hear ({ 493.9 }, 1), ElementsAre (-71));
}

TEST_F (ResonanceNotePlayerTest, strikesEachNoteOfAMelodyOnce)
{
    // 311.1 Hz comes twice in a row, since a rest has to make the same note strike again.
    for (const auto& [frequency, note] : { std::pair { 220.0, 57 }, { 311.1, 63 }, { 311.1, 63 }, { 110.0, 45 } })
    {
        EXPECT_THAT (hear ({ frequency }), ElementsAre (note));
        EXPECT_THAT (hear ({}), ElementsAre (-note));
    }

    // Without a rest, C and G together repeat like a C two octaves below.
    EXPECT_THAT (hear ({ 523.3 }), ElementsAre (72));
    // 523.3 / 4 and 392.0 / 3 are both about 131 Hz, note 48, which mustn't be struck while the
    // two overlap in the detector.
    EXPECT_THAT (hear ({ 392.0 }), ElementsAre (-72, 67));
    EXPECT_THAT (hear ({ 440.0 }), ElementsAre (-67, 69));
}

TEST_F (ResonanceNotePlayerTest, waitsForTheDetectorAlsoWhenItIsSlowAndTheRestIsNoisy)
{
    // These settings make the detector slow, so the player has to wait longer before it trusts a
    // pitch.
    field->setParameter ("stft_block", 4.0f);
    field->setParameter ("stft_hop", 0.0f);
    hear ({ 220.0 });
    // The rests now have a hiss 46 dB below the tones, which may neither hold the old note nor
    // pass for a new one.
    hiss = 0.0005f;
    EXPECT_THAT (hear ({}), ElementsAre (-57));
    EXPECT_THAT (hear ({ 311.1 }), ElementsAre (63));
}

TEST_F (ResonanceNotePlayerTest, takesAsLongAtEveryRunLength)
{
    field->setParameter ("mode", 0.0f);

    for (const int length : { 256, 16 })
    {
        runLength = length;
        // Counted in steps of 256 samples, so both lengths hear equally much: 20 steps are 20 runs
        // of 256 or 320 runs of 16, 5120 samples either way.
        const int runsInStep = 256 / length;
        EXPECT_THAT (hear ({ 1000.0 }, 20 * runsInStep), ElementsAre (60));
        EXPECT_THAT (hear ({}, 35 * runsInStep), IsEmpty()); // the level is still falling
        // The note ends between 35 and 45 steps after the tone, that is, between 8960 and 11520
        // samples.
        EXPECT_THAT (hear ({}, 10 * runsInStep), ElementsAre (-60));
    }
}

TEST_F (ResonanceNotePlayerTest, followsTheKnobsOfFixedVoices)
{
    field->setParameter ("mode", 0.0f);
    field->setParameter ("v2_enable", 1.0f);
    // Fixed voices play their own notes, not the pitch they hear: the first is at 60, the second
    // three semitones above it.
    EXPECT_THAT (hear ({ 1000.0 }), ElementsAre (60, 63));

    field->setParameter ("v1_note", 63.0f);
    // Both voices move up by three, to 63 and 66. 63 is sounding already and goes on, so just 60
    // ends and 66 begins.
    EXPECT_THAT (hear ({ 1000.0 }), ElementsAre (-60, 66));

    field->setParameter ("v1_note", 36.0f); // far down takes no longer
    // The second voice follows to 39, and eight runs have to do for the whole change.
    EXPECT_THAT (hear ({ 1000.0 }, 8), ElementsAre (-63, -66, 36, 39));
}

TEST_F (ResonanceNotePlayerTest, leavesNoNoteOfAChordSounding)
{
    // The last ending gives the field's own layer a synthesiser and isn't undone, so nothing may
    // follow it in this list.
    const std::function<void()> endings[] { [&] { field->setParameter ("track_poly", 0.0f); },
                                            [&] { field->reset(); },
                                            [&] { putSynthIn (0); } };

    for (const auto& end : endings)
    {
        field->reset();
        field->setParameter ("track_poly", 1.0f);
        // Which of the two is found first doesn't matter.
        EXPECT_THAT (hear ({ 440.0, 659.3 }), UnorderedElementsAre (69, 76));
        end();
        // Both notes have to end within a single run, since one left behind would hang.
        EXPECT_THAT (hear ({}, 1), ElementsAre (-69, -76));
    }
}

// The field listens to the synthesiser's layer and plays that same synthesiser, here through a
// whole processor.
TEST (ResonanceNotePlayer, makesTheInstrumentsSynthesiserSound)
{
    PlayingProcessor processor (Edition::instrument, spectralTests::rate, 9600);
    ASSERT_TRUE (processor->setLayerSourceWithDefaults (0, { SourceType::synthesiser }));
    const int listener = processor->addLayer();
    ASSERT_TRUE (processor->setLayerSource (listener, { SourceType::layerOutput, 0 }));
    processor.setEngines (listener, { "resonance_field" });
    // Note 75 is 622.25 Hz. The held key 57 is 220 Hz, of which that is no multiple, so a level
    // measured there belongs to the field's note.
    processor.setEngineParameter (listener, 0, "v1_note", 75.0f);
    processor.setEngineParameter (listener, 0, "density", 0.0f); // the field itself is silent

    juce::MidiBuffer key;
    // The key gets no note off, so the field has something to hear throughout.
    key.addEvent (juce::MidiMessage::noteOn (1, 57, 1.0f), 0);
    processor.play (std::vector<float> (9600), key);

    const auto levelOfItsNote = [&] (float playsSynth) {
        processor.setEngineParameter (listener, 0, "play_synth", playsSynth);

        // Four blocks let the note begin, or die away, before it is measured.
        for (int block = 0; block < 4; ++block)
            processor.play();

        return spectralTests::levelAt (processor.play(), 622.25);
    };

    // The two are initialised from left to right, so the level without the note is taken before it
    // has been struck.
    const double without = levelOfItsNote (0.0f), with = levelOfItsNote (1.0f);
    EXPECT_GT (with, 0.01);
    EXPECT_LT (without, 0.1 * with);
    // Measured once more, since switching the option off has to end the note that sounds.
    EXPECT_LT (levelOfItsNote (0.0f), 0.1 * with);
}
