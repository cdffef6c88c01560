// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/ChorusCore.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The chorus. */
class ChorusTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "chorus";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        // A new entry needs the same place here as among the descriptors, or those after it would
        // stand for the wrong parameters.
        rate,
        depth,
        width,
        tone,
        wideDepth,
        hyperDepth,
        voices,
        wide,
        hyper,
        sync,
        division
    };

    ChorusTransformer();

    juce::String getDescription() const override;

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    // The caller owns the panel that is returned.
    std::unique_ptr<TransformerPanel> createPanel (DesignSystem&,
                                                   juce::AudioProcessorValueTreeState&,
                                                   const ParameterBindings&) override;
    std::unique_ptr<TransformerVisualiserPanel> createVisualiser (DesignSystem&) override;

    // The reference points into this transformer, so it must not outlive it, and it allows reading
    // only.
    const ChorusCore& getCore() const noexcept { return core; }

private:
    // The tempo is passed in for each call, as it belongs to the host and not to the parameters.
    ChorusCore::Settings getSettings (double hostTempo) const noexcept;

    ChorusCore core;
};

} // namespace halcyne
