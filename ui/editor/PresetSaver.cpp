// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/PresetSaver.h"

#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"
#include "theme/EditorAlerts.h"

namespace halcyne
{

// Writes the patch to a preset file under the given description, and asks before an existing file
// is replaced. start() puts the description into pending and write() takes it out, so a filled
// pending means a save that is still owed. When sample audio has to be encoded, the write waits
// for a timer tick so that the progress box can be painted first.
PresetSaver::PresetSaver (TransformerProcessor& p, GlobalSettings& s, EditorAlerts& a) : processor (p), settings (s), alerts (a) {}

PresetSaver::~PresetSaver()
{
    // The window may close before the timer has fired. The save is then done here, without a
    // report if it fails.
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
        // With no samples to encode there is nothing to wait for, so the timer's path runs
        // directly and reports in the same way.
        timerCallback();
        return;
    }

    constexpr int timeToPaintMilliseconds = 100;
    progress = alerts.show (alerts.make (
        "Saving Preset", "Saving " + preset.name.quoted() + "...\n\nEncoding sample data - this may take a moment."));
    startTimer (timeToPaintMilliseconds);
}

void PresetSaver::timerCallback()
{
    stopTimer();
    // Copied before write() empties pending, since the failure report below still needs it.
    const auto name = pending->name;
    const bool isWritten = write();

    if (progress != nullptr)
        progress->exitModalState (0);

    if (isWritten)
    {
        processor.markClean();
        juce::NullCheckedInvocation::invoke (onSaved);
        return;
    }

    auto report = alerts.make ("Preset Not Saved",
                               name.quoted() + " could not be written to\n"
                                   + processor.getPresetManager().getUserFolder().getFullPathName()
                                   + "\n\nThe folder may be full or read-only.",
                               juce::MessageBoxIconType::WarningIcon);
    report->addButton ("OK", 0, juce::KeyPress (juce::KeyPress::returnKey));
    alerts.show (std::move (report));
}

bool PresetSaver::write()
{
    // Emptied before the file is written, so the destructor cannot write the same save again. The
    // caller must make sure that pending holds a value.
    const auto preset = *std::exchange (pending, std::nullopt);
    return savePresetFile (processor.getPresetManager(), preset, processor.buildStateTree());
}

} // namespace halcyne
