// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SampleParameters.h"

#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
using Descriptors = std::vector<ParameterDescriptor>;

// Builds the list of parameter descriptors for a sample source. makeSampleParameters takes the
// playback group for both editions and appends two envelopes and the voice group for the
// instrument. The small makers at the top fill rows that need fields set after construction. The
// position in the list has to agree with SampleParameter, so a row that is added, removed or moved
// here needs the same change there.
ParameterDescriptor makeTrigger()
{
    auto trigger = makePercentage ("playback", "Playback", "Modulatable trigger - rising above 50% retriggers from start");
    trigger.isTrigger = true;
    return trigger;
}

ParameterDescriptor makeStretchMode()
{
    auto mode = makeChoice ("playback_mode",
                            "Mode",
                            "Playback mode (instrument): 0=OFF, 1=PITCH, 2=BPM, 3=BOTH",
                            { "Legacy", "Off", "Pitch", "BPM", "Both" });
    // The range starts at -1 so that the values from 0 on match StretchMode: "Legacy" is -1, "Off"
    // is 0 and "Both" is 3. As the default, -1 hands the decision to the "stretch_on" switch,
    // through toStretchMode.
    mode.minValue = mode.defaultValue = -1.0f;
    mode.maxValue = (float) StretchMode::both;
    return mode;
}

ParameterDescriptor makeShift()
{
    // The player turns the semitones into a factor of pitch, so 12 becomes 2 and -12 becomes 0.5.
    auto shift = makeKnob ("shift_st", "Shift", "Pitch shift in semitones (preserves duration)", { -24.0f, 24.0f, 0.0f }, "st");
    shift.isChoice = true;
    return shift;
}

Descriptors playbackParameters()
{
    // The order is that of SampleParameter from start to fftSize. The choices of "mode" follow
    // PlayMode in the same way, since the player uses their index as the mode; a new one in the
    // middle would change what stored numbers mean.
    return {
        makePercentage ("start", "Start", "Sample start position"),
        makePercentage ("end", "End", "One-shot end position", 100.0f),
        makePercentage ("loop_start", "Loop Start", "Loop region start position"),
        makePercentage ("loop_end", "Loop End", "Loop region end position", 100.0f),
        makePercentage ("crossfade", "Crossfade", "Crossfade duration as percentage of loop length"),
        makeKnob (
            "speed", "Speed", "Playback speed - 0% freeze, 100% normal, 400% two octaves up", { 0.0f, 400.0f, 100.0f }, "%"),
        makeTrigger(),
        makeKnob ("offset_ms",
                  "Offset",
                  "Sample alignment trim. On release, shifts all position markers by this amount.",
                  { -500.0f, 500.0f, 0.0f },
                  "ms"),
        makePercentage ("level", "Level", "Sample output level", 100.0f),
        makeChoice ("mode", "Mode", "Playback mode", { "One Shot", "Loop Fwd", "Loop Bwd", "Pendulum", "Position", "Sync" }),
        makePercentage ("position", "Position", "Direct playback position - active in Position mode"),
        makeChoice ("sync_interval", "Sync Interval", "Sync retrigger interval", getTempoDivisionNames(), defaultTempoDivision),
        makeChoice ("stretch_on", "Stretch", "Enable time-stretch / pitch-shift processing", { "Off", "On" }, 1),
        makeStretchMode(),
        withModulation (
            makeKnob (
                "orig_bpm", "BPM", "Original sample BPM for tempo-sync time stretching (0 = off)", { 0.0f, 300.0f, 0.0f }, "bpm"),
            false),
        makeShift(),
        makeChoice ("fft_size",
                    "FFT",
                    "Stretch FFT size (smaller=less latency, larger=better quality)",
                    { "512", "1024", "2048", "4096" },
                    2),
    };
}

Descriptors envelopeParameters (const juce::String& id, const juce::String& name, const juce::String& subject)
{
    // Attack, decay and release differ only in their default. The range begins at 0.1 ms rather
    // than 0, so no stage is given a time of zero.
    const auto time = [] (float milliseconds) { return KnobRange { 0.1f, 10000.0f, milliseconds, 0.35f }; };

    return {
        makeKnob (id + "_atk", name + " Attack", subject + " envelope attack time", time (10.0f), "ms"),
        makeKnob (id + "_dec", name + " Decay", subject + " envelope decay time", time (1500.0f), "ms"),
        makePercentage (id + "_sus", name + " Sustain", subject + " envelope sustain level", 75.0f),
        makeKnob (id + "_rel", name + " Release", subject + " envelope release time", time (1500.0f), "ms"),
    };
}

Descriptors voiceParameters()
{
    // Several choices are used by index: "flt_mode" and "key_mode" are cast to the modes of the
    // filter and the key zone, and "voices" picks from the player's table of counts, where the
    // default 2 means 16. Their order can't change without those.
    return {
        makeFrequency ("flt_cut", "Cutoff", "Filter cutoff frequency", { 20.0f, 20000.0f, 20000.0f, 0.3f }),
        makeKnob ("flt_res", "Resonance", "Filter resonance (100% = self-oscillation)", { 0.0f, 100.0f, 0.0f, 0.5f }, "%"),
        makeKnob ("flt_depth", "Env Depth", "Filter envelope modulation depth (bipolar)", { -100.0f, 100.0f, 0.0f }, "%"),
        makeChoice ("flt_mode", "Flt Mode", "Filter type", { "Low Pass", "High Pass", "Band Pass", "Comb" }),
        makePercentage ("flt_key", "Key Track", "Filter cutoff key tracking amount", 50.0f),
        makeKnob (
            "vel_sens", "Velocity", "Velocity curve: left=compress, center=linear, right=expand", { -100.0f, 100.0f, 0.0f }, "%"),
        makeChoice ("voices", "Voices", "Maximum polyphony", { "Mono", "8", "16", "Max" }, 2),
        withModulation (makeKnob ("key_low", "Low Key", "Lowest MIDI note this layer responds to", { 0.0f, 127.0f, 0.0f }),
                        false),
        withModulation (makeKnob ("key_high", "High Key", "Highest MIDI note this layer responds to", { 0.0f, 127.0f, 127.0f }),
                        false),
        makeChoice ("key_mode", "Key Mode", "Velocity scaling across the key range", { "Flat", "Loud Low", "Loud High" }),
        withModulation (
            makeKnob ("root_note", "Root", "Root note override (-1 = use detected from filename)", { -1.0f, 127.0f, -1.0f }),
            false),
    };
}
} // namespace

Descriptors makeSampleParameters (Edition edition)
{
    auto all = playbackParameters();

    // The groups have to come in this order, amplitude before filter before voice, because
    // SampleParameter lists them so. The effect's list ends with "fft_size".
    if (edition == Edition::instrument)
        for (const auto& group :
             { envelopeParameters ("amp", "Amp", "Amplitude"), envelopeParameters ("flt", "Flt", "Filter"), voiceParameters() })
            all.insert (all.end(), group.begin(), group.end());

    return all;
}

} // namespace halcyne
