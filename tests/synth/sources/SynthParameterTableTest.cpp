// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/TransformerProcessor.h"
#include "synth/sources/SynthParameterTable.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Patches store normalised values by place: a row that moves, or whose range changes, plays old patches wrongly.
TEST (SynthParameterTable, keepsEveryRowWhereSavedPatchesExpectIt)
{
    // Puts id, range and skew of all rows in order into one text, whose hash changes if one of
    // them does. Defaults are not part of it, so a new default passes here.
    juce::String rows;

    for (const auto& d : buildSynthParameterDescriptors())
        rows << d.id << ' ' << d.minValue << ' ' << d.maxValue << ' ' << d.skew << '\n';

    EXPECT_EQ (rows.hashCode64(), 1002147518076835468) << "New rows go to the end; all others stay as they are.";
}

TEST (SynthParameterTable, bringsEveryDefaultBackFromItsSlot)
{
    // Goes from plain to normalised and back, which would show a default outside its range or a
    // skew that doesn't invert.
    for (const auto& d : buildSynthParameterDescriptors())
        EXPECT_NEAR (d.fromNormalised (d.defaultNormalised()), d.defaultValue, 1.0e-4f * d.maxValue) << d.id;
}

TEST (SynthParameterTable, fillsTheFirstSlotsOfAFreshInstrument)
{
    TransformerProcessor processor (Edition::instrument);
    const auto& parameters = processor.getHostParameters();
    const auto& allocation = processor.getPatch().getLayer (0).source.allocation;

    const auto nameOf = [&] (int slot) { return parameters.pool (slot).getName (100); };
    // The layer's source fills slots 0 to 429, the modulators and macros 430 to 477. A row added
    // to the synth's table moves all that follows it, and these numbers with it.
    EXPECT_EQ (nameOf (0), "L1 Synth LFO 1 Rate");
    EXPECT_EQ (nameOf (429), "L1 Synth Filter 2 Res Comp");
    EXPECT_EQ (nameOf (430), "LFO 1 Shape");
    EXPECT_EQ (nameOf (477), "Macro 4 Value");
    EXPECT_EQ (nameOf (478), "(unused) 478");

    // clang-format off
    const std::pair<const char*, float> startValues[] { { "synth_osc2_wave", 1.0f },      { "synth_osc2_filt_route", 1.0f },
                                                        { "synth_filter_order", 2.0f },   { "synth_env4_release", 200.0f },
                                                        { "synth_mix_osc2_level", 50.0f }, { "synth_f1_trim", -5.0f } };
    // clang-format on

    for (const auto& [id, value] : startValues)
    {
        const int slot = allocation.slotOf (id);
        // This allocation begins at slot 0, so a slot serves as an index without taking off the
        // start.
        EXPECT_NEAR (allocation.descriptors[(size_t) slot].fromNormalised (parameters.poolValue (slot)), value, 1.0e-3f) << id;
    }
}
