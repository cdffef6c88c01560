// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/FilterCascade.h"
#include "engines/shared/SignalRing.h"
#include "engines/shared/SwitchFade.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The LP/HP filter: resonant, with four slopes. */
class LPFTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "lpf";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        cutoff,
        resonance,
        mode,
        // An index from 0 to 3, one less than the number of filter sections.
        slope
    };

    LPFTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    // The state kept beside the parameters is the scope's alone; the filter adds nothing to it.
    juce::var getCustomState() const override { return scope.getState(); }
    void setCustomState (const juce::var& state) override { scope.setState (state); }

    std::unique_ptr<TransformerPanel> createPanel (DesignSystem&,
                                                   juce::AudioProcessorValueTreeState&,
                                                   const ParameterBindings&) override;
    std::unique_ptr<TransformerVisualiserPanel> createVisualiser (DesignSystem&) override;

    /** As the parameters ask for it. */
    FilterCascade::Structure getStructure() const noexcept;

    // Public because the display shares it: process() writes the signal before and after the
    // filter, and prepare() sets the sample rate that the spectrum is drawn with.
    FilterScope scope;

private:
    FilterCascade filter;
    // Covers a change of mode or slope. While it is active, process() leaves the filter's
    // structure alone.
    SwitchFade<FilterCascade> fade;
};

} // namespace halcyne
