// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/SignalRing.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The ring modulator: each channel of the carrier times the same channel of the modifier. */
class RingModTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "ringmod";

    enum class Parameter
    {
        depth
    };

    RingModTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override { depthGlide.reset(); }

    /** The output, while a visualiser is there. */
    SignalRing scopeRing;

private:
    Glide depthGlide;
};

} // namespace halcyne
