// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/supermassive/SupermassiveCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The reverb of five topologies, shown as Razevarazi. */
class SupermassiveTransformer final : public CoreTransformer<SupermassiveCore>
{
public:
    static constexpr auto typeId = "supermassive";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        mode,
        delay,
        warp,
        feedback,
        density,
        low,
        high,
        modDepth,
        modRate,
        width,
        sync,
        division
    };

    SupermassiveTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
    double getTailLengthSeconds() const override { return 20.0; }

    /** With the delay of the knob, also while it follows the host. For any thread. */
    SupermassiveCore::Settings getSettings() const noexcept;
};

} // namespace halcyne
