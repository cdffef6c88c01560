// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "theme/synth/SynthLookAndFeel.h"
#include "ui/editor/modulators/ModStripBlock.h"

namespace halcyne
{

/** The knobs of the four macros in the modulation strip. */
class MacroBlockComponent final : public ModStripBlock
{
public:
    explicit MacroBlockComponent (const Context&);

    void resized() override;

private:
    struct Macro
    {
        HCSlider knob;
        juce::Label label;
        SliderBinding binding;
    };

    SynthLookAndFeel look;
    std::array<Macro, numModulatorsOfAKind> macros;
};

} // namespace halcyne
