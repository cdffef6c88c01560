// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SwitchFade.h"
#include "dsp/VoltageControlledFilter.h"
#include "engines/filters/shared/ScopedFilterTransformer.h"

namespace halcyne
{

/** The VCF: five filter types, three slopes. */
class VCFTransformer final : public ScopedFilterTransformer<SwitchFade<VoltageControlledFilter>>
{
public:
    static constexpr auto typeId = "vcf";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        frequency,
        resonance,
        mode,
        slope
    };

    VCFTransformer();

    juce::String getDescription() const override { return "Multi-mode virtual analog filter"; }

    // A fixed time, which does not follow resonance or frequency.
    double getTailLengthSeconds() const override { return 0.5; }

    // Read from the parameters at each call, so that filter() and the visualiser go by the same
    // choice with no stored copy to keep up to date.
    VoltageControlledFilter::Structure getStructure() const noexcept;
    // Lets the visualiser draw with the frequency and Q of the running filter instead of the
    // knob's value. The reference is only good as long as this transformer.
    const VoltageControlledFilter& getFilter() const noexcept { return *core; }

private:
    void filter (EngineOutput&) noexcept override;
};

} // namespace halcyne
