// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"
#include "plugin/panels/PanelFiles.h"

namespace halcyne
{

class ConvolveTransformer;

/** The knobs that reshape the convolver's response, and the keys that load and save it. Files can be dropped on it. */
class ConvolvePanel final : public EnginePanel, public FileDropTarget
{
public:
    ConvolvePanel (const Context&, ConvolveTransformer&);

private:
    void placeControls() override;
    void fileDropped (const juce::File&) override;

    void chooseImpulseResponseFile();
    void reloadImpulseResponse();
    void saveModifiedImpulseResponse();

    bool load (const juce::File&);
    void saveAsWav (const juce::File& chosen);
    void save (const juce::File&);
    void resetShapingControls();
    void updateReloadButton();

    ConvolveTransformer& engine;
    juce::AudioProcessor& processor;
    const std::vector<Knob> knobs;
    juce::TextButton &reverseKey, &loadKey, &reloadKey, &saveKey;
    std::vector<std::function<void()>> resets; // one for each parameter
    PanelFiles files;
};

} // namespace halcyne
