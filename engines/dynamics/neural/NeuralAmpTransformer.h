// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/neural/NeuralAmpCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The amplifier that plays models from .nam files. */
class NeuralAmpTransformer final : public CoreTransformer<NeuralAmpCore>
{
public:
    static constexpr auto typeId = "neuralamp";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        inputGain,
        outputGain,
        tone
    };

    NeuralAmpTransformer();

    void process (const ProcessContext&, EngineOutput&) override;

    juce::var getCustomState() const override { return core.modelSlot.getState(); }
    void setCustomState (const juce::var& state) override { core.modelSlot.setState (state); }

    NeuralModelSlot& getModelSlot() noexcept { return core.modelSlot; }
};

} // namespace halcyne
