// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/pages/WavetablePages.h"

#include "ui/synth/panel/display/WaveShape.h"

namespace halcyne
{

// Builds the pages that shape an oscillator's cycle, out of knobs bound by parameter suffix. The
// warp page also has a selector that presents two parameters, the folder's curve and its source,
// as one list. The array typeChoiceValues translates between places in that list and choice
// numbers, and rebuildTypeChoices fills it along with the item texts, so the two stay in step.
WarpOverlay::WarpOverlay (SynthPanelContext& c, int index) : OscillatorPage (c, index, "WARP")
{
    constexpr float size = 38.0f;
    addKnob ("_pd", "PHASE DIST", 43, 82, size);
    addKnob ("_fold", "FOLD", 135, 82, size);
    addKnob ("_foldsym", "SYMMETRY", 227, 82, size);
    addKnob ("_harm", "HARMONIC", 43, 142, size);
    addKnob ("_pmdepth", "DEPTH", 135, 142, size);
    addKnob ("_pmasym", "ASYM", 227, 142, size);

    auto& type = put (controls.add<SynthSelectorBox>(), { 302, 89, 72, 24 });
    addCaption (type, "TYPE", { 302, 76, 72, 12 });
    type.getIndex = [this] { return typeChoiceValues.indexOf (getTypeChoice()); };

    type.setIndex = [this] (int item) {
        if (juce::isPositiveAndBelow (item, typeChoiceValues.size()))
            setTypeChoice (typeChoiceValues[item]);
    };

    controls.follow ([this, &type] { rebuildTypeChoices (type); });
    controls.repaintOnChange (type, type.getIndex);
}

int WarpOverlay::getTypeChoice() const
{
    // A source above 0 outranks the curve: source 2 gives choice 3 whatever foldType holds, while
    // source 0 with curve 1 gives choice 1.
    return foldSource.getIndex() > 0 ? foldSource.getIndex() + 1 : foldType.getIndex();
}

void WarpOverlay::setTypeChoice (int choice) const
{
    // Choices 0 and 1 both clear the source, or getTypeChoice would go on reporting it. Choice 3
    // sets source 2 and leaves the curve as it was.
    foldSource.setIndex (juce::jmax (0, choice - 1));

    if (choice < 2)
        foldType.setIndex (choice);
}

/** Only a wavetable oscillator has a cycle to fold through, but what is chosen stays in the list. */
void WarpOverlay::rebuildTypeChoices (SynthSelectorBox& type)
{
    juce::StringArray items { "Sine", "Triangle" };
    typeChoiceValues = { 0, 1 };

    for (const int source : { 1, 2 })
    {
        if (const int other = getFoldOscillator (oscillator, source);
            context.parameters.getMode (other) == OscMode::wavetable || source == foldSource.getIndex())
        {
            items.add ("OSC " + juce::String (other + 1));
            // Values may skip a number: if source 1 is left out, the list stands for 0, 1 and 3,
            // and its third item means choice 3.
            typeChoiceValues.add (source + 1);
        }
    }

    if (items != type.getItems())
        type.setItems (items);
}

//==============================================================================
GritOverlay::GritOverlay (SynthPanelContext& c, int index) : OscillatorPage (c, index, "GRIT")
{
    addKnob ("_grit_drive", "DRIVE", 46, 111);
    addKnob ("_grit_char", "CHARACTER", 134, 111);
    addKnob ("_grit_bits", "BITS", 222, 111);
    addKnob ("_grit_rate", "RATE", 310, 111);
}

} // namespace halcyne
