// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/shared/SyncedRateKnob.h"
#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the chorus. */
class ChorusPanel final : public EnginePanel
{
public:
    explicit ChorusPanel (const Context&);

private:
    void placeControls() override;

    const SyncedRateKnob rate;
    const Knob depth, width, tone, wide, hyper;
    std::vector<juce::TextButton*> buttons; // the numbers of voices, WIDE and HYPER
};

} // namespace halcyne
