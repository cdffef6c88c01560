// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/browser/PresetFilterColumn.h"

namespace halcyne
{

/** The engines that a preset must have, as bits in the order of the engine catalogue. */
class PresetEngineColumn final : public PresetFilterColumn
{
public:
    explicit PresetEngineColumn (DesignSystem&);

    std::function<void (int engine)> onEngineClicked;

    void show (juce::uint64 chosenEngines);

    /** Marks what a preset has. */
    void mark (juce::uint64 engines);

private:
    int arrange (int width, int height) override;

    std::vector<PresetFilterKey*> engines;
};

} // namespace halcyne
