// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/pages/OscillatorPage.h"

namespace halcyne
{

/** Phase distortion, folding, harmonics and phase modulation of a wavetable oscillator. */
class WarpOverlay final : public OscillatorPage
{
public:
    WarpOverlay (SynthPanelContext&, int oscillator);

private:
    /** TYPE is two parameters: 0 and 1 are the folder's own curves, 2 and 3 the cycles of the other oscillators. */
    int getTypeChoice() const;
    void setTypeChoice (int) const;
    void rebuildTypeChoices (SynthSelectorBox&);

    const BoundSynthParam foldType = parameter ("_foldtype"), foldSource = parameter ("_foldsrc");
    juce::Array<int> typeChoiceValues; // one for each item
};

/** Saturation and reduction of a wavetable oscillator. */
class GritOverlay final : public OscillatorPage
{
public:
    GritOverlay (SynthPanelContext&, int oscillator);
};

} // namespace halcyne
