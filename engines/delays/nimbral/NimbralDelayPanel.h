// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the Nimbral delay: a column for each head, and the loop to their right. */
class NimbralDelayPanel final : public EnginePanel
{
public:
    explicit NimbralDelayPanel (const Context&);

private:
    void placeControls() override;

    Knob addTimeKnob (const juce::String& key, const juce::String& label, const juce::String& tooltip);
    Knob addShiftKnob (const juce::String& key, const juce::String& label);

    const Knob centreLevel, sideLevel, highPass;
    const std::vector<Knob> lowerKnobs;
    juce::TextButton& inLoop;
};

} // namespace halcyne
