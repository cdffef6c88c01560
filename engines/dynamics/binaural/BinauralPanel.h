// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the binaural panner. */
class BinauralPanel final : public EnginePanel
{
public:
    explicit BinauralPanel (const Context&);

private:
    void placeControls() override;

    const std::vector<Knob> knobs;
};

} // namespace halcyne
