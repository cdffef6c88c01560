// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The two knobs of the level and pan utility. */
class LevelPanPanel final : public EnginePanel
{
public:
    explicit LevelPanPanel (const Context&);

private:
    void placeControls() override;

    const std::vector<Knob> knobs;
};

} // namespace halcyne
