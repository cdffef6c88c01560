// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/levelpan/LevelPanCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** Level and pan as an engine, so that a host can automate them. */
class LevelPanTransformer final : public CoreTransformer<LevelPanCore>
{
public:
    static constexpr auto typeId = "levelpan";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        level,
        pan
    };

    LevelPanTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
};

} // namespace halcyne
