// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the VCF. */
class VCFPanel final : public EnginePanel
{
public:
    explicit VCFPanel (const Context&);

private:
    void placeControls() override;

    const Knob frequency, resonance;
    const std::vector<juce::TextButton*> modes, slopes;
};

} // namespace halcyne
