// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/delay/DelayCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The multi-tap delay. */
class DelayTransformer final : public CoreTransformer<DelayCore>
{
public:
    static constexpr auto typeId = "delay";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        time,
        feedback,
        smear,
        panorama,
        supCom,
        sparkle,
        taps,
        sync,
        division
    };

    DelayTransformer();

    juce::String getName() const override { return "DELAY"; }
    juce::String getDescription() const override { return "Prime-ratio multi-tap delay"; }

    void process (const ProcessContext&, EngineOutput&) override;
    double getTailLengthSeconds() const override { return 5.0; }

    /** For any thread. */
    DelayCore::Settings getSettings() const noexcept;
    int getDivision() const noexcept;

    /** The tempo that it followed last; for any thread. */
    double getTempo() const noexcept { return tempo; }

private:
    SharedValue<double> tempo { 120.0 };
};

} // namespace halcyne
