// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/whole/FullPatch.h"

#include "engines/dynamics/neural/NeuralAmpTransformer.h"
#include "engines/dynamics/tape/TapeSimTransformer.h"
#include "engines/reverbs/convolver/ConvolveTransformer.h"
#include "plugin/transformer/TransformerCatalogue.h"
#include "synth/engine/sequencers/StepSequencers.h"
#include "synth/engine/SynthSource.h"
#include "synth/sources/particles/ParticleTables.h"
#include "synth/sources/sampler/SamplePlayer.h"
#include "synth/sources/wavetables/NoteNames.h"
#include "synth/sources/wavetables/WaveTableFolders.h"
#include "tests/support/NeuralModels.h"
#include "tests/support/TestSignals.h"
#include "tests/support/WaveTableFiles.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Makes patches that fill the parameter pool, for tests that need everything in use at once. A
// plan names the layers, Materials writes the files that go into them, and a Builder turns both
// into edits of a processor. Its steps depend on one another: engines are spread over layers that
// must exist, sources are equipped once the engines have taken their room, and knobs and routes
// come last because they go through whatever has been allocated by then. A random generator with a
// fixed seed makes each run repeat the same patch.
std::vector<FullPatch> FullPatch::all()
{
    using enum SourceType;

    return {
        { "twoSynthesisers", Edition::instrument, { { synthesiser }, { synthesiser }, { synthOscillator, 0, 1 } } },
        { "instrument",
          Edition::instrument,
          { { sample }, { particles }, { noise }, { layerOutput, 0 }, { sample }, { particles }, { sample }, { layerOutput, 1 } } },
        { "effect",
          Edition::effect,
          { { pluginInput }, { sample }, { noise }, { particles }, { particles }, { layerOutput, 7 }, { sample }, { particles } } },
    };
}

// Members are initialised in the order of their declaration, so the sample must stay declared
// before the model, which is put into the sample's folder.
Materials::Materials()
    : sample ("Tone.wav", signals::sine (261.63, 44100.0, 20000), 44100.0),
      response ("Room.wav", signals::noise (3000), 44100.0),
      model (sample.folder.getChildFile ("Amp.nam")),
      waveTable (getUserWaveTableFolder().getChildFile ("Mine/Sines.wav"))
{
    model.replaceWithText (neuralModels::lstm (1, 3));
    writeWaveTable (waveTable, makeSineFrames (2));
    // Placed beside the other table, so that the destructor's removal of their folder takes both.
    writeWaveTable (waveTable.getSiblingFile ("Particles.wav"), makeSineFrames (1, 3));
}

Materials::~Materials()
{
    waveTable.getParentDirectory().deleteRecursively();
}

namespace
{
class Builder
{
public:
    Builder (TransformerProcessor& p, const Materials& m) : processor (p), materials (m) {}

    void addLayers (const std::vector<LayerSource>& sources)
    {
        // A failed assertion returns from this function, so a processor that refuses another layer
        // cannot keep the loop going. The builder's later steps still run.
        while (processor.getNumLayers() < (int) sources.size())
            ASSERT_GE (processor.addLayer(), 0);

        for (int i = (int) sources.size(); --i >= 0;) // a new layer's sample may be in the way of a synthesiser
            EXPECT_TRUE (processor.setLayerSourceWithDefaults (i, sources[(size_t) i])) << i;

        // Each layer gets values of its own, so that layers which changed places would show: the
        // first has level 30 and pan 20, the eighth 37 and 76.
        for (int i = 0; i < processor.getNumLayers(); ++i)
        {
            *processor.getHostParameters().layer (i).outputLevel = 30.0f + (float) i;
            *processor.getHostParameters().layer (i).pan = 20.0f + 8.0f * (float) i;
        }
    }

