// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/ModulatorState.h"

#include "modulation/ModulationEngine.h"
#include "plugin/services/StateValues.h"
#include "state/StateFormat.h"

namespace halcyne
{

namespace
{
/** The element of each kind, in the order of the engine's modulators. */
constexpr std::array elementTypes { "LFO", "EF", "Macro" };

// Saves the modulators as a tree with one element each and turns such a tree back into pool
// values. An element is found by its type and its index within that kind, which together give the
// modulator's number in the engine. Values are saved in each parameter's own range under its id,
// and become normalised slots again through the modulator's current allocation. Reading changes
// nothing in the engine; it only returns the values.
ParameterValues readValues (const juce::ValueTree& modulator)
{
    ParameterValues values;

    // Children without a numeric value are passed over. Of two with the same name, the last one
    // counts.
    for (const auto& parameter : modulator)
        if (parameter.hasType ("P") && readFloat (parameter["value"]).has_value())
            values[parameter["name"].toString()] = parameter["value"];

    return values;
}
} // namespace

juce::ValueTree writeModulators (const ModulationEngine& modulation, const HostParameters& parameters)
{
    juce::ValueTree modulators (stateFormat::modulators);

    for (int i = 0; i < numModulators; ++i)
    {
        const auto& allocation = modulation.getBinding (i).allocation;
        // With four of each kind, modulator 6 becomes the element "EF" with index 2.
        juce::ValueTree element (elementTypes[(size_t) (i / numModulatorsOfAKind)], { { "index", i % numModulatorsOfAKind } });

        for (size_t p = 0; p < allocation.descriptors.size(); ++p)
        {
            // The pool holds normalised values, so each is brought back to its parameter's range
            // before it is saved.
            const double value = allocation.descriptors[p].fromNormalisedExactly (parameters.poolValue (allocation.start + (int) p));
            element.appendChild (juce::ValueTree ("P", { { "name", allocation.descriptors[p].id }, { "value", value } }), nullptr);
        }

        modulators.appendChild (element, nullptr);
    }

    return modulators;
}

PoolValues readModulators (const juce::ValueTree& modulators, const ModulationEngine& modulation)
{
    PoolValues values;

    for (const auto& element : modulators)
    {
        const auto kind = std::find_if (
            elementTypes.begin(), elementTypes.end(), [&] (const char* type) { return element.hasType (type); });
        const int index = readInt (element["index"], -1);

        // An unknown type or an index out of range would lead to a wrong binding, so the element
        // is skipped and the others are still read.
        if (kind == elementTypes.end() || ! juce::isPositiveAndBelow (index, numModulatorsOfAKind))
            continue;

        // The reverse of the split in writeModulators: "EF" with index 2 gives 1 * 4 + 2 = 6.
        const auto modulator = (int) std::distance (elementTypes.begin(), kind) * numModulatorsOfAKind + index;
        const auto saved = readPoolValues (modulation.getBinding (modulator).allocation, readValues (element));
        values.insert (values.end(), saved.begin(), saved.end());
    }

    return values;
}

} // namespace halcyne
