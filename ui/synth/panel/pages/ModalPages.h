// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/pages/OscillatorPage.h"

namespace halcyne
{

/** What strikes or feeds a modal oscillator. PLUCK has one DECAY in place of the envelope, and no oscillator or noise. */
class ExciterOverlay final : public OscillatorPage
{
public:
    ExciterOverlay (SynthPanelContext&, int oscillator);

private:
    void addKeys();
    void dimForPluck (juce::Component&);

    const BoundSynthParam plucks = parameter ("_modal_exctype");
};

/** What rings in a modal oscillator. */
class ResonatorOverlay final : public OscillatorPage
{
public:
    ResonatorOverlay (SynthPanelContext&, int oscillator);
};

} // namespace halcyne
