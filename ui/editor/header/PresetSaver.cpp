// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/header/PresetSaver.h"

#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"
#include "theme/EditorAlerts.h"

namespace halcyne
{

// Writes the patch to a preset file in up to three steps. save() asks first if the file exists,
// start() puts the description into pending and, if sample audio is loaded, shows a notice and
// waits for the timer, and timerCallback() writes and reports. pending is filled from start()
// until write() takes it out.
PresetSaver::PresetSaver (TransformerProcessor& p, GlobalSettings& s, EditorAlerts& a) : processor (p), settings (s), alerts (a) {}

PresetSaver::~PresetSaver()
{
    // This path writes the file but neither marks the patch clean nor calls onSaved.
    if (pending.has_value())
        write();
}

void PresetSaver::save (const PresetDescription& preset)
{
    settings.setPresetAuthor (preset.author);

    if (preset.name.trim().isEmpty())
        return;

    const auto file = processor.getPresetManager().getFileForName (preset.name);

    if (! file.existsAsFile())
    {
        start (preset);
        return;
    }

    // Names that differ only in special characters, and presets of the other edition, may share a file.
    auto question = alerts.make ("Overwrite Preset",
                                 "There is already a preset in " + file.getFileName().quoted() + ".\n\nOverwriting it cannot be undone.",
                                 juce::MessageBoxIconType::WarningIcon);
    question->addButton ("Overwrite", 1);
    question->addButton ("Cancel", 0);
    alerts.show (std::move (question), [this, preset] { start (preset); });
}

void PresetSaver::start (const PresetDescription& preset)
{
    pending = preset;

    if (! processor.hasLoadedSampleAudio())
    {
        timerCallback();
        return;
    }

    constexpr int timeToPaintMilliseconds = 100;
    progress = alerts.show (alerts.make (
        "Saving Preset", "Saving " + preset.name.quoted() + "...\n\nEncoding sample data - this may take a moment."));
    // The write blocks the message thread, so the notice gets 100 ms to be painted first.
    startTimer (timeToPaintMilliseconds);
}

void PresetSaver::timerCallback()
{
    stopTimer();
    // write() empties pending, so the name that the warning needs is copied beforehand.
    const auto name = pending->name;
    juce::String reason ("The folder may be full or read-only.");
    const bool isWritten = write (&reason);

    if (progress != nullptr)
        progress->exitModalState (0);

    if (isWritten)
    {
        processor.markClean();
        juce::NullCheckedInvocation::invoke (onSaved);
        return;
    }

    const auto folder = processor.getPresetManager().getUserFolder().getFullPathName();
    alerts.warn ("Preset Not Saved", name.quoted() + " could not be written to\n" + folder + "\n\n" + reason);
}

bool PresetSaver::write (juce::String* error)
{
    // pending must hold a value here. It is emptied before the file is written, so the destructor
    // does not write it again.
    const auto preset = *std::exchange (pending, std::nullopt);
    return savePresetFile (processor.getPresetManager(), preset, processor.buildStateTree(), error);
}

} // namespace halcyne
