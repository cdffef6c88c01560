// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/ResonanceFieldParameters.h"

#include "dsp/pitch/Pitches.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
using Descriptors = std::vector<ParameterDescriptor>;

// Describes the parameters of the resonance field and translates their values for the classes that
// process the sound. makeDescriptors() gathers the list from three helpers, one for each section
// of the panel, and adds two switches for the instrument edition. The getters go the other way:
// they read the current values and pack them into settings, turning percentages into shares,
// milliseconds into seconds and choices into enums or numbers. The two halves belong together,
// because a choice is stored as a number whose meaning depends on the order of its texts here.
// Changing a list or a unit means changing its getter too.
constexpr KnobRange shapeRange { 0.0f, 2.0f, 1.0f };

// The first group goes in before the loop and the MIDI group after it, so the list keeps the order
// in which the code reads. The choices of "mode" must follow ResonanceFieldParameters::Mode, as
// the panel casts the index to it.
void addVoicing (Descriptors& all)
{
    all.insert (
        all.end(),
        {
            inWholeSteps (makeChoice (
                "mode", "Mode", "Voicing source: FIXED note, MIDI input, or input pitch TRACK", { "FIXED", "MIDI", "TRACK" })),
            inWholeSteps (makeKnob (
                "v1_note", "V1 Note", "Voice 1 fundamental note (MIDI 0-127, C4 = 60 / middle C)", { 0.0f, 127.0f, 60.0f })),
            makeChoice ("v1_note_hz", "Disp", "Voice 1 display mode: musical note or frequency in Hz", { "Note", "Hz" }),
        });

    // The pairs hold a voice and its default offset. With voice 1 at 60, the others start at 63,
    // 67 and 70, a minor seventh chord. Voice 1 has no switch here, because getVoices() always
    // adds it.
    for (const auto& [voice, offset] : { std::pair { 2, 3.0f }, { 3, 7.0f }, { 4, 10.0f } })
    {
        const juce::String number (voice);
        all.push_back (makeSwitch ("v" + number + "_enable", "V" + number + " En", "Voice " + number + " enable"));
        all.push_back (inWholeSteps (makeKnob ("v" + number + "_offset",
                                               "V" + number + " Off",
                                               "Voice " + number + " pitch offset from Voice 1 in semitones",
                                               { -48.0f, 48.0f, offset },
                                               "st")));
    }

    // The polyphony must go on in steps of two from 4, since getMidi() calculates the number from
    // the index and doesn't read these texts.
    all.insert (
        all.end(),
        {
            makeChoice ("midi_poly",
                        "Poly",
                        "MIDI mode: maximum simultaneous voices (oldest stolen when exceeded)",
                        { "4", "6", "8", "10", "12" },
                        2),
            withModulation (makeKnob ("midi_pb", "PB", "MIDI mode: pitch-bend range in semitones", { 0.0f, 24.0f, 2.0f }, "st"),
                            false),
            makeKnob (
                "midi_glide", "Glide", "MIDI mode: portamento time in ms between notes", { 0.0f, 2000.0f, 0.0f, 0.4f }, "ms"),
            makeSwitch ("midi_latch", "Latch", "MIDI mode: hold voices after note-off (cleared by new note)"),
        });
}

// Several ranges take their ends from SpectralFilter and SpectrumShaper, so a new limit there
// moves the knob as well. The gate starts at the lower end of its range, which is gateOff. The
// choices of "filter_type" must keep the order of SpectralFilter::Type, because getShaping() casts
// the index; this includes OFF, which the panel sets without a button of its own.
void addInput (Descriptors& all)
{
    all.insert (
        all.end(),
        {
            makeChoice ("stft_block",
                        "Block",
                        "STFT analysis block size in samples (larger = more latency, more resolution)",
                        { "256", "512", "1024", "2048", "4096" },
                        3),
            makeChoice (
                "stft_hop", "Hop", "STFT hop factor (overlap = N/H; higher = smoother but more CPU)", { "2", "4", "8", "16" }, 1),
            makeChoice ("filter_type",
                        "Type",
                        "Spectral filter shape - click an active button again to bypass",
                        { "LP", "HP", "BP", "OFF" },
                        2),
            makeFrequency (
                "filter_freq", "Freq", "Filter centre frequency (BP) or cutoff (LP/HP)", { 20.0f, 20000.0f, 1000.0f, 0.3f }),
            makeKnob ("filter_bw",
                      "BW",
                      "Filter bandwidth (BP) or transition width (LP/HP) in semitones",
                      { 0.0f, SpectralFilter::widestBand, SpectralFilter::widestBand },
                      "st"),
            makeKnob ("filter_shape",
                      "Shape",
                      "Filter edge shape: 0=rectangular, 1=raised-cosine, 2=Gaussian (continuous)",
                      shapeRange),
            makeKnob ("gate_thresh",
                      "Gate",
                      "Spectral gate threshold at 1 kHz reference, -3 dB/oct slope (pink-noise matched)",
                      { SpectrumShaper::gateOff, 0.0f, SpectrumShaper::gateOff },
                      "dB"),
            inWholeSteps (makeKnob ("shift",
                                    "Shift",
                                    "Spectral frequency shift (NOT pitch shift) in semitones-equivalent",
                                    { -50.0f, 50.0f, 0.0f },
                                    "st")),
            makeKnob ("blur_amt",
                      "Blur",
                      "Blur kernel half-width in FFT bins (smears input across neighbouring bins)",
                      { 0.0f, SpectrumShaper::widestBlur, 0.0f }),
            makeKnob (
                "blur_shape", "BlurShape", "Blur kernel shape: 0=box, 1=raised-cosine, 2=Gaussian (continuous)", shapeRange),
            makePercentage (
                "density", "Density", "Proportion of harmonic resonators excited per frame (lower = sparser pattern)", 100.0f),
        });
}

