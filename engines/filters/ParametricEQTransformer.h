// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ThreeBandEqualiser.h"
#include "engines/shared/SignalRing.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The parametric EQ: two shelves and a peak. */
class ParametricEQTransformer final : public CatalogueTransformer
{
public:
    // Declares the equaliser engine, which joins a three-band equaliser to a scope that keeps
    // signal for display. The settings are worked out from the parameters on request, so a
    // visualiser can draw the response from the same source. Saved custom state consists of the
    // scope's state alone.
    static constexpr auto typeId = "parametriceq";

    ParametricEQTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    juce::var getCustomState() const override { return scope.getState(); }
    void setCustomState (const juce::var& state) override { scope.setState (state); }

    std::unique_ptr<TransformerPanel> createPanel (DesignSystem&,
                                                   juce::AudioProcessorValueTreeState&,
                                                   const ParameterBindings&) override;
    std::unique_ptr<TransformerVisualiserPanel> createVisualiser (DesignSystem&) override;

    /** As the parameters ask for it. */
    ThreeBandEqualiser::Settings getSettings() const noexcept;

    // Public because the visualiser takes it by reference and reads its sample rate to compute the
    // curve.
    FilterScope scope;

private:
    ThreeBandEqualiser equaliser;
};

} // namespace halcyne
