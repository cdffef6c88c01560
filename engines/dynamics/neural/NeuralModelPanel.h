// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"
#include "plugin/panels/PanelFiles.h"

namespace halcyne
{

class NeuralModelSlot;

/** The panel of an engine that plays a neural model: one can be chosen with its LOAD key, or dropped on it. */
class NeuralModelPanel : public EnginePanel,
                         public FileDropTarget
{
protected:
    struct Texts
    {
        juce::String title, loadTooltip, chooserTitle;
    };

    NeuralModelPanel (const Context&, NeuralModelSlot&, const Texts&);

    juce::TextButton& loadKey;

private:
    void fileDropped (const juce::File& file) override { load (file); }
    void choose (const juce::String& chooserTitle);
    void load (const juce::File&);

    juce::AudioProcessor& processor;
    NeuralModelSlot& slot;
    PanelFiles files;
};

} // namespace halcyne
