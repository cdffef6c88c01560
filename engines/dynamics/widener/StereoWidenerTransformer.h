// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/widener/StereoWidenerCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The stereo widener. */
class StereoWidenerTransformer final : public CoreTransformer<StereoWidenerCore>
{
public:
    static constexpr auto typeId = "stereowidener";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        width,
        lowWidth,
        highWidth,
        crossover,
        side
    };

    StereoWidenerTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
    // The low band's delay of 25 ms and one pass through its all-passes, 14.6 ms together, come to
    // 39.6 ms.
    double getTailLengthSeconds() const override { return 0.05; }

    // Public because the visualiser reads the same settings for its bars.
    StereoWidenerCore::Settings getSettings() const noexcept;
};

} // namespace halcyne
