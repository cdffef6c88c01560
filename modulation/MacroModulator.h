// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/AudioModulator.h"

namespace halcyne
{

/** A knob that moves many parameters. Its knob stands in the modulation strip, so it has no panel. */
class MacroModulator final : public AudioModulator
{
public:
    MacroModulator();

    juce::String getId() const override { return "macro"; }
    juce::String getName() const override { return "Macro"; }
    juce::String getDescription() const override { return "Manual knob modulation source"; }
    juce::Colour getColour() const override { return modulationSourceColour (ModulationKind::macro); }

    void prepare (double, int) override {}
    void advance (const ModulatorBlockContext&) override { outputValue = parameters[0]; }
    void reset() override;

    float getValue() const override { return outputValue.load (std::memory_order_relaxed); }
    float getMonitorValue() const override { return parameters[0]; }

private:
    std::atomic<float> outputValue { -1.0f };
};

} // namespace halcyne
