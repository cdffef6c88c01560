// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace halcyne
{

class TransformerProcessor;

/** What a host keeps in its project: the patch, where its parameters lie, the current preset and the editor's view. */
void writeHostChunk (TransformerProcessor&, juce::MemoryBlock&);

/** Changes nothing, and says why, when the data holds no patch that can be read. */
juce::Result readHostChunk (TransformerProcessor&, const void* data, int size);

} // namespace halcyne
