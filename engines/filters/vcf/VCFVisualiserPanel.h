// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/shared/FilterVisualiser.h"
#include "engines/filters/vcf/VCFTransformer.h"

namespace halcyne
{

/** The response of the VCF. */
class VCFVisualiserPanel final : public FilterVisualiser
{
public:
    VCFVisualiserPanel (DesignSystem&, VCFTransformer&);

private:
    void paintBehindSpectrum (juce::Graphics&) override;
    void paintResponse (juce::Graphics&) override;

    // Gives a linear gain, not decibels, as does poleGain(); paintCurve() takes either as its
    // function of frequency.
    float combGain (float frequency, float resonance) const;
    float poleGain (float frequency, float resonance) const;

    // Not owned: the panel reads parameters and filter values from it at each paint.
    const VCFTransformer& engine;
};

} // namespace halcyne
