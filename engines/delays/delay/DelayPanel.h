// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the multi-tap delay. */
class DelayPanel final : public EnginePanel
{
public:
    explicit DelayPanel (const Context&);

private:
    void placeControls() override;

    const std::vector<Knob> knobs;
    const std::vector<juce::TextButton*> taps;
    juce::TextButton& sync;
    juce::ComboBox& division;
};

} // namespace halcyne
