// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/sequencer/SequencerState.h"

#include <string>
#include <string_view>

namespace halcyne
{

/** A sequencer as patches and .seq files hold it: one line of numbers, the same in every locale.

    The version, 5, comes first, then the settings of the whole, then the seven lanes; '|' stands between these groups
    and ',' within them.
*/
std::string serializeSequencerState (const SequencerState&);

/** Reads versions 2 to 5, and brings numbers into their ranges. False, with nothing changed, where one is missing or
    not finite. */
bool parseSequencerState (std::string_view text, SequencerState&);

/** The same for one lane on the clipboard, behind a tag. */
std::string serializeLaneClipboardText (const SequencerLane&);
bool isLaneClipboardText (std::string_view text) noexcept;
bool parseLaneClipboardText (std::string_view text, SequencerLane&);

} // namespace halcyne
