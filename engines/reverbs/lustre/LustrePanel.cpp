// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustrePanel.h"

#include "engines/reverbs/lustre/LustreTransformer.h"

namespace halcyne
{

namespace
{
// Starts at the lowest shift and leaves none out, so an item's index is its shift plus
// widestShift.
juce::StringArray nameIntervals()
{
    juce::StringArray names;

    for (int shift = -LustreTransformer::widestShift; shift <= LustreTransformer::widestShift; ++shift)
    {
        // The remainder of a negative number is negative or zero in C++, so only upward shifts
        // such as 7 are marked as fifths: -5 stays plain, while -12 is still an octave.
        const bool isOctave = shift != 0 && shift % 12 == 0, isFifth = shift % 12 == 7;
        names.add ((shift > 0 ? "+" : "") + juce::String (shift) + (isOctave ? " oct" : "") + (isFifth ? " 5th" : ""));
    }

    return names;
}

juce::String describe (const AudioTransformer& engine, LustreTransformer::Parameter parameter)
{
    // The enum value serves as an index, so the descriptors have to be in the order of the enum.
    return engine.getParameterDescriptors()[(size_t) parameter].description;
}
} // namespace

// The order of the upper knobs matters twice: placeControls lays them out in this order, and the
// constructor's body takes the first one to be the pre-delay. The tooltips of freeze and of the
// two shift boxes come from the engine's own descriptions, so those are worded in one place.
LustrePanel::LustrePanel (const Context& context)
    : EnginePanel (context, { .title = "DAZEVO", .idleTint = 0.3f, .hoverTint = 0.25f }),
      upperKnobs { controls.addKnob ("predelay", "PRE-D", "Pre-delay"),
                   controls.addKnob ("size", "SIZE", "Reverb space size"),
                   controls.addKnob ("decay", "DECAY", "Tail length"),
                   controls.addKnob ("damp", "DAMP", "HF damping in tail"),
                   controls.addKnob ("width", "WIDTH", "Stereo width"),
                   controls.addKnob ("drift", "DRIFT"),
                   controls.addKnob ("hipass", "HI PASS", "Input HPF"),
                   controls.addKnob ("lopass", "LO PASS", "Input LPF"),
                   controls.addKnob ("density", "DENSITY", "Pre-diffusion strength"),
                   controls.addKnob ("mod", "MOD", "Modulation depth"),
                   controls.addKnob ("modrate", "MOD RT", "Modulation rate"),
                   controls.addKnob ("bloom", "BLOOM") },
      wander (controls.addKnob ("wander", "WANDER")),
      shimmer (controls.addKnob ("shimmer", "SHIMMER", "Shimmer amount  -  pitch-shifted voices fed back into the tank")),
      boost (controls.addKnob ("boost", "BOOST", "Output HF shelf boost")),
      sync (controls.addToggle ("sync", "SYNC")),
      freeze (controls.addToggle ("freeze", "FREEZE", describe (context.engine, LustreTransformer::Parameter::freeze))),
      division (controls.addDivisionBox ("beatdiv")),
      shimmerBoxes { addShimmerBox ("shimmode",
                                    { "INPUT", "TANK", "BOTH" },
                                    "INPUT = shimmer the input only, no regeneration. TANK = shimmer the reverb itself so it "
                                    "ascends. BOTH = input shimmer plus the ascending tank shimmer."),
                     addShimmerBox ("shift1", nameIntervals(), describe (context.engine, LustreTransformer::Parameter::shift1)),
                     addShimmerBox ("shift2", nameIntervals(), describe (context.engine, LustreTransformer::Parameter::shift2)) }
{
    labelRecolouring = true;
    // Sync decides whether the pre-delay is set by its knob or by a note division.
    controls.showInTurn ("sync", upperKnobs.front(), division);
}

LustrePanel::~LustrePanel()
{
    // The body of a destructor runs before the members go, so the look still exists while the
    // boxes let go of it.
    for (auto* box : shimmerBoxes)
        box->setLookAndFeel (nullptr); // the boxes outlive their look
}

// The box belongs to the controls, and the pointer is only borrowed. Whatever is given the look
// here has to be kept in shimmerBoxes, or the destructor won't take the look away again.
juce::ComboBox* LustrePanel::addShimmerBox (const juce::String& key, const juce::StringArray& items, const juce::String& tooltip)
{
    auto& box = controls.addComboBox (key, items);
    box.setLookAndFeel (&boxLook);
    box.setTooltip (tooltip);
    return &box;
}

void LustrePanel::placeControls()
{
    // Twelve knobs, six to a row, fill the first two rows. The rest goes into the third, where the
    // knobs use cells and the smaller controls have fixed places in between.
    placeKnobs (upperKnobs, 6);
    wander.setBounds (cell (1, 2));
    shimmer.setBounds (cell (2, 2));
    boost.setBounds (cell (4, 2));
    sync.setBounds (8, 164, 70, 22);
    division.setBounds (12, 190, 62, 22);
    // Measured from the right edge, unlike the others: it ends 21 pixels before it.
    freeze.setBounds (getWidth() - 91, 175, 70, 22);

    for (int row = 0; auto* box : shimmerBoxes)
        box->setBounds (246, 164 + 18 * row++, 74, 16);
}

} // namespace halcyne
