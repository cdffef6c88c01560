// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/PresetFlow.h"

#include "plugin/TransformerProcessor.h"
#include "state/PresetFiles.h"
#include "ui/editor/EditorAlerts.h"

namespace halcyne
{

PresetFlow::PresetFlow (TransformerProcessor& p, EditorAlerts& a) : processor (p), alerts (a) {}

PresetManager& PresetFlow::presets() const
{
    return processor.getPresetManager();
}

void PresetFlow::rescanPresetLibrary()
{
    library.listPresetFiles (presets().getUserFolder(), presets().getFactoryFolder());
    juce::NullCheckedInvocation::invoke (onLibraryChanged);
}

void PresetFlow::promptUnsavedChanges (std::function<void()> action)
{
    if (! processor.isDirty())
    {
        action();
        return;
    }

    auto question = alerts.make ("Unsaved Changes",
                                 "You have unsaved changes to " + presets().getCurrent().name.quoted()
                                     + ".\n\nDiscard your changes and continue, or cancel and save them first?",
                                 juce::MessageBoxIconType::WarningIcon);
    question->addButton ("Discard and continue", 1);
    question->addButton ("Cancel", 0);
    alerts.show (std::move (question), std::move (action));
}

//==============================================================================
int PresetFlow::findNeighbour (int direction) const
{
    const auto order = presets().getSortedPresetIndices (presets().getFilter().category);

    if (order.empty())
        return -1;

    const auto current = std::find (order.begin(), order.end(), presets().getCurrent().index);

    if (current == order.end())
        return order.front();

    const auto size = (int) order.size();
    return order[(size_t) (((int) std::distance (order.begin(), current) + direction + size) % size)];
}

void PresetFlow::stepPreset (int direction)
{
    loadPreset (findNeighbour (direction));
}

void PresetFlow::loadPreset (int entryIndex)
{
    const auto previous = presets().getCurrent();
    juce::ValueTree state;

    if (! loadPresetFile (presets(), entryIndex, state))
        return;

    changePatch (
        [&]
        {
            if (processor.restoreStateTree (state))
                restModWheel();
            else
                presets().setCurrent (previous);
        });
}

void PresetFlow::initPatch()
{
    processor.pushUndoState();
    changePatch (
        [this]
        {
            processor.resetToInit();
            restModWheel();
        });
}

void PresetFlow::undo()
{
    if (processor.canUndo())
        changePatch ([this] { processor.undo(); });
}

void PresetFlow::redo()
{
    if (processor.canRedo())
        changePatch ([this] { processor.redo(); });
}

void PresetFlow::changePatch (const std::function<void()>& change)
{
    juce::NullCheckedInvocation::invoke (onBeforePatchChange);
    change();
    juce::NullCheckedInvocation::invoke (onPatchChanged);
}

/** A new patch starts with the wheel at rest, wherever the last one left it. */
void PresetFlow::restModWheel()
{
    if (! processor.isInstrument())
        return;

    constexpr float rest = -1.0f;
    processor.getModulation().setExternalSource (MidiSource::modWheel, rest);
    processor.getModulation().snapExternalSource (MidiSource::modWheel);
}

} // namespace halcyne
