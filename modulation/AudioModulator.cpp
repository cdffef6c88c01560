// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/AudioModulator.h"

#include "modulation/ui/ModulatorPanel.h"
#include "modulation/ui/ModulatorVisualiserPanel.h"

namespace halcyne
{

void AudioModulator::setParameter (const juce::String& id, float value) noexcept
{
    const int index = parameters.indexOf (id);

    if (index >= 0)
        parameters.set (id, getParameterDescriptors()[(size_t) index].isChoice ? std::trunc (value) : value);
}

std::unique_ptr<ModulatorPanel>
    AudioModulator::createPanel (DesignSystem&, juce::AudioProcessorValueTreeState&, const ParameterBindings&)
{
    return {};
}

std::unique_ptr<ModulatorVisualiserPanel> AudioModulator::createVisualiser (DesignSystem&)
{
    return {};
}

} // namespace halcyne
