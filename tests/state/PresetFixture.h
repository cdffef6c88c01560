// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetContainer.h"
#include "state/PresetManager.h"

/** Two preset folders of a test's own, and a quick way to put presets into them. */
struct PresetFixture
{
    PresetFixture() { folders.factory.createDirectory(); }
    ~PresetFixture() { base.deleteRecursively(); }

    /** Writes a preset with these attributes, layers and further elements of its patch. */
    static juce::File write (const juce::File& folder,
                             const juce::String& fileName,
                             const juce::String& attributes,
                             const juce::String& layers = {},
                             const juce::String& elements = {})
    {
        const auto json = juce::String ("{\"layers\": [" + layers + "]}").replace ("\"", "&quot;");
        const auto file = folder.getChildFile (fileName);
        folder.createDirectory();
        halcyne::writePresetContainer (file,
                                       "<HalcynePreset " + attributes + "><TRANSFORMER_STATE><Topology json=\"" + json + "\"/>"
                                           + elements + "</TRANSFORMER_STATE></HalcynePreset>",
                                       {});
        return file;
    }

    const juce::File base = juce::File::createTempFile ("presets");
    const halcyne::PresetFolders folders { base.getChildFile ("user"), base.getChildFile ("factory") };
};
