// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/SynthPanelContext.h"

namespace halcyne
{

/** An oscillator, filter, LFO or envelope: what is copied and pasted as one. */
struct SynthSection
{
    enum class Kind
    {
        oscillator,
        filter,
        lfo,
        envelope
    };

    Kind kind = Kind::oscillator;
    int index = 0;

    juce::String getDisplayName() const;
    juce::String getParamPrefix() const;
};

/** There is one clipboard for all synthesisers in the host. It takes a section's parameters with the routes that
    modulate them, and an oscillator's wavetable and sample. */
void copySection (const SynthPanelContext&, SynthSection);

/** Into a section of the kind that was copied. Its own routes go, also where none come in their place. */
void pasteSection (const SynthPanelContext&, SynthSection);

/** "Copy" and "Paste to". */
juce::PopupMenu makeSectionMenu (const SynthPanelContext&, SynthSection);

} // namespace halcyne
