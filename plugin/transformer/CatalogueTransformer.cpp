// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/transformer/CatalogueTransformer.h"

#include "plugin/panels/TransformerPanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"

namespace halcyne
{

// Ties an engine to its catalogue row, its views and its backdrop picture. The row is looked up
// once and kept by reference, so the id must have one. Both views come from the functions given to
// setViews(); without them the engine has none.
CatalogueTransformer::CatalogueTransformer (juce::StringRef typeId, std::vector<ParameterDescriptor> descriptors)
    : AudioTransformer (std::move (descriptors)), type (*findTransformerType (typeId))
{
}

std::unique_ptr<TransformerPanel> CatalogueTransformer::createPanel (DesignSystem& theme,
                                                                     juce::AudioProcessorValueTreeState& tree,
                                                                     const ParameterBindings& bindings)
{
    return views.makePanel != nullptr ? views.makePanel (*this, theme, tree, bindings) : nullptr;
}

std::unique_ptr<TransformerVisualiserPanel> CatalogueTransformer::createVisualiser (DesignSystem& theme)
{
    if (views.makeVisualiser == nullptr)
        return {};

    auto visualiser = views.makeVisualiser (*this, theme);
    // This is what isWatched() reports, so a visualiser made elsewhere would get no data.
    watchers.add (*visualiser);
    return visualiser;
}

const void* CatalogueTransformer::getBackdropImageData() const
{
    return findBackdrop().data;
}

int CatalogueTransformer::getBackdropImageSize() const
{
    return (int) findBackdrop().size;
}

resources::Resource CatalogueTransformer::findBackdrop() const
{
    // The id "lpf" asks for engine_lpf.jpg, then engine_lpf.png. Data and size each run this
    // search.
    const auto name = "engine_" + std::string (type.id);

    if (const auto picture = resources::find (name + ".jpg"))
        return picture;

    return resources::find (name + ".png"); // one with soft edges
}

} // namespace halcyne
