// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the LP/HP filter. */
class LPFPanel final : public EnginePanel
{
public:
    explicit LPFPanel (const Context&);

private:
    void placeControls() override;

    const Knob cutoff, resonance;
    const std::vector<juce::TextButton*> modes, slopes;
};

} // namespace halcyne
