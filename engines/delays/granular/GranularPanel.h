// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of the granular delay. */
class GranularPanel final : public EnginePanel
{
public:
    explicit GranularPanel (const Context&);

private:
    void placeControls() override;

    const std::vector<Knob> knobs;
    const std::vector<juce::TextButton*> sizes;
    juce::TextButton &octaves, &fifths, &sync;
};

} // namespace halcyne
