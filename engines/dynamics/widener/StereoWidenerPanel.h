// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the stereo widener. */
class StereoWidenerPanel final : public EnginePanel
{
public:
    explicit StereoWidenerPanel (const Context&);

private:
    void placeControls() override;

    const Knob low, high, crossover, width;
    juce::TextButton& side;
};

} // namespace halcyne
