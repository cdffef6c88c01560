// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/lpf/LPFTransformer.h"
#include "engines/filters/shared/FilterVisualiser.h"

namespace halcyne
{

/** The response of the LP/HP filter. */
class LPFVisualiserPanel final : public FilterVisualiser
{
public:
    LPFVisualiserPanel (DesignSystem&, LPFTransformer&);

private:
    void paintBehindSpectrum (juce::Graphics&) override;
    void paintResponse (juce::Graphics&) override;

    const LPFTransformer& engine;
};

} // namespace halcyne
