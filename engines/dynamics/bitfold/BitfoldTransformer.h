// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/bitfold/BitfoldCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The Bitfold: a wavefolder, a bit crusher or a rate reducer. */
class BitfoldTransformer final : public CoreTransformer<BitfoldCore>
{
public:
    static constexpr auto typeId = "bitfold";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        mode,
        amount,
        shape,
        extra,
        tone
    };

    BitfoldTransformer();

    void process (const ProcessContext&, EngineOutput&) override;

    juce::String getName() const override { return "BITFOLD"; }
    int getLatencySamples() const override { return core.getLatencySamples(); }
    double getTailLengthSeconds() const override { return 0.05; }

    BitfoldShaper::Settings getSettings() const noexcept;
};

} // namespace halcyne
