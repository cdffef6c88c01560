// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/MacroModulator.h"

#include "modulation/ModulatorPanel.h"
#include "modulation/ModulatorVisualiserPanel.h"

namespace halcyne
{

MacroModulator::MacroModulator() : parameters ({ { .id = "value", .name = "Value", .description = "Macro value" } }) {}

void MacroModulator::reset()
{
    parameters.set ("value", 0.0f);
    outputValue = 0.0f;
}

std::unique_ptr<ModulatorPanel>
    MacroModulator::createPanel (DesignSystem&, juce::AudioProcessorValueTreeState&, const ParameterBindings&)
{
    return {};
}

std::unique_ptr<ModulatorVisualiserPanel> MacroModulator::createVisualiser (DesignSystem&)
{
    return {};
}

} // namespace halcyne
