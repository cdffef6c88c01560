// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/shared/SyncedRateKnob.h"
#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the flanger. */
class FlangerPanel final : public EnginePanel
{
public:
    explicit FlangerPanel (const Context&);

private:
    void placeControls() override;

    const SyncedRateKnob rate;
    const Knob range, colour, manual, tone, width;
    const std::vector<juce::TextButton*> buttons;
};

} // namespace halcyne
