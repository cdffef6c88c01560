// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace halcyne
{

/** The layers of a saved patch, whether they stand in it as text or as an object; void when they can't be read. */
juce::var readTopology (const juce::ValueTree& state);

/** Makes a patch that can be restored of a project's or a preset's element, or says why there is none in it. */
juce::Result readSavedPatch (const juce::XmlElement&, juce::ValueTree& state);

/** Puts the layers into the saved patch in place of what it has. */
void setTopology (juce::ValueTree& state, const juce::var& topology);

/** Makes a text of the layers, for a tree that becomes XML. */
void writeTopologyAsText (juce::ValueTree& state, juce::JSON::Spacing);

} // namespace halcyne
