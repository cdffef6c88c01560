// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ui/ModulatorPanel.h"
#include "modulation/ui/ModulatorVisualiserPanel.h"
#include "ui/editor/modulators/ModStripBlock.h"

namespace halcyne
{

/** Four modulators of a kind behind tabs. The chosen one shows its live picture and its controls. */
class ModulatorBlockComponent : public ModStripBlock
{
public:
    void selectModulator (int index);

    /** The patch's layers or its sidechain may have changed. */
    void refreshSources();

    void resized() override;

protected:
    static constexpr int tabWidth = 24;

    int displayMargin = 5; // on its right

    ModulatorBlockComponent (const Context&, const juce::String& name, ModulationKind);

    /** For blocks with more controls that belong to the chosen modulator. */
    virtual void showOwnControls (const ParameterBindings&) {}

private:
    const int firstModulator;
    int selected = -1;
    std::array<juce::TextButton, numModulatorsOfAKind> tabs;
    std::unique_ptr<ModulatorVisualiserPanel> visualiser;
    std::unique_ptr<ModulatorPanel> panel;
};

} // namespace halcyne
