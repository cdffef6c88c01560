// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"
#include "theme/StockPopupComboLNF.h"

namespace halcyne
{

/** The controls of the plate reverb: two full rows of knobs, and under them sync, shimmer, boost and freeze. */
class LustrePanel final : public EnginePanel
{
public:
    explicit LustrePanel (const Context&);
    ~LustrePanel() override;

private:
    void placeControls() override;
    juce::ComboBox* addShimmerBox (const juce::String& key, const juce::StringArray& items, const juce::String& tooltip);

    StockPopupComboLNF boxLook;
    const std::vector<Knob> upperKnobs;
    const Knob wander, shimmer, boost;
    juce::TextButton &sync, &freeze;
    juce::ComboBox& division;
    const std::array<juce::ComboBox*, 3> shimmerBoxes;
};

} // namespace halcyne
