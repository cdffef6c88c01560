// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/VoltageControlledFilter.h"
#include "engines/shared/SignalRing.h"
#include "engines/shared/SwitchFade.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The VCF: five filter types, three slopes. */
class VCFTransformer final : public CatalogueTransformer
{
public:
    // Declares the filter engine: a voltage-controlled filter, a fade for changes of its structure
    // and a scope with the signal before and after. The structure, made of mode and slope, is
    // derived from the parameters whenever it is asked for. The scope's state is saved as the
    // engine's custom state, apart from the parameters.
    static constexpr auto typeId = "vcf";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        frequency,
        resonance,
        mode,
        slope
    };

    VCFTransformer();

    juce::String getDescription() const override { return "Multi-mode virtual analog filter"; }

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;
    // A fixed half second for the filter to ring out after the input ends, whatever the resonance
    // is set to.
    double getTailLengthSeconds() const override { return 0.5; }

    juce::var getCustomState() const override { return scope.getState(); }
    void setCustomState (const juce::var& state) override { scope.setState (state); }

    std::unique_ptr<TransformerPanel> createPanel (DesignSystem&,
                                                   juce::AudioProcessorValueTreeState&,
                                                   const ParameterBindings&) override;
    std::unique_ptr<TransformerVisualiserPanel> createVisualiser (DesignSystem&) override;

    // What the parameters ask for now. The filter's own structure can lag behind it while a fade
    // is running.
    VoltageControlledFilter::Structure getStructure() const noexcept;
    const VoltageControlledFilter& getFilter() const noexcept { return filter; }

    // Written by process on the audio side and open to others for display and for the saved state.
    FilterScope scope;

private:
    VoltageControlledFilter filter;
    SwitchFade<VoltageControlledFilter> fade;
};

} // namespace halcyne
