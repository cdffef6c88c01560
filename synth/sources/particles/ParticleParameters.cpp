// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleParameters.h"

#include "dsp/pitch/Pitches.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

// Builds the descriptors that a particle source gets its parameters from: id, label, help text,
// and a range or a list of choices. The ParticleEngine constructor hands the list to AudioSource,
// and makeLayerParameters takes another one and changes the default of Track in it. The order
// matters, because ParticleParameter is used as an index into the list. An entry put in, taken out
// or moved here needs the same change there, or later indices point to wrong parameters. The lists
// at the top are shared by entries that offer the same choices.
std::vector<ParameterDescriptor> makeParticleParameters()
{
    // The choices of env2_dest, lfo1_dest and lfo2_dest, kept in one place so that the three
    // cannot drift apart. A choice is known by its position, counted from 0: Pitch is 0, WT Pos 1,
    // Pan 2 and Level 3. The default of 2 for env2_dest and lfo1_dest therefore means Pan, and
    // would mean something else if a name were put in before it. New names belong at the end, and
    // whatever turns the position into a target has to know them too. lfo2_dest is given no
    // default of its own.
    const std::vector<juce::String> destinations { "Pitch", "WT Pos", "Pan", "Level" };
    // Both LFOs offer these shapes. Counted from 0 they run from Sine at 0 to Random at 5 and S &
    // H at 6, so the 6 given to lfo2_wave picks the last one. With a name put in further up, the
    // same 6 would pick Random, and a position stored earlier would mean another shape. With a
    // name taken out, 6 would lie beyond the end of the list. lfo1_wave is given no default.
    // Random is a wave here, while the Random of the phases below only says where a wave starts.
    const std::vector<juce::String> waves { "Sine", "Triangle", "Saw", "Ramp", "Square", "Random", "S & H" };
    // Where a particle's LFO starts, for lfo1_phase and lfo2_phase. In drawLfos, Random draws a
    // phase for each LFO of each particle, Follow takes the global LFO phase that the cloud holds
    // at that moment, and Zero is the case left over, which starts at 0. The phase is set at
    // birth, together with an increment from the LFO's own rate, so Follow ties the start to the
    // global LFO and not the speed. With a global phase of 0.25, particles born in the same chunk
    // start at 0.25 and drift apart if their rates are scattered.
    const std::vector<juce::String> phases { "Random", "Zero", "Follow" };
    // The names of the tempo divisions, fetched once and offered by sync_div, lfo1_div and
    // lfo2_div. Their defaults are positions in the list that getTempoDivisionNames returns: 11
    // for sync_div and lfo1_div, and 7 for lfo2_div. That list must therefore have at least 12
    // names, and a new order in it would change these defaults without a change here. lfo2_div
    // stands near the end, away from lfo2_sync, and cannot simply be moved next to it, because the
    // place in the list is the parameter's index.
    const auto divisions = getTempoDivisionNames();

    // A knob's braces hold its lowest value, its highest and its default, such as 1, 256 and 32
    // for burst_size; the LFO rates add a fourth number. Percentages run to 100 here, while
    // drawParticle works with factors around 1. The default of notes, 4095, has all twelve bits
    // set; C major alone would be 2741. The top of max must not exceed maxParticles, because spawn
    // searches the pool that far. Generations multiply: 8 children over 2 generations make 1 + 8 +
    // 64 = 73 particles from one birth, 3 children over 1 generation only 4.
    return {
        makeKnob ("rate", "Rate", "How many particles are born each second", { 0.1f, 200.0f, 67.0608f }, "/s"),
        makePercentage ("rate_var",
                        "Rate Var",
                        "Scatters the birth times so emission is not metronomic. At zero they arrive on a perfect grid",
                        11.2625f),
        withModulation (
            makeKnob (
                "max",
                "Max",
                "How many particles may be alive at once. The pool never grows: when it is full the oldest is taken. At 1 it is a monophonic instrument",
                { 1.0f, 1024.0f, 523.658f }),
            false),
        makeKnob ("burst_size", "Burst Size", "How many particles a single BURST throws", { 1.0f, 256.0f, 32.0f }),
        withModulation (makeChoice ("active",
                                    "Active",
                                    "Gates the emitter. Particles already sounding finish their lives rather than being cut",
                                    { "Off", "On" },
                                    1)),
        withModulation (
            makeChoice ("burst", "Burst", "Throws one burst of particles - a gesture rather than a stream", { "Off", "Fire" })),
        makeChoice ("sync", "Sync", "Locks the emission rate to the DAW tempo", { "Free", "Sync" }),
        makePercentage (
            "wt_pos",
            "WT Pos",
            "On a library table, which FRAME a particle starts on. On a simple shape (Sine to Parabolic), its WIDTH: 0% is the whole shape, higher squeezes it narrower, 100% is silence. The harmonic shapes have one frame, so it does nothing there",
            32.3141f),
        makePercentage (
            "wt_pos_var", "WT Pos Var", "Scatter on that position, so no two particles read the same place", 69.8031f),
        makeKnob ("life",
                  "Life",
                  "How long a particle lives. Short is sparks, long is a drone made of many voices",
                  { 0.005f, 4.0f, 0.769f },
                  "s"),
        makePercentage ("life_var", "Life Var", "Scatter on the lifetime, which is what stops the cloud pulsing", 18.5344f),
        makePercentage ("level", "Level", "The loudness a particle is born with, before its envelope shapes it", 12.47f),
        makePercentage ("level_var", "Level Var", "Scatter on that loudness, so particles sit at different depths", 30.0f),
        withModulation (
            inWholeSteps (makeKnob (
                "table",
                "Wavetable",
                "Which wavetable a particle reads. RANDOM gives every particle its own, which is what makes a cloud sound like many things at once. Below 18 is the built-in bank; above is the shared library",
                { -1.0f, 4111.0f, -1.0f })),
            false),
        makeChoice (
            "pitch_mode",
            "Pitch Mode",
            "Where the pitches come from. RANDOM is anywhere in the range, which at speed is coloured noise. SCALE is only the notes switched on below, absolute, whatever you play. KEY is those same notes moved onto the note you play, so a minor shape played from D gives you D minor. CHORD is exactly the notes you are holding. HARMONIC is the harmonic series of the root",
            { "Random", "Scale", "Chord", "Harmonic", "Key" },
            2),
        makeChoice ("root",
                    "Root",
                    "The root the scale and the harmonic series are built on",
                    { pitchClassNames.begin(), pitchClassNames.end() }),
        makeKnob ("centre", "Centre", "The middle of the pitch range, as a MIDI note", { 24.0f, 96.0f, 60.0f }),
        makeKnob ("range", "Range", "How far either side of the centre particles may be born", { 0.0f, 5.0f, 0.7524f }, "oct"),
        makeChoice (
            "track",
            "Track",
            "Play it from the keyboard: the emitter runs only while a note is held, and the pitch centre follows the note you play. It does NOT change which notes are chosen - that is MODE's job. Off, the engine free-runs and needs no MIDI at all",
            { "Off", "On" },
            1),
        withModulation (
            inWholeSteps (makeKnob (
                "notes", "Notes", "The twelve note toggles. A note that is off is never emitted", { 0.0f, 4095.0f, 4095.0f })),
            false),
        makeKnob ("pitch_drift",
                  "Pitch Drift",
                  "How far the pitch moves over a particle's life. Negative falls, positive rises",
                  { -48.0f, 48.0f, 0.0795f },
                  "st"),
        makePercentage ("drift_var", "Drift Var", "Scatter, so particles do not all fall together", 20.2313f),
        makeKnob (
            "pan",
            "Pan",
            "Where a particle is born in the stereo field. Minus is left, zero is centre, plus is right, and the extremes are hard left and hard right",
            { -100.0f, 100.0f, 0.0f },
            "%"),
        makePercentage ("pan_spread", "Pan Spread", "How far either side of that particles may be born", 30.1359f),
        makeKnob ("pan_drift",
                  "Pan Drift",
                  "How far a particle travels across the stereo field while it sounds",
                  { -100.0f, 100.0f, 0.0f },
                  "%"),
        makeKnob (
            "wt_drift",
            "WT Drift",
            "How far it moves through the wavetable's FRAMES while it sounds - a timbre sweep over its life. The built-in shapes are single cycles with no frames, so this only acts on a library table",
            { -100.0f, 100.0f, 0.0f },
            "%"),
        makeKnob ("env1_a", "Env 1 Attack", "Attack of the level envelope every particle carries", { 0.0f, 2.0f, 0.2822f }, "s"),
        makeKnob (
            "env1_d",
            "Env 1 Decay",
            "Decay. At zero the decay fills whatever is left after the attack and the release, so the release always shapes the end of the particle",
            { 0.0f, 4.0f, 0.6273f },
            "s"),
        makePercentage (
            "env1_s",
            "Env 1 Sustain",
            "The level ENV 1 holds at once the decay has finished. A particle has no note-off, so this is simply the level it sits at until the release takes it down",
            48.4813f),
        makeKnob (
            "env1_r",
            "Env 1 Release",
            "How long ENV 1 takes to fall to silence at the END of the particle's life. With DECAY at zero this is the only thing shaping the tail",
            { 0.0f, 2.0f, 0.6681f },
            "s"),
        makeKnob ("env2_a", "Env 2 Attack", "Attack of the free envelope", { 0.0f, 2.0f, 0.2731f }, "s"),
        makeKnob ("env2_d",
                  "Env 2 Decay",
                  "How long the free envelope takes to fall from full to its sustain level",
                  { 0.0f, 4.0f, 0.0f },
                  "s"),
        makePercentage ("env2_s", "Env 2 Sustain", "The level the free envelope holds at once the decay has finished", 51.1734f),
        makeKnob ("env2_r",
                  "Env 2 Release",
                  "How long the free envelope takes to fall to zero at the end of the particle's life",
                  { 0.0f, 2.0f, 0.6768f },
                  "s"),
        makeChoice ("env2_dest", "Env 2 Dest", "Where the free envelope goes", destinations, 2),
        makeKnob ("env2_amt", "Env 2 Amount", "How much of it arrives", { -100.0f, 100.0f, 76.1f }, "%"),
        makeKnob ("lfo1_rate", "LFO 1 Rate", "Rate of the first per-particle LFO", { 0.01f, 120.0f, 3.0f, 0.3f }, "Hz"),
        makePercentage ("lfo1_var", "LFO 1 Var", "Scatter on that rate, so particles do not all wobble at the same speed", 30.0f),
        makeChoice ("lfo1_wave",
                    "LFO 1 Wave",
                    "Shape. SAMPLE AND HOLD with a random phase is what gives each particle its own stepped wander",
                    waves),
        makeChoice (
            "lfo1_phase",
            "LFO 1 Phase",
            "RANDOM gives every particle a different starting phase, so the cloud shimmers. ZERO starts them together. FOLLOW takes the phase from the global LFO at the moment of birth",
            phases),
        makeChoice (
            "lfo1_dest",
            "LFO 1 Dest",
            "Which part of the particle LFO 1 moves: its pitch, its position in the wavetable, its place in the stereo field, or its level",
            destinations,
            2),
        makeKnob ("lfo1_amt", "LFO 1 Amount", "How much of it arrives", { -100.0f, 100.0f, 0.0f }, "%"),
        makeKnob ("lfo2_rate", "LFO 2 Rate", "Rate of the second per-particle LFO", { 0.01f, 120.0f, 0.5f, 0.3f }, "Hz"),
        makePercentage ("lfo2_var", "LFO 2 Var", "Scatter on that rate", 30.0f),
        makeChoice (
            "lfo2_wave",
            "LFO 2 Wave",
            "Shape. SAMPLE AND HOLD with a random phase gives each particle its own stepped wander, which is what turbulence means here",
            waves,
            6),
        makeChoice ("lfo2_phase", "LFO 2 Phase", "Where its phase comes from at birth", phases),
        makeChoice (
            "lfo2_dest",
            "LFO 2 Dest",
            "Which part of the particle LFO 2 moves: its pitch, its position in the wavetable, its place in the stereo field, or its level",
            destinations),
        makeKnob ("lfo2_amt", "LFO 2 Amount", "How much of it arrives", { -100.0f, 100.0f, 0.0f }, "%"),
        makeChoice ("children",
                    "Children",
                    "Whether a dying particle leaves more behind. This is what turns a spark into a shower",
                    { "Off", "On" },
                    1),
        makeKnob ("child_count", "Count", "How many each parent leaves behind", { 1.0f, 8.0f, 3.0f }),
        makeKnob ("child_pitch",
                  "Pitch Off",
                  "Where the children sit relative to the parent's pitch at the moment it died",
                  { -24.0f, 24.0f, 12.0f },
                  "st"),
        makePercentage (
            "child_pvar", "Off Var", "Scatter on that offset. At zero every child sits exactly PITCH OFF from its parent"),
        makePercentage ("child_level", "Child Level", "The children's loudness relative to the parent's", 9.4047f),
        makeKnob ("child_life", "Child Life", "The children's lifetime relative to the parent's", { 0.0f, 200.0f, 85.0f }, "%"),
        makePercentage ("child_spread", "Spread", "How widely the children scatter from where the parent died", 57.0641f),
        makeChoice (
            "generations",
            "Generations",
            "Whether children may themselves have children. Two is the ceiling on purpose: three is an explosion nothing survives",
            { "1 gen", "2 gens" }),
        makeChoice ("sync_div",
                    "Sync Div",
                    "When SYNC is on, one particle is born every division of the bar, locked to the DAW tempo",
                    divisions,
                    11),
        makeChoice ("lfo1_sync", "LFO 1 Sync", "Locks LFO 1's rate to the DAW tempo", { "Free", "Sync" }),
        makeChoice ("lfo1_div", "LFO 1 Div", "One LFO 1 cycle per this division of the bar, when SYNC is on", divisions, 11),
        makeChoice ("lfo2_sync", "LFO 2 Sync", "Locks LFO 2's rate to the DAW tempo", { "Free", "Sync" }),
        makeChoice (
            "emit_solo", "Emitter Solo", "Hear only the emitter's own particles (solo overrides mute)", { "Off", "Solo" }),
        makeChoice (
            "emit_mute", "Emitter Mute", "Silence the emitter's own particles; they still live and spawn", { "Off", "Mute" }),
        makeChoice ("child_solo", "Children Solo", "Hear only the children (solo overrides mute)", { "Off", "Solo" }),
        makeChoice ("child_mute", "Children Mute", "Silence the children; they are still born and still die", { "Off", "Mute" }),
        makeChoice ("lfo2_div", "LFO 2 Div", "One LFO 2 cycle per this division of the bar, when SYNC is on", divisions, 7),
        makePercentage (
            "velocity",
            "Velocity",
            "How much the velocity of the note you play sets the particles' loudness. At 0% they are always born at full LEVEL; at 100% a soft note gives quiet particles and a hard one full; at 50% they range from half to full"),
    };
}

} // namespace halcyne
