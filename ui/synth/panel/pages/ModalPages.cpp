// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/pages/ModalPages.h"

namespace halcyne
{

namespace
{
// Builds the two pages for a modal oscillator: what excites it and what rings. Each constructor
// lays out its knobs and keys on fixed coordinates, and the base class does the scaling and
// painting. The exciter page has two faces that share one layout. Callbacks given to
// controls.follow read the exciter type and hide or dim controls to match, and the base class's
// refresh then fades the captions along with them.
constexpr float upperRow = 34.0f, lowerRow = 108.0f;

// Left edge of a knob column: column (0) is 8 and column (5) is 348, so a knob of the default size
// 44 there ends at 392.
constexpr float column (int index)
{
    return 8.0f + 68.0f * (float) index;
}
} // namespace

ExciterOverlay::ExciterOverlay (SynthPanelContext& c, int index) : OscillatorPage (c, index, "MODAL EXCITER")
{
    // Knobs wrapped in dimForPluck are disabled and dimmed while PLUCK is on. The bare ones stay
    // usable with both types.
    addKnob ("_modal_scin", "SC/O3 IN", column (0), upperRow);
    dimForPluck (addKnob ("_modal_excfreq", "EXC FREQ", column (1), upperRow));
    dimForPluck (addKnob ("_modal_excfine", "EXC FINE", column (2), upperRow));
    dimForPluck (addKnob ("_modal_noise", "NOISE", column (3), upperRow));
    dimForPluck (addKnob ("_modal_shrate", "S&H RATE", column (4), upperRow));
    addKnob ("_modal_drive", "DRIVE", column (5), upperRow);
    dimForPluck (addKnob ("_modal_track", "TRACK", column (0), lowerRow));
    addKnob ("_modal_onset", "ONSET", column (1), lowerRow);

    // This knob has the same place as ATTACK below, so the two must not be visible at once. The
    // callback after them shows one or the other.
    auto& pluckDecay = addKnob ("_modal_pluckdec", "DECAY", column (2), lowerRow);
    const std::array envelope { &addKnob ("_modal_attack", "ATTACK", column (2), lowerRow),
                                &addKnob ("_modal_decay", "DECAY", column (3), lowerRow),
                                &addKnob ("_modal_sustain", "SUSTAIN", column (4), lowerRow),
                                &addKnob ("_modal_release", "RELEASE", column (5), lowerRow) };

    // The array of pointers is captured by copy, because the local one is gone when the
    // constructor returns. The knobs themselves have to live as long as this callback.
    controls.follow ([this, &pluckDecay, envelope] {
        pluckDecay.setVisible (plucks.isOn());

        for (auto* knob : envelope)
            knob->setVisible (! plucks.isOn());
    });

    addKeys();
}

void ExciterOverlay::addKeys()
{
    auto& range = controls.addCycleKey (idOf ("_modal_envrange"),
                                        { "SHORT", "MEDIUM", "LONG" },
                                        "Timing range the exciter envelope covers: SHORT for strikes, MEDIUM for most sounds, LONG for slow swells");
    auto& hold = controls.addSwitch (
        idOf ("_modal_hold"), { "HOLD" }, "Exciter ignores note-off and keeps feeding the resonator, for drones and beds");
    auto& loop = controls.addSwitch (
        idOf ("_modal_loop"), { "LOOP" }, "Exciter envelope repeats while the note is held, turning it into a rhythmic pulse");
    // This is a plain key with its own click action, not a switch, because LOOP can light it too.
    // A click flips only the legato parameter, so while LOOP is lit the key stays lit either way.
    auto& legato = controls.addKey (
        "LEGATO",
        [this] { parameter ("_modal_legato").flip(); },
        "A new note during the release picks the envelope up from where it is, instead of restarting from silence");
    auto& source = controls.addCycleKey (idOf ("_modal_excsrc"),
                                         { "SRC SC", "SRC OSC3" },
                                         "What SC IN listens to: the DAW sidechain, or OSC 3's output. Routing OSC 3 in lets a wavetable, grain "
                                         "cloud or partial bank drive the resonator");
    auto& type = controls.addCycleKey (idOf ("_modal_exctype"),
                                       { "HAMMER", "PLUCK" },
                                       "HAMMER drives the resonator through the envelope. PLUCK displaces it once at note-on and lets go - PICK "
                                       "sets the tone, DRIVE the loudness");

    // std::exchange hands out the old x and moves it on by 66, so the six keys start at 6, 72,
    // 138, 204, 270 and 336, and the last ends at 394.
    for (float x = 6.0f; auto* key : { &range, &hold, &loop, &legato, &source, &type })
        put (*key, { std::exchange (x, x + 66.0f), 170, 58, 20 });

    dimForPluck (range);
    // Oscillators count from 0, so 2 is OSC 3. The index is constant for a page, so setting this
    // once is enough and no callback is needed.
    setControlEnabledDimmed (source, oscillator != 2); // it can't listen to itself

    // A looping envelope is legato anyway.
    controls.follow ([this, &legato, &loop] {
        // This reads the LOOP key's own state, not its parameter, so it shows what that key shows
        // at the time. No notification is sent, since only the light should change and not the
        // parameter.
        legato.setToggleState (parameter ("_modal_legato").isOn() || loop.getToggleState(), juce::dontSendNotification);
    });
}

// Keeps a reference to the control for later calls, so pass only controls that live as long as
// this page's control set.
void ExciterOverlay::dimForPluck (juce::Component& control)
{
    controls.follow ([this, &control] { setControlEnabledDimmed (control, ! plucks.isOn()); });
}

//==============================================================================
ResonatorOverlay::ResonatorOverlay (SynthPanelContext& c, int index) : OscillatorPage (c, index, "MODAL RESONATOR")
{
    addKnob ("_modal_spread", "SPREAD", column (0), upperRow);
    addKnob ("_modal_offset", "OFFSET", column (1), upperRow);
    addKnob ("_modal_fine", "FINE", column (2), upperRow);
    addKnob ("_modal_glide", "GLIDE", column (3), upperRow);
    addKnob ("_modal_restrack", "TRACK", column (4), upperRow);
    // The captions DAMP and PICK differ from the parameter suffixes, compand and alias. The suffix
    // is what binds the knob, so changing a caption is harmless but changing a suffix binds
    // another parameter.
    addKnob ("_modal_compand", "DAMP", column (0), lowerRow);
    addKnob ("_modal_alias", "PICK", column (1), lowerRow);
    addKnob ("_modal_clock", "CLOCK", column (2), lowerRow);
    addKnob ("_modal_drift", "DRIFT", column (3), lowerRow);

    // The lower knobs end at 152 and their captions at 166, so the key at 172 sits clear below
    // them.
    put (controls.addCycleKey (idOf ("_modal_modes"), { "1 MODE", "2 MODES", "3 MODES", "4 MODES", "5 MODES", "6 MODES" }),
         { 117, 172, 66, 20 });
}

} // namespace halcyne
