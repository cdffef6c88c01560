// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/binaural/BinauralCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The binaural panner. */
class BinauralTransformer final : public CoreTransformer<BinauralCore>
{
public:
    static constexpr auto typeId = "binaural";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        azimuth,
        elevation,
        width
    };

    BinauralTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
    // The same constant delays the dry signal in the core, so the reported latency and the applied
    // one stay equal.
    int getLatencySamples() const override { return BinauralCore::latency; }
    // Depends on the sample rate: the number of taps is fixed, so the tail gets shorter as the
    // rate rises.
    double getTailLengthSeconds() const override { return core.getTailSeconds(); }
};

} // namespace halcyne
