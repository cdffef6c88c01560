// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DelayLine.h"
#include "plugin/patch/EngineTopology.h"

namespace halcyne
{

/** The delay lines that keep a patch in time: one for each layer's output, and for each engine one for its dry
    signal and, where it takes a modifier, one for that.
*/
class LatencyLines
{
public:
    static constexpr int dryLength = 16384;
    static constexpr int longLength = 131072;

    /** Brings the lines in line with the patch. New ones are made before the callback lock is taken, old ones
        freed after it; when nothing changed, it is not taken at all. */
    void ensure (const EngineTopology&, const juce::CriticalSection& callbackLock);

    void clear() noexcept;

    /** The lines of the layers behind it stay with them. */
    void layerWasRemoved (int layer) noexcept;

    DelayLine& layer (int index) noexcept { return lines[(size_t) index].output; }
    DelayLine& dry (int layer, int slot) noexcept { return lines[(size_t) layer].dry[(size_t) slot]; }
    DelayLine& modifier (int layer, int slot) noexcept { return lines[(size_t) layer].modifier[(size_t) slot]; }

private:
    struct LayerLines
    {
        DelayLine output;
        std::array<DelayLine, maxEnginesPerLayer> dry, modifier;
    };

    template <typename Function>
    void forEachLine (const EngineTopology&, Function&&);

    std::array<LayerLines, maxLayers> lines;
};

} // namespace halcyne
