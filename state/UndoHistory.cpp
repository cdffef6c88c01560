// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/UndoHistory.h"

namespace halcyne
{

// Keeps undo and redo states in two lists, newest last; a push drops the oldest undo state at the
// limit and ends redoing.
void UndoHistory::push (const juce::ValueTree& current)
{
    if ((int) undoStates.size() == maxStates)
        undoStates.erase (undoStates.begin());

    undoStates.push_back (current);
    redoStates.clear();
}

juce::ValueTree UndoHistory::step (States& from, States& to, const juce::ValueTree& current)
{
    // Callers must not pass an empty from.
    auto state = from.back();
    from.pop_back();
    to.push_back (current);
    return state;
}

} // namespace halcyne
