// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/exciter/ExciterCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The exciter. */
class ExciterTransformer final : public CoreTransformer<ExciterCore>
{
public:
    // The constructor gives this to the base together with the descriptors.
    static constexpr auto typeId = "exciter";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        highTune,
        highAmount,
        character,
        clarity,
        lowTune,
        lowAmount,
        lowShape,
        amount,
        drive,
        output,
        autoGain,
        listenAdded,
        demud
    };

    ExciterTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
    // process() does nothing but call the core, so the core's delay is the whole delay.
    int getLatencySamples() const override { return core.getLatencySamples(); }

private:
    // Gathers one set of values for a block; process() calls it once each time.
    ExciterSettings getSettings() const noexcept;
};

} // namespace halcyne
