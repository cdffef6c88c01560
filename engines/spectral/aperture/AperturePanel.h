// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** The controls of Aperture. */
class AperturePanel final : public EnginePanel
{
public:
    explicit AperturePanel (const Context&);

private:
    void placeControls() override;

    const Knob low, high, slope, tilt, sweep;
    juce::TextButton& invert;
};

} // namespace halcyne
