// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/EditorAlerts.h"

namespace juce
{
class AudioProcessor;
}

namespace halcyne
{

/** The dialogues of a panel that loads or saves files. Keep one as a member of the panel.

    Panels go whenever the patch is edited, also while a dialogue is open. It closes then and nobody is called back, so
    callbacks may capture the panel and its engine.
*/
class PanelFiles
{
public:
    using Callback = std::function<void (const juce::File&)>;

    struct Request
    {
        juce::String title;
        juce::String patterns; // "*.wav;*.flac"
        juce::File start {};   // a folder or a file in it; the home folder stands in for one that is gone
    };

    PanelFiles (juce::Component& panel, DesignSystem& theme) : alerts (panel, theme) {}

    /** Calls back only with a file that exists. */
    void chooseToOpen (const Request&, Callback);

    /** Asks before a file is overwritten, and calls back unless the user gives up. */
    void chooseToSave (const Request&, Callback);

    /** An alert in the theme's look, with an OK key. */
    void showWarning (const juce::String& title, const juce::String& message) { alerts.warn (title, message); }

    /** For alerts with other keys or with fields. */
    EditorAlerts alerts;

private:
    void choose (const Request&, int flags, Callback);

    std::unique_ptr<juce::FileChooser> chooser;
};

/** Derive a panel from this too, publicly, and files of its kinds can be dropped on it. */
class FileDropTarget : public juce::FileDragAndDropTarget
{
public:
    bool isInterestedInFileDrag (const juce::StringArray& paths) final;
    void filesDropped (const juce::StringArray& paths, int x, int y) final;

    /** A file, dropped or chosen, has become part of the patch. */
    std::function<void()> onFileLoaded;

    /** Gets what loads a file, calls it and returns what it returns; whoever has an undo history makes it one step there. */
    std::function<bool (const std::function<bool()>& load)> asUndoStep = [] (const auto& load) { return load(); };

protected:
    /** The same patterns as a chooser's, "*.wav;*.flac"; case doesn't matter. */
    explicit FileDropTarget (const juce::String& patterns) : extensions (patterns.removeCharacters ("*")) {}

    /** Gets the first of the dropped files that exists and is of the right kind. */
    virtual void fileDropped (const juce::File&) = 0;

    /** Perhaps no knob has moved, and the host or the next preset would drop the file without asking. */
    void reportFileLoaded (juce::AudioProcessor&) const;

private:
    bool isOfRightKind (const juce::String& path) const;

    const juce::String extensions;
};

} // namespace halcyne
