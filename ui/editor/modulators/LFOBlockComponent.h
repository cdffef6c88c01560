// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "ui/editor/modulators/ModulatorBlockComponent.h"

namespace halcyne
{

/** The LFOs in the modulation strip, with the switch that restarts the chosen one. */
class LFOBlockComponent final : public ModulatorBlockComponent
{
public:
    explicit LFOBlockComponent (const Context&);

    void resized() override;

private:
    void showOwnControls (const ParameterBindings&) override;

    std::unique_ptr<PanelControls> controls;
    juce::TextButton* retrigger = nullptr;
};

} // namespace halcyne
