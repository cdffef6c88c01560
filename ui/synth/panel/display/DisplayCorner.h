// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/synth/SynthIconButtons.h"
#include "ui/editor/CogButton.h"
#include "ui/synth/panel/binding/SynthControlSet.h"

namespace halcyne
{

/** The keys in the wave display's top right corner. Without a display they have no size. */
struct DisplayCorner
{
    DisplayCorner (SynthPanelContext&, SynthControlSet&);

    void place (juce::Rectangle<int> display, synthPanel::Scale) const;

    CogButton& cogButton;
    WaveMaxIconButton& waveMaxButton;
    ModIconButton& modRoutesButton;
    GrainViewIconButton& grainViewButton;
};

} // namespace halcyne
