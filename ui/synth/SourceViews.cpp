// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/SourceViews.h"

#include "processor/TransformerProcessor.h"

namespace halcyne
{

namespace
{
// Finds the source at a place in the patch and has the maker registered for its type build the
// view. Both public functions share this lookup and differ only in the base class, which selects
// the table of makers. A missing source or maker gives nullptr.
template <typename Base>
std::unique_ptr<Base> createView (TransformerProcessor& processor, DesignSystem& theme, SourcePlace place)
{
    // Held until the view is made, so the source can't be taken out of the patch between lookup
    // and construction.
    const juce::ScopedLock structureLock (processor.getNotifier().getStructureLock());
    const auto& patch = processor.getPatch();

    const auto make = [&] (SourceType type, AudioSource* source, const PoolAllocation& allocation) {
        const auto maker = SourceView<Base>::makers[(size_t) type];
        // The bindings are a temporary that ends with this statement, so a view must not keep the
        // reference.
        return source != nullptr && maker != nullptr ? maker ({ theme, processor, *source, makeBindings (allocation), place }) : nullptr;
    };

    if (const auto* slot = patch.findSlot (place.layer, place.engine))
        return make (SourceType::sample, slot->modifier.sample.get(), slot->modifier.allocation);

    // An engine without a slot gives no view, rather than falling back to the layer's own source.
    if (place.engine >= 0 || ! patch.hasLayer (place.layer))
        return {};

    const auto& source = patch.getLayer (place.layer).source;
    return make (source.from.type, source.object.get(), source.allocation);
}
} // namespace

std::unique_ptr<juce::Component> createSourcePanel (TransformerProcessor& processor, DesignSystem& theme, SourcePlace place)
{
    return createView<juce::Component> (processor, theme, place);
}

std::unique_ptr<TransformerVisualiserPanel>
createSourceVisualiser (TransformerProcessor& processor, DesignSystem& theme, SourcePlace place)
{
    return createView<TransformerVisualiserPanel> (processor, theme, place);
}

} // namespace halcyne
