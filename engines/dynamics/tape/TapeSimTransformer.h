// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/tape/TapeSimCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The tape machine. */
class TapeSimTransformer final : public CoreTransformer<TapeSimCore>
{
public:
    static constexpr auto typeId = "tapesim";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        // Counts from 0, so neural is 8, and setCustomState() passes that number on as an index. A
        // new parameter needs the same place here and in makeDescriptors().
        drive,
        saturation,
        bias,
        speed,
        wow,
        flutter,
        bump,
        noise,
        neural
    };

    TapeSimTransformer();

    void process (const ProcessContext&, EngineOutput&) override;

    juce::String getDescription() const override;
    int getLatencySamples() const override { return core.getLatencySamples(); }
    double getTailLengthSeconds() const override { return 0.5; }

    juce::var getCustomState() const override;
    void setCustomState (const juce::var&) override;

    // The panel loads models through this. It refers to a member of the core, so it must not
    // outlive the engine.
    NeuralModelSlot& getModelSlot() noexcept { return core.modelSlot; }
};

} // namespace halcyne
