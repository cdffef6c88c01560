// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetExporter.h"

#include "state/PresetFileActions.h"
#include "state/PresetManager.h"
#include "theme/EditorAlerts.h"

namespace halcyne
{

PresetExporter::PresetExporter (const PresetManager& p, EditorAlerts& a) : presets (p), alerts (a) {}

void PresetExporter::askForFolder()
{
    using Flags = juce::FileBrowserComponent::FileChooserFlags;

    // Only a dialog for saving takes a new folder's name from the framework's own chooser. The system's can make folders,
    // and some of them offer no folder that exists when they are told to save.
    const int mode = juce::FileChooser::isPlatformDialogAvailable() ? Flags::openMode : Flags::saveMode;

    // Deleting the chooser closes it, and nobody is called back.
    chooser = std::make_unique<juce::FileChooser> ("Export presets",
                                                   juce::File::getSpecialLocation (juce::File::userDesktopDirectory));
    chooser->launchAsync (mode | Flags::canSelectDirectories,
                          [this] (const juce::FileChooser& closed) {
                              if (const auto folder = closed.getResult(); folder != juce::File())
                                  exportTo (folder);
                          });
}

void PresetExporter::exportTo (const juce::File& folder)
{
    const auto result = exportPresetFiles (presets, folder);
    juce::String message ("No presets found to export.");

    if (result.numFailed > 0)
        message = juce::String (result.numFailed) + " preset(s) could not be exported.";

    if (result.numExported > 0)
        message = "Exported " + juce::String (result.numExported) + " preset(s)."
                  + (result.numFailed > 0 ? "\n" + message : juce::String());

    auto alert = alerts.make ("Preset Export", message, juce::MessageBoxIconType::InfoIcon);
    alert->addButton ("OK", 0);
    alerts.show (std::move (alert));
}

} // namespace halcyne
