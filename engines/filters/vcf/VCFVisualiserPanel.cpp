// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/vcf/VCFVisualiserPanel.h"

#include <complex>

namespace halcyne
{

using Mode = VoltageControlledFilter::Mode;
using Slope = VoltageControlledFilter::Slope;

// The scope and the engine are borrowed, so the engine must outlive the panel. The axis reaches 48
// dB to either side of 0.
VCFVisualiserPanel::VCFVisualiserPanel (DesignSystem& themeToUse, VCFTransformer& engineToShow)
    : FilterVisualiser (themeToUse, engineToShow, engineToShow.scope, { 48.0f, -48.0f }), engine (engineToShow)
{
}

void VCFVisualiserPanel::paintBehindSpectrum (juce::Graphics& g)
{
    paintFrequencyGrid (g);
}

void VCFVisualiserPanel::paintResponse (juce::Graphics& g)
{
    // Resonance and the choice of curve are read once, so one curve is not drawn from two
    // different settings of them.
    const float resonance = engine.getParameters().getShare (VCFTransformer::Parameter::resonance);
    const bool isComb = engine.getStructure().mode == Mode::comb;

    paintMarker (g, engine.getFilter().getFrequency());
    paintCurve (g,
                [&] (float frequency) { return isComb ? combGain (frequency, resonance) : poleGain (frequency, resonance); });
}

/** A picture of the sound rather than its measure: the teeth at the filter's frequency and, with resonance, a hint of
    those an octave below. */
float VCFVisualiserPanel::combGain (float frequency, float resonance) const
{
    // The magnitude of a feedback comb, 1 / |1 - feedback * e^(-i * turn)|, with peaks at whole
    // multiples of the spacing. Feedback 0.3 gives peaks of 1 / 0.7, about 1.43, and valleys of 1
    // / 1.3, about 0.77. The floor under the root holds the gain to 100 at most.
    const auto teeth = [frequency] (float feedback, float spacing) {
        const float turn = juce::MathConstants<float>::twoPi * frequency / spacing;
        return 1.0f / std::sqrt (juce::jmax (1.0e-4f, 1.0f + feedback * (feedback - 2.0f * std::cos (turn))));
    };

    const float comb = engine.getFilter().getFrequency();
    // The octave below is kept from falling under the lowest frequency of the axis.
    const float octaveBelow = teeth (0.6f * resonance, juce::jmax (FrequencyAxis::lowest, 0.5f * comb));
    // Without resonance the second factor is 1 and only the main teeth show. At full resonance it
    // is half 1 and half the lower teeth, and the main feedback is 0.98.
    return teeth (0.3f + 0.68f * resonance, comb) * (1.0f + 0.5f * resonance * (octaveBelow - 1.0f));
}

// Here s is the frequency as a multiple of the cutoff on the imaginary axis. At the cutoff s is i,
// and one pole gives 1 / |1 + i|, about 0.707 or -3 dB.
float VCFVisualiserPanel::poleGain (float frequency, float resonance) const
{
    const auto [mode, slope] = engine.getStructure();
    const std::complex<float> s (0.0f, frequency / engine.getFilter().getFrequency()), pole = 1.0f / (1.0f + s);

    // One pole cannot form a notch, so that mode goes on to the two-pole formulas even at 6 dB.
    if (slope == Slope::decibels6 && mode != Mode::notch)
        return std::abs (mode == Mode::highPass ? s * pole : pole);

    std::complex<float> low, band, high, notch;

    if (slope == Slope::decibels24)
    {
        // Where the ladder begins to sing, its curve would have no end.
        const float feedback = std::min (3.95f, VoltageControlledFilter::getLadderFeedback (resonance));
        // Four poles inside a feedback loop. At the cutoff their product is -1/4, so feedback 4
        // would make the divisor zero; at the limit of 3.95 it is 0.0125, and the low-pass peaks
        // at 20. The factor 4 brings the band-pass to 1 at the cutoff without feedback.
        const auto twoPoles = pole * pole;
        const auto entrance = 1.0f / (1.0f + feedback * twoPoles * twoPoles);
        low = entrance * twoPoles * twoPoles;
        band = 4.0f * s * s * low;
        high = s * s * s * s * low;
        notch = entrance * twoPoles * (1.0f + s * s);
    }
    else
    {
        // At the cutoff the divisor shrinks to i / Q, so the low-pass and the high-pass reach Q,
        // the band-pass stays at 1 and the notch falls to 0.
        const auto damped = s / engine.getFilter().getQ();
        const auto divisor = 1.0f + damped + s * s;
        low = 1.0f / divisor;
        band = damped / divisor;
        high = s * s / divisor;
        notch = low + high;
    }

    switch (mode)
    {
        case Mode::highPass:
            return std::abs (high);

        case Mode::bandPass:
            return std::abs (band);

        case Mode::notch:
            return std::abs (notch);

        case Mode::lowPass:
        case Mode::comb:
            break;
    }

    // The comb does not arrive here, as paintResponse() sends it to combGain().
    return std::abs (low);
}

} // namespace halcyne
