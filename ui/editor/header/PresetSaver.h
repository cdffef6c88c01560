// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetFiles.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

namespace halcyne
{

class EditorAlerts;
class GlobalSettings;
class TransformerProcessor;

/** Saves the patch as a preset: asks before it overwrites one, says when it takes a while, and why when it fails. */
class PresetSaver final : private juce::Timer
{
public:
    PresetSaver (TransformerProcessor&, GlobalSettings&, EditorAlerts&);

    /** A save that is still to be done is done now. */
    ~PresetSaver() override;

    /** The patch stands in the preset that is now the current one. */
    std::function<void()> onSaved;

    void save (const PresetDescription&);

private:
    void start (const PresetDescription&);
    void timerCallback() override;
    bool write (juce::String* error = nullptr);

    TransformerProcessor& processor;
    GlobalSettings& settings;
    EditorAlerts& alerts;
    std::optional<PresetDescription> pending;
    juce::Component::SafePointer<juce::Component> progress;

    JUCE_DECLARE_NON_COPYABLE (PresetSaver)
};

} // namespace halcyne
