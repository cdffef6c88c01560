// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/HostAttachment.h"
#include "plugin/parameters/ParameterPool.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Binds a slider to a slot of the parameter pool.

    The slider shows the value in the parameter's own range. Each of its changes is one gesture of the host's; changes
    from elsewhere reach it on the message thread. When the slot gets another owner, the attachment falls silent.
*/
class PoolAttachment final : private juce::Slider::Listener
{
public:
    PoolAttachment (PoolParameter&, juce::Slider&, const ParameterDescriptor&);
    ~PoolAttachment() override;

private:
    void sliderValueChanged (juce::Slider*) override;
    void showValue();

    bool ownsSlot() const noexcept { return parameter.getGeneration() == generation; }

    PoolParameter& parameter;
    juce::Slider& slider;
    const ParameterDescriptor descriptor;
    const juce::uint32 generation;
    bool updating = false;
    ParameterWatch watch { parameter, [this] { showValue(); } };
};

/** What keeps one slider bound; at most one of the two is there. */
struct SliderBinding
{
    std::unique_ptr<HostAttachment> hostAttachment;
    std::unique_ptr<PoolAttachment> poolAttachment;
};

/** Binds a slider to the parameter with this key and gives it its tooltip, value text and modulation badge. Nothing
    happens to the slider when no binding has the key. */
SliderBinding attachSliderToPool (juce::AudioProcessorValueTreeState&,
                                  juce::Slider&,
                                  const ParameterBindings&,
                                  const juce::String& key);

} // namespace halcyne
