// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/nightsky/NightSkyCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The atmospheric reverb, shown as DidoZur. */
class NightSkyTransformer final : public CoreTransformer<NightSkyCore>
{
public:
    static constexpr auto typeId = "nightsky";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        decay,
        size,
        shimmer,
        tone,
        texture,
        modDepth,
        low,
        high,
        modRate
    };

    NightSkyTransformer();

    juce::String getDescription() const override { return "Atmospheric diffuse reverb with shimmer and texture"; }
    void process (const ProcessContext&, EngineOutput&) override;
    double getTailLengthSeconds() const override { return 15.0; }

    /** For any thread. */
    NightSkyCore::Settings getSettings() const noexcept;
};

} // namespace halcyne
