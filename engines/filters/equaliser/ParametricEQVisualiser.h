// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/equaliser/ParametricEQTransformer.h"
#include "engines/filters/shared/FilterVisualiser.h"

namespace halcyne
{

/** The response of the parametric EQ, each band in a colour of its own. */
class ParametricEQVisualiser final : public FilterVisualiser
{
public:
    ParametricEQVisualiser (DesignSystem&, ParametricEQTransformer&);

private:
    void paintBehindSpectrum (juce::Graphics&) override;
    void paintResponse (juce::Graphics&) override;

    juce::Path makeResponse (const ThreeBandEqualiser::Settings&) const;
    void paintArea (juce::Graphics&, const juce::Path& curve) const;
    void paintBand (juce::Graphics&, size_t band, const ThreeBandEqualiser::Settings&, const juce::Path& curve) const;

    const ParametricEQTransformer& engine;
};

} // namespace halcyne
