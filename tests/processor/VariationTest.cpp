// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/variants/Variation.h"
#include "synth/engine/SynthSource.h"
#include "synth/sources/SynthParameterTable.h"
#include "tests/support/PlayingProcessor.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
using Kind = VariantRule::Kind;

// The fixture is built anew for each test and its random seed is fixed, so a test draws the same
// numbers in every run and its counts can be checked against narrow limits.
struct VariationTest : testing::Test
{
    Variation vary (float amount) { return { *processor, rules, amount, random }; }
    const PoolAllocation& synthSlots (int layer = 0) const { return processor->getPatch().getLayer (layer).source.allocation; }
    // This is the raw position in the slot, from 0 to 1, whereas value() gives it in the
    // parameter's own units.
    float travel (const PoolAllocation& allocation, const juce::String& id) const
    {
        return processor->getHostParameters().poolValue (allocation.slotOf (id));
    }
    float value (const PoolAllocation& allocation, const juce::String& id) const
    {
        // Descriptors lie in slot order, so the distance from the start is the index. An unknown
        // id has slot -1, which turns into a huge index, and at() throws.
        return allocation.descriptors.at ((size_t) (allocation.slotOf (id) - allocation.start))
            .fromNormalised (travel (allocation, id));
    }

    std::vector<ModulationRoute> routesInto (const PoolAllocation& allocation) const
    {
        auto routes = processor->getModulation().copyRoutes();
        std::erase_if (routes, [&] (const auto& route) { return ! allocation.contains (route.targetSlot); });
        return routes;
    }

    /** Holds a note until it is heard, and returns its peak: no number at all if a sample was none. */
    float playNote (int mostBlocks)
    {
        juce::MidiBuffer midi;
        // The note of an earlier call may still sound, so it is cut off one sample before the new
        // one starts.
        midi.addEvent (juce::MidiMessage::allSoundOff (1), 0);
        midi.addEvent (juce::MidiMessage::noteOn (1, 57, 0.9f), 1);
        float peak = 0.0f;

        // At least 12 blocks are played if the limit allows. After that the loop goes on only
        // while nothing has been heard, so a loud sound ends early and a slow one gets its time.
        for (int block = 0; block < mostBlocks && (block < 12 || peak < audible); ++block)
        {
            // The exchange hands over the events and leaves an empty buffer behind, so the note
            // starts in the first block only.
            const auto sound = processor.play (std::vector<float> ((size_t) processor.blockSize), std::exchange (midi, {}));

            for (const float sample : std::span (sound.getReadPointer (0), (size_t) sound.getNumSamples()))
                if (! std::isfinite (sample))
                    return sample;

            if (block > 2) // the note before has gone
                peak = std::max (peak, sound.getMagnitude (0, sound.getNumSamples()));
        }

        return peak;
    }

    static constexpr float audible = 0.003f;

    PlayingProcessor processor { Edition::instrument };
    const VariantRules rules = VariantRules::loadVariantRules();
    juce::Random random { 28 };
};
} // namespace

TEST (VariantRulesTest, readsWhatMakesSenseAndLendsOnlyBoundsThatFit)
{
    // The rows mix good and bad input: line ends of both kinds, spaces, quotes, a missing column,
    // a number out of range, swapped bounds and a bound with one side only.
    const VariantRules rules ("a,header,EXCLUDE,,,NO\r\n"
                              "a,short,EXCLUDE,,\n"
                              "a, \"rare\" ,rare:7,,, often \n"
                              "a,seldom,RARE:101,,,Y\n"
                              "a,sparse,SPARSE:1,9,3,Yes\n"
                              "a,half,BOUND,0,,NO\n"
                              "a,decay,BOUND,0,50,NO\n"
                              "b,decay,BOUND,0,30000,YES,\"a note, with a comma\"\n");

    const struct
    {
        const char *engine, *id;
        float maxValue;
        // This is the expected rule. Fields that are not named keep their defaults, so {} stands
        // for a row that has no effect.
        VariantRule rule;
    } cases[] { { "a", "header", 1, {} },
                { "a", "short", 1, {} },
                { "a", "rare", 1, { .rareEvery = 7, .modulationWeight = 4 } },
                { "a", "seldom", 1, { .rareEvery = 5 } },
                { "a", "sparse", 10, { .kind = Kind::sparse, .bounds = juce::Range (3.0f, 9.0f), .modulationWeight = 1 } },
                { "a", "half", 1, {} },
                { "a", "decay", 100, { .kind = Kind::bound, .bounds = juce::Range (0.0f, 50.0f) } },
                { "c", "decay", 100, { .modulationWeight = 1 } },
                { "c", "decay", 30000, { .kind = Kind::bound, .bounds = juce::Range (0.0f, 30000.0f), .modulationWeight = 1 } } };

    for (const auto& c : cases)
        EXPECT_TRUE (rules.find (c.engine, { .id = c.id, .maxValue = c.maxValue }) == c.rule) << c.engine << " " << c.id;
}

