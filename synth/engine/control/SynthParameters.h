// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"

#include <bitset>

namespace halcyne
{

// Names the synthesiser's parameters and groups them by section, so that the engine reads a member
// instead of searching for an id. A group is an aggregate given just a Finder; its other members
// look themselves up through it as their default initialisers run. This rests on the order of
// declaration: the Finder comes first in a group, and the set of gliding parameters comes before
// the groups. The number here sizes the arrays and sets that are addressed by a parameter's index.
inline constexpr int numSynthParameters = 430;

/** Where one of the synthesiser's parameters is kept, and what a voice's modulation does to it. */
struct SynthParameter
{
    size_t index = 0;  // among the descriptors, and so in the pool's run
    float span = 0.0f; // how far a modulation of 1 moves it, in its own unit; 0 where its reader has a rule of its own
    // The bounds to which ControlValues clamps a value once its modulation is added.
    float lowest = 0.0f, highest = 0.0f;
};

/** The parameters by name. Their slots are in the order in which they were invented, so they are looked up by id, once. */
class SynthParameters
{
    using Set = std::bitset<numSynthParameters>;
    using P = const SynthParameter;

    /** Finds "synth_" + id, with its section's name in the place of a #. */
    struct Finder
    {
        // An id without a descriptor aborts the program, so a misspelt one shows as soon as get()
        // is first called.
        SynthParameter operator() (const char* id, float span = 0.0f) const;

        /** For those whose steps would be heard. */
        SynthParameter gliding (const char* id, float span = 0.0f) const;

        // Kept as a bare pointer, so the text must outlive the Finder, as the literals below do.
        const char* section;
        // Refers to the set of the SynthParameters under construction, which lets a const Finder
        // record into it.
        Set& glidingSet;
    };

public:
    static const SynthParameters& get();

    // With a span of 0, as here, ControlValues::operator[] gives the knob's value whatever the
    // routes do; modulation needs a reader that asks for it.
    struct Lfo
    {
        Finder find;
        P rate = find ("#_rate"), fade = find ("#_fade"), smooth = find ("#_smooth"), wave = find ("#_wave");
        P retrigger = find ("#_retrig"), sync = find ("#_sync"), division = find ("#_div");
    };

    // Attack, decay and release have no span, because buildEnvelopeSettings multiplies them by a
    // factor instead. The sustain is in percent: a modulation of -0.5 takes 80 down to 30.
    struct Envelope
    {
        Finder find;
        P attack = find ("#_attack"), decay = find ("#_decay"), sustain = find ("#_sustain", 100), release = find ("#_release");
        P attackBend = find ("#_atk_bend", 100), decayBend = find ("#_dec_bend", 100), releaseBend = find ("#_rel_bend", 100);
        P delay = find ("#_delay", 20), loop = find ("#_loop"), velocity = find ("#_velocity", 1);
        P sync = find ("#_sync"), division = find ("#_div");
    };

    // The section stands in the middle of these ids: "osc2" makes "synth_mix_osc2_level". Level
    // and pan glide, while solo and mute take their new values at once.
    struct Channel
    {
        Finder find;
        P level = find.gliding ("mix_#_level", 100), pan = find.gliding ("mix_#_pan", 100);
        P solo = find ("mix_#_solo"), mute = find ("mix_#_mute");
    };

    // Bits and rate have a span but do not glide: routes move them, yet a turned knob arrives in
    // one step.
    struct Warp
    {
        Finder find;
        P phaseDistortion = find.gliding ("#_pd", 100), harmonic = find.gliding ("#_harm", 100);
        P fold = find.gliding ("#_fold", 100), symmetry = find.gliding ("#_foldsym", 100);
        P foldType = find ("#_foldtype"), foldSource = find ("#_foldsrc");
        P pmDepth = find.gliding ("#_pmdepth", 100), pmAsymmetry = find.gliding ("#_pmasym", 100);
        P drive = find.gliding ("#_grit_drive", 100), character = find.gliding ("#_grit_char", 100);
        P bits = find ("#_grit_bits", 15), rate = find ("#_grit_rate", 100);
    };

