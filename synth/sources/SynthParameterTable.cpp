// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/SynthParameterTable.h"

#include "plugin/parameters/TempoDivisions.h"
#include "plugin/patch/SourceRegistry.h"

#include <span>

namespace halcyne
{

namespace
{
// These flags combine in Row::traits, so each value that is not zero is a separate power of two.
// As an unscoped enum, Trait turns into an unsigned number under the | operator, and such a number
// does not turn back into a Trait by itself. That is why the range constructor of Row takes an
// unsigned number, as in bipolar | fixed, while the choice constructor takes one Trait at most. A
// new flag needs the next free bit, 128, and a line in describe() or listChoices() that reads it.
enum Trait : unsigned
{
    // This is the absence of fixed, not a bit of its own, so testing for it with a mask gives
    // false for every row. It exists to be passed to the choice constructor, whose default is
    // fixed: the octave, filter voice and envelope delay rows do so.
    modulatable = 0,
    // Range rows are open to modulation unless they name this flag. Choices have it by default,
    // and tempo divisions always have it.
    fixed = 1, // nothing modulates it
    // This has to be written out, for nothing derives it from the range: the envelope bends run
    // from -100 to 100 without it, while the filter envelope amounts have the same range with it.
    bipolar = 2,
    // describe() turns this into a skew of 0.3, where other rows get 1. It is used for wide ranges
    // of times and frequencies, such as a cutoff from 20 to 20000 Hz.
    skewed = 4, // the low values take most of the knob's way
    // Choices and tempo divisions get this from their constructors. A range row may name it too,
    // as the modal note offset and the filter pole counts do: its descriptor is then marked as a
    // choice but has an empty list of texts, and keeps the range from its row.
    discrete = 8,
    // This sets an interval of 1 and, unlike discrete, does not mark the parameter as a choice.
    // Unison uses it to count from 1 to 16 and stay open to modulation.
    wholeNumbers = 16,
    accented = 32,
    // This does two jobs. As an argument it picks the third constructor of Row, and as a bit it
    // tells listChoices() to fetch the names of the divisions, since such a row brings no texts of
    // its own.
    tempoDivision = 64
};

/** One parameter: a value with a range and a unit, a choice, or a tempo division. */
struct Row
{
    // A range takes seven or eight arguments, a choice five or six, and a tempo division four, so
    // the number of arguments alone decides which constructor a row in the table gets. A range
    // leaves the choices null, and that keeps its minimum and maximum as they are written here.
    constexpr Row (const char* i, const char* n, float low, float high, float start, const char* u, const char* d, unsigned t = 0)
        : id (i), name (n), description (d), minValue (low), maxValue (high), defaultValue (start), unit (u), traits (t)
    {
    }

    // The start is an index into the texts, counted from 0: the octave row starts at 2, which is
    // 8' in 32'|16'|8'|4'|2', and Star Key starts at 12, which is Auto after the twelve notes. The
    // minimum stays 0, and describe() works out the maximum. Discrete is always added, so a row
    // only has to say whether it may be modulated.
    constexpr Row (const char* i, const char* n, const char* texts, int start, const char* d, Trait t = fixed)
        : id (i), name (n), description (d), defaultValue ((float) start), choices (texts), traits (t | discrete)
    {
    }

    // The default is an index too, so defaultTempoDivision has to be a valid place in the list
    // that getTempoDivisionNames() returns. All rows of this kind start at the same division.
    constexpr Row (const char* i, const char* n, Trait division, const char* d)
        : id (i), name (n), description (d), defaultValue ((float) defaultTempoDivision), traits (division | discrete | fixed)
    {
    }

