// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/sections/OscillatorRow.h"

#include "theme/ControlStyles.h"
#include "ui/synth/panel/sections/PanelLettering.h"

namespace halcyne
{

namespace
{
using enum OscMode;
using Place = juce::Rectangle<float>;

// In the layout's units, before scaling: the columns begin at 454, 672 and 890. The places below
// are relative to their column's left edge.
constexpr float firstColumn = 454.0f, columnWidth = 218.0f;
constexpr float knobSize = 42.0f;
// The same line as the middle of the lower knobs, which start at 237 and are 42 high.
constexpr float lowerRowCentre = 258.0f;

Place knobAt (float x, float y)
{
    return { x, y, knobSize, knobSize };
}

// The places that the modes share.
const auto upperLeft = knobAt (37.0f, 174.0f), upperRight = knobAt (138.0f, 174.0f);
const auto lowerLeft = knobAt (37.0f, 237.0f), lowerMiddle = knobAt (87.5f, 237.0f), lowerRight = knobAt (138.0f, 237.0f);
const Place upperKey { 91.5f, 185.0f, 34.0f, 20.0f };

const std::vector everyMode { wavetable, granular, partials, modal };
} // namespace

// Gathers the layout's controls and the row's own in one list, each with the modes that show it
// and, if the row places it, its place. After that, place and refresh only have to go through the
// list.
OscillatorRow::OscillatorRow (SynthPanelContext& c, SynthControlSet& set, const LayoutControls& layout, int index)
    : context (c), oscillator (index), left (firstColumn + columnWidth * (float) index)
{
    members.push_back ({ &set.addCycleKey (idOf ("_mode"), { "WT", "GR", "PA", "MO" }), Place (175.0f, 8.0f, 34.0f, 20.0f), everyMode });
    addLayoutControls (layout);
    addGrainControls (set);
    addSweepControls (set);
    addModalControls (set);

    // Kept apart from the members because refresh dims these instead of hiding them. The third
    // oscillator has none.
    if (oscillator < 2)
        crossModulation = layout.findAll (oscillator == 0 ? "synth_fm_amount" : "synth_sync_2to1");

    // Comes after all members have been added, or the later ones would go unheard. Passing true
    // includes the children of each widget, so a click on a part of a knob counts too.
    for (const auto& member : members)
        member.widget->addMouseListener (this, true);
}

OscillatorRow::~OscillatorRow()
{
    for (const auto& member : members)
        member.widget->removeMouseListener (this);
}

void OscillatorRow::addLayoutControls (const LayoutControls& layout)
{
    // These replace the positions that the layout gives. A control that isn't listed here, apart
    // from the wave selector, keeps the layout's own.
    const std::map<juce::String, Place> places { { idOf ("_freq"), knobAt (34.0f, 54.0f) },
                                                 { idOf ("_fine"), knobAt (138.0f, 54.0f) },
                                                 { idOf ("_octave"), { 19.0f, 126.0f, 116.0f, 36.0f } },
                                                 { idOf ("_filt_route"), { 156.0f, 126.0f, 42.5f, 36.0f } },
                                                 { idOf ("_pos"), lowerRight } };

    for (const auto& [control, widget] : layout.getItems())
    {
        const auto& id = control.paramOrKey;

        if (! id.startsWith (idOf ("_")))
            continue;

        Member member { &widget, {}, everyMode };

        // Only the first widget of a parameter is moved, since a second would land exactly on top
        // of it. The wave selector keeps its size and column but is centred on the lower row; left
        // is subtracted because place adds it again, so in the column at 672 a centre of 770 is
        // stored as 98.
        if (places.contains (id) && layout.find (id) == &widget)
            member.place = places.at (id);
        else if (control.type == SynthPanelLayout::Type::selector && id == idOf ("_wave"))
            member.place = control.bounds.withCentre ({ control.bounds.getCentreX() - left, lowerRowCentre });

        // Modal mode is left out because its WET knob takes the same place.
        if (id.endsWith ("_pos"))
            member.shownIn = { wavetable, granular, partials };
        else if (control.type == SynthPanelLayout::Type::selector || control.type == SynthPanelLayout::Type::waveArrows)
            member.shownIn = { wavetable };

        members.push_back (member);
    }
}

// The knob belongs to a single mode, which lets several modes use one place: upperLeft holds
// GRAINS, SWEEP 1 or WAVE, and refresh shows the one that fits.
HCSlider& OscillatorRow::addKnob (SynthControlSet& set, OscMode mode, const juce::String& suffix, const juce::String& caption, Place place)
{
    auto& knob = set.addKnob (idOf (suffix));
    setPanelCaption (knob, caption);
    members.push_back ({ &knob, place, { mode } });
    return knob;
}

void OscillatorRow::addGrainControls (SynthControlSet& set)
{
    const std::vector eighths { 0.0f, 12.5f, 25.0f, 37.5f, 50.0f, 62.5f, 75.0f, 87.5f, 100.0f };

    addKnob (set, granular, "_grain_count", "GRAINS", upperLeft);
    addKnob (set, granular, "_grain_sizems", "SIZE", upperRight);
    setSliderDetents (addKnob (set, granular, "_grain_spread", "SPREAD", lowerLeft), eighths);
    setSliderDetents (addKnob (set, granular, "_grain_jitter", "JITTER", lowerMiddle), eighths);

    auto& sync = set.addSyncKey (idOf ("_grain_sync"),
                                 idOf ("_grain_syncdiv"),
                                 "SYNC: spawn grains locked to host tempo. Pick a division, or NO SYNC for free-run. DENSITY still multiplies the count.");
    members.push_back ({ &sync, upperKey, { granular } });
}

void OscillatorRow::addSweepControls (SynthControlSet& set)
{
    for (const size_t sweep : { 0u, 1u })
    {
        const juce::String number (sweep + 1);
        auto& knob = addKnob (set, partials, "_sweep" + number, {}, sweep == 0 ? upperLeft : upperRight);
        // Sets the caption that addKnob was given empty, since addKnob has no argument for a
        // colour.
        setPanelCaption (knob, "SWEEP " + number, synthPanel::sweepColours[sweep]);

        auto& polarity = set.addSwitch (
            idOf ("_sweep" + number + "_pol"), { number + " UNI", number + " BI" }, "Sweep " + number + " polarity: UNI / BI");
        // The keys stand one above the other at 238.5 and 259.5. Each is 18 high, which leaves a
        // gap of 3.
        members.push_back ({ &polarity, Place (33.0f, 238.5f + 21.0f * (float) sweep, 50.0f, 18.0f), { partials } });
    }
}

void OscillatorRow::addModalControls (SynthControlSet& set)
{
    auto& wave = addKnob (set, modal, "_modal_wave", "WAVE", upperLeft);
    addKnob (set, modal, "_modal_infilt", "IN FILTER", upperRight);
    auto& feedback = addKnob (set, modal, "_modal_feedback", "FB", lowerLeft);
    addKnob (set, modal, "_modal_fbfilt", "FBF", lowerMiddle);
    addKnob (set, modal, "_modal_drywet", "WET", lowerRight);

    auto& invert = set.addSwitch (idOf ("_modal_invert"),
                                  { "INV", "INV*" },
                                  "Flip the feedback polarity: the note stays where it is, the even harmonics disappear and the tone turns hollow");
    members.push_back ({ &invert, upperKey, { modal } });

    // While the exciter parameter is on, the wave and feedback knobs are dimmed but keep their
    // places.
    set.follow ([&wave, &feedback, plucks = context.parameters[idOf ("_modal_exctype")]] {
        setControlEnabledDimmed (wave, ! plucks.isOn());
        setControlEnabledDimmed (feedback, ! plucks.isOn());
    });
}

//==============================================================================
void OscillatorRow::place (synthPanel::Scale scale) const
{
    // Members without a place stay where LayoutControls::place put them. This has to run after
    // that method, which would otherwise move the rest back to the layout's positions.
    for (const auto& member : members)
        if (member.place.has_value())
            member.widget->setBounds (scale (member.place->translated (left, 0.0f)));
}

// Hides and shows according to the oscillator's present mode. It must run again after a change of
// mode, or the knobs of two modes would not change over.
void OscillatorRow::refresh() const
{
    const auto mode = context.parameters.getMode (oscillator);

    for (const auto& member : members)
        member.widget->setVisible (std::ranges::count (member.shownIn, mode) > 0);

    // Enabled in wavetable and modal mode, dimmed in granular and partials.
    for (auto* control : crossModulation)
        setControlEnabledDimmed (*control, mode == wavetable || mode == modal);
}

void OscillatorRow::mouseDown (const juce::MouseEvent& event)
{
    // Reached from any member or its children. A press with the right button doesn't count as
    // touching the row, and onTouched may be left unset.
    if (! event.mods.isRightButtonDown())
        juce::NullCheckedInvocation::invoke (onTouched);
}

} // namespace halcyne