    // None of these glide, so a new setting arrives whole, without the values in between.
    struct Grains
    {
        Finder find;
        P count = find ("#_grain_count", 99), size = find ("#_grain_sizems");
        P spread = find ("#_grain_spread", 100), jitter = find ("#_grain_jitter", 100);
        P attack = find ("#_grain_attack", 100), release = find ("#_grain_release", 100);
        P pano = find ("#_grain_pano", 100), pitchRandom = find ("#_grain_prand", 100);
        P octaves = find ("#_grain_oct"), fifths = find ("#_grain_fifth"), scale = find ("#_grain_scale");
        P direction = find ("#_grain_dir"), sync = find ("#_grain_sync"), division = find ("#_grain_syncdiv");
    };

    struct Partials
    {
        Finder find;
        // Written out one by one, as each band has an id of its own. Were numPartialBands larger
        // than this list, the rest would quietly get index 0, which is another parameter's, so the
        // two must be kept in step.
        P bands[numPartialBands] { find.gliding ("#_partial_band0", 2), find.gliding ("#_partial_band1", 2),
                                   find.gliding ("#_partial_band2", 2), find.gliding ("#_partial_band3", 2),
                                   find.gliding ("#_partial_band4", 2), find.gliding ("#_partial_band5", 2),
                                   find.gliding ("#_partial_band6", 2), find.gliding ("#_partial_band7", 2) };
        P sweeps[2] { find.gliding ("#_sweep1", 1), find.gliding ("#_sweep2", 1) };
        P sweepPolarities[2] { find ("#_sweep1_pol"), find ("#_sweep2_pol") };
        // Spans are in each parameter's own unit: a modulation of 0.5 moves the stretch by 75, the
        // tilt by 12 and the shift by 250.
        P stretch = find.gliding ("#_proc_stretch", 150), tilt = find.gliding ("#_proc_tilt", 24);
        P shift = find.gliding ("#_proc_shift", 500), oddEven = find.gliding ("#_proc_oddeven");
        P width = find.gliding ("#_proc_width", 200), air = find.gliding ("#_proc_air", 100);
    };

    // Whether a parameter glides is settled by its declaration alone: the feedback's filter does,
    // the feedback itself does not. Changing find to find.gliding is enough, as that also enters
    // the index in the set.
    struct Modal
    {
        Finder find;
        P wave = find.gliding ("#_modal_wave", 100), noise = find.gliding ("#_modal_noise", 100);
        P holdRate = find ("#_modal_shrate", 100), track = find ("#_modal_track", 100);
        P exciterPitch = find ("#_modal_excfreq", 100), exciterFine = find ("#_modal_excfine", 300);
        P exciterSource = find ("#_modal_excsrc"), exciterType = find ("#_modal_exctype");
        P externalInput = find.gliding ("#_modal_scin", 100), drive = find.gliding ("#_modal_drive", 100);
        P hold = find ("#_modal_hold"), loop = find ("#_modal_loop"), legato = find ("#_modal_legato");
        P onset = find ("#_modal_onset", 2000), attack = find ("#_modal_attack"), decay = find ("#_modal_decay");
        P sustain = find ("#_modal_sustain", 100), release = find ("#_modal_release"), range = find ("#_modal_envrange");
        P inputFilter = find ("#_modal_infilt", 100), feedback = find ("#_modal_feedback", 100);
        P feedbackFilter = find.gliding ("#_modal_fbfilt", 100), invert = find ("#_modal_invert");
        P dryWet = find.gliding ("#_modal_drywet", 100), modes = find ("#_modal_modes");
        P spread = find.gliding ("#_modal_spread", 100), resonatorTrack = find.gliding ("#_modal_restrack", 100);
        P offset = find ("#_modal_offset"), fine = find.gliding ("#_modal_fine", 300), glide = find ("#_modal_glide", 1000);
        P damping = find.gliding ("#_modal_compand", 100), pluckDecay = find ("#_modal_pluckdec", 30);
        P pick = find ("#_modal_alias", 100), clockBleed = find ("#_modal_clock", 100), drift = find ("#_modal_drift", 100);
    };