    void addEngines()
    {
        // The layer is carried over into the second round, which goes on where the first one
        // stopped.
        for (int round = 0, layer = 0; round < 2; ++round)
        {
            std::vector<std::pair<int, int>> added;

            // A type that no longer fits is passed over, and the next is tried on the same layer.
            // For one that fits, the exchange yields the layer it went to and moves on: with three
            // layers 0, 1, 2 and 0 again.
            for (const auto& type : transformerCatalogue)
                if (const int slot = processor.addEngine (layer, type.id); slot >= 0)
                    added.emplace_back (std::exchange (layer, (layer + 1) % processor.getNumLayers()), slot);

            for (const auto& [itsLayer, slot] : added) // only now, or samples would take the room of the last types
                equipEngine (itsLayer, slot);
        }

        // A gap and another order, so that a patch that was merely built anew would have its allocations elsewhere.
        processor.removeEngine (0, 0);
        processor.moveEngine (1, 0, 1);
    }

    void equipSources()
    {
        for (int i = 0; i < processor.getNumLayers(); ++i)
        {
            const auto& source = processor.getPatch().getLayer (i).source;

            // They wait for notes also in the effect: a convolver follows them, whose response is shaped by an LFO, and
            // changes to that come with the runs of a bounce, which other block sizes cut elsewhere.
            if (source.from.type == SourceType::particles)
                set (source.allocation, "track", 1.0f);

            // Only the second layer's synthesiser is sequenced, so a patch with two has one that
            // plays by its sequencer and one that follows the notes alone.
            if (auto* synth = dynamic_cast<SynthSource*> (source.object.get()))
                equipSynthesiser (*synth, source.allocation, i == 1);
            else if (source.from.type == SourceType::particles && i == 1)
                set (source.allocation, "table", (float) numBuiltInParticleTables);
            else
                loadSample (source.object.get());
        }
    }

    /** Every knob leaves its default by a little, and some follow a source. */
    void turnKnobsAndAddRoutes()
    {
        auto& modulation = processor.getModulation();

        for (int lfo = 0; lfo < numModulatorsOfAKind; ++lfo)
            set (modulation.getBinding (lfo).allocation, "retrig", 1.0f);

        // The list of allocations must not change during this walk, so nothing in the loop may add
        // or remove an engine or a source.
        for (const auto& allocation : processor.getPatch().getAllocator().allocations)
        {
            for (int i = 0; i < allocation.count; ++i)
            {
                // A small nudge means nothing to a stepped knob, and one that cannot be modulated
                // is no target for a route.
                if (const auto& knob = allocation.descriptors[(size_t) i]; knob.isStepped() || ! knob.modulatable)
                    continue;

                auto& parameter = processor.getHostParameters().pool (allocation.start + i);
                // Goes towards the middle by less than 5% of the distance, so the result stays
                // within 0 to 1: a knob at 1 ends above 0.975, one at 0 below 0.025, and one at
                // 0.5 stays.
                parameter.setValueNotifyingHost (parameter.get() + (0.5f - parameter.get()) * 0.05f * random.nextFloat());

                // About one knob in eight gets a route. The kind is drawn as a number, so this
                // relies on the order of the enumeration, whose fourth kind is used in instruments
                // only. Initialisers in braces are evaluated from left to right, which keeps the
                // draws in the same order with every compiler.
                if (random.nextInt (8) == 0)
                    modulation.addRoute ({ .sourceKind = (ModulationKind) random.nextInt (processor.isInstrument() ? 4 : 3),
                                           .sourceIndex = random.nextInt (numModulatorsOfAKind),
                                           .targetSlot = allocation.start + i,
                                           .depth = 0.05f * random.nextFloat(),
                                           .viaKind = random.nextBool() ? ModulationKind::smooth : ModulationKind::none,
                                           .viaAmount = 0.25f });
            }
        }
    }

private:
    void set (const PoolAllocation& allocation, const juce::String& id, float value)
    {
        // The value comes in the knob's own units, and its descriptor converts it. Descriptors
        // count from the start of the run: with a start of 40, slot 43 has descriptor 3. The
        // assertion returns before an unknown id could be used as an index.
        const int slot = allocation.slotOf (id);
        ASSERT_GE (slot, 0) << id;
        processor.getHostParameters().pool (slot).setValueNotifyingHost (
            allocation.descriptors[(size_t) (slot - allocation.start)].toNormalised (value));
    }

