// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/shared/SyncedRateKnob.h"
#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the auto-panner. */
class AutoPanPanel final : public EnginePanel
{
public:
    explicit AutoPanPanel (const Context&);

private:
    void placeControls() override;

    const SyncedRateKnob rate;
    const Knob depth;
};

} // namespace halcyne
