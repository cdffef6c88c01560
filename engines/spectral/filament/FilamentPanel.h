// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of Filament. */
class FilamentPanel final : public EnginePanel
{
public:
    explicit FilamentPanel (const Context&);

private:
    void placeControls() override;

    const Knob stretch, curve, order, focus, root, glide, mix;
    juce::TextButton& autoRoot;
};

} // namespace halcyne
