// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetLibrary.h"

#include <functional>

namespace halcyne
{

class EditorAlerts;
class PresetManager;
class TransformerProcessor;

/** Takes the patch from one preset to the next, to a new start, or back, and asks before work is lost. */
class PresetFlow
{
public:
    PresetFlow (TransformerProcessor&, EditorAlerts&);

    /** Another patch is about to take the place of this one: close what shows it. */
    std::function<void()> onBeforePatchChange;

    /** Another patch is there. */
    std::function<void()> onPatchChanged;

    /** The sub-presets have changed. */
    std::function<void()> onLibraryChanged;

    const PresetLibrary& getLibrary() const noexcept { return library; }

    /** Reads all preset files again. */
    void rescanPresetLibrary();

    /** Runs the action at once when the patch is clean, else after the user has agreed to lose the changes. */
    void promptUnsavedChanges (std::function<void()> action);

    /** The entry before (-1) or after (+1) the current one, as the browser lists them; -1 when it lists none. */
    int findNeighbour (int direction) const;

    void stepPreset (int direction);
    void loadPreset (int entryIndex);
    void initPatch();
    void undo();
    void redo();

private:
    PresetManager& presets() const;
    void changePatch (const std::function<void()>& change);
    void restModWheel();

    TransformerProcessor& processor;
    EditorAlerts& alerts;
    PresetLibrary library;

    JUCE_DECLARE_NON_COPYABLE (PresetFlow)
};

} // namespace halcyne
