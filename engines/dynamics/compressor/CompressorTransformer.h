// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/compressor/CompressorCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The compressor. */
class CompressorTransformer final : public CoreTransformer<CompressorCore>
{
public:
    // Joins the compressor's parameters to its core. Processing and the visualiser both go through
    // getSettings, while the enum gives each parameter its position, so a new one needs a
    // descriptor at the same place.
    static constexpr auto typeId = "compressor";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        threshold,
        ratio,
        knee,
        attack,
        release,
        makeUp
    };

    CompressorTransformer();

    void process (const ProcessContext&, EngineOutput&) override;

    CompressorCore::Settings getSettings() const noexcept;
};

} // namespace halcyne
