// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the stereo echo, each side's at its own edge. */
class StereoEchoPanel final : public EnginePanel
{
public:
    explicit StereoEchoPanel (const Context&);

private:
    void placeControls() override;

    const std::vector<Knob> upperKnobs;
    const Knob crossFeed, drive;
    juce::TextButton &syncLeft, &syncRight;
    juce::ComboBox &divisionLeft, &divisionRight;
};

} // namespace halcyne
