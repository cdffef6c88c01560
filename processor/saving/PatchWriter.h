// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"

#include <juce_data_structures/juce_data_structures.h>

namespace halcyne
{

class TransformerProcessor;

/** Writes the whole patch into one tree: host parameters, layers with their audio, modulators and routes.

    Projects, presets and undo steps all keep this tree. Its layers stand in it as an object, whose texts the steps of
    the undo history share; they become text when the tree is written to a file.
*/
class PatchWriter
{
public:
    explicit PatchWriter (TransformerProcessor&);

    /** Any thread. */
    juce::ValueTree write() const;

private:
    void writeHostParameters (juce::ValueTree&) const;
    juce::var writeTopology() const;
    juce::var writeLayer (const ProcessorLayer&) const;
    juce::var writeEngine (const EngineSlot&) const;
    void writeModifier (juce::DynamicObject& engine, const ModifierSlot&) const;
    juce::var writeParameters (const PoolAllocation&) const;

    TransformerProcessor& processor;
};

} // namespace halcyne
