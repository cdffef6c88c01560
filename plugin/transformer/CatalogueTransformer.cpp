// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

CatalogueTransformer::CatalogueTransformer (juce::StringRef typeId, std::vector<ParameterDescriptor> descriptors)
    : AudioTransformer (std::move (descriptors)), type (*findTransformerType (typeId))
{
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
    const auto name = "engine_" + std::string (type.id);

    if (const auto picture = resources::find (name + ".jpg"))
        return picture;

    return resources::find (name + ".png"); // one with soft edges
}

} // namespace halcyne