TEST_F (VariationTest, everyRowNamesARealParameter)
{
    // The synthesiser's descriptors are copied before the layer gets another source, because its
    // allocation is replaced then.
    std::map<juce::String, std::vector<ParameterDescriptor>> parameters { { "synth", synthSlots().descriptors } };
    processor->setLayerSource (0, { SourceType::particles });
    parameters["particles"] = synthSlots().descriptors;

    for (const auto& info : TransformerRegistry::instance().getInfos())
        parameters[info.id] = TransformerRegistry::instance().createTransformer (info.id, Edition::instrument)->getParameterDescriptors();

    const juce::StringArray onlyLending { "rave", "ronn" }; // there are no such engines
    // The fixed number shows when a row is lost in reading, which the loop below could not notice.
    EXPECT_EQ (rules.getRows().size(), 772u);

    for (const auto& [key, rule] : rules.getRows())
    {
        if (onlyLending.contains (key.first))
            continue;

        // An engine that does not exist gets an empty list here, so its rows fail the check below
        // instead of ending the test.
        const auto& own = parameters[key.first];
        // The small margin in the check below lets a bound without width at the edge of a range
        // count as inside: 0 to 0 would not intersect 0 to 1 otherwise.
        const auto found = std::ranges::find (own, key.second, &ParameterDescriptor::id);
        EXPECT_TRUE (found != own.end()
                     && (! rule.bounds || rule.bounds->intersects ({ found->minValue - 0.001f, found->maxValue + 0.001f })))
            << key.first << " " << key.second;
    }
}

TEST_F (VariationTest, aSynthesiserStaysWithinItsRules)
{
    const auto& allocation = synthSlots();
    const float outputLevel = travel (allocation, "synth_mix_output_level");
    // Both parameters start at the top, outside what is expected below, so the variation has to
    // bring them back and not merely leave them alone.
    processor.set (allocation.slotOf ("synth_osc2_mode"), 1.0f);
    processor.set (allocation.slotOf ("synth_glide"), 1.0f);
    int numGlides = 0, numDelays = 0;
    constexpr int numPresses = 200;

    for (int press = 0; press < numPresses; ++press)
    {
        const float cutoff = travel (allocation, "synth_f1_cutoff"), analog = travel (allocation, "synth_analog");
        // Full and tiny amounts take turns, so the rules must hold for big steps and when hardly
        // anything may move.
        const float amount = press % 2 == 0 ? 1.0f : 0.01f;
        vary (amount).varySynthSource (0);

        const auto model = std::lround (value (allocation, "synth_f1_model")), type = std::lround (value (allocation, "synth_f1_type"));
        const float newCutoff = travel (allocation, "synth_f1_cutoff");
        // The cutoff limits skip models 2 and 4, and model 4 must keep its cutoff as it was. Of
        // the first types, 0 and 1 have the lower limit, 1 and 2 the upper one, and 3 has neither.
        const bool isLimited = model != 2 && model != 4;
        EXPECT_TRUE (model != 4 || juce::exactlyEqual (newCutoff, cutoff));
        EXPECT_TRUE (! isLimited || type > 1 || newCutoff >= 0.3499f) << "by the type that it has now";
        EXPECT_TRUE (! isLimited || type % 3 == 0 || newCutoff <= 0.6201f);

        // The amount is the furthest that a parameter may travel in one press.
        EXPECT_NEAR (travel (allocation, "synth_analog"), analog, amount + 1.0e-5f);
        // The middle and the tolerance stand for a range from 30 to 65, with a little room for
        // rounding.
        EXPECT_NEAR (value (allocation, "synth_mix_osc3_level"), 47.5f, 17.501f);
        EXPECT_LE (value (allocation, "synth_glide"), 99.01f);
        EXPECT_NE (std::lround (value (allocation, "synth_filter_order")), 1);
        EXPECT_EQ (value (allocation, "synth_osc2_mode"), 0.0f);
        EXPECT_EQ (travel (allocation, "synth_mix_output_level"), outputLevel);
        numGlides += value (allocation, "synth_glide") > 0.0f;
        numDelays += value (allocation, "synth_venv_delay") > 0.0f;
        EXPECT_LE (value (allocation, "synth_venv_delay"), 20.01f);

        std::set<int> targets;

        for (const auto& route : routesInto (allocation))
        {
            EXPECT_EQ (route.sourceKind, ModulationKind::voice);
            // A bipolar route may go from -0.25 to 0.25, and any other from 0 to 0.5.
            EXPECT_NEAR (route.depth, route.bipolar ? 0.0f : 0.25f, 0.25f);
            // Inserting fails for a slot that is in the set already, so two routes into the same
            // parameter are caught.
            EXPECT_TRUE (targets.insert (route.targetSlot).second);
        }

        // The number stays the same press after press, so the routes of the press before must have
        // been replaced and not added to.
        EXPECT_EQ (targets.size(), press % 2 == 0 ? 8u : 5u);
    }

    // One press in five should glide, so about 40 of 200, and one in twelve should have a delay,
    // so about 16. The tolerance allows for chance.
    EXPECT_NEAR (numGlides, numPresses / 5, 20);
    EXPECT_NEAR (numDelays, numPresses / 12, 13) << "the next press takes it away again";
}

