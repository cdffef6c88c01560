// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_data_structures/juce_data_structures.h>

#include <atomic>

namespace halcyne
{

/** How the editor looked when it was last open. A project keeps it, a preset doesn't.

    The editor writes it on the message thread; hosts save and restore it on threads of their own.
*/
struct EditorView
{
    /** 0 until an editor was open. */
    std::atomic<int> width { 0 };
    std::atomic<int> height { 0 };

    std::atomic<int> visualiserView { 0 }; // 0: none, 1: sequencer, 2: Ziduraze
    std::atomic<int> focusedLayer { 0 };
    std::atomic<int> focusedSlot { 0 };

    std::atomic<bool> showsInput { false };
    std::atomic<bool> showsOutput { false };
    std::atomic<bool> showsTransformer { true };
    std::atomic<bool> fullscreen { false };
    std::atomic<bool> showsBackdrop { true };
};

void writeEditorView (juce::ValueTree& project, const EditorView&);

/** What the project doesn't say stays as it is. */
void readEditorView (const juce::ValueTree& project, EditorView&);

} // namespace halcyne
