// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/lpf/LPFVisualiserPanel.h"

namespace halcyne
{

// Draws the response of the LP/HP filter over its frequency grid, computed from the parameters and
// not measured from the signal. The scope comes from the engine, which is kept by reference and
// has to outlive the panel.
LPFVisualiserPanel::LPFVisualiserPanel (DesignSystem& themeToUse, LPFTransformer& engineToShow)
    : FilterVisualiser (themeToUse, engineToShow, engineToShow.scope, { 36.0f, -48.0f }), engine (engineToShow)
{
}

void LPFVisualiserPanel::paintBehindSpectrum (juce::Graphics& g)
{
    paintFrequencyGrid (g);
}

void LPFVisualiserPanel::paintResponse (juce::Graphics& g)
{
    using Parameter = LPFTransformer::Parameter;
    const auto& parameters = engine.getParameters();
    const auto structure = engine.getStructure();
    // The limits also keep the divisor below away from 0.
    const float cutoff = juce::jlimit (FrequencyAxis::lowest, FrequencyAxis::highest, parameters[Parameter::cutoff]);
    // At 0.99 the damping is 0.02, so one section peaks at 50, or 34 dB; at 1 it would be
    // infinite.
    const float resonance = juce::jlimit (0.0f, 0.99f, parameters.getShare (Parameter::resonance));

    // The analogue filter that the sections follow; close to half the sample rate the real one falls off earlier.
    const auto sectionGain = [&] (float w, float damping) {
        const float gain = structure.mode == FilterCascade::Mode::lowPass ? 1.0f : w * w;
        return gain / std::hypot (1.0f - w * w, damping * w);
    };

    paintMarker (g, cutoff);
    paintCurve (g,
                [&] (float frequency) {
                    const float w = frequency / cutoff;
                    // Only one section resonates. Each of the others has a damping of 2 and so
                    // halves the level at the cutoff: 24 dB without resonance gives 0.25 there, or
                    // -12 dB.
                    return sectionGain (w, 2.0f - 2.0f * resonance)
                           * std::pow (sectionGain (w, 2.0f), (float) (structure.numSections - 1));
                });
}

} // namespace halcyne
