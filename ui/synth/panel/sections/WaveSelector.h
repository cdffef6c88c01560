// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/SynthControlSet.h"

namespace halcyne
{

/** An oscillator's wave is a basic shape, which its parameter names, or a table of the library, whose name the
    synthesiser keeps. This sets both. */
void chooseWaveTable (const SynthPanelContext&, int oscillator, const juce::String& name);

/** The shapes, then the library's folders and tables. The way to the current one is red. */
juce::PopupMenu makeWaveMenu (const SynthPanelContext&, int oscillator);

/** For an oscillator's wave these offer the library too; for any other parameter they are plain ones. */
SynthSelectorBox& addWaveSelector (const SynthPanelContext&, SynthControlSet&, const juce::String& id);
SynthArrowStepper& addWaveArrows (const SynthPanelContext&, SynthControlSet&, const juce::String& id);

} // namespace halcyne
