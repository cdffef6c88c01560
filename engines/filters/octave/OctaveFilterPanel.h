// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the octave filter: four knobs, the mode and a level for each band. */
class OctaveFilterPanel final : public EnginePanel
{
public:
    explicit OctaveFilterPanel (const Context&);

private:
    void placeControls() override;

    std::vector<Knob> knobs, bands;
    juce::TextButton& mode;
};

} // namespace halcyne
