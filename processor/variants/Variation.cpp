// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/variants/Variation.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/filters/SynthFilterCoefficients.h"
#include "synth/engine/SynthSource.h"
#include "synth/sources/wavetables/BasicShapes.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"

#include <numeric>

namespace halcyne
{

namespace
{
// Stands for the engine's id when rules are looked up, and so must match the table's engine
// column.
constexpr auto synthId = "synth";

/** In the order of SynthFilterModel. The comb, the shifter and the vowels would soon tire. */
constexpr std::array filterModelWeights { 1.0f, 1.0f, 0.2f, 1.0f, 0.1f, 0.5f };

/** Of the knob's travel: a low-pass below the one, or a high-pass above the other, lets little of a note through. */
constexpr float lowestCutoff = 0.35f, highestCutoff = 0.62f;

// In the parameter's own unit; drawValue() normalises them.
constexpr float inSeries = 0.0f, inParallel = 2.0f;
constexpr int basicShapeEvery = 5; // the other waves come from the library

// The amount picks between the two: 0.01 gives 5, 0.5 gives 5 + round (1.5) = 7, and 1 gives 8.
constexpr int fewestRoutes = 5, mostRoutes = 8;
// A one-way route gets a depth from 0 to 0.5, a bipolar one from -0.25 to 0.25.
constexpr float widestDepth = 0.5f;

using Voice = PerVoiceModSource;
constexpr std::array voiceSources { Voice::lfo1, Voice::lfo2, Voice::filterEnv, Voice::vcaEnv, Voice::lfo3,
                                    Voice::lfo4, Voice::env3, Voice::env4, Voice::velocity, Voice::polyPressure };
} // namespace

/** The next values of an allocation, 0..1, before any of them is heard. */
class Variation::Draft
{
public:
    // Copies the values but only refers to the allocation, which must therefore outlive the draft.
    Draft (const PoolAllocation& slotsToVary, const HostParameters& parameters) : allocation (slotsToVary)
    {
        for (int i = 0; i < (int) allocation.descriptors.size(); ++i)
            values.push_back (parameters.poolValue (allocation.start + i));
    }

    // The reference stays good while the draft lives, as the vector doesn't grow after
    // construction; varyFilter() relies on this.
    float& operator[] (const juce::String& id) { return values[indexOf (id)]; }

    // Rounds, because a choice that has been through 0..1 may come back as 2.9999 instead of 3.
    int getChoice (const juce::String& id) const
    {
        return (int) std::lround (allocation.descriptors[indexOf (id)].fromNormalised (values[indexOf (id)]));
    }
    void setChoice (const juce::String& id, int choice)
    {
        (*this)[id] = allocation.descriptors[indexOf (id)].toNormalised ((float) choice);
    }

