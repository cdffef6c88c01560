// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_data_structures/juce_data_structures.h>

#include <vector>

namespace halcyne
{

/** Whole patches to go back and forward to, twelve in all. Message thread. */
class UndoHistory
{
public:
    static constexpr int maxStates = 12;

    /** Keeps the patch as it is before an edit; what had been undone is gone. */
    void push (const juce::ValueTree& current);

    bool canUndo() const noexcept { return ! undoStates.empty(); }
    bool canRedo() const noexcept { return ! redoStates.empty(); }

    /** Takes the newest older state and keeps the current one for redo. There must be one. */
    juce::ValueTree undo (const juce::ValueTree& current) { return step (undoStates, redoStates, current); }
    juce::ValueTree redo (const juce::ValueTree& current) { return step (redoStates, undoStates, current); }

private:
    using States = std::vector<juce::ValueTree>;

    static juce::ValueTree step (States& from, States& to, const juce::ValueTree& current);

    States undoStates, redoStates;
};

} // namespace halcyne
