// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/PhaserCore.h"
#include "engines/shared/SwitchFade.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The phaser. */
class PhaserTransformer final : public CatalogueTransformer
{
public:
    // Declares the phaser engine, which pairs the processing core with a fade of the same core
    // type for changes of the stage count. Parameters are addressed through an enum that follows
    // the descriptor list. The core can be read from outside but changed only by the engine.
    static constexpr auto typeId = "phaser";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        rate,
        depth,
        feedback,
        spread,
        stereo,
        stages,
        // This and the division don't reach the core as settings. They are read when the rate is
        // worked out.
        sync,
        division
    };

    PhaserTransformer();

    juce::String getDescription() const override;

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    std::unique_ptr<TransformerPanel> createPanel (DesignSystem&,
                                                   juce::AudioProcessorValueTreeState&,
                                                   const ParameterBindings&) override;
    std::unique_ptr<TransformerVisualiserPanel> createVisualiser (DesignSystem&) override;

    const PhaserCore& getCore() const noexcept { return core; }

private:
    // Needs the host's tempo at each call, because a synced rate changes with it even when no
    // parameter moves.
    PhaserCore::Settings getSettings (double hostTempo) const noexcept;

    PhaserCore core;
    SwitchFade<PhaserCore> fade;
};

} // namespace halcyne
