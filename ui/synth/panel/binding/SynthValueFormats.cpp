// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/binding/SynthValueFormats.h"

#include "processor/audio/Transport.h"
#include "synth/sources/sampler/SampleNames.h"
#include "theme/ControlStyles.h"

#include <numeric>

namespace halcyne
{

namespace
{
/** What a text may depend on besides the value. */
struct Surroundings
{
    // Held by reference and copied into the slider's callback, so both objects must outlive every
    // slider that was given a format.
    const SynthPanelParameters& parameters;
    const Transport& transport;
    // -1 for an id without an oscillator; looking up a parameter with it falls back to the first
    // oscillator.
    int oscillator;
};

double fractionOf (double percent)
{
    // Clamped, so a value outside 0..100 can't lead to a negative time or one beyond the range.
    return juce::jlimit (0.0, 1.0, percent / 100.0);
}

juce::String formatCount (double value, const juce::String& word)
{
    // The word follows the rounded number: 1.2 is shown without decimals and so takes the
    // singular.
    return formatValue (value, 0, std::lround (value) == 1 ? word : word + "s");
}

juce::String formatMilliseconds (double value)
{
    return value < 1000.0 ? formatValue (value, 0, "ms") : formatValue (value / 1000.0, 2, "s");
}

juce::String formatSecondsOrOff (double seconds, int decimals)
{
    return seconds > 0.0 ? formatValue (seconds, decimals, "s") : "Off";
}

juce::String formatTrim (double value, const Surroundings&)
{
    // Anything that would round to zero at one decimal becomes exactly zero, which avoids a "+" or
    // "-" in front of 0.0.
    const double decibels = std::abs (value) < 0.05 ? 0.0 : value;
    return (decibels > 0.0 ? "+" : "") + formatValue (decibels, 1, "dB");
}

juce::String formatFade (double percent, const Surroundings&)
{
    // The full range is two seconds: 25 % gives 0.5 s with two decimals, 75 % gives 1.5 s with
    // one.
    const double seconds = 2.0 * fractionOf (percent);
    return formatSecondsOrOff (seconds, seconds < 1.0 ? 2 : 1);
}

juce::String formatExciterTime (double percent, const Surroundings& around)
{
    // Indexed by the oscillator's range parameter, whose index has to stay within 0..2. The share
    // is squared, which gives short times more of the knob's travel: 50 % in the middle range is
    // 0.25 * 3 = 0.75 s.
    constexpr double rangeSeconds[] { 0.25, 3.0, 25.0 };
    const int range = around.parameters.ofOscillator (around.oscillator, "_modal_envrange").getIndex();
    const double seconds = juce::square (fractionOf (percent)) * rangeSeconds[range];
    return formatValue (seconds, seconds < 10.0 ? 2 : 1, "s");
}

juce::String formatGrainSize (double milliseconds, const Surroundings& around)
{
    // Read whenever the text is made, so the length in bars comes and goes with the sync switch,
    // although the knob's value is the same.
    if (! around.parameters.ofOscillator (around.oscillator, "_grain_sync").isOn())
        return formatMilliseconds (milliseconds);

    const auto& transport = around.transport;
    // A transport that reports no time signature or tempo is taken as 4/4 at 120.
    const auto orFour = [] (int count) { return count < 1 ? 4.0 : count; };
    const double tempo = transport.getTempo() > 1.0f ? transport.getTempo() : 120.0;
    // Beats are quarter notes: 6/8 has 4 * 6 / 8 = 3 of them in a bar. At 120 BPM in 4/4, 500 ms
    // is one beat and reads "1/4 bar".
    const double beatsPerBar = 4.0 * orFour (transport.getNumerator()) / orFour (transport.getDenominator());
    return formatMilliseconds (milliseconds) + " (" + formatBars (milliseconds / 1000.0 * tempo / 60.0, beatsPerBar) + ")";
}

juce::String formatPoles (double value, const Surroundings&)
{
    return std::lround (value) == 0 ? "Off" : formatCount (value, "pole");
}

juce::String formatKey (double value, const Surroundings&)
{
    return getMidiNoteName (juce::jlimit (0, 127, (int) std::lround (value)));
}

struct Format
{
    // Matched without regard to case. Order matters: "*_sweep*_pol" has to precede "*_sweep*", or
    // the polarity would be shown as a percentage.
    const char* idPattern;
    juce::String (*text) (double value, const Surroundings&); // nullptr: the unit will do
};

/** The first that fits holds. */
constexpr Format formats[] {
    { "synth_f?_trim", formatTrim },
    { "synth_lfo*_rate", [] (double v, const Surroundings&) { return formatHz (v); } },
    { "synth_lfo*_fade", formatFade },
    { "*_modal_attack", formatExciterTime },
    { "*_modal_decay", formatExciterTime },
    { "*_modal_release", formatExciterTime },
    { "*_modal_spread", [] (double v, const Surroundings&) { return formatValue (12.0 * fractionOf (v), 1, "st"); } },
    { "*_modal_onset", [] (double v, const Surroundings&) { return formatSecondsOrOff (v / 1000.0, 2); } },
    { "*_grain_spread", [] (double v, const Surroundings&) { return formatValue (v, v < 9.95 ? 1 : 0, "%"); } },
    { "*_partial_band*", [] (double v, const Surroundings&) { return formatValue (v * 50.0, 0, "%"); } },
    { "*_sweep*_pol", nullptr },
    { "*_sweep*", [] (double v, const Surroundings&) { return formatValue (v * 100.0, 0, "%"); } },
    { "synth_detune", [] (double v, const Surroundings&) { return formatValue (v * 50.0, 1, "ct"); } },
    { "*_proc_oddeven*", [] (double v, const Surroundings&) { return formatValue (v, 0, "%"); } },
    { "synth_unison", [] (double v, const Surroundings&) { return formatCount (v, "voice"); } },
    { "*_lpg_fall", [] (double v, const Surroundings&) { return formatMilliseconds (v); } },
    { "*_lp_poles", formatPoles },
    { "*_hp_poles", formatPoles },
    { "*_grain_sizems", formatGrainSize },
    { "synth_key_low", formatKey },
    { "synth_key_high", formatKey },
};
} // namespace

void applySynthValueFormat (juce::Slider& slider,
                            const juce::String& id,
                            const SynthPanelParameters& parameters,
                            const Transport& transport)
{
    // Takes the first match. Both no match and an entry without a function leave the slider
    // untouched.
    const auto format = std::ranges::find_if (formats, [&] (const Format& f) { return id.matchesWildcard (f.idPattern, false); });

    if (format == std::end (formats) || format->text == nullptr)
        return;

    slider.getProperties().set ("ds_hasRemap", true);
    slider.getProperties().set ("ds_formatExplicit", true);
    // The oscillator is worked out once here, while the parameters and the transport are read anew
    // for each text.
    slider.textFromValueFunction = [text = format->text, around = Surroundings { parameters, transport, oscIndexOfId (id) }] (
                                       double value) { return text (value, around); };
}

juce::String formatBars (double beats, double beatsPerBar)
{
    const double bars = beats / (beatsPerBar > 0.0 ? beatsPerBar : 4.0);

    // Written as a negation so that NaN ends here as well, before the division by bars below.
    if (! (bars > 0.0))
        return "0 bars";

    double smallestError = 0.06; // of the length; a fraction that is further off would mislead
    long numerator = 0, denominator = 1;

    // Ascending, and only a strictly smaller error replaces the best so far, so the simplest of
    // equal fractions stays: 2/8 never displaces 1/4.
    for (const long parts : { 1, 2, 3, 4, 6, 8, 16, 32 })
    {
        const long count = std::lround ((double) parts * bars);

        // Relative to the length. For 0.26 bars, 1/4 is off by 0.01 / 0.26, about 4 %, and is
        // accepted; 0.01 bars rounds to 0 parts throughout, an error of 100 %, and no fraction is
        // taken.
        if (const double error = std::abs (bars - (double) count / (double) parts) / bars; error < smallestError)
            std::tie (smallestError, numerator, denominator) = std::tuple (error, count, parts);
    }

    // Still 0 when nothing came within the limit, so the plain decimal number is shown.
    if (numerator == 0)
        return formatValue (bars, 2, "bars");

    const long common = std::gcd (numerator, denominator);

    if (denominator == common)
        return formatCount ((double) (numerator / common), "bar");

    return juce::String (numerator / common) + "/" + juce::String (denominator / common) + " bar";
}

} // namespace halcyne
