// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/LayerOutline.h"

#include "processor/TransformerProcessor.h"

namespace halcyne
{

// Records the identity of a layer's source, engines and modifier samples, so that two calls can be
// compared to see whether a row still fits. The patch is read under the structure lock from start
// to end. A layer that doesn't exist gives an empty outline, and an allocation that isn't valid
// gives generation 0 without a look into the pool.
LayerOutline LayerOutline::of (TransformerProcessor& processor, int layer)
{
    const juce::ScopedLock structureLock (processor.getNotifier().getStructureLock());
    const auto& patch = processor.getPatch();

    if (! patch.hasLayer (layer))
        return {};

    const auto ownerOf = [&] (const void* object, const PoolAllocation& allocation) {
        return Owner { object,
                       allocation.start,
                       allocation.isValid() ? processor.getHostParameters().pool (allocation.start).getGeneration() : 0 };
    };

    const auto& source = patch.getLayer (layer).source;
    LayerOutline outline { .source = ownerOf (source.object.get(), source.allocation) };

    for (int index = 0; const auto* slot = patch.findSlot (layer, index); ++index)
        outline.engines.push_back ({ ownerOf (slot->engine.get(), slot->parameterSlots),
                                     ownerOf (slot->modifier.sample.get(), slot->modifier.allocation),
                                     slot->modifier.type,
                                     slot->modifier.layer });

    return outline;
}

} // namespace halcyne
