// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the Bitfold. Its key steps through the modes, and three knobs change their names with them. */
class BitfoldPanel final : public EnginePanel
{
public:
    explicit BitfoldPanel (const Context&);

private:
    void placeControls() override;
    void updateModeLabels (int newMode);

    const std::vector<Knob> knobs;
    juce::TextButton& modeKey;
    int mode = 0;
};

} // namespace halcyne
