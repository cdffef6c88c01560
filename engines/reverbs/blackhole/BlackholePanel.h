// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The nine knobs of the all-pass reverb, and its keys for freeze and reverse. */
class BlackholePanel final : public EnginePanel
{
public:
    explicit BlackholePanel (const Context&);

private:
    void placeControls() override;

    const std::vector<Knob> knobs;
    juce::TextButton &freeze, &reverse;
};

} // namespace halcyne
