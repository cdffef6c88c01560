// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/pages/OscillatorPage.h"

namespace halcyne
{

/** The shape, pitch and direction of each grain. */
class GrainsOverlay final : public OscillatorPage
{
public:
    GrainsOverlay (SynthPanelContext&, int oscillator);

private:
    void addPitchClassKeys();
};

/** The gains of the eight bands of partials. */
class PartialsOverlay final : public OscillatorPage
{
public:
    PartialsOverlay (SynthPanelContext&, int oscillator);

private:
    void addResetButton (const char* text, int percent, float y);
};

/** What is done to an oscillator's sample: trim and stretch, and then what its grains or its partials offer. */
class ProcessOverlay final : public OscillatorPage
{
public:
    ProcessOverlay (SynthPanelContext&, int oscillator);

private:
    void addKnobs();
    void addStretchControls();
    void addPitchShiftKeys();
    bool isGranular() const { return context.parameters.getMode (oscillator) == OscMode::granular; }
};

} // namespace halcyne
