// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the reverb of five topologies: a key for each of them, tempo sync and nine knobs. */
class SupermassivePanel final : public EnginePanel
{
public:
    explicit SupermassivePanel (const Context&);

private:
    void placeControls() override;

    const std::vector<juce::TextButton*> modes;
    juce::TextButton& sync;
    const std::vector<Knob> upperKnobs, lowerKnobs;
    juce::ComboBox& division;
};

} // namespace halcyne
