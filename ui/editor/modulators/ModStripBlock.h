// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

/** A part of the modulation strip, with the name of its modulators at the bottom. */
class ModStripBlock : public juce::Component
{
public:
    void paint (juce::Graphics&) override;

protected:
    /** What a block needs of the editor and its processor. */
    struct Context
    {
        DesignSystem& theme;
        ModulationEngine& engine;
        juce::AudioProcessorValueTreeState& tree;
    };

    ModStripBlock (const Context&, const juce::String& name, ModulationKind);

    juce::Rectangle<int> getContentArea() const;

    const Context context;
    const juce::Colour colour;
};

} // namespace halcyne
