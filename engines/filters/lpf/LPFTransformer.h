// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/FilterCascade.h"
#include "dsp/SwitchFade.h"
#include "engines/filters/shared/ScopedFilterTransformer.h"

namespace halcyne
{

/** The LP/HP filter: resonant, with four slopes. */
class LPFTransformer final : public ScopedFilterTransformer<SwitchFade<FilterCascade>>
{
public:
    static constexpr auto typeId = "lpf";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        cutoff,
        resonance,
        mode,
        slope
    };

    LPFTransformer();

    /** As the parameters ask for it. */
    FilterCascade::Structure getStructure() const noexcept;

private:
    void filter (EngineOutput&) noexcept override;
};

} // namespace halcyne
