// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/FlangerCore.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The flanger. */
class FlangerTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "flanger";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        rate,
        range,
        manual,
        colour,
        tone,
        width,
        matrix,
        invert,
        sync,
        division
    };

    FlangerTransformer();

    juce::String getDescription() const override;

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;
    // Feedback keeps the delay line sounding after the input has stopped, so the tail is not zero.
    double getTailLengthSeconds() const override { return 0.5; }

    std::unique_ptr<TransformerPanel> createPanel (DesignSystem&,
                                                   juce::AudioProcessorValueTreeState&,
                                                   const ParameterBindings&) override;
    std::unique_ptr<TransformerVisualiserPanel> createVisualiser (DesignSystem&) override;

    // Read-only, so a display can follow the sweep without changing it. The reference is valid
    // only as long as this transformer lives.
    const FlangerCore& getCore() const noexcept { return core; }

private:
    // Gathers the parameters into the plain settings that the core takes with each block. The
    // tempo comes in as an argument because it belongs to the host and not to the parameters.
    FlangerCore::Settings getSettings (double hostTempo) const noexcept;

    FlangerCore core;
};

} // namespace halcyne
