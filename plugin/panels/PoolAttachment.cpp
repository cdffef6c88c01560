// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/PoolAttachment.h"

#include "theme/ControlStyles.h"
#include "theme/HCSlider.h"

namespace halcyne
{

// Keeps a slider and a pool parameter in step, and sets up a slider's range, text and tooltip from
// its descriptor. A move of the slider goes to the host as a normalised value; a change from the
// host comes back through the watch to showValue(). Both ways stop once the slot's generation
// differs from the one noted here.
PoolAttachment::PoolAttachment (PoolParameter& parameterToUse, juce::Slider& sliderToUse, const ParameterDescriptor& d)
    : parameter (parameterToUse), slider (sliderToUse), descriptor (d), generation (parameter.getGeneration())
{
    slider.setNormalisableRange ({ d.minValue, d.maxValue, d.interval, d.skew });
    installValueFormat (slider, slider.getProperties()["ds_unit"], slider.getProperties()["ds_decimals"]);
    slider.setValue (d.fromNormalised (parameter.get()), juce::dontSendNotification);
    slider.setDoubleClickReturnValue (true, d.defaultValue, juce::ModifierKeys::altModifier);

    // Joins last, so that setting the range and the first value isn't taken for a move by the
    // user.
    slider.addListener (this);
}

PoolAttachment::~PoolAttachment()
{
    slider.removeListener (this);
}

void PoolAttachment::showValue()
{
    if (! ownsSlot())
        return;

    const juce::ScopedValueSetter<bool> scope (updating, true);
    // Other listeners of the slider still hear of the change. It has to be sent synchronously: a
    // later message would find the flag down again, and sliderValueChanged() would write the value
    // back to the host.
    slider.setValue (descriptor.fromNormalised (parameter.get()), juce::sendNotificationSync);
}

void PoolAttachment::sliderValueChanged (juce::Slider*)
{
    if (updating || ! ownsSlot())
        return;

    parameter.beginChangeGesture();
    parameter.setValueNotifyingHost (descriptor.toNormalised ((float) slider.getValue()));
    parameter.endChangeGesture();
}

//==============================================================================
namespace
{
int decimalsForUnit (const juce::String& unit)
{
    static const std::map<juce::String, int> decimals {
        { "Hz", 0 }, { "%", 0 }, { "dB", 2 }, { "ms", 1 }, { "s", 2 }, { "st", 1 }, { juce::String::fromUTF8 ("°"), 0 }
    };
    const auto found = decimals.find (unit);
    return found != decimals.end() ? found->second : 2;
}

/** The first text belongs to the lowest value, which needn't be 0. */
void installChoiceFormat (juce::Slider& slider, const ParameterDescriptor& descriptor)
{
    installValueFormat (slider, {}, 0);
    slider.textFromValueFunction = [choices = descriptor.choices, lowest = descriptor.minValue] (double value) {
        // With a lowest value of 1, the value 3 picks the third text, at index 2. Values beyond
        // either end get the nearest text. The list mustn't be empty, which installFormat()
        // checks.
        return choices[(size_t) juce::jlimit (0, (int) choices.size() - 1, (int) std::lround (value - lowest))];
    };
}

bool hasOwnFormat (const juce::Slider& slider)
{
    const auto& properties = slider.getProperties();
    return properties["ds_hasRemap"] || properties["ds_formatExplicit"];
}

void installFormat (juce::Slider& slider, const ParameterDescriptor& descriptor)
{
    // A choice without texts is shown by its unit; if it has none either, the slider keeps the
    // format it has.
    if (descriptor.isChoice && ! descriptor.choices.empty())
        installChoiceFormat (slider, descriptor);
    else if (descriptor.unit.isNotEmpty())
        installValueFormat (slider, descriptor.unit, decimalsForUnit (descriptor.unit));
}
} // namespace

SliderBinding attachSliderToPool (juce::AudioProcessorValueTreeState& tree,
                                  juce::Slider& slider,
                                  const ParameterBindings& bindings,
                                  const juce::String& key)
{
    const auto* binding = findParameterBinding (bindings, key);

    if (binding == nullptr)
        return {};

    const auto& descriptor = binding->descriptor;
    auto* parameter = tree.getParameter (binding->hostId);
    // Has to be fetched before an attachment is made, since that replaces the function.
    const auto ownFormat = hasOwnFormat (slider) ? slider.textFromValueFunction : nullptr;
    SliderBinding result;

    if (slider.getTooltip().isEmpty())
        slider.setTooltip (descriptor.description);

    enableShiftFineDrag (slider);

    // The binding and the parameter's type must agree. If they don't, the result stays empty,
    // though the slider still gets its tooltip and text.
    if (auto* pooled = dynamic_cast<PoolParameter*> (parameter); binding->pooled && pooled != nullptr)
    {
        result.poolAttachment = std::make_unique<PoolAttachment> (*pooled, slider, descriptor);
        slider.getProperties().set ("poolSlot", pooled->getSlot());
        slider.getProperties().set ("paramDisplayName", descriptor.name);
    }
    else if (! binding->pooled && parameter != nullptr)
    {
        result.hostAttachment = std::make_unique<HostAttachment> (*parameter, slider);
    }

    // An attachment brings a format of its own, but the panel's goes before it.
    if (ownFormat != nullptr)
        slider.textFromValueFunction = ownFormat;
    else
        installFormat (slider, descriptor);

    // A new text function doesn't change the text already on show.
    slider.updateText();
    return result;
}

} // namespace halcyne
