// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationRoute.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

/** A short list of a knob's routes, shown while the mouse is over it. */
class ModulationTooltipComponent final : public juce::Component
{
public:
    ModulationTooltipComponent (DesignSystem&, const juce::String& title, const std::vector<ModulationRoute>&);

    void paint (juce::Graphics&) override;

private:
    DesignSystem& theme;
    const juce::String title;
    const std::vector<ModulationRoute> routes;
};

} // namespace halcyne
