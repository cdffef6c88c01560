// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class EditorAlerts;
class PresetManager;

/** Asks for a folder, copies the user's presets there and tells how that went. */
class PresetExporter
{
public:
    PresetExporter (const PresetManager&, EditorAlerts&);

    void askForFolder();

private:
    void exportTo (const juce::File& folder);

    const PresetManager& presets;
    EditorAlerts& alerts;
    std::unique_ptr<juce::FileChooser> chooser;

    JUCE_DECLARE_NON_COPYABLE (PresetExporter)
};

} // namespace halcyne
