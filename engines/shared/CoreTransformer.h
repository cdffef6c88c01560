// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** An engine whose sound is made by one core. All that is left to it is to turn its parameters into the core's settings. */
template <typename Core>
class CoreTransformer : public CatalogueTransformer
{
public:
    void prepare (double sampleRate, [[maybe_unused]] int maxBlockSize) override
    {
        if constexpr (requires { core.prepare (sampleRate, maxBlockSize); })
            core.prepare (sampleRate, maxBlockSize);
        else
            core.prepare (sampleRate);
    }

    void reset() override { core.reset(); }

    void joinSound() override
    {
        if constexpr (requires { core.joinSound(); })
            core.joinSound();
    }

    /** For the engine's own visualiser. */
    const Core& getCore() const noexcept { return core; }

protected:
    using CatalogueTransformer::CatalogueTransformer;

    Core core;
};

} // namespace halcyne
