// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/autopan/AutoPanCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The auto-panner. The host's tempo can set its rate, but not its phase. */
class AutoPanTransformer final : public CoreTransformer<AutoPanCore>
{
public:
    static constexpr auto typeId = "autopan";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        rate,
        depth,
        sync,
        division
    };

    AutoPanTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
    void transportStarted() override;
};

} // namespace halcyne
