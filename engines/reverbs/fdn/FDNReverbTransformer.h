// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/fdn/FDNReverbCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The FDN reverb. */
class FDNReverbTransformer final : public CoreTransformer<FDNReverbCore>
{
public:
    static constexpr auto typeId = "fdnreverb";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        // Each value is the index of its descriptor, counted from 0: skew is 2, wander 10. A new
        // parameter has to go to the same place in both lists.
        smear,
        weave,
        skew,
        panorama,
        size,
        decay,
        shimmer,
        low,
        high,
        reverse,
        wander
    };

    FDNReverbTransformer();

    juce::String getDescription() const override { return "8-line feedback delay network with shimmer and reverse"; }
    // Works in place: the output holds the input on entry and the reverb on return.
    void process (const ProcessContext&, EngineOutput&) override;
    double getTailLengthSeconds() const override { return 10.0; }

    /** For any thread. */
    FDNReverbCore::Settings getSettings() const noexcept;
};

} // namespace halcyne
