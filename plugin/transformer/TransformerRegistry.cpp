// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/transformer/TransformerRegistry.h"

#include "plugin/transformer/TransformerCatalogue.h"

namespace halcyne
{

namespace
{
// Keeps the factories sorted by catalogue row and makes engines from them by id. The infos and
// factories are parallel: an index found in one is used in the other, so both must change
// together. An id without a row sorts behind all others.
auto catalogueOrder (const juce::String& id)
{
    return findTransformerType (id) != nullptr ? findTransformerType (id) - transformerCatalogue.data() : numTransformerTypes;
}
} // namespace

TransformerRegistry& TransformerRegistry::instance()
{
    // Built on first use, so a static in another file can register whatever the order in which
    // statics are set up.
    static TransformerRegistry registry;
    return registry;
}

void TransformerRegistry::registerFactory (std::unique_ptr<TransformerFactory> factory)
{
    // Engines register in the order in which their files were linked; the picker wants the catalogue's.
    auto info = factory->getInfo();
    // With rows 0, 2 and 5 present, row 3 goes in at index 2. The search reads info.id, so it has
    // to finish before info is moved.
    const auto place = std::find_if (infos.begin(),
                                     infos.end(),
                                     [&] (const auto& other) { return catalogueOrder (other.id) > catalogueOrder (info.id); })
                       - infos.begin();

    infos.insert (infos.begin() + place, std::move (info));
    factories.insert (factories.begin() + place, std::move (factory));
}

std::unique_ptr<AudioTransformer> TransformerRegistry::createTransformer (const juce::String& id, Edition edition) const
{
    for (size_t i = 0; i < infos.size(); ++i)
        if (infos[i].id == id)
            return factories[i]->createFor (edition);

    return {};
}

std::optional<int> TransformerRegistry::countParameters (const juce::String& id, Edition edition) const
{
    const juce::ScopedLock lock (countsLock);

    if (const auto known = parameterCounts.find ({ id, edition }); known != parameterCounts.end())
        return known->second;

    // An unknown id isn't stored, so it is searched for again each time.
    if (const auto engine = createTransformer (id, edition))
        return parameterCounts[{ id, edition }] = (int) engine->getParameterDescriptors().size();

    return {};
}

TransformerInfo describeTransformerType (juce::StringRef id)
{
    const auto* type = findTransformerType (id);
    jassert (type != nullptr);

    return { type->id,
             type->name,
             type->description,
             type->modifier == ModifierUse::required,
             type->modifier != ModifierUse::none,
             juce::Colour (type->colour) };
}

} // namespace halcyne
