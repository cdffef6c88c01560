// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ConvolvePanel.h"

#include "engines/reverbs/convolver/ConvolveTransformer.h"

namespace halcyne
{

namespace
{
// Lets the user load, reshape and save an impulse response. A chosen, dropped or reloaded file
// goes through load(), which has the engine read it and then brings the controls back to their
// defaults. Saving goes through saveAsWav(), which settles the file's name before save() writes
// it. Failures to load a chosen or dropped file, or to save, end in a warning.
constexpr auto responseFiles = "*.wav;*.aif;*.aiff;*.flac;*.ogg";
}

ConvolvePanel::ConvolvePanel (const Context& context, ConvolveTransformer& engineToControl)
    : EnginePanel (context, { .title = "IR CONVOLVER", .titlePlace = juce::Justification::centredLeft }),
      FileDropTarget (responseFiles),
      engine (engineToControl),
      processor (context.tree.processor),
      knobs { controls.addKnob ("size", "SIZE", "IR size").withFormat ("%", 0),
              controls.addKnob ("stretch", "STRETCH", "Time-stretch").withFormat ("%", 0),
              controls.addKnob ("decay", "DECAY", "Tail decay").withFormat ("%", 0),
              controls.addKnob ("offset", "OFFSET", "Start point").withFormat ("%", 0),
              controls.addKnob ("pre", "PRE", "Pre-delay").withFormat ("ms", 0),
              controls.addKnob ("tilt", "TILT", "Spectral tilt"),
              controls.addKnob ("warp", "WARP", "Time distortion").withFormat ("%", 0),
              controls.addKnob ("feedback", "FEED", "Feedback").withFormat ("%", 0),
              controls.addKnob ("seed", "SEED", "Neural IR seed").withFormat ({}, 0),
              controls.addKnob ("depth", "DEPTH", "Neural IR depth").withFormat ({}, 0) },
      reverseKey (controls.addToggle ("reverse", "REV")),
      loadKey (controls.addKey ("LOAD", {}, [this] { chooseImpulseResponseFile(); })),
      reloadKey (controls.addKey ("RELOAD", {}, [this] { reloadImpulseResponse(); })),
      saveKey (controls.addKey ("SAVE", {}, [this] { saveModifiedImpulseResponse(); })),
      files (*this, theme)
{
    // Each parameter is bound with a callback that does nothing, as only the setter is wanted
    // here. It is stored together with the default value, so that a reset needs no further lookup.
    for (const auto& parameter : engine.getParameterDescriptors())
        resets.push_back ([set = controls.bind (parameter.id, [] (float) {}), value = parameter.defaultValue] { set (value); });

    updateReloadButton();
}

void ConvolvePanel::placeControls()
{
    auto header = getLocalBounds().removeFromTop (22).reduced (4, 2);

    // Placed from the right edge inwards, so on screen they read LOAD, RELOAD, SAVE.
    for (const auto& [key, width] : { std::pair { &saveKey, 40 }, { &reloadKey, 52 }, { &loadKey, 40 } })
    {
        key->setBounds (header.removeFromRight (width));
        header.removeFromRight (2);
    }

    placeKnobs (knobs, 4);
    reverseKey.setBounds (258, 175, 50, 22);
}

void ConvolvePanel::updateReloadButton()
{
    const auto response = engine.getResponse();
    // A generated response has no file to be read again, so the key is dimmed for it as well as
    // when nothing is loaded.
    PanelControls::setUsable (reloadKey, response->isLoaded() && ! response->neuralGenerated, 0.35f);
}

void ConvolvePanel::resetShapingControls()
{
    for (const auto& reset : resets)
        reset();
}

//==============================================================================
void ConvolvePanel::chooseImpulseResponseFile()
{
    // The chooser hands its file to the same method as a drop, so both give the same warning.
    files.chooseToOpen ({ "Select Impulse Response", responseFiles, engine.getResponse()->lastIRDir },
                        [this] (const juce::File& file) { fileDropped (file); });
}

void ConvolvePanel::fileDropped (const juce::File& file)
{
    if (! load (file))
        files.showWarning ("IR Load Failed", "Could not load: " + file.getFileName());
}

void ConvolvePanel::reloadImpulseResponse()
{
    // A file that has been moved or deleted is passed over without a warning, and the present
    // response stays.
    if (const auto file = engine.getResponse()->findFile(); file.existsAsFile())
        load (file);
}

bool ConvolvePanel::load (const juce::File& file)
{
    // The new response and the controls that go back with it belong to one step, so that they are
    // undone together. When the engine can't load the file, the controls are left as they are.
    return asUndoStep ([&] {
        if (! engine.loadImpulseResponse (file))
            return false;

        // This goes through every parameter, so the feedback, seed and depth return to their
        // defaults too, not just those that shape the response.
        resetShapingControls();
        updateReloadButton();
        reportFileLoaded (processor);
        return true;
    });
}

//==============================================================================
void ConvolvePanel::saveModifiedImpulseResponse()
{
    files.chooseToSave ({ "Save Modified IR", "*.wav", engine.getResponse()->lastIRDir },
                        [this] (const juce::File& file) { saveAsWav (file); });
}

void ConvolvePanel::saveAsWav (const juce::File& chosen)
{
    // The name "room" becomes "room.wav", and so does "room.aiff"; "ROOM.WAV" stays, as the
    // comparison ignores case.
    const auto file = chosen.hasFileExtension ("wav") ? chosen : chosen.withFileExtension ("wav");

    // Asking again is needed only when the extension was changed here and the new name is already
    // taken.
    if (file == chosen || ! file.exists())
        return save (file);

    // The chooser has only asked about the name as it was typed.
    auto alert = files.alerts.make (
        "Save Modified IR", file.getFileName() + " already exists. Overwrite it?", juce::MessageBoxIconType::QuestionIcon);
    alert->addButton ("Overwrite", 1);
    alert->addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    // The file is captured by value, so the callback does not depend on this method's local
    // variables.
    files.alerts.show (std::move (alert), [this, file] { save (file); });
}

void ConvolvePanel::save (const juce::File& file)
{
    if (! engine.saveImpulseResponse (file))
        files.showWarning ("Save Failed", "Could not save IR to: " + file.getFileName());
}

} // namespace halcyne