void addResonators (Descriptors& all)
{
    // Made apart from the others because its range has to be changed before it joins the list.
    auto unison = makeChoice (
        "unison", "Unison", "Sub-voices per resonator voice (1 = mono, up to 7)", { "1", "2", "3", "4", "5", "6", "7" });
    // Other choices are stored as an index from 0. Here the values run from 1 to 7, so that the
    // number stored is the number of sub-voices: "3" is stored as 3, and getMask() can pass it on
    // without adding 1.
    unison.minValue = unison.defaultValue = 1.0f;
    unison.maxValue = 7.0f;

    std::vector<juce::String> scaleNames;

    // The names are taken in the order of the table, so the value of "quant_scale" is also the
    // scale's index in quantiserScales. getSeries() hands it on as it is.
    for (const auto& scale : quantiserScales)
        scaleNames.emplace_back (scale.name);

    // "harm_filter" and "stretch_mode" are cast to enums in getSeries(), so their choices must
    // keep the order of HarmonicSeries::Selection and HarmonicSeries::Law. The texts themselves
    // can change freely, as no getter reads them.
    all.insert (
        all.end(),
        {
            makeKnob ("harm_count",
                      "Harm",
                      "Number of harmonics per voice (silently capped at 20 kHz Nyquist)",
                      { 1.0f, HarmonicSeries::maxHarmonics, 32.0f }),
            makeChoice ("harm_filter",
                        "HFilt",
                        "Harmonic selection: ALL, EVEN, or ODD (ODD includes the fundamental)",
                        { "ALL", "EVEN", "ODD" }),
            makeChoice (
                "stretch_mode",
                "Law",
                "How STRETCH reshapes the series. Linear scales the interval between harmonics. Fletcher is the stiff-string formula that makes a piano's overtones sharp. Octave bends the series toward octaves: 200% is pure octaves, below 100% squashes it",
                { "Linear", "Fletcher", "Octave" }),
            makeKnob ("stretch",
                      "Stretch",
                      "Harmonic interval scale: 100% = natural, <100% compressed, >100% expanded",
                      { 0.0f, 400.0f, 100.0f },
                      "%"),
            makeKnob ("mask_bw",
                      "MaskBW",
                      "Harmonic mask width per harmonic in FFT bins (narrower = higher resonator Q)",
                      { 1.0f, 32.0f, 4.0f }),
            makeKnob (
                "mask_shape", "MaskShape", "Harmonic mask edge shape: 0=rectangular, 1=raised-cosine, 2=Gaussian", shapeRange),
            makeKnob ("fine", "Fine", "Fine pitch trim for the resonator harmonics in cents", { -100.0f, 100.0f, 0.0f }, "ct"),
            unison,
            makePercentage ("detune", "Detune", "Unison sub-voice detune spread (no effect when Unison = 1)"),
            makeKnob (
                "decay", "Decay", "Resonator -60 dB decay time (10 ms to 60 s, log)", { 10.0f, 60000.0f, 500.0f, 0.3f }, "ms"),
            makeFrequency ("hf_damp",
                           "HF Damp",
                           "Frequency above which decay shortens (20 kHz = damping off)",
                           { 1000.0f, 20000.0f, 20000.0f, 0.3f }),
            makeFrequency ("lf_damp",
                           "LF Damp",
                           "Frequency below which decay shortens (10 Hz = damping off)",
                           { 10.0f, 1000.0f, 10.0f, 0.3f }),
            withModulation (makeSwitch ("freeze", "Freeze", "Hold the spectrum indefinitely (no new excitation, no decay)")),
            makeChoice (
                "quant_root", "Root", "Root note for the scale quantiser", { pitchClassNames.begin(), pitchClassNames.end() }),
            makeChoice (
                "quant_scale",
                "Scale",
                "Snap every harmonic above the fundamental to the nearest note of this scale. Off leaves the series exactly as the law places it",
                scaleNames),
        });
}
} // namespace

