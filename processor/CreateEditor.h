// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

namespace juce
{
class AudioProcessorEditor;
}

namespace halcyne
{

class TransformerProcessor;

/** Opens the editor. It is defined beside the editor, so that the processor knows no window. */
juce::AudioProcessorEditor* createEditor (TransformerProcessor&);

} // namespace halcyne
