// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"

namespace halcyne
{

class TransformerProcessor;

/** What the panels of a layer's row are tied to. While it stays the same, so can they.

    Objects are told apart by their addresses: what leaves the patch lives on until the rows have been brought up to date,
    so no newcomer can have one of these.
*/
struct LayerOutline
{
    /** An engine or a source, and the run of the pool that its controls are bound to. */
    struct Owner
    {
        const void* object = nullptr;
        int firstSlot = -1;
        juce::uint32 generation = 0;

        bool operator== (const Owner&) const = default;
    };

    struct Engine
    {
        Owner engine, modifierSample;
        ModifierType modifier;
        int modifierLayer;

        bool operator== (const Engine&) const = default;
    };

    static LayerOutline of (TransformerProcessor&, int layer);

    bool operator== (const LayerOutline&) const = default;

    Owner source {};
    std::vector<Engine> engines {};
};

} // namespace halcyne
