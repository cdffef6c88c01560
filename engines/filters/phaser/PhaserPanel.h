// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/shared/SyncedRateKnob.h"
#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the phaser. */
class PhaserPanel final : public EnginePanel
{
public:
    explicit PhaserPanel (const Context&);

private:
    void placeControls() override;

    const SyncedRateKnob rate;
    const Knob depth, feedback, spread, stereo;
    std::vector<juce::TextButton*> buttons;
};

} // namespace halcyne
