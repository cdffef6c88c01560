// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of cross-synthesis. */
class CrossSynthesisPanel final : public EnginePanel
{
public:
    explicit CrossSynthesisPanel (const Context&);

private:
    void placeControls() override;

    // Members are initialised in the order they are declared, so this order also decides in which
    // order the constructor adds the controls.
    juce::ComboBox& mode;
    juce::Label& modeLabel;
    const Knob amount, tilt, formant, density, modifierGain;
    juce::TextButton &freeze, &fftSize;
};

} // namespace halcyne
