// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/nimbral/NimbralDelayCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The three-headed tape echo that always follows the host's tempo. */
class NimbralDelayTransformer final : public CoreTransformer<NimbralDelayCore>
{
public:
    static constexpr auto typeId = "nimbraldelay";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        centreLevel,
        sideLevel,
        highPass,
        leftTime,
        centreTime,
        rightTime,
        wow,
        feedback,
        lowPass,
        leftShift,
        centreShift,
        rightShift,
        inLoop
    };

    NimbralDelayTransformer();

    juce::String getName() const override { return "NIMBRAL DELAY"; }
    juce::String getDescription() const override;

    void process (const ProcessContext&, EngineOutput&) override;
    double getTailLengthSeconds() const override { return 8.0; }

    /** For any thread. */
    NimbralDelayCore::Settings getSettings() const noexcept;

private:
    SharedValue<double> tempo { 120.0 };
};

} // namespace halcyne
