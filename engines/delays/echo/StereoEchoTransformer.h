// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "engines/delays/echo/StereoEchoCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The stereo echo. */
class StereoEchoTransformer final : public CoreTransformer<StereoEchoCore>
{
public:
    static constexpr auto typeId = "stereoecho";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        timeLeft,
        timeRight,
        syncLeft,
        syncRight,
        divisionLeft,
        divisionRight,
        feedbackLeft,
        feedbackRight,
        crossFeed,
        lowCut,
        highCut,
        drive
    };

    StereoEchoTransformer();

    juce::String getDescription() const override { return "True stereo echo with cross-feed and musical drive"; }

    void process (const ProcessContext&, EngineOutput&) override;
    double getTailLengthSeconds() const override { return 2.0; }

    /** For any thread. */
    StereoEchoCore::Settings getSettings() const noexcept;
    bool hasSyncedSide() const noexcept;

    /** The tempo that it followed last; for any thread. */
    double getTempo() const noexcept { return tempo; }

private:
    SharedValue<double> tempo { 120.0 };
};

} // namespace halcyne
