// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/blackhole/BlackholeCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The all-pass reverb, shown as Deziveva. */
class BlackholeTransformer final : public CoreTransformer<BlackholeCore>
{
public:
    static constexpr auto typeId = "blackhole";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        gravity,
        size,
        preDelay,
        feedback,
        lowCut,
        highCut,
        resonance,
        modDepth,
        modRate,
        freeze,
        reverse
    };

    BlackholeTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
    double getTailLengthSeconds() const override { return 30.0; }

    /** For any thread. */
    BlackholeCore::Settings getSettings() const noexcept;
};

} // namespace halcyne
