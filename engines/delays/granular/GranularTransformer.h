// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/granular/GrainEngine.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The granular delay. */
class GranularTransformer final : public CoreTransformer<GrainEngine>
{
public:
    static constexpr auto typeId = "granular";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        pitch,
        spray,
        density,
        pitchRandom,
        forward,
        smear,
        panorama,
        reverse,
        supCom,
        attack,
        release,
        grains,
        size,
        octaves,
        fifths,
        sync
    };

    GranularTransformer();

    juce::String getName() const override { return "GRANULAR"; }
    juce::String getDescription() const override { return "Prime-length grain delay with chaos"; }

    void process (const ProcessContext&, EngineOutput&) override;
    void transportStarted() override;
    double getTailLengthSeconds() const override { return 5.0; }

    /** For any thread. */
    GrainEngine::Settings getSettings() const noexcept;

    /** The tempo that it followed last; for any thread. */
    double getTempo() const noexcept { return tempo; }

private:
    SharedValue<double> tempo { 120.0 };
};

} // namespace halcyne
