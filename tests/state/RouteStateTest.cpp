// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/RouteState.h"

#include "tests/support/PlayingProcessor.h"

using namespace halcyne;

// Checks how modulation routes are saved and read back. Pool slots can move between sessions, so a
// route's target is described by an address of kind, place and parameter and turned back into a
// slot later; -1 stands for no target. Writing leaves out routes without effect or target. Reading
// brings damaged numbers into range and gives up on a route only if its source is unusable.
TEST (RouteState, findsItsTargetsAgainWhenTheirSlotsHaveMoved)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "test_engine", "test_engine" });
    const auto& patch = processor->getPatch();
    const auto& modulation = processor->getModulation();
    // The second engine of the first layer, so that an address which lost its slot number would
    // lead to the first engine and fail.
    const auto& engine = *patch.findSlot (0, 1);
    const struct
    {
        int slot;
        // The parameter is empty for mix and level, because the kind alone says which slot of the
        // engine is meant.
        const char *kind, *parameter;
    } targets[] { { engine.parameterSlots.start + 1, "engine", "latency" },
                  { engine.mixSlot, "mix", "" },
                  { engine.levelSlot, "level", "" },
                  { modulation.getBinding (5).allocation.start, "ef", "source" } };

    for (const auto& target : targets)
    {
        const auto address = describeRouteTarget (patch, modulation, target.slot);
        EXPECT_EQ (address.kind, target.kind);
        EXPECT_EQ (address.parameter, target.parameter) << target.kind;
        // Describing and resolving have to be exact opposites, or a saved route would return on
        // another target.
        EXPECT_EQ (resolveRouteTarget (patch, modulation, address), target.slot) << target.kind;
    }

    // The last slot of the pool belongs to nothing in this patch, so it gets no valid address.
    EXPECT_FALSE (describeRouteTarget (patch, modulation, numPoolSlots - 1).isValid());

    // Among these are a slot without an engine, a negative layer, an unknown parameter and an
    // empty kind. None may resolve to a slot or read outside the patch.
    for (const auto& address : { RouteTargetAddress { "engine", 0, 2, -1, "gain" },
                                 RouteTargetAddress { "engine", -1, 1, -1, "gain" },
                                 RouteTargetAddress { "engine", 0, 1, -1, "no such" },
                                 RouteTargetAddress { "srcNoise", 0, -1, -1, "level" },
                                 RouteTargetAddress { "macro", -1, -1, 4, "value" },
                                 RouteTargetAddress { "", 0, 1, -1, "gain" } })
        EXPECT_EQ (resolveRouteTarget (patch, modulation, address), -1) << address.kind << address.modulator;
}

TEST (RouteState, savesOnlyRoutesThatDoSomething)
{
    PlayingProcessor processor;
    auto& modulation = processor->getModulation();
    const int target = processor->getEngineParamRun (0, 0).start;
    modulation.addRoute ({ .targetSlot = target, .depth = -0.5f });
    // This depth is too small to matter and the next route's slot has no target, so only the first
    // of the three is written.
    modulation.addRoute ({ .targetSlot = target, .depth = 0.00005f });
    modulation.addRoute ({ .targetSlot = numPoolSlots - 1, .depth = 1.0f });

    const auto routing = writeModRouting (processor->getPatch(), modulation);
    ASSERT_EQ (routing.getNumChildren(), 1);
    EXPECT_EQ ((double) routing.getChild (0)["depth"], -0.5);
}

TEST (RouteState, bringsDamagedValuesIntoRange)
{
    // Adds a valid source to the attributes, so each case tests only the values it names.
    const auto read = [] (const juce::String& attributes) {
        return readRoute (juce::ValueTree::fromXml ("<Route srcType=\"1\" srcIndex=\"2\" " + attributes + "/>"));
    };

    // The 9 octaves are cut to 4, a depth that is not a number becomes 0, and an unknown via kind
    // becomes none while the route itself survives. With no attribute for it, bipolar is on.
    const auto steps = read ("quant=\"4\" scale=\"3\" scaleOct=\"9\" muted=\"1\" depth=\"nan\" viaType=\"99\"")->route;
    EXPECT_EQ (steps.quantiseSteps, 4);
    EXPECT_EQ (steps.scale, 0) << "steps win over the scale";
    EXPECT_EQ (steps.scaleOctaves, 4);
    EXPECT_TRUE (steps.muted && steps.bipolar);
    EXPECT_EQ (steps.depth, 0.0f);
    EXPECT_EQ (steps.viaKind, ModulationKind::none);

    // Here -2 steps become 0, which lets the scale count; 15 is cut to 11, and 0 octaves are
    // raised to 1.
    const auto scale = read ("quant=\"-2\" scale=\"15\" scaleOct=\"0\" bipolar=\"0\"")->route;
    EXPECT_EQ (scale.quantiseSteps, 0);
    EXPECT_EQ (scale.scale, 11);
    EXPECT_EQ (scale.scaleOctaves, 1);
    EXPECT_FALSE (scale.bipolar);

    // Without a source of a known kind there is nothing to bring into range, so no route is
    // returned.
    EXPECT_FALSE (readRoute (juce::ValueTree::fromXml ("<Route srcIndex=\"2\"/>")).has_value());
    EXPECT_FALSE (readRoute (juce::ValueTree::fromXml ("<Route srcType=\"5\" srcIndex=\"2\"/>")).has_value());
}
