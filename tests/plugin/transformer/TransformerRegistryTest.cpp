// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/transformer/TransformerRegistry.h"

#include "plugin/transformer/TransformerCatalogue.h"

using namespace halcyne;

TEST (TransformerRegistry, listsWhatIsBuiltInTheCataloguesOrder)
{
    const auto& registry = TransformerRegistry::instance();
    std::ptrdiff_t last = -1;

    for (const auto& info : registry.getInfos())
    {
        // An engine that the catalogue does not know has no place in the order, but must still be
        // creatable below.
        if (const auto* type = findTransformerType (info.id))
        {
            // The distance from the start of the catalogue is the position. It must grow strictly,
            // so an entry listed twice fails too.
            EXPECT_GT (type - transformerCatalogue.data(), last) << info.id;
            last = type - transformerCatalogue.data();
        }

        const auto engine = registry.createTransformer (info.id);
        ASSERT_NE (engine, nullptr);
        EXPECT_EQ (engine->getId(), info.id);
        EXPECT_EQ (engine->acceptsModifierSource(), info.acceptsModifier);
    }

    // The lookup minds the case of letters: "LPF" finds nothing.
    for (const auto* id : { "", "LPF", "no such engine" })
        EXPECT_EQ (registry.createTransformer (id), nullptr) << id;
}
