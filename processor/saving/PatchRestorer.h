// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace halcyne
{

class TransformerProcessor;

/** Puts a saved patch in place of the live one.

    The new patch is built while the old one goes on playing. Then the output fades out, and everything changes
    between two blocks.
*/
class PatchRestorer
{
public:
    explicit PatchRestorer (TransformerProcessor&);

    /** Any thread but the audio thread. False, and no change, when the state has no layers that can be read. */
    bool restore (const juce::ValueTree& state);

private:
    struct Values;

    Values readValues (const juce::ValueTree& state) const;
    void apply (const Values&);

    TransformerProcessor& processor;
};

} // namespace halcyne
