// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tests/support/LiveAudio.h"
#include "tests/support/MessageLoop.h"
#include "ui/editor/TransformerEditor.h"

/** A playing processor with its editor, as in a host, and a hand on its keys. */
struct OpenEditor
{
    explicit OpenEditor (halcyne::Edition edition) : processor (edition), audio (processor) { open(); }
    ~OpenEditor() { close(); }

    void open() { editor.reset (dynamic_cast<halcyne::TransformerEditor*> (processor.createEditorAndMakeActive())); }

    void close()
    {
        processor.editorBeingDeleted (editor.get());
        editor.reset();
    }

    /** The first visible one of this kind that the function accepts, in the alert in front or in the editor. */
    template <typename Kind>
    Kind* find (const std::function<bool (Kind&)>& accepts = [] (Kind&) { return true; }) const
    {
        auto* alert = juce::ModalComponentManager::getInstance()->getModalComponent (0);
        return findIn<Kind> (alert != nullptr ? *alert : *editor, accepts);
    }

    juce::Button* findKey (const juce::String& text) const
    {
        return find<juce::Button> ([&] (juce::Button& button) { return button.getButtonText() == text; });
    }

    /** Clicks the key with this text, and lets happen what follows. */
    void click (const juce::String& text) const
    {
        auto* key = findKey (text);
        ASSERT_NE (key, nullptr) << text;
        key->triggerClick();
        runMessagesFor (100);
    }

    halcyne::TransformerProcessor processor;
    LiveAudio audio;
    std::unique_ptr<halcyne::TransformerEditor> editor;

private:
    template <typename Kind>
    static Kind* findIn (juce::Component& parent, const std::function<bool (Kind&)>& accepts)
    {
        for (auto* child : parent.getChildren())
        {
            if (! child->isVisible())
                continue;

            if (auto* found = dynamic_cast<Kind*> (child); found != nullptr && accepts (*found))
                return found;

            if (auto* found = findIn<Kind> (*child, accepts))
                return found;
        }

        return nullptr;
    }
};
