// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/ModulatorState.h"

#include "modulation/ModulationEngine.h"
#include "state/StateFormat.h"
#include "state/StateValues.h"

namespace halcyne
{

namespace
{
/** The element of each kind, in the order of the engine's modulators. */
constexpr std::array elementTypes { "LFO", "EF", "Macro" };

void readValues (const juce::ValueTree& modulator, const PoolAllocation& run, std::vector<SlotValue>& values)
{
    for (const auto& parameter : modulator)
    {
        const int slot = parameter.hasType ("P") ? run.slotOf (parameter["name"].toString()) : -1;
        const auto value = readFloat (parameter["value"]);

        if (slot >= 0 && value.has_value())
            values.push_back ({ slot, run.descriptors[(size_t) (slot - run.start)].toNormalised (*value) });
    }
}
} // namespace

juce::ValueTree writeModulators (const ModulationEngine& modulation, const HostParameters& parameters)
{
    juce::ValueTree modulators (stateFormat::modulators);

    for (int i = 0; i < numModulators; ++i)
    {
        const auto& run = modulation.getBinding (i).run;
        juce::ValueTree element (elementTypes[(size_t) (i / numModulatorsOfAKind)], { { "index", i % numModulatorsOfAKind } });

        for (size_t p = 0; p < run.descriptors.size(); ++p)
        {
            const double value = run.descriptors[p].fromNormalised (parameters.poolValue (run.start + (int) p));
            element.appendChild (juce::ValueTree ("P", { { "name", run.descriptors[p].id }, { "value", value } }), nullptr);
        }

        modulators.appendChild (element, nullptr);
    }

    return modulators;
}

std::vector<SlotValue> readModulators (const juce::ValueTree& modulators, const ModulationEngine& modulation)
{
    std::vector<SlotValue> values;

    for (size_t kind = 0; kind < elementTypes.size(); ++kind)
        for (const auto& element : modulators)
            if (const int index = readInt (element["index"], -1);
                element.hasType (elementTypes[kind]) && juce::isPositiveAndBelow (index, numModulatorsOfAKind))
                readValues (element, modulation.getBinding ((int) kind * numModulatorsOfAKind + index).run, values);

    return values;
}

} // namespace halcyne
