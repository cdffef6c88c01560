// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The nine knobs of the atmospheric reverb. */
class NightSkyPanel final : public EnginePanel
{
public:
    explicit NightSkyPanel (const Context&);

private:
    void placeControls() override { placeKnobs (knobs, 3); }

    const std::vector<Knob> knobs;
};

} // namespace halcyne