// The parameters that both editions share come first and the instrument's own last, so that a
// shared parameter has the same position in either list. A new shared one belongs in the helpers,
// not after the condition.
std::vector<ParameterDescriptor> ResonanceFieldParameters::makeDescriptors (Edition edition)
{
    Descriptors all;
    addVoicing (all);
    addInput (all);
    addResonators (all);

    if (edition == Edition::instrument)
    {
        all.push_back (
            makeSwitch ("play_synth",
                        "Play Synth",
                        "Send the field's voice pitches as notes to the synthesiser in the topmost layer, velocity 100"));
        all.push_back (makeSwitch (
            "track_poly",
            "Poly",
            "PLAY SYNTH in TRACK mode: Off follows one pitch (a bass line), On follows every pitch it hears (a pad or chord)"));
    }

    return all;
}

//==============================================================================
VoiceFrequencies ResonanceFieldParameters::getVoices (float frequencyOfUnisonNote) const noexcept
{
    using enum Parameter;
    // The knob counts from unisonNote, where the ratio is 1 and voice 1 gets exactly the given
    // frequency. Given 220 Hz and a note 12 above unisonNote, it is 440 Hz. The same sum therefore
    // serves a fixed pitch and a tracked one: the caller decides by the frequency it passes, and
    // the knob becomes an offset from that.
    const float first = frequencyOfUnisonNote * ratioOfSemitones (values[note] - unisonNote);
    VoiceFrequencies voices;
    voices.add (first);

    // Offsets count from voice 1 and not from the voice before: with voice 1 at 440 Hz, an offset
    // of 7 gives about 659 Hz whatever the others do. Voices that are off leave no gap, so if only
    // voice 4 is on, it is the second entry. A position in the result doesn't tell which voice it
    // came from.
    for (const auto& [enable, offset] : { std::pair { enable2, offset2 }, { enable3, offset3 }, { enable4, offset4 } })
        if (values.isOn (enable))
            voices.add (first * ratioOfSemitones (values[offset]));

    return voices;
}

MidiVoices::Settings ResonanceFieldParameters::getMidi() const noexcept
{
    // The index 0 to 4 becomes 4, 6, 8, 10 or 12 voices; index 2, for example, gives 4 + 2 * 2 =
    // 8. The glide is only a yes or no here, and times up to 0.01 ms count as none. The time
    // itself isn't part of these settings.
    return { .polyphony = (size_t) (4 + 2 * values.getInt (Parameter::polyphony)),
             .bendRange = values[Parameter::bendRange],
             .glides = values[Parameter::glide] > 0.01f,
             .isLatched = values.isOn (Parameter::latch) };
}

HarmonicSeries ResonanceFieldParameters::getSeries() const noexcept
{
    // The stretch goes from per cent to a factor, so 100% is 1 and the upper end of 400% is 4. The
    // root and the scale are plain indices into the lists that the choices were made from.
    return { .numHarmonics = values.getInt (Parameter::numHarmonics),
             .selection = (HarmonicSeries::Selection) values.getInt (Parameter::selection),
             .law = (HarmonicSeries::Law) values.getInt (Parameter::law),
             .stretch = values[Parameter::stretch] / 100.0f,
             .root = values.getInt (Parameter::root),
             .scale = values.getInt (Parameter::scale) };
}

// The voices come from the caller, since getVoices() would need a frequency that isn't known here.
// The series is read anew through getSeries(), so mask and series agree on the same values.
HarmonicMask::Settings ResonanceFieldParameters::getMask (const VoiceFrequencies& voices) const noexcept
{
    // The density becomes a share, 100% being 1, while the fine pitch stays in cents and the
    // mask's width in whole bins.
    return { .voices = voices,
             .series = getSeries(),
             .fine = values[Parameter::fine],
             .unison = values.getInt (Parameter::unison),
             .detune = values.getShare (Parameter::detune),
             .width = values.getInt (Parameter::maskWidth),
             .shape = values[Parameter::maskShape],
             .density = values[Parameter::density] / 100.0f };
}

SpectrumShaper::Settings ResonanceFieldParameters::getShaping() const noexcept
{
    // The blur takes its width in whole bins, but its shape stays continuous, as do the shape of
    // the filter and the shift. The gate is passed in decibels and unchanged, so that its lowest
    // value still equals SpectrumShaper::gateOff.
    return { .filter = { .type = (SpectralFilter::Type) values.getInt (Parameter::filterType),
                         .frequency = values[Parameter::filterFrequency],
                         .width = values[Parameter::filterWidth],
                         .shape = values[Parameter::filterShape] },
             .gate = values[Parameter::gate],
             .shift = values[Parameter::shift],
             .blur = { values.getInt (Parameter::blur), values[Parameter::blurShape] } };
}

SpectralResonators::Settings ResonanceFieldParameters::getResonators() const noexcept
{
    // The decay is stored in milliseconds and needed in seconds: the default of 500 becomes 0.5,
    // and the longest, 60000, becomes 60. The two damping frequencies stay in Hz.
    return { .decaySeconds = values[Parameter::decay] * 0.001f,
             .lowDamping = values[Parameter::lowDamping],
             .highDamping = values[Parameter::highDamping],
             .isFrozen = values.isOn (Parameter::freeze) };
}

} // namespace halcyne
