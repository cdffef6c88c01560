// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The ten knobs of the FDN reverb, and its reverse key. */
class FDNReverbPanel final : public EnginePanel
{
public:
    explicit FDNReverbPanel (const Context&);

private:
    void placeControls() override;

    const std::vector<Knob> knobs;
    juce::TextButton& reverse;
};

} // namespace halcyne
