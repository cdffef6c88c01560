// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/AudioModulator.h"

#include "modulation/ui/ModulatorPanel.h"
#include "modulation/ui/ModulatorVisualiserPanel.h"

namespace halcyne
{

// Holds the defaults that modulators share: a changed choice parameter is cut to a whole number,
// so 2.7 becomes 2, and a modulator that overrides neither create function has no panel or
// visualiser.
void AudioModulator::parameterChanged (int index) noexcept
{
    if (getParameterDescriptors()[(size_t) index].isChoice)
        parameters.set (index, std::trunc (parameters[index]));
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
