// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the parametric EQ: a column for each band. */
class ParametricEQPanel final : public EnginePanel
{
public:
    explicit ParametricEQPanel (const Context&);

private:
    void placeControls() override;

    std::vector<Knob> knobs; // row by row
};

} // namespace halcyne
