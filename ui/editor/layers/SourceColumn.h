// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"

namespace halcyne
{

class TransformerProcessor;

/** The left end of a layer's strip: the panel of its source and, beside that of a sample, the LEVEL knob. */
class SourceColumn final : public juce::Component
{
public:
    /** nullptr where the layer's source has no panel. */
    static std::unique_ptr<SourceColumn> create (TransformerProcessor&, DesignSystem&, int layer);

    SourceColumn (TransformerProcessor&, DesignSystem&, int layer, std::unique_ptr<juce::Component> panel);

    juce::Component& getPanel() const noexcept { return *panel; }

private:
    void addLevelKnob();

    const std::unique_ptr<juce::Component> panel;
    PanelControls controls;
};

} // namespace halcyne
