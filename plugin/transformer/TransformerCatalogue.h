// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

#include <array>

namespace halcyne
{

/** How an engine type uses a second signal. */
enum class ModifierUse
{
    none,
    accepted,
    required
};

/** One row of the catalogue: what an engine type is called and how it looks. */
struct TransformerType
{
    const char* id;
    const char* name;
    const char* description;
    juce::uint32 colour, secondaryColour, tertiaryColour;
    int panelWidth;
    ModifierUse modifier;
    bool wantsFullVisualiserArea;

    struct Backdrop
    {
        float opacity = 0.08f;
        float offsetX = 0.0f;
        float offsetY = 0.0f;
        float scale = 1.0f;
    };

    Backdrop backdrop {};
};

inline constexpr int numTransformerTypes = 39;

/** Every engine type, in the order of the engine picker. */
extern const std::array<TransformerType, numTransformerTypes> transformerCatalogue;

/** The row with this id, or nullptr. */
const TransformerType* findTransformerType (juce::StringRef id) noexcept;

} // namespace halcyne
