// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/EnvelopeFollowerPanel.h"

#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

// The knobs are made by calls on controls, so controls must stay declared before them in the
// class.
EnvelopeFollowerPanel::EnvelopeFollowerPanel (DesignSystem& theme,
                                              const EnvelopeFollower& f,
                                              juce::AudioProcessorValueTreeState& t,
                                              const ParameterBindings& b)
    : follower (f),
      tree (t),
      bindings (b),
      controls (*this, theme, tree, bindings, { f.getColour(), f.getColour(), f.getColour() }),
      knobs { controls.addKnob ("sensitivity", "SENS"),
              controls.addKnob ("attack", "ATK"),
              controls.addKnob ("release", "REL"),
              controls.addKnob ("gate", "GATE") }
{
    setSliderValueFormat (knobs[3].slider, "dB", 0);

    theme.styleComboBox (sourceBox);
    styleOnDark (theme, { &sourceBox }, { &knobs[0].label, &knobs[1].label, &knobs[2].label, &knobs[3].label });
    addAndMakeVisible (sourceBox);

    // The items have to exist before the watcher can select one of them.
    refreshSources();
    // Ids are one above the source, since a combo box uses 0 for no selection. Selecting without a
    // notification keeps a change of the parameter from being written back to it.
    controls.watch ("source",
                    [this] (float source) { sourceBox.setSelectedId ((int) source + 1, juce::dontSendNotification); });
    sourceBox.populate = [this] { refreshSources(); }; // the host switches the sidechain without telling the editor
    sourceBox.onChange = [this] { chooseSource (sourceBox.getSelectedId() - 1); };
}

void EnvelopeFollowerPanel::refreshSources()
{
    const int numLayers = follower.getNumLayers();
    const int source = readBoundValueAsInt (tree, bindings, "source");
    const bool hasSidechain = follower.isSidechainAvailable();
    // Layers count from 1 to numLayers; the sidechain is checked separately because it is there
    // only at times.
    const bool exists = (source >= EnvelopeFollower::inputSource && source <= numLayers)
                        || (source == EnvelopeFollower::sidechainSource && hasSidechain);

    sourceBox.clear (juce::dontSendNotification);
    sourceBox.addItem ("Input", EnvelopeFollower::inputSource + 1);

    for (int layer = 1; layer <= numLayers; ++layer)
        sourceBox.addItem ("Layer " + juce::String (layer), layer + 1);

    if (hasSidechain)
        sourceBox.addItem ("Sidechain", EnvelopeFollower::sidechainSource + 1);

    // This changes the parameter itself and not just the display, so the follower doesn't stay set
    // to a source that is gone.
    if (! exists)
        chooseSource (EnvelopeFollower::inputSource);

    // Clearing the list lost the selection, so it is set again here, silently, because rebuilding
    // the list is not a choice by the user.
    sourceBox.setSelectedId ((exists ? source : EnvelopeFollower::inputSource) + 1, juce::dontSendNotification);
}

void EnvelopeFollowerPanel::chooseSource (int source)
{
    // An empty selection arrives as -1 and is ignored. The parameter takes a normalised value,
    // hence the conversion.
    if (const auto* binding = findParameterBinding (bindings, "source"); binding != nullptr && source >= 0)
        setParameterWithGesture (tree, binding->hostId, binding->descriptor.toNormalised ((float) source));
}

void EnvelopeFollowerPanel::resized()
{
    // Five equal columns, the source box and four knobs; the 24 covers four gaps and two margins
    // of 4 each. A width of 324 gives columns of 60, in which each knob is moved in by 8. Columns
    // don't shrink below 38.
    const int column = juce::jmax (38, (getWidth() - 24) / 5);
    const int y = (getHeight() - 56) / 2;
    int x = column + 8;
    sourceBox.setBounds (4, y + 11, column, 22);

    for (const auto& knob : knobs)
    {
        knob.setBounds (x + juce::jmax (0, (column - 44) / 2), y);
        x += column + 4;
    }
}

} // namespace halcyne
