// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetLibrary.h"

namespace halcyne
{

class TransformerProcessor;

/** Loads a stored engine into one of the live patch: its parameters and routes, its modifier and its own state.
    Nothing happens when there is no engine at this place. */
void loadEngine (TransformerProcessor&, int layer, int slot, PresetLibraryEntry);

} // namespace halcyne
