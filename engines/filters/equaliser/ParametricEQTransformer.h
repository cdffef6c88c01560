// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ThreeBandEqualiser.h"
#include "engines/filters/shared/ScopedFilterTransformer.h"

namespace halcyne
{

/** The parametric EQ: two shelves and a peak. */
class ParametricEQTransformer final : public ScopedFilterTransformer<ThreeBandEqualiser>
{
public:
    static constexpr auto typeId = "parametriceq";

    ParametricEQTransformer();

    /** As the parameters ask for it. */
    ThreeBandEqualiser::Settings getSettings() const noexcept;

private:
    void filter (EngineOutput&) noexcept override;
};

} // namespace halcyne
