// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of Flow. */
class FlowPanel final : public EnginePanel
{
public:
    explicit FlowPanel (const Context&);

private:
    void placeControls() override;

    const Knob decay, width, mix;
    juce::TextButton &freeze, &melodic;
};

} // namespace halcyne
