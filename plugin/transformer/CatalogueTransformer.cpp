// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/transformer/CatalogueTransformer.h"

#include "resources/Resources.h"

namespace halcyne
{

CatalogueTransformer::CatalogueTransformer (juce::StringRef typeId, std::vector<ParameterDescriptor> descriptors)
    : parameters (std::move (descriptors)), type (*findTransformerType (typeId))
{
}

const void* CatalogueTransformer::getBackdropImageData() const
{
    return resources::find (backdropName().toRawUTF8()).data;
}

int CatalogueTransformer::getBackdropImageSize() const
{
    return (int) resources::find (backdropName().toRawUTF8()).size;
}

juce::String CatalogueTransformer::backdropName() const
{
    return "engine_" + juce::String (type.id) + ".jpg";
}

} // namespace halcyne
