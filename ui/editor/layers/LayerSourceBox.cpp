// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/LayerSourceBox.h"

#include "processor/TransformerProcessor.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Turns each source a layer can have into a combo box item id and back, and fills the box with
// what one layer may choose. Kinds with a single entry have small fixed ids, layer outputs start
// at 100 and oscillators at 200, so a layer index has to stay below 100 for the ranges to remain
// apart. Filling goes from the processor through idOf to the selection, silently; a user's choice
// goes back through sourceOf to onSourceChosen.
constexpr int firstLayerId = 100;
constexpr int firstOscillatorId = 200;
constexpr int numOscillators = 3;

struct Item
{
    SourceType type;
    // Must be above 0 and below firstLayerId. The order in the menu is that of the table, not of
    // the ids: 6 stands before 5.
    int id;
    const char* text;
};

// clang-format off
constexpr Item items[] { { SourceType::pluginInput, 1, "Plugin Audio" }, { SourceType::sidechain, 2, "Sidechain" },
                         { SourceType::sample, 3, "Sample" },            { SourceType::noise, 4, "Noise" },
                         { SourceType::particles, 6, "Particles" },      { SourceType::synthesiser, 5, "Synth" } };
// clang-format on

int idOf (const LayerSource& source) noexcept
{
    if (source.type == SourceType::layerOutput)
        return firstLayerId + source.layer;

    // Oscillator 1 of layer 2 becomes 200 + 3 * 2 + 1 = 207; sourceOf gets them back as 7 / 3 = 2
    // and 7 % 3 = 1.
    if (source.type == SourceType::synthOscillator)
        return firstOscillatorId + numOscillators * source.layer + source.oscillator;

    const auto found = std::find_if (std::begin (items), std::end (items), [&] (const Item& i) { return i.type == source.type; });
    // A combo box takes 0 as nothing selected, so no item may use it.
    return found != std::end (items) ? found->id : 0;
}

LayerSource sourceOf (int id) noexcept
{
    // The highest range is tested first, as an oscillator's id would pass the test for layers too.
    if (id >= firstOscillatorId)
        return { SourceType::synthOscillator, (id - firstOscillatorId) / numOscillators, (id - firstOscillatorId) % numOscillators };

    if (id >= firstLayerId)
        return { SourceType::layerOutput, id - firstLayerId };

    const auto found = std::find_if (std::begin (items), std::end (items), [=] (const Item& i) { return i.id == id; });
    return { found != std::end (items) ? found->type : SourceType::pluginInput };
}

bool isOffered (SourceType type, const TransformerProcessor& processor)
{
    if (type == SourceType::pluginInput)
        return ! processor.isInstrument();

    return type != SourceType::synthesiser || processor.isInstrument();
}
} // namespace

LayerSourceBox::LayerSourceBox (DesignSystem& theme)
{
    theme.styleLcdComboBox (*this);
    onChange = [this] {
        // The id is 0 when no item is selected, which sourceOf would turn into pluginInput.
        if (getSelectedId() > 0)
            juce::NullCheckedInvocation::invoke (onSourceChosen, sourceOf (getSelectedId()));
    };
}

void LayerSourceBox::fill (TransformerProcessor& processor, int layer)
{
    const auto current = processor.getLayerSource (layer);
    // Refilling is not a choice by the user, so neither this nor the selection at the end may set
    // off onChange.
    clear (juce::dontSendNotification);

    for (const auto& item : items)
    {
        // The current kind is listed even where it is not offered, or the selection below would
        // find no item for it.
        if (isOffered (item.type, processor) || item.type == current.type)
        {
            addItem (item.text, item.id);
            // A kind that the processor refuses for this layer stays in the list, greyed out.
            setItemEnabled (item.id, processor.canSetLayerSource (layer, item.type));
        }
    }

    for (int other = 0; other < processor.getNumLayers(); ++other)
        addItem ("Layer " + juce::String (other + 1) + " Output", firstLayerId + other);

    for (int other = 0; other < processor.getNumLayers(); ++other)
        if (processor.isInstrument() && processor.getLayerSource (other).type == SourceType::synthesiser)
            for (int oscillator = 0; oscillator < numOscillators; ++oscillator)
                addItem ("Layer " + juce::String (other + 1) + " -> OSC " + juce::String (oscillator + 1),
                         idOf ({ SourceType::synthOscillator, other, oscillator }));

    setSelectedId (idOf (current), juce::dontSendNotification);
}

} // namespace halcyne