    void loadSample (AudioSource* source) const
    {
        // Sources that play no sample, such as noise or another layer's output, fail the cast and
        // are left as they are.
        if (auto* player = dynamic_cast<SamplePlayer*> (source))
        {
            EXPECT_TRUE (player->loadSampleFile (materials.sample.file, processor.getSampleRate()).ok());
        }
    }

    void equipEngine (int layer, int slot)
    {
        auto* engine = processor.getEngine (layer, slot);

        if (auto* convolver = dynamic_cast<ConvolveTransformer*> (engine))
        {
            EXPECT_TRUE (convolver->loadImpulseResponse (materials.response.file));
        }
        else if (auto* amp = dynamic_cast<NeuralAmpTransformer*> (engine))
        {
            EXPECT_TRUE (amp->getModelSlot().loadModel (materials.model).wasOk());
        }
        else if (auto* tape = dynamic_cast<TapeSimTransformer*> (engine))
        {
            EXPECT_TRUE (tape->getModelSlot().loadModel (materials.model).wasOk());
        }
        else if (engine->acceptsModifierSource())
        {
            // The first modifier and every fourth after it listen to the next layer, the others to
            // a sample of their own. When there is no room for a sample source, that engine falls
            // back to the layer as well. The count goes up in either case.
            if (numModifiers++ % 4 != 0 && processor.setEngineModifierSource (layer, slot, ModifierType::sample))
                loadSample (processor.getPatch().findSlot (layer, slot)->modifier.sample.get());
            else
                processor.setEngineModifierLayer (layer, slot, (layer + 1) % processor.getNumLayers());
        }
    }

    void equipSynthesiser (SynthSource& synth, const PoolAllocation& allocation, bool isSequenced)
    {
        synth.setOscWaveTableName (0, materials.waveTable.getRelativePathFrom (getUserWaveTableFolder()));
        // The index is found only if the table lies in the user's folder under this relative path,
        // so Materials must still be alive.
        EXPECT_GE (synth.getOscWaveTableIndex (0), 0);

        const juce::String name ("Tone A2.wav");
        const auto tone = signals::sine (220.0, 44100.0, 12000);
        synth.setOscGrainSample (1,
                                 { tone.getReadPointer (0), tone.getReadPointer (0) + tone.getNumSamples() },
                                 {},
                                 44100.0,
                                 noteFrequencyFromName (name),
                                 name);
        // Parameter ids count oscillators from 1 and the methods from 0, so this is the oscillator
        // that has just received the grain sample.
        set (allocation, "synth_osc2_mode", (float) (isSequenced ? OscMode::partials : OscMode::granular));

        // Both synthesisers get the edited sequence, though only one enables it, so a patch also
        // has to keep settings that are not heard.
        synth.getSequencers().getSlot (1).editPending (
            [&] (SequencerState& sequence) {
                sequence.enabled = isSequenced;
                sequence.stepBeats = 0.125f;
                sequence.arpStyle = ArpStyle::upDown;
                sequence.lanes[pitchLane].steps[1].octave = 1;
            });

        EXPECT_TRUE (synth.setZidurazeTheme ("4;7;0,2,36,0.8;0.5,1,72,0.7;2,1,76,0.6"));
        // Aimed at the first oscillator, the one that reads the user's wavetable.
        processor.getModulation().addRoute (
            { .sourceKind = ModulationKind::voice, .targetSlot = allocation.slotOf ("synth_osc1_pos"), .depth = 0.5f });
    }

    // Held by reference only, so both must outlive the builder.
    TransformerProcessor& processor;
    const Materials& materials;
    // Each draw depends on all those before it, so a knob added anywhere changes the values and
    // routes of the knobs that come after it.
    juce::Random random { 1 };
    int numModifiers = 0;
};
} // namespace

void buildFullPatch (TransformerProcessor& processor, const FullPatch& plan, const Materials& materials)
{
    Builder builder (processor, materials);
    builder.addLayers (plan.layers);
    builder.addEngines();
    builder.equipSources();
    builder.turnKnobsAndAddRoutes();
}