TEST_F (VariationTest, anEngineFollowsItsOwnRowsAndNothingElseMoves)
{
    processor.setEngines (0, { "nightsky", "lpf" });
    const auto reverb = processor->getEngineParamRun (0, 0), filter = processor->getEngineParamRun (0, 1);
    auto& modulation = processor->getModulation();
    // One route leads into the engine to be varied and one into its neighbour. The first must give
    // way to new routes, and the second must survive.
    modulation.addRoute ({ .sourceKind = ModulationKind::macro, .targetSlot = reverb.slotOf ("size"), .depth = 1.0f });
    modulation.addRoute ({ .sourceKind = ModulationKind::macro, .targetSlot = filter.start, .depth = 1.0f });

    const auto readOthers = [&] {
        std::vector<float> values;

        // The modulators' own parameters are left out because the new routes may need them set, as
        // the check of the follower's source below shows.
        for (int slot = 0; slot < numPoolSlots; ++slot)
            if (! reverb.contains (slot) && ! modulation.isModulatorParameterSlot (slot))
                values.push_back (processor->getHostParameters().poolValue (slot));

        return values;
    };

    const auto others = readOthers();

    for (int press = 0; press < 20; ++press)
    {
        vary (0.25f).varyEffectEngine (0, 0);
        EXPECT_LE (value (reverb, "decay"), 50.01f);
        EXPECT_EQ (routesInto (reverb).size(), 6u);

        for (const auto& route : routesInto (reverb))
            EXPECT_TRUE (route.sourceKind == ModulationKind::lfo
                         || (route.sourceKind == ModulationKind::envelopeFollower
                             && value (modulation.getBinding (4 + route.sourceIndex).allocation, "source") == 1.0f));
    }

    // The values are compared exactly, since a slot that is not touched has no reason to differ
    // even by rounding.
    EXPECT_EQ (readOthers(), others);
    EXPECT_EQ (routesInto (filter).size(), 1u);
}

/** A resonance field that rings for half a minute gathers a chord up to its ceiling. */
TEST_F (VariationTest, aResonanceFieldRingsForTwoSecondsAtMost)
{
    processor.setEngines (0, { "resonance_field" });

    for (int press = 0; press < 20; ++press)
    {
        vary (1.0f).varyEffectEngine (0, 0);
        // The parameter is in milliseconds, and the extra tenth allows for rounding on the way
        // through the slot.
        EXPECT_LE (value (processor->getEngineParamRun (0, 0), "decay"), 2000.1f);
    }
}

TEST_F (VariationTest, eachSynthesiserGetsWavesOfItsOwn)
{
    // The new layer gets index 1, so there are two synthesisers to compare below.
    ASSERT_TRUE (processor->setLayerSourceWithDefaults (processor->addLayer(), { SourceType::synthesiser }));
    std::set<juce::String> waves[2];

    for (int press = 0; press < 10; ++press)
    {
        vary (0.25f).varyEverything();

        for (const int layer : { 0, 1 })
        {
            const auto name = dynamic_cast<SynthSource&> (*processor->getPatch().getLayer (layer).source.object).getOscWaveTableName (0);
            // Only wave 8 plays a wave table, so a name must be there with that wave and with no
            // other.
            EXPECT_EQ (name.isNotEmpty(), value (synthSlots (layer), "synth_osc1_wave") == 8.0f);
            // Name and wave number together form the key, so different tables count as different
            // waves although they share number 8.
            waves[layer].insert (name + juce::String (value (synthSlots (layer), "synth_osc1_wave")));
        }
    }

    // Checking the smaller set covers both layers: each must have had at least three different
    // waves in ten presses.
    EXPECT_GT (std::min (waves[0].size(), waves[1].size()), 2u);
}

TEST_F (VariationTest, nearlyAllVariantsOfASynthesiserAreHeard)
{
    constexpr int numPresses = 30;
    int numHeard = 0;

    for (int press = 0; press < numPresses; ++press)
    {
        // Each press starts from the initial patch. Otherwise the changes would add up, and one
        // silent variant could lead to the next.
        processor->resetToInit();
        vary (press % 2 == 0 ? 0.25f : 1.0f).varySynthSource (0);
        const float peak = playNote (200);
        ASSERT_TRUE (std::isfinite (peak));
        numHeard += peak >= audible;
    }

    // At least 24 of the 30 must be heard.
    EXPECT_GE (numHeard, numPresses * 8 / 10) << "a few wait for a delayed envelope, or filter away their own sound";
}

TEST_F (VariationTest, variantsOfEveryEngineStayFinite)
{
    for (const auto& info : TransformerRegistry::instance().getInfos())
    {
        processor.setEngines (0, { info.id });

        // The second press starts from the result of the first, so it gets further away from the
        // defaults.
        for (int press = 0; press < 2; ++press)
        {
            vary (1.0f).varyEffectEngine (0, 0);
            // Eight blocks are fewer than the twelve that playNote plays at least, so all eight
            // are played however loud the sound is.
            EXPECT_TRUE (std::isfinite (playNote (8))) << info.id;
        }
    }
}
