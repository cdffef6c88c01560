// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/neural/NeuralModelPanel.h"

#include "engines/dynamics/neural/NeuralModelSlot.h"

namespace halcyne
{

namespace
{
// Gives panels for neural models their file loading, through a key that opens a chooser. A chosen
// file goes to the model slot as an undo step, and the outcome is either a warning or a report to
// the processor.
constexpr auto modelFiles = "*.nam";
} // namespace

// The key's callback holds its own copy of the chooser title, since it runs long after the
// constructor's texts may be gone.
NeuralModelPanel::NeuralModelPanel (const Context& context, NeuralModelSlot& slotToFill, const Texts& texts)
    : EnginePanel (context,
                   { .title = texts.title, .idleTint = 0.45f, .hoverTint = 0.1f },
                   PanelControls::Colours::shadesOf (context.engine.getColour())),
      FileDropTarget (modelFiles),
      loadKey (controls.addKey ("LOAD", texts.loadTooltip, [this, title = texts.chooserTitle] { choose (title); })),
      processor (context.tree.processor), slot (slotToFill), files (*this, theme)
{
}

void NeuralModelPanel::choose (const juce::String& chooserTitle)
{
    files.chooseToOpen ({ chooserTitle, modelFiles, slot.getLastFolder() }, [this] (const juce::File& file) { load (file); });
}

void NeuralModelPanel::load (const juce::File& file)
{
    auto result = juce::Result::ok();

    // The undo step only learns whether loading worked, so the full result is kept outside for the
    // warning.
    if (! asUndoStep ([&] { return (result = slot.loadModel (file)).wasOk(); }))
        files.showWarning ("NAM Load Failed", "Could not load model: " + file.getFileName() + "\n\nReason: " + result.getErrorMessage());
    else
        reportFileLoaded (processor);
}

} // namespace halcyne