    const PoolAllocation& allocation;
    std::vector<float> values;

private:
    // The id must belong to this allocation, which the assertion checks in debug builds. Slots
    // count through the whole pool and the values from 0: with a start of 40, slot 42 is value 2.
    size_t indexOf (const juce::String& id) const
    {
        jassert (allocation.slotOf (id) >= 0);
        return (size_t) (allocation.slotOf (id) - allocation.start);
    }
};

Variation::Variation (TransformerProcessor& p, const VariantRules& r, float amountToUse, juce::Random& chance)
    : processor (p), rules (r), amount (juce::jlimit (0.01f, 1.0f, amountToUse)), random (chance)
{
}

// Draws all values first, sets them together, and then renews the routes to this engine. An empty
// place, or an engine without parameters, is left alone.
void Variation::varyEffectEngine (int layer, int slot)
{
    const PatchEdit edit (processor.getNotifier());
    const auto* place = processor.getPatch().findSlot (layer, slot);

    if (place == nullptr || ! place->parameterSlots.isValid())
        return;

    const auto engine = place->engine->getId();
    apply (varyParameters (engine, place->parameterSlots));
    replaceRoutes (engine, place->parameterSlots, &Variation::drawModulator);
}

// The order counts: varyParameters() draws the filters' models and types, varyFilter() then fits
// each cutoff to them, and only apply() makes the draft heard. Layers with another source are left
// alone.
void Variation::varySynthSource (int layer)
{
    const PatchEdit edit (processor.getNotifier());

    if (! processor.getPatch().hasLayer (layer))
        return;

    const auto& source = processor.getPatch().getLayer (layer).source;
    auto* synth = dynamic_cast<SynthSource*> (source.object.get());

    if (synth == nullptr || ! source.allocation.isValid())
        return;

    auto draft = varyParameters (synthId, source.allocation);

    for (int filter = 0; filter < numSynthFilters; ++filter)
        varyFilter (draft, "synth_f" + juce::String (filter + 1));

    for (int oscillator = 0; oscillator < numSynthOscillators; ++oscillator)
        varyWave (draft, *synth, oscillator);

    apply (draft);
    replaceRoutes (synthId, source.allocation, &Variation::drawVoiceSource);
}

// Holds one edit around all the layers, while each call below opens its own inside it, so edits
// must be able to nest.
void Variation::varyEverything()
{
    const PatchEdit edit (processor.getNotifier());

    for (int layer = 0; layer < processor.getNumLayers(); ++layer)
    {
        varySynthSource (layer);

        for (int slot = 0; slot < processor.getNumEngines (layer); ++slot)
            varyEffectEngine (layer, slot);
    }
}

//==============================================================================
Variation::Draft Variation::varyParameters (const juce::String& engine, const PoolAllocation& allocation)
{
    // Works on a copy; the live parameters don't change until apply().
    Draft draft (allocation, processor.getHostParameters());

    for (size_t i = 0; i < draft.values.size(); ++i)
        if (const auto value = drawValue (allocation.descriptors[i], rules.find (engine, allocation.descriptors[i]), draft.values[i]))
            draft.values[i] = *value;

    return draft;
}

/** 0..1, or nothing where the parameter stays as it is. */
std::optional<float> Variation::drawValue (const ParameterDescriptor& parameter, const VariantRule& rule, float current)
{
    // Needs bounds: readRule() sees to that for the bound kind, and the sparse case asks first.
    // Within 2..6, a draw of 0.4 gives 3.6, or 4 if the parameter is stepped.
    const auto withinBounds = [&] {
        const float value = rule.bounds->getStart() + rule.bounds->getLength() * random.nextFloat();
        return parameter.toNormalised (parameter.isStepped() ? std::round (value) : value);
    };

    // Applies to every kind. With rareEvery at 1 the draw can only be 0, so the parameter is never
    // passed over here.
    if (random.nextInt (rule.rareEvery) != 0)
        return {};

    switch (rule.kind)
    {
        case VariantRule::Kind::exclude:
        case VariantRule::Kind::cutoff: // waits until its filter's type is known
            return {};

        case VariantRule::Kind::sparse:
            // Goes to the default, not to the current value, both when the draw fails and when
            // there are no bounds. At 1 in 8, seven of eight variants get the default.
            return random.nextInt (rule.sparseEvery) == 0 && rule.bounds.has_value() ? withinBounds() : parameter.defaultNormalised();

        case VariantRule::Kind::bound:
            return withinBounds();

        case VariantRule::Kind::weight:
            return parameter.toNormalised (drawFilterModel());

        case VariantRule::Kind::choice:
            return parameter.toNormalised (random.nextBool() ? inSeries : inParallel);

        case VariantRule::Kind::vary:
            break;
    }

    // Anything but a choice moves from where it is; a choice has no nearness between its entries,
    // so it is drawn anew below.
    if (! parameter.isChoice)
        return stray (current);

    // Without names the range tells the number: 1..4 makes four choices, and drawing 0..3 on top
    // of the minimum reaches each of them.
    const int numChoices = parameter.choices.empty() ? (int) (parameter.maxValue - parameter.minValue) + 1 : (int) parameter.choices.size();
    return parameter.toNormalised (parameter.minValue + (float) random.nextInt (juce::jmax (1, numChoices)));
}

float Variation::drawFilterModel()
{
    float lot = random.nextFloat() * std::accumulate (filterModelWeights.begin(), filterModelWeights.end(), 0.0f);

    for (size_t model = 0; model < filterModelWeights.size(); ++model)
        if ((lot -= filterModelWeights[model]) <= 0.0f)
            return (float) model;

    // Reached only if rounding leaves a trace of the lot after the last weight.
    return 0.0f;
}

/** It bounces off the ends of the travel, or knobs would gather there. */
float Variation::stray (float from)
{
    // From 0.1 a step of -0.4 gives -0.3 and so 0.3; from 0.9 a step of 0.3 gives 1.2 and so 0.8.
    // One reflection at each end is enough because the amount is at most 1.
    const float to = std::abs (from + (2.0f * random.nextFloat() - 1.0f) * amount);
    return to > 1.0f ? 2.0f - to : to;
}

// Reads the model and type from the draft, so it must run after varyParameters(). It sets the
// cutoff, which the cutoff rule had left where it was.
void Variation::varyFilter (Draft& draft, const juce::String& prefix)
{
    using enum SynthFilterType;
    const auto model = (SynthFilterModel) draft.getChoice (prefix + "_model");

    // Leaves before the cutoff is touched, so for this model it stays as drafted.
    if (model == SynthFilterModel::shift)
        return;

    // Must come before the type is read below, or the limits would be worked out for a type that
    // is about to be replaced.
    if (model == SynthFilterModel::zdf && draft.getChoice (prefix + "_type") == (int) multi) // which it doesn't have
        draft.setChoice (prefix + "_type", (int) lowPass);

    const auto type = (SynthFilterType) draft.getChoice (prefix + "_type");
    // The pole counts matter for the multi type only; for others they may hold any value and are
    // ignored.
    const auto hasPoles = [&] (const char* suffix) { return type == multi && draft.getChoice (prefix + suffix) > 0; };
    const bool cutsHighs = type == lowPass || type == bandPass || model == SynthFilterModel::lpg || hasPoles ("_lp_poles");
    const bool cutsLows = type == highPass || type == bandPass || hasPoles ("_hp_poles");

    auto& cutoff = draft[prefix + "_cutoff"];
    cutoff = stray (cutoff);

    // A low-pass strayed to 0.2 is raised to 0.35, a high-pass at 0.8 lowered to 0.62, and a
    // band-pass kept between the two. The comb keeps whatever stray() gave.
    if (model != SynthFilterModel::comb)
        cutoff = juce::jlimit (cutsHighs ? lowestCutoff : 0.0f, cutsLows ? highestCutoff : 1.0f, cutoff);
}

void Variation::varyWave (Draft& draft, SynthSource& synth, int oscillator)
{
    auto& library = synth.getWaveTableLibrary();
    const int numTables = library.getNumTables();
    // The count is tested first, because nextInt() must not be given 0. An empty library therefore
    // leads to the basic shapes.
    const bool takesTable = numTables > 0 && random.nextInt (basicShapeEvery) != 0;
    const auto table = takesTable ? library.getEntry (random.nextInt (numTables)) : std::nullopt;
    const auto prefix = "synth_osc" + juce::String (oscillator + 1);

    draft.setChoice (prefix + "_mode", (int) OscMode::wavetable);
    // The choice after the last basic shape stands for the library's table. Should the library
    // return no entry, a basic shape is drawn instead, so the choice and the name set below agree.
    draft.setChoice (prefix + "_wave", table.has_value() ? numBasicShapes : random.nextInt (numBasicShapes));
    // Goes to the synthesiser at once, not into the draft, as the name isn't a pool value.
    synth.setOscWaveTableName (oscillator, table.has_value() ? table->relativePath : juce::String());
}

/** All at once, so that no block plays the new filter at the old cutoff. */
void Variation::apply (const Draft& draft)
{
    const juce::ScopedLock audioLock (processor.getCallbackLock());

    // Sets only what differs, so parameters that the rules left alone cause no notification.
    for (size_t i = 0; i < draft.values.size(); ++i)
        if (auto& parameter = processor.getHostParameters().pool (draft.allocation.start + (int) i);
            ! juce::exactlyEqual (parameter.get(), draft.values[i]))
            processor.getNotifier().setParameter (parameter, draft.values[i]);
}

//==============================================================================
void Variation::replaceRoutes (const juce::String& engine, const PoolAllocation& allocation, ModulationRoute (Variation::*drawSource)())
{
    auto& modulation = processor.getModulation();
    // Done before anything is drawn, so the old routes go even when no knob here may take a new
    // one.
    modulation.removeRoutesInSlotRange (allocation.start, allocation.count);
    std::vector<int> lots;

    // A route to a knob that takes none could be neither seen nor removed there.
    for (size_t i = 0; i < allocation.descriptors.size(); ++i)
        if (allocation.descriptors[i].modulatable)
            lots.insert (lots.end(), (size_t) rules.find (engine, allocation.descriptors[i]).modulationWeight, allocation.start + (int) i);

    // Ends early when the knobs run out: with three that can be modulated, there are three routes
    // at most.
    for (auto toGo = fewestRoutes + std::lround ((mostRoutes - fewestRoutes) * amount); toGo > 0 && ! lots.empty(); --toGo)
    {
        auto route = (this->*drawSource)();
        // A slot stands in the list as often as its weight says: of two knobs with weights 4 and
        // 1, the first is drawn four times in five.
        route.targetSlot = lots[(size_t) random.nextInt ((int) lots.size())];
        route.bipolar = random.nextBool();
        route.depth = widestDepth * (random.nextFloat() - (route.bipolar ? 0.5f : 0.0f));
        route.viaIndex = -1;

        // Removes all lots of this knob, not just the one drawn, so that no knob gets two of the
        // new routes.
        std::erase (lots, route.targetSlot);
        modulation.addRoute (route);
    }
}

// Every source is equally likely, and one may be drawn for several routes.
ModulationRoute Variation::drawVoiceSource()
{
    return { .sourceKind = ModulationKind::voice, .sourceIndex = (int) voiceSources[(size_t) random.nextInt ((int) voiceSources.size())] };
}

// Gives an LFO or an envelope follower with even odds. Drawing a follower also changes that
// follower's source parameter straight away, which reaches any other route that uses it.
ModulationRoute Variation::drawModulator()
{
    const int index = random.nextInt (numModulatorsOfAKind);

    if (random.nextBool())
        return { .sourceKind = ModulationKind::lfo, .sourceIndex = index };

    // At the input of an instrument a follower would hear nothing.
    constexpr int firstLayer = EnvelopeFollower::inputSource + 1, source = (int) EnvelopeFollower::Parameter::source;
    // The followers' bindings come after those of the LFOs, hence the offset.
    const auto& allocation = processor.getModulation().getBinding (numModulatorsOfAKind + index).allocation;
    processor.getNotifier().setParameter (processor.getHostParameters().pool (allocation.start + source),
                                          allocation.descriptors[source].toNormalised (firstLayer));

    return { .sourceKind = ModulationKind::envelopeFollower, .sourceIndex = index };
}

} // namespace halcyne