    // It has to contain the text that the sections of its group replace. An oscillator row without
    // osc1 in its id would come out three times under one and the same id, because rename() would
    // find nothing to change.
    const char* id;
    const char* name;
    // This is renamed along with the id and the name, ids within it included: the legacy grain
    // size mentions synth_osc1_grain_sizems, which reads synth_osc2_grain_sizems in the
    // description for the second oscillator.
    const char* description;
    // For a choice or a tempo division this stays 0, the index of its first text.
    float minValue = 0.0f;
    float maxValue = 0.0f; // of a choice: worked out from its texts
    // There is no initialiser here, so every constructor has to set it. It holds for the first
    // section, and for the others too unless otherDefaults names their id.
    float defaultValue;
    const char* unit = "";
    // Null means that the row brings no texts: it is a range or a tempo division. The texts are
    // not renamed for the sections, so OSC 3 in the exciter source list reads the same for
    // oscillators 1 and 2.
    const char* choices = nullptr; // with a | between them
    // It is an unsigned number rather than a Trait because it holds combinations that have no
    // enumerator of their own.
    unsigned traits;
};

// In this list and those that follow, a text's place is the parameter's value. Inserting or
// reordering texts would change what a stored number, a default in a row or an entry in
// otherDefaults selects, and a longer list also raises the maximum. These seven waves give the
// values 0 to 6.
constexpr auto lfoWaves = "Sine|Tri|Saw|Ramp|Square|S&H|Random";
// The entry in otherDefaults that starts oscillator 2 at 1 means Saw in this list, while
// oscillators 1 and 3 start at 0, which is Sine.
constexpr auto oscillatorWaves = "Sine|Saw|Ramp|Triangle|Square|Pulse|Trapezoid|Parabolic|Wavetable";
// The foot marks are part of the texts. listChoices() splits without any quote characters, so an
// apostrophe does not open a quotation that would swallow the next separator.
constexpr auto octaves = "32'|16'|8'|4'|2'";
constexpr auto filterTypes = "LP|BP|HP|MULTI";
constexpr auto filterModels = "LADDER|ZDF|COMB|LPG|SHIFT|VOWEL";
// Both filters start at index 2, which is 1:1, the last of the three.
constexpr auto keyTracking = "OFF|1:2|1:1";
// This is an ordinary choice rather than a tempoDivision row: it needs Off at index 0 and lengths
// in bars at the end. The compiler joins the two literals, so the | that ends the first one is
// needed, or 1/2D and 1 bar would merge into one text. There are 21 texts, which gives a maximum
// of 20.
constexpr auto envelopeDelays = "Off|1/32T|1/32|1/32D|1/16T|1/16|1/16D|1/8T|1/8|1/8D|1/4T|1/4|1/4D|1/2T|1/2|1/2D|"
                                "1 bar|1.5 bars|2 bars|3 bars|4 bars";

//==============================================================================
/** Rows are written for the first LFO, envelope, oscillator or filter. A section says what their texts become for it. */
struct Renaming
{
    // The search is case-sensitive and replaces every occurrence, not just the first. That is why
    // a section lists the spelling of the ids and that of the names separately, as with lfo1 and
    // LFO 1.
    const char* from;
    const char* to;
};

using Section = std::initializer_list<Renaming>;

// One section with nothing to replace, for rows that exist once. The empty entry matters: a group
// with no sections at all would add no parameters, because both loops in
// buildSynthParameterDescriptors() go over the sections.
constexpr Section single[] { {} };

// The first section is empty because the rows are already worded for LFO 1. The number of sections
// decides how many LFOs there are, and so a fifth one here would insert seven parameters ahead of
// the envelopes and move all that follow.
constexpr Section lfos[] { {},
                           { { "lfo1", "lfo2" }, { "LFO 1", "LFO 2" } },
                           { { "lfo1", "lfo3" }, { "LFO 1", "LFO 3" } },
                           { { "lfo1", "lfo4" }, { "LFO 1", "LFO 4" } } };

// The order of the pairs matters for envelopes 3 and 4. Retrigger the filter envelope comes before
// the shorter filter envelope, which it contains. The other way round, the shorter one would match
// first and leave Retrigger the envelope 3. The spelling with a hyphen has a pair of its own,
// since the one with a space does not match it; the descriptions of the bends use it.
constexpr Section envelopes[] { {},
                                { { "fenv", "venv" },
                                  { "Filter Env", "VCA Env" },
                                  { "filter envelope", "VCA envelope" },
                                  { "filter-envelope", "VCA-envelope" } },
                                { { "fenv", "env3" },
                                  { "Filter Env", "Env 3" },
                                  { "Retrigger the filter envelope", "Retrigger envelope 3" },
                                  { "filter envelope", "envelope 3" },
                                  { "filter-envelope", "envelope-3" } },
                                { { "fenv", "env4" },
                                  { "Filter Env", "Env 4" },
                                  { "Retrigger the filter envelope", "Retrigger envelope 4" },
                                  { "filter envelope", "envelope 4" },
                                  { "filter-envelope", "envelope-4" } } };

// Three spellings occur in these rows: osc1 in ids, OSC 1 in names and most descriptions, and
// Oscillator 1 in a few descriptions. A text that means the first oscillator whichever section it
// is in cannot be written plainly in a group that uses these sections, because it would be renamed
// too.
constexpr Section oscillators[] { {},
                                  { { "osc1", "osc2" }, { "OSC 1", "OSC 2" }, { "Oscillator 1", "Oscillator 2" } },
                                  { { "osc1", "osc3" }, { "OSC 1", "OSC 3" }, { "Oscillator 1", "Oscillator 3" } } };

// Oscillators 1 and 2 have some places in the list apart from oscillator 3, and their exciter
// source offers OSC 3 as a second choice, which oscillator 3 does not have. This is a view of the
// array above and copies nothing.
constexpr auto firstTwoOscillators = std::span (oscillators).first<2>();
// This means the last section, whichever that is. It is oscillator 3 only as long as the array has
// three entries.
constexpr auto thirdOscillator = std::span (oscillators).last<1>();

// The underscores keep the match to the part of an id that stands for the filter. Filter 1 is
// replaced wherever it occurs, so a description that names both filters, like that of the
// oscillators' route, would read Filter 2 or Filter 2 if it were in a group with these sections.
constexpr Section filters[] { {}, { { "_f1_", "_f2_" }, { "Filter 1", "Filter 2" } } };

/** Defaults that differ from the first section's. */
// clang-format off
constexpr struct
{
    // This is the id after renaming, as it stands in the finished descriptor. An entry whose id
    // matches no parameter has no effect and raises no error.
    const char* id;
    // It replaces the default from the row: the VCA envelope sustains at 80 instead of 70, and
    // envelopes 3 and 4 decay in 100 ms instead of 2000. For a choice it is an index, so 1 for the
    // filter route of oscillator 2 selects F2. It has to lie within the range of the row, for
    // nothing clamps it.
    float value;
} otherDefaults[] { { "synth_venv_sustain", 80 },  { "synth_venv_velocity", 100 },  { "synth_env3_decay", 100 },
                    { "synth_env3_release", 200 }, { "synth_env4_decay", 100 },     { "synth_env4_release", 200 },
                    { "synth_osc2_wave", 1 },      { "synth_osc2_filt_route", 1 },  { "synth_mix_osc2_level", 60 },
                    { "synth_mix_osc3_level", 0 } };
// clang-format on

//==============================================================================
enum Order
{
    bySection,  // all rows of the first section, then all of the next
    byParameter // the first row for every section, then the next
};

// A block of neighbouring parameters. buildSynthParameterDescriptors() takes the groups from first
// to last and makes one descriptor for every pairing of a section and a row, so a group adds as
// many parameters as it has sections times rows. Seven LFO rows for four LFOs fill places 0 to 27,
// nine envelope rows for four envelopes fill 28 to 63, and Glide comes at 64. Adding a row to a
// group therefore shifts every later place by its number of sections.
struct Group
{
    // A span does not own what it shows, so it has to point to arrays that live as long as the
    // groups, like the constants above.
    std::span<const Section> sections;
    // This makes a difference only when a group has several sections and several rows. With one of
    // either, both orders give the same list.
    Order order;
    // This list does not own its rows either. It works because the groups are constants at
    // namespace scope, which gives the rows behind the braces the lifetime of the program; a list
    // taken from a temporary would be left dangling.
    std::initializer_list<Row> rows;
};

// These rows have a name because two groups use them. Oscillators 1 and 2 come first, then FM
// Amount and Sync 2 to 1, and only then oscillator 3. With a plain group for all three
// oscillators, those two parameters could not keep their places in between. A change here reaches
// all three, and an added row would shift places at both points.
constexpr std::initializer_list<Row> pitchRows {
    { "synth_osc1_freq", "OSC 1 Frequency", -36, 36, 0, "st", "Per-oscillator fine pitch trim (semitones)", bipolar },
    { "synth_osc1_octave", "OSC 1 Octave", octaves, 2, "Oscillator 1 octave selector", modulatable },
    { "synth_osc1_wave", "OSC 1 Wave", oscillatorWaves, 0, "Wavetable for Oscillator 1" },
    { "synth_osc1_pos", "OSC 1 Position", 0, 100, 0, "%", "Wavetable position (frame index, normalised)" },
};

// Two groups share this as well: the type for oscillators 1 and 2 comes first, then the pluck
// decay of all three oscillators, then the type for oscillator 3. Hammer is index 0 and the
// default.
constexpr std::initializer_list<Row> exciterTypeRow {
    { "synth_osc1_modal_exctype", "OSC 1 Modal Exciter Type", "Hammer|Pluck", 0,
      "HAMMER drives the resonator through the envelope. PLUCK displaces it once at note-on and lets go - PICK then sets "
      "the tone and DRIVE the loudness, and the envelope, WAVE, NOISE and S&H have nothing left to shape" },
};

/** Saved patches and automation know the parameters by their place: new ones go to the end, and none ever leaves. */
// clang-format off
constexpr Group groups[] {
    // LFOs and envelopes
    { lfos, bySection, {
        { "synth_lfo1_rate", "LFO 1 Rate", 0.01f, 120, 2, "Hz", "Free-running rate of Synth LFO 1", skewed },
        { "synth_lfo1_fade", "LFO 1 Fade", 0, 100, 0, "%", "Fade-in time at note-on (0 = no fade)" },
        { "synth_lfo1_smooth", "LFO 1 Smooth", 0, 1000, 0, "ms", "Output smoothing time", fixed },
        { "synth_lfo1_wave", "LFO 1 Wave", lfoWaves, 0, "LFO 1 waveform shape" },
        { "synth_lfo1_retrig", "LFO 1 Retrig", "Off|On", 0, "Reset phase on every note-on (key-sync)" },
        { "synth_lfo1_sync", "LFO 1 Sync", "Off|On", 0, "Sync rate to host tempo" },
        { "synth_lfo1_div", "LFO 1 Sync Rate", tempoDivision, "Tempo-sync division when LFO 1 sync is on" },
    } },
    { envelopes, bySection, {
        { "synth_fenv_attack", "Filter Env Attack", 0, 20000, 5, "ms", "Attack time of the filter envelope", skewed },
        { "synth_fenv_decay", "Filter Env Decay", 0, 20000, 2000, "ms", "Decay time of the filter envelope", skewed },
        { "synth_fenv_sustain", "Filter Env Sustain", 0, 100, 70, "%", "Sustain level of the filter envelope" },
        { "synth_fenv_release", "Filter Env Release", 0, 20000, 2500, "ms", "Release time of the filter envelope", skewed },
        { "synth_fenv_loop", "Filter Env Loop", "Off|On", 0, "Loop the Decay-Sustain region until note-off" },
        { "synth_fenv_velocity", "Filter Env Velocity", 0, 100, 0, "%", "Velocity sensitivity of the filter envelope" },
        { "synth_fenv_atk_bend", "Filter Env Attack Bend", -100, 100, 0, "%", "Curve of the filter-envelope attack" },
        { "synth_fenv_dec_bend", "Filter Env Decay Bend", -100, 100, 0, "%", "Curve of the filter-envelope decay" },
        { "synth_fenv_rel_bend", "Filter Env Release Bend", -100, 100, 0, "%", "Curve of the filter-envelope release" },
    } },

    // The voices and the display
    { single, bySection, {
        { "synth_glide", "Glide", 0, 2000, 0, "ms", "Portamento between notes: the time for the first two thirds of the way", skewed },
        { "synth_bend", "Bend", 0, 24, 2, "st", "Pitch bend range (semitones)" },
        { "synth_mpe_bend_range", "MPE Bend Range", 0, 48, 24, "st",
          "MPE per-note (member channel) pitch bend range, semitones", fixed },
        { "synth_vel_curve", "Velocity Curve", -100, 100, 0, "%",
          "Velocity response: -100 convex .. 0 linear .. +100 concave", fixed },
        { "synth_voice_cap", "Voice Limit", "Use global|Mono|2|4|6|8|12|16|24|32", 0,
          "Maximum simultaneous voices. 'Use global' follows the global default set in the cog panel" },
        { "synth_bg_mode", "Background", "Use global|Cosmos|Photo", 0,
          "Editor background. 'Use global' follows the global default set in the cog panel" },
        { "synth_mod_panel", "Mod Panel", "Use global|Show|Hide", 0,
          "Modulation panel visibility. 'Use global' follows the global default set in the cog panel" },
        { "synth_analog", "Analog", 0, 100, 0, "%", "Voice-variance / drift modelling amount" },
        { "synth_noise_colour", "Noise Colour", 0, 100, 50, "%", "Mixer noise colour: Brown - Pink - White - Blue - Violet" },
    } },

    // Oscillator engines and grains
    { oscillators, byParameter, {
        { "synth_osc1_mode", "OSC 1 Mode", "Wavetable|Granular|Partials|Modal", 0,
          "Oscillator engine: Wavetable, Granular, Partials or Modal" },
        { "synth_osc1_grain_density", "OSC 1 Grain Density", 0, 100, 50, "%", "Grain spawn density", fixed },
        { "synth_osc1_grain_size", "OSC 1 Grain Size (Legacy)", "13 ms|29 ms|71 ms|131 ms|293 ms|701 ms|1.5 s|3 s", 2,
          "LEGACY stepped grain size - superseded by synth_osc1_grain_sizems; kept only to preserve pool slot order" },
    } },
    { oscillators, bySection, {
        { "synth_osc1_grain_spread", "OSC 1 Grain Spread", 0, 100, 20, "%",
          "Region width grains spawn from, as %% of sample, centred on POS" },
        { "synth_osc1_grain_jitter", "OSC 1 Grain Jitter", 0, 100, 0, "%",
          "Timing randomness: free mode varies the grain onset period (0 = metronomic weave, 100%% = intervals up to "
          "double); SYNC mode delays each grain after the beat by up to this %% of its own length" },
    } },
    { oscillators, byParameter, {
        { "synth_osc1_grain_attack", "OSC 1 Grain Attack", 0, 100, 0, "%",
          "Grain envelope attack as % of grain lifetime (0 = Hann window)" },
        { "synth_osc1_grain_release", "OSC 1 Grain Release", 0, 100, 0, "%",
          "Grain envelope release as % of grain lifetime (0 = Hann window)" },
        { "synth_osc1_grain_pano", "OSC 1 Grain Panorama", 0, 100, 0, "%", "Per-grain stereo spread" },
        { "synth_osc1_grain_prand", "OSC 1 Grain P.Rand", 0, 100, 0, "%", "Per-grain random pitch detune" },
    } },

    // Partials
    { oscillators, bySection, {
        { "synth_osc1_partial_band0", "OSC 1 Partial 1", 0, 2, 1, "", "Harmonic band gain (fundamental)" },
        { "synth_osc1_partial_band1", "OSC 1 Partial 2", 0, 2, 1, "", "Harmonic band gain (2-3)" },
        { "synth_osc1_partial_band2", "OSC 1 Partial 4", 0, 2, 1, "", "Harmonic band gain (4-7)" },
        { "synth_osc1_partial_band3", "OSC 1 Partial 8", 0, 2, 1, "", "Harmonic band gain (8-15)" },
        { "synth_osc1_partial_band4", "OSC 1 Partial 16", 0, 2, 1, "", "Harmonic band gain (16-31)" },
        { "synth_osc1_partial_band5", "OSC 1 Partial 32", 0, 2, 1, "", "Harmonic band gain (32-63)" },
        { "synth_osc1_partial_band6", "OSC 1 Partial 64", 0, 2, 1, "", "Harmonic band gain (64-127)" },
        { "synth_osc1_partial_band7", "OSC 1 Partial 128", 0, 2, 1, "", "Harmonic band gain (128+)" },
    } },
    { oscillators, bySection, {
        { "synth_osc1_sweep1", "OSC 1 Sweep 1", 0, 1, 0, "", "Harmonic sweep 1 position" },
        { "synth_osc1_sweep2", "OSC 1 Sweep 2", 0, 1, 0, "", "Harmonic sweep 2 position" },
    } },
    { oscillators, bySection, {
        { "synth_osc1_sweep1_pol", "OSC 1 Sweep 1 Polarity", "UNI|BI", 0, "Sweep 1 UNI or BI" },
        { "synth_osc1_sweep2_pol", "OSC 1 Sweep 2 Polarity", "UNI|BI", 0, "Sweep 2 UNI or BI" },
    } },
    { oscillators, byParameter, {
        { "synth_osc1_proc_stretch", "OSC 1 Stretch", 50, 200, 100, "%", "Harmonic spacing (inharmonicity); 100% = natural" },
        { "synth_osc1_proc_tilt", "OSC 1 Tilt", -12, 12, 0, "dB", "Spectral brightness slope (dB/oct)", bipolar },
        { "synth_osc1_proc_shift", "OSC 1 Shift", -500, 500, 0, "Hz", "Linear frequency shift of all harmonics (Hz)", bipolar },
        { "synth_osc1_proc_oddeven", "OSC 1 Odd/Even", -100, 100, 0, "",
          "Crossfade odd vs even harmonic emphasis", bipolar | fixed },
        { "synth_osc1_proc_width", "OSC 1 Width", 0, 200, 100, "%", "Stereo width of the partials" },
    } },

    // Pitch and wave
    { firstTwoOscillators, bySection, pitchRows },
    { single, bySection, {
        { "synth_fm_amount", "FM Amount", 0, 100, 0, "%",
          "OSC 2 modulates OSC 1 (OSC 1 is the carrier) - phase-modulation depth" },
        { "synth_sync_2to1", "Sync 2 to 1", "Off|On", 0, "Hard-sync OSC 2 to OSC 1's cycle" },
    } },
    { thirdOscillator, bySection, pitchRows },
    { oscillators, bySection, {
        { "synth_osc1_pd", "OSC 1 PD", 0, 100, 0, "%", "Phase distortion amount (QL-style read-phase warp)" },
        { "synth_osc1_fold", "OSC 1 Fold", 0, 100, 0, "%", "Wavefold drive" },
        { "synth_osc1_foldsym", "OSC 1 Fold Sym", -100, 100, 0, "%", "Wavefold symmetry (DC bias before the fold)", bipolar },
        { "synth_osc1_foldtype", "OSC 1 Fold Type", "Sine|Triangle", 0, "Wavefold shape" },
        { "synth_osc1_foldsrc", "OSC 1 Fold Source", "Off|Src A|Src B", 0,
          "Fold through another WT oscillator's live frame (0 = use Fold Type)" },
        { "synth_osc1_harm", "OSC 1 Harmonic", 0, 100, 0, "%",
          "Blends the read between whole harmonics of the fundamental - the note stays, the timbre climbs" },
        { "synth_osc1_pmdepth", "OSC 1 PM Depth", 0, 100, 0, "%",
          "Self-feedback phase modulation - tilts the wave toward a saw, with damping" },
        { "synth_osc1_pmasym", "OSC 1 PM Asym", -100, 100, 0, "%",
          "Asymmetry of the phase modulation across the cycle - pulse-train and formant spectra", bipolar },
    } },
    { oscillators, byParameter, {
        { "synth_osc1_filt_route", "OSC 1 Filter Route", "F1|F2", 0, "Route OSC 1 to Filter 1 or Filter 2" },
        { "synth_osc1_fine", "OSC 1 Fine", -100, 100, 0, "ct",
          "Fine pitch trim (+/-100 cents) - LFO target for vibrato", bipolar },
    } },
    { oscillators, bySection, {
        { "synth_osc1_grit_drive", "OSC 1 Drive", 0, 100, 0, "%", "GRIT saturation drive" },
        { "synth_osc1_grit_char", "OSC 1 Char", 0, 100, 0, "%", "GRIT character (even-harmonic asymmetry)" },
        { "synth_osc1_grit_bits", "OSC 1 Bits", 1, 16, 16, "bit", "GRIT bit depth (16 = clean)" },
        { "synth_osc1_grit_rate", "OSC 1 Rate", 0, 100, 0, "%", "GRIT sample-rate reduction (0 = full rate)" },
    } },

    // Filters
    { filters, bySection, {
        { "synth_f1_cutoff", "Filter 1 Cutoff", 20, 20000, 20000, "Hz", "Filter 1 cutoff frequency", skewed },
        { "synth_f1_resonance", "Filter 1 Resonance", 0, 100, 0, "%", "Filter 1 resonance" },
        { "synth_f1_type", "Filter 1 Type", filterTypes, 0,
          "Which output tap to take from the LADDER or ZDF circuit: low-pass, band-pass, high-pass, or MULTI for the "
          "pole-count pair inspired by classic multi-slope filters. Greyed out for COMB, LPG and SHIFT, which have no taps" },
        { "synth_f1_model", "Filter 1 Model", filterModels, 0,
          "Filter 1 circuit: LADDER 4-pole transistor, ZDF 2-pole state-variable, COMB delay, LPG vactrol gate, SHIFT "
          "frequency shifter, or VOWEL formant filter. TYPE only applies to LADDER and ZDF" },
        { "synth_f1_env_amount", "Filter 1 Env Amount", -100, 100, 0, "%",
          "Filter envelope modulation amount on Filter 1 cutoff", bipolar },
        { "synth_f1_kb_track", "Filter 1 KB Track", keyTracking, 2, "Filter 1 keyboard tracking" },
    } },
    { single, bySection, {
        { "synth_filter_link", "Link Filters", "Off|On", 0, "Couple Filter 1 and Filter 2 cutoff knobs" },
        { "synth_filter_order", "Filter Order", "SER|STR|PAR", 2, "Filter routing: Series / Stereo / Parallel" },
    } },

    // Mixer
    { oscillators, bySection, {
        { "synth_mix_osc1_level", "OSC 1 Level", 0, 100, 80, "%",
          "The level of OSC 1 going INTO the filters. The mixer comes before the filters, so this also sets how hard OSC 1 "
          "drives its filter - turn it down if the LADDER overloads" },
    } },
    { single, bySection, {
        { "synth_mix_noise_level", "Noise Level", 0, 100, 0, "%",
          "The level of the noise going INTO the filters. The mixer comes before the filters, so this also sets how hard the "
          "noise drives its filter - turn it down if the LADDER overloads" },
        { "synth_mix_overload", "Overload", 0, 100, 0, "%",
          "Saturates the mix on its way INTO the filters, the way an overdriven mixer drives a filter. Zero is clean" },
        { "synth_mix_output_level", "Output Level", 0, 100, 80, "%",
          "The synth's final output level: the very last stage, after the filters and the VCA", accented | fixed },
        { "synth_unison", "Unison", 1, 16, 1, "",
          "Unison voices per note (1-16), independent of the polyphony cap", accented | wholeNumbers },
        { "synth_detune", "Detune", 0, 1, 0, "", "Unison detune spread and stereo width (0 = off)", accented },
    } },
    { oscillators, bySection, {
        { "synth_mix_osc1_pan", "OSC 1 Pan", -100, 100, 0, "%",
          "Where OSC 1 sits in the stereo field on its way INTO the filters. In STEREO filter order each filter takes a mono "
          "mix, so pan has no effect there", bipolar },
    } },
    { single, bySection, {
        { "synth_mix_noise_pan", "Noise Pan", -100, 100, 0, "%",
          "Where the noise sits in the stereo field on its way INTO the filters. In STEREO filter order each filter takes a "
          "mono mix, so pan has no effect there", bipolar },
    } },
    { oscillators, bySection, {
        { "synth_mix_osc1_solo", "OSC 1 Solo/Mute", "Off|Solo|Mute", 0,
          "OSC 1: Off, Solo or Mute. Solos or mutes what OSC 1 sends into the filters" },
    } },
    { single, bySection, {
        { "synth_mix_noise_solo", "Noise Solo/Mute", "Off|Solo|Mute", 0,
          "Noise: Off, Solo or Mute. Solos or mutes what the noise sends into the filters" },
    } },
    { oscillators, bySection, {
        { "synth_mix_osc1_mute", "OSC 1 Mute", "Off|Mute", 0, "Mutes what OSC 1 sends into the filters (solo overrides mute)" },
    } },
    { single, bySection, {
        { "synth_mix_noise_mute", "Noise Mute", "Off|Mute", 0,
          "Mutes what the noise sends into the filters (solo overrides mute)" },
        { "synth_mix_noise_filt_route", "Noise Filter Route", "F1|F2", 0, "Route noise to Filter 1 or Filter 2" },
    } },

    // Wave display, key zone and background
    { single, bySection, {
        { "synth_wd_2d3d", "Wave Display Mode", "2D|3D", 1, "Wave display rendering: 2D or 3D" },
        { "synth_wd_oscsum", "Wave Display Source", "OSC|SUM", 0, "Wave display source: per-osc or summed mix" },
        { "synth_key_low", "Key Low", 0, 127, 0, "", "Lowest MIDI note this synth layer responds to", fixed },
        { "synth_key_high", "Key High", 0, 127, 127, "", "Highest MIDI note this synth layer responds to", fixed },
        { "synth_key_mode", "Key Mode", "Flat|Loud Low|Loud High", 0,
          "Keyboard amplitude across the zone: Flat, Loud Low or Loud High" },
        { "synth_bg_photoset", "Background Photo Set", "Topology|Inspire|Space|Dark|Light", 0,
          "Photo set when the background is a photo backdrop (not Cosmos), or plain Dark / Light" },
    } },

    // What came later, so that no older row had to move
    { oscillators, byParameter, {
        { "synth_osc1_grain_sizems", "OSC 1 Grain Size", 3, 30000, 131, "ms", "Grain length, continuous 3 ms - 30 s", skewed },
        { "synth_osc1_proc_air", "OSC 1 Air", 0, 200, 0, "%",
          "Residual noise layer level (breath/grit the harmonic model discards); 0 = off (no CPU cost)" },
        { "synth_osc1_grain_oct", "OSC 1 Grain Octaves", "OFF|ON", 0, "50% chance per grain of a +/-1 octave shift" },
        { "synth_osc1_grain_fifth", "OSC 1 Grain Fifths", "OFF|ON", 0, "50% chance per grain of a +7/-5 semitone shift" },
        { "synth_osc1_grain_scale", "OSC 1 Grain Scale", 0, 4095, 0, "",
          "Enabled pitch-class mask for grain pitch quantise", fixed },
        { "synth_osc1_grain_dir", "OSC 1 Grain Direction", "FORWARD|REVERSE|RANDOM", 0, "Grain playback direction" },
        { "synth_osc1_grain_sync", "OSC 1 Grain Sync", "OFF|ON", 0, "Spawn grains locked to host tempo" },
        { "synth_osc1_grain_syncdiv", "OSC 1 Grain Sync Div", 0, 22, 11, "", "Grain spawn tempo division", fixed },
        { "synth_osc1_offset", "OSC 1 Offset", 0, 100, 0, "%", "Trim the sample start inward (0 = first sample)" },
        { "synth_osc1_inset", "OSC 1 Inset", 0, 100, 0, "%", "Trim the sample end inward (0 = last sample)" },
    } },
    { envelopes, bySection, {
        { "synth_fenv_sync", "Filter Env Sync", "Off|On", 0, "Retrigger the filter envelope on the beat" },
        { "synth_fenv_div", "Filter Env Sync Rate", tempoDivision, "Tempo division for filter envelope retrigger" },
    } },
    { oscillators, bySection, {
        { "synth_osc1_grain_count", "OSC 1 Grains", 1, 100, 8, "",
          "How many grains overlap at once while a note is held; with SYNC on, how many fire on each beat division" },
    } },

    // Ziduraze
    { single, bySection, {
        { "synth_seq_listen", "Seq Listen", 0, 100, 50, "%",
          "Ziduraze's ear: how much the sequencer is throttled by what the patch actually sounds like (0 = off)", fixed },
        { "synth_star_enable", "Ziduraze", "Off|On", 0,
          "Ziduraze Phase 2: play wander-and-return variations of the captured theme" },
        { "synth_star_capture", "Star Capture", "Idle|Capture", 0,
          "While ON, the notes you play are recorded; switch OFF to commit them as the theme" },
        { "synth_star_key", "Star Key", "C|Db|D|Eb|E|F|Gb|G|Ab|A|Bb|B|Auto", 12,
          "Root of the scale Ziduraze's variations are held to (Auto = heard from what you played)" },
        { "synth_star_scale", "Star Scale", "Major|Minor|Dorian|Mixolydian|Pent Maj|Pent Min|Chromatic|Auto", 7,
          "Scale the variations are held to (Auto = major/minor heard from what you played; Chromatic = leave pitches alone)" },
        { "synth_star_drift", "Star Drift", 0, 100, 62, "%", "How far a phrase may wander from the theme", fixed },
        { "synth_star_gravity", "Star Gravity", 0, 100, 88, "%",
          "How strongly it is pulled home: high = short trips out and back, low = long arcs", fixed },
        { "synth_star_harmony", "Star Harmony", 0, 100, 60, "%",
          "How strongly strong beats land on the chord heard under each bar (0 = scale only)", fixed },
        { "synth_star_self", "Star Self", 0, 100, 22, "%",
          "Whose material the next subject comes from: 0 = only what you play, 100 = Ziduraze takes up its own phrases when "
          "you stop", fixed },
        { "synth_star_chords", "Star Chords", 0, 100, 30, "%",
          "How much Ziduraze voices chords under its melody on strong beats (0 = single line)", fixed },
    } },

    // The modal engine
    { oscillators, bySection, {
        { "synth_osc1_modal_wave", "OSC 1 Modal Wave", 0, 100, 35, "%",
          "Exciter shape: morphs sine - triangle - ramp - narrow pulse - square" },
        { "synth_osc1_modal_noise", "OSC 1 Modal Noise", 0, 100, 35, "%",
          "Blend between the exciter waveform and its noise source" },
        { "synth_osc1_modal_shrate", "OSC 1 Modal S&H Rate", 0, 100, 100, "%",
          "Noise sample-and-hold clock: low steps and breaks up, high is clean white noise" },
        { "synth_osc1_modal_track", "OSC 1 Modal Exciter Track", 0, 100, 100, "%",
          "How far the exciter follows the keyboard; the resonator always does. Low values detach the two and beat" },
        { "synth_osc1_modal_infilt", "OSC 1 Modal Input Filter", 0, 100, 85, "%",
          "12 dB/oct low pass into the resonator: brighter in means sharper, more metallic resonance" },
        { "synth_osc1_modal_feedback", "OSC 1 Modal Feedback", 0, 100, 82, "%",
          "How much of the resonator's output returns to its input; at the top it sings on its own" },
        { "synth_osc1_modal_fbfilt", "OSC 1 Modal Feedback Filter", 0, 100, 80, "%",
          "6 dB/oct low pass inside the loop: closing it shortens the ring and darkens each repeat" },
        { "synth_osc1_modal_drywet", "OSC 1 Modal Dry/Wet", 0, 100, 100, "%",
          "Blend of the exciter against the resonator; with the loop singing this acts as its volume" },
        { "synth_osc1_modal_drive", "OSC 1 Modal Drive", 0, 100, 26, "%",
          "How hard the exciter drives the resonator; high settings push it into its own distortion" },
        { "synth_osc1_modal_onset", "OSC 1 Modal Onset", 0, 2000, 0, "ms",
          "Silence between the note starting and the exciter beginning, for strums and flams" },
        { "synth_osc1_modal_attack", "OSC 1 Modal Attack", 0, 100, 2, "%",
          "Exciter attack: short is a strike or pluck, long is a bow or a breath" },
        { "synth_osc1_modal_decay", "OSC 1 Modal Decay", 0, 100, 32, "%", "Exciter decay to its sustain level" },
        { "synth_osc1_modal_sustain", "OSC 1 Modal Sustain", 0, 100, 0, "%",
          "Exciter level while the note is held; zero gives a struck sound, above zero a bowed one" },
        { "synth_osc1_modal_release", "OSC 1 Modal Release", 0, 100, 28, "%",
          "Exciter release after the note ends; the resonator carries on ringing regardless" },
        { "synth_osc1_modal_envrange", "OSC 1 Modal Env Range", "Short|Medium|Long", 1,
          "Timing range the exciter envelope covers" },
        { "synth_osc1_modal_offset", "OSC 1 Modal Note Offset", -12, 12, 0, "st",
          "Transposes the resonator in exact semitones without moving the exciter", discrete | fixed },
        { "synth_osc1_modal_fine", "OSC 1 Modal Fine Tune", -300, 300, 0, "ct",
          "Fine tuning of the resonator, plus or minus three semitones" },
        { "synth_osc1_modal_glide", "OSC 1 Modal Glide", 0, 1000, 0, "ms",
          "How long the resonator takes to slide from one note to the next" },
        { "synth_osc1_modal_invert", "OSC 1 Modal Invert", "Normal|Inverted", 0,
          "Flips the feedback polarity: the note stays put but the even harmonics go, for a hollow, nasal tone" },
        { "synth_osc1_modal_compand", "OSC 1 Modal Damping", 0, 100, 0, "%",
          "Extra damping on top of FB FILTER: how fast the high harmonics die relative to the low ones" },
        { "synth_osc1_modal_alias", "OSC 1 Modal Pick Position", 0, 100, 0, "%",
          "Where along the body it is struck - cancels every n-th harmonic, from a hard bright edge to a soft hollow middle" },
        { "synth_osc1_modal_clock", "OSC 1 Modal Clock Bleed", 0, 100, 0, "%",
          "How much of the bucket-brigade clock leaks into the audio as a thin whistle" },
        { "synth_osc1_modal_drift", "OSC 1 Modal Drift", 0, 100, 0, "%",
          "How much the clock wanders, detuning and beating the resonance so it never quite repeats" },
    } },
    { oscillators, bySection, {
        { "synth_osc1_modal_scin", "OSC 1 Modal SC In", 0, 100, 0, "%",
          "How much of the external input strikes the resonator, alongside the waveform and noise. SC SRC chooses whether "
          "that is the DAW sidechain or OSC 3" },
        { "synth_osc1_modal_hold", "OSC 1 Modal Hold", "Off|Hold", 0,
          "Exciter ignores note-off and keeps feeding the resonator, for drones and beds" },
        { "synth_osc1_modal_loop", "OSC 1 Modal Loop", "Off|Loop", 0,
          "Exciter envelope repeats delay-attack-decay while the note is held, turning it into a rhythmic pulse" },
        { "synth_osc1_modal_restrack", "OSC 1 Modal Res Track", 0, 100, 100, "%",
          "How far the resonator follows the keyboard; at 100% it is a tuned string, wound down it is a fixed body struck in "
          "different places" },
    } },
    { oscillators, bySection, {
        { "synth_osc1_modal_modes", "OSC 1 Modal Modes", 1, 6, 4, "",
          "How many resonators ring at once: one is a plain string, six is a full struck body", discrete | fixed },
        { "synth_osc1_modal_spread", "OSC 1 Modal Spread", 0, 100, 22, "%",
          "Sweeps the resonators from harmonic ratios (a thick string) to bell and bar ratios (struck metal)" },
    } },
    { oscillators, byParameter, {
        { "synth_osc1_modal_legato", "OSC 1 Modal Legato", "Off|Legato", 0,
          "A new note during the release picks the envelope up from where it is instead of restarting from silence" },
        { "synth_osc1_modal_excfreq", "OSC 1 Modal Exciter Freq", 0, 100, 50, "%",
          "The exciter oscillator's own base pitch, three octaves either side of the note - what it plays when TRACK is "
          "wound down" },
        { "synth_osc1_modal_excfine", "OSC 1 Modal Exciter Fine", -300, 300, 0, "ct",
          "Fine tuning for the exciter oscillator alone, plus or minus three semitones - detune it against the body for "
          "beating" },
    } },

    // More of the filters
    { filters, bySection, {
        { "synth_f1_drive", "Filter 1 Drive", 0, 100, 0, "%",
          "Ladder saturation. At zero the filter is exactly linear and costs nothing extra; turning it up adds harmonics and "
          "makes the filter respond to how hard it is driven" },
    } },
    { filters, bySection, {
        { "synth_f1_lp_poles", "Filter 1 LP Poles", 0, 4, 4, "",
          "MULTI type only: how many poles of low-pass, 0 to 4 at 6 dB per octave each", discrete | fixed },
        { "synth_f1_hp_poles", "Filter 1 HP Poles", 0, 4, 0, "",
          "MULTI type only: how many poles of high-pass, 0 to 4. Combined with the low-pass poles this is the multi-slope "
          "space of classic analogue filters; the two together are capped at four", discrete | fixed },
    } },
    { filters, byParameter, {
        { "synth_f1_lpg_fall", "Filter 1 LPG Decay", 5, 4000, 400, "ms",
          "LPG only: how long the vactrol takes to close. Cutoff and level fall together, which is what makes a gate sound "
          "struck rather than filtered. Nothing holds the gate open - it always closes, and RESONANCE is a real resonance "
          "here", skewed },
        { "synth_f1_shift_hz", "Filter 1 Shift", -1000, 1000, 0, "Hz",
          "SHIFT only: moves every partial by this many hertz, up or down. Small amounts beat and phase; large amounts "
          "destroy the harmonic series and turn tones into bells. KB TRACKING scales this with the note, so the shift holds "
          "the same interval across the keyboard" },
    } },
    { filters, bySection, {
        { "synth_f1_voice", "Filter 1 Voice", "BASS|TENOR|CTENOR|ALTO|SOPRANO", 1,
          "Voice part: the same vowel sounds different from a bass and a soprano - the formant AMPLITUDES change, not just "
          "their pitch", modulatable },
        { "synth_f1_fshift", "Filter 1 Formant Shift", -2, 2, 0, "oct",
          "Vocal-tract length in octaves - moves every formant together, independent of the played pitch", bipolar },
        { "synth_f1_fdepth", "Filter 1 Formant Depth", "1x|2x", 0,
          "Vowel strength: 1x is one pass through the formant resonators, 2x is two, which doubles every boost and cut" },
        { "synth_f1_shift_mix", "Filter 1 Shift Mix", 0, 100, 100, "%",
          "SHIFT type only: how much of the shifted signal replaces the dry. At zero the shifter is out of the way entirely" },
    } },
    { firstTwoOscillators, bySection, {
        { "synth_osc1_modal_excsrc", "OSC 1 Modal Exciter Source", "Sidechain|OSC 3", 0,
          "What SC IN listens to: the DAW sidechain, or OSC 3's output. Routing OSC 3 in lets a wavetable, grain cloud or "
          "partial bank drive the resonator instead of the noise source" },
    } },
    { single, bySection, {
        { "synth_osc3_modal_excsrc", "OSC 3 Modal Exciter Source", "Sidechain", 0,
          "What SC IN listens to. OSC 3 cannot feed itself, so only the DAW sidechain is available here" },
    } },
    { firstTwoOscillators, bySection, exciterTypeRow },
    { oscillators, bySection, {
        { "synth_osc1_modal_pluckdec", "OSC 1 Modal Pluck Decay", 0.05f, 30, 2, "s",
          "PLUCK only: how long the string rings, in seconds, the same at every pitch. Supersedes FEEDBACK while PLUCK is "
          "selected", skewed },
    } },
    { thirdOscillator, bySection, exciterTypeRow },
    { envelopes, bySection, {
        { "synth_fenv_delay", "Filter Env Delay", envelopeDelays, 0,
          "DADSR: how long the envelope waits before its attack begins, in musical time and locked to the DAW tempo. Off "
          "means the attack starts the moment the note does", modulatable },
    } },
    { filters, byParameter, {
        { "synth_f1_trim", "Filter 1 Trim", -12, 6, 0, "dB",
          "LADDER only: the level going into the filter, from -12 dB to +6 dB. Turn it down to take a hot sound out of "
          "overload, or up to drive a quiet one into it. The red lamp above it shows how hard the filter is being driven",
          fixed },
        { "synth_f1_res_comp", "Filter 1 Res Comp", "Off|On", 0,
          "BASS (LADDER low-pass only): with this on, turning RESONANCE up no longer thins the bass" },
    } },
};
// clang-format on

//==============================================================================
juce::String rename (const char* text, const Section& section)
{
    // juce::String expects plain ASCII from a const char* and asserts otherwise in debug builds,
    // so the texts in the rows keep to ASCII, with +/- and hyphens written out.
    juce::String result (text);

    // Each pair works on what the pairs before it have left, so a replacement can itself be
    // replaced by a later pair. The sections avoid that by listing longer phrases first and by
    // never searching for something that an earlier pair has put in. An empty section leaves the
    // text as it was.
    for (const auto& [from, to] : section)
        result = result.replace (from, to);

    return result;
}

// Gives the texts of a choice in the order of their values. An empty result means a plain range,
// and describe() relies on that to decide whether to keep the maximum from the row.
std::vector<juce::String> listChoices (const Row& row)
{
    std::vector<juce::String> choices;

    // Such a row has a null choices pointer, so the names fetched here are all that it gets.
    if ((row.traits & tempoDivision) != 0)
        choices = getTempoDivisionNames();

    // The null test comes first because ranges and tempo divisions bring no texts to split. A text
    // without any | gives a single choice: the exciter source of oscillator 3 has only Sidechain,
    // so its one value is 0.
    if (row.choices != nullptr)
        for (const auto& text : juce::StringArray::fromTokens (row.choices, "|", {}))
            choices.push_back (text);

    return choices;
}

// Turns one row into the finished parameter for one section. The steps depend on each other: the
// id has to be renamed before the other defaults are looked up, and the choices have to be listed
// before the maximum can follow from them.
ParameterDescriptor describe (const Row& row, const Section& section)
{
    // This works for the traits that have a bit. To ask whether a parameter may be modulated, test
    // for fixed and negate the answer, as is done below.
    const auto has = [&] (Trait trait) { return (row.traits & trait) != 0; };

    // Designated initialisers have to follow the order in which ParameterDescriptor declares its
    // members, so a new one goes where the struct has it and not simply at the end. The id, name
    // and description are renamed, while the unit and the choices are taken as the row has them.
    ParameterDescriptor descriptor { .id = rename (row.id, section),
                                     .name = rename (row.name, section),
                                     .description = rename (row.description, section),
                                     .minValue = row.minValue,
                                     .maxValue = row.maxValue,
                                     .defaultValue = row.defaultValue,
                                     .skew = has (skewed) ? 0.3f : 1.0f,
                                     .unit = row.unit,
                                     .bipolar = has (bipolar),
                                     .isChoice = has (discrete),
                                     .choices = listChoices (row),
                                     .modulatable = ! has (fixed),
                                     .accentColour = has (accented) ? 0xffffcc00 : 0,
                                     .interval = has (wholeNumbers) ? 1.0f : 0.0f };

    // The values of a choice are indices, so the highest is one less than the number of texts: the
    // 13 texts of Star Key give 12. The test for an empty list is needed, because 0 - 1 in an
    // unsigned size wraps round to a huge number. It also leaves alone the discrete rows without
    // texts, such as the modal note offset with its -12 to 12.
    if (! descriptor.choices.empty())
        descriptor.maxValue = (float) (descriptor.choices.size() - 1);

    // The comparison uses the renamed id, so one row can start differently in each section: the
    // mixer level row says 80, which stays for oscillator 1, while oscillator 2 gets 60 and
    // oscillator 3 gets 0. The search runs through the whole short list for every parameter, which
    // is cheap enough for a table that is built as a whole.
    for (const auto& [id, value] : otherDefaults)
        if (descriptor.id == id)
            descriptor.defaultValue = value;

    return descriptor;
}

// Nothing else here refers to this object: it is there for what its constructor does with the
// type, the builder and the list of values. The builder ignores the edition, so the parameters are
// the same for each. The values in the list do not go through describe(), whose descriptors still
// start the two levels at 80 and 60 and both trims at 0. The ids are written in full, for no
// section renames them. Since the groups are constants, the rows are ready even if the builder is
// called during static initialisation.
const SourceTable table (SourceType::synthesiser,
                         [] (Edition) { return buildSynthParameterDescriptors(); },
                         { { "synth_mix_osc1_level", 50 },
                           { "synth_mix_osc2_level", 50 },
                           { "synth_f1_trim", -5 },
                           { "synth_f2_trim", -5 } });
} // namespace

// Builds the whole list anew at each call. A parameter's index in the result is the place by which
// patches and automation know it, so the result has to be the same every time: it depends only on
// the constant tables and the names of the tempo divisions.
std::vector<ParameterDescriptor> buildSynthParameterDescriptors()
{
    std::vector<ParameterDescriptor> descriptors;

    // The groups are taken strictly in the order they are written, without sorting or a check for
    // duplicate ids. Some sets of rows are split over several groups just to give this order.
    for (const auto& [sections, order, rows] : groups)
    {
        if (order == bySection)
        {
            // The section is the outer loop, so all of LFO 1 takes places 0 to 6 and LFO 2 follows
            // with 7 to 13. Swapping the loops would keep the same parameters but give most of
            // them another place.
            for (const auto& section : sections)
                for (const auto& row : rows)
                    descriptors.push_back (describe (row, section));
        }
        else
        {
            // Here the row is the outer loop. In the first group of this kind, the modes of
            // oscillators 1, 2 and 3 take places 73, 74 and 75, and the grain density of
            // oscillator 1 comes next at 76.
            for (const auto& row : rows)
                for (const auto& section : sections)
                    descriptors.push_back (describe (row, section));
        }
    }

    return descriptors;
}

} // namespace halcyne
