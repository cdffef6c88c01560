// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationClipboard.h"

#include <gtest/gtest.h>

using namespace halcyne;

TEST (ModulationClipboard, pastesWhatTheTargetCanTake)
{
    using Kind = ModulationKind;
    ModulationEngine engine (Edition::instrument);
    // Has to come before the first copy, since the clipboard is kept outside the engine.
    EXPECT_FALSE (modulationClipboard::paste (engine, 900, true)) << "nothing was copied yet";

    // Three routes for slot 900: one with a voice as its via, one from a voice, and a second one
    // from the first LFO. Slot 901 has a route of its own, which a paste must replace.
    engine.addRoute (
        { .sourceKind = Kind::lfo, .targetSlot = 900, .depth = 0.1f, .viaKind = Kind::voice, .viaIndex = 2, .viaAmount = 0.5f });
    engine.addRoute ({ .sourceKind = Kind::voice, .sourceIndex = 1, .targetSlot = 900, .depth = 0.2f, .muted = true });
    engine.addRoute ({ .sourceKind = Kind::lfo, .targetSlot = 900, .depth = 0.3f });
    engine.addRoute ({ .sourceKind = Kind::macro, .targetSlot = 901, .depth = 0.4f });
    modulationClipboard::copy (engine, 900);

    // Reads the engine's routes afresh on every call, so it shows each paste as it is now.
    const auto describe = [&] (int slot) {
        juce::String text;

        for (const auto& route : engine.copyRoutes())
            if (route.targetSlot == slot)
                text << modulationSourceName (route.sourceKind, route.sourceIndex) << " " << juce::String (route.depth, 1)
                     << (route.muted ? " muted" : "") << (route.viaKind != Kind::none ? " via" : "") << ", ";

        return text;
    };

    // With false the target can't take voices: the voice route is left out and the LFO route loses
    // its via. In both pastes the second route from the same LFO is dropped.
    EXPECT_TRUE (modulationClipboard::paste (engine, 901, false));
    EXPECT_EQ (describe (901), "LFO 1 0.1, ");
    EXPECT_TRUE (modulationClipboard::paste (engine, 901, true));
    EXPECT_EQ (describe (901), "LFO 1 0.1 via, Synth LFO 2 0.2 muted, ");
    // Three on slot 900 and two on 901: the second paste replaced the first and left the source
    // alone.
    EXPECT_EQ (engine.copyRoutes().size(), 5u);
}
