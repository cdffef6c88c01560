// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/SourcePatches.h"
#include "ui/synth/panel/SynthPanelContext.h"

namespace halcyne
{

/** Sets the parameters that the patch names, and the three wavetables. One step of the undo history. */
void applySynthPatch (const SynthPanelContext&, const SynthPatch&);

/** The same with all that a layer's new synthesiser starts with. */
void initSynth (const SynthPanelContext&);

/** Stretches an oscillator's sample to the host's tempo, or stops that.

    The stretched copy is trimmed already, so OFFSET and INSET go to 0 when it comes, and back when it goes.
*/
void setTimeStretch (const SynthPanelContext&, int oscillator, bool shouldStretch);

/** The tempo that it is stretched from; 0 for none. */
void setSourceTempo (const SynthPanelContext&, int oscillator, float beatsPerMinute);

} // namespace halcyne
