// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the pitch shifter. */
class PitchShifterPanel final : public EnginePanel
{
public:
    explicit PitchShifterPanel (const Context&);

private:
    void placeControls() override;

    const std::vector<Knob> knobs;
    juce::ComboBox &scale, &quality;
    juce::TextButton& chords;
};

} // namespace halcyne