    // Hands its own Finder on to the groups inside, so that they share its section: the fold of
    // "osc2" is "synth_osc2_fold".
    struct Oscillator
    {
        Finder find;
        P mode = find ("#_mode"), wave = find ("#_wave"), position = find.gliding ("#_pos", 100);
        // A modulation of 0.5 adds 18 to the semitones, 1 to the octave and 50 to the cents.
        P semitones = find.gliding ("#_freq", 36), octave = find ("#_octave", 2), cents = find.gliding ("#_fine", 100);
        P offset = find ("#_offset", 100), inset = find ("#_inset", 100), filterRoute = find ("#_filt_route");
        const Channel channel { find };
        const Warp warp { find };
        const Grains grains { find };
        const Partials partials { find };
        const Modal modal { find };
    };

    // The cutoff glides but has no span, so adding up its routes does not move it by itself;
    // whoever reads it must apply the modulation.
    struct Filter
    {
        Finder find;
        P cutoff = find.gliding ("#_cutoff"), resonance = find.gliding ("#_resonance", 100);
        P type = find ("#_type"), model = find ("#_model"), lowPassPoles = find ("#_lp_poles"), highPassPoles = find ("#_hp_poles");
        P envelopeAmount = find.gliding ("#_env_amount", 100), keyTracking = find ("#_kb_track");
        P drive = find.gliding ("#_drive", 100), trim = find.gliding ("#_trim"), bassCompensation = find ("#_res_comp");
        P gateFall = find ("#_lpg_fall", 4000), shift = find ("#_shift_hz", 1000), shiftMix = find.gliding ("#_shift_mix", 100);
        P voice = find.gliding ("#_voice", 4), formantShift = find.gliding ("#_fshift", 2), formantDepth = find ("#_fdepth");
    };

    // Must stay ahead of the finder and the groups: their initialisers set bits in it, which would
    // be lost if it were initialised after them.
    Set gliding;

private:
    SynthParameters() = default;

    Finder in (const char* section) { return { section, gliding }; }
    // For parameters outside the sections, whose ids are written in full, without a #. It must
    // precede them, as they are initialised through it.
    const Finder find = in ("");

public:
    const std::array<Lfo, numSynthLfos> lfos { { { in ("lfo1") }, { in ("lfo2") }, { in ("lfo3") }, { in ("lfo4") } } };
    // The order decides which index means which envelope: 0 is "fenv" and 1 is "venv".
    const std::array<Envelope, numSynthEnvelopes> envelopes { { { in ("fenv") }, { in ("venv") }, { in ("env3") }, { in ("env4") } } };
    const PerOscillator<Oscillator> oscillators { { { in ("osc1") }, { in ("osc2") }, { in ("osc3") } } };
    const std::array<Filter, numSynthFilters> filters { { { in ("f1") }, { in ("f2") } } };
    const Channel noise { in ("noise") };

    P noiseColour = find.gliding ("noise_colour", 100), noiseRoute = find ("mix_noise_filt_route");
    P overload = find.gliding ("mix_overload", 100), outputLevel = find.gliding ("mix_output_level");
    P fmAmount = find.gliding ("fm_amount", 100), hardSync = find ("sync_2to1"), filterOrder = find ("filter_order");
    P glide = find ("glide"), bendRange = find ("bend", 24), mpeBendRange = find ("mpe_bend_range");
    P velocityCurve = find ("vel_curve"), voiceCap = find ("voice_cap"), analog = find ("analog", 100);
    P unison = find ("unison"), detune = find.gliding ("detune", 1);
    P keyLow = find ("key_low"), keyHigh = find ("key_high"), keyMode = find ("key_mode");
};

} // namespace halcyne
