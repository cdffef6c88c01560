// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/sequencer/NamedFiles.h"
#include "ui/synth/sequencer/SequencerPanel.h"

namespace halcyne
{

/** A subject is what makes Ziduraze play as it does: its theme and seven settings, a line "name=value" for each. */
inline constexpr NamedFiles::Kind zidurazeSubjectFiles { ".star", "Ziduraze Subject", "Enter a name:" };

juce::String writeZidurazeSubject (const SequencerPageContext&);

/** What the text does not mention stays as it is. False where that is everything. */
bool loadZidurazeSubject (const SequencerPageContext&, const juce::String& text);

} // namespace halcyne
