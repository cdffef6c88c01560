// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/ParameterPool.h"

#include "plugin/parameters/TempoDivisions.h"

using namespace halcyne;

namespace
{
// The ids are "p0", "p1" and so on in order, so in a stretch that starts at 0 the number in an id
// is also its slot.
std::vector<ParameterDescriptor> descriptors (int count)
{
    std::vector<ParameterDescriptor> list;

    for (int i = 0; i < count; ++i)
        list.push_back ({ .id = "p" + juce::String (i) });

    return list;
}

PoolAllocation take (PoolAllocator& allocator, int count, int preferredStart = -1)
{
    return allocatePoolSlots (allocator, "owner", descriptors (count), preferredStart);
}
} // namespace

TEST (ParameterPool, takesTheLowestStretchThatFits)
{
    PoolAllocator allocator;
    const auto first = take (allocator, 10);
    const auto gap = take (allocator, 5);
    take (allocator, 5);
    // Slots 0 to 19 are in use, and giving back 10 to 14 leaves a hole of five. Six do not fit
    // there and go to 20, while the next five fill the hole exactly.
    releasePoolSlots (allocator, gap);

    EXPECT_EQ (take (allocator, 6).start, 20);
    EXPECT_EQ (take (allocator, 5).start, 10);
    EXPECT_EQ (first.slotOf ("p3"), 3);
    EXPECT_EQ (first.slotOf ("other"), -1);

    EXPECT_FALSE (take (allocator, 0).isValid());
    EXPECT_FALSE (take (allocator, numPoolSlots).isValid());
    // The stretches still held are 10, 5, 6 and 5 slots long, 26 together, so the two refused
    // requests must not have taken any.
    EXPECT_EQ (countFreePoolSlots (allocator), numPoolSlots - 26);
}

TEST (ParameterPool, givesAStretchBackToItsOldOwnerWhereItIsFree)
{
    PoolAllocator allocator;
    EXPECT_EQ (take (allocator, 4, 100).start, 100);
    // Slot 102 lies inside the stretch from 100 to 103, so the wish is dropped and the lowest free
    // stretch is used. The next wish would run two slots past the end and is dropped too.
    EXPECT_EQ (take (allocator, 4, 102).start, 0);
    EXPECT_EQ (take (allocator, 4, numPoolSlots - 2).start, 4);
}

TEST (ParameterPool, keepsPairsTogether)
{
    PoolAllocator allocator;
    const auto [own, framework] = allocatePoolSlotPair (allocator, "engine", descriptors (30), "framework", descriptors (2));
    EXPECT_EQ (framework.start, own.start + 30);

    // An empty first list gets no slots but must not stop the second, which follows the 32 taken
    // above.
    const auto [none, onlySecond] = allocatePoolSlotPair (allocator, "empty", {}, "framework", descriptors (2));
    EXPECT_FALSE (none.isValid());
    EXPECT_EQ (onlySecond.start, 32);
}

TEST (ParameterPool, namesItsParameters)
{
    EXPECT_EQ (makePoolParameterId (7), "P007");
    EXPECT_EQ (makePoolParameterId (1023), "P1023");

    // Only a "P" with a number inside the pool counts: 1023 is the last slot, and "Pan1" merely
    // starts with the same letter.
    for (const auto& [id, slot] : { std::pair { "P012", 12 }, { "P1023", 1023 }, { "P1024", -1 }, { "Pan1", -1 }, { "", -1 } })
        EXPECT_EQ (poolSlotFromId (id), slot) << id;
}

TEST (ParameterDescriptor, mapsBetweenItsRangeAndTheSlot)
{
    const ParameterDescriptor frequency { .minValue = 20.0f, .maxValue = 20000.0f, .defaultValue = 440.0f, .skew = 0.3f };
    // The skew is an exponent on the linear share: (1000 - 20) / 19980 is about 0.049, and 0.049
    // to the power of 0.3 is about 0.405.
    EXPECT_NEAR (frequency.toNormalised (1000.0f), 0.4048f, 0.0001f);
    EXPECT_NEAR (frequency.fromNormalised (frequency.toNormalised (1000.0f)), 1000.0f, 0.1f);
    EXPECT_FLOAT_EQ (frequency.fromNormalised (-0.5f), 20.0f);
    EXPECT_FLOAT_EQ (frequency.fromNormalised (2.0f), 20000.0f);

    const float notANumber = std::numeric_limits<float>::quiet_NaN();
    EXPECT_FLOAT_EQ (frequency.fromNormalised (notANumber), 440.0f);
    EXPECT_FLOAT_EQ (frequency.toNormalised (notANumber), frequency.defaultNormalised());

    // Without a special case, a range of no width would divide zero by zero here.
    const ParameterDescriptor empty { .minValue = 0.0f, .maxValue = 0.0f };
    EXPECT_FLOAT_EQ (empty.toNormalised (0.0f), 0.0f);
}

TEST (ParameterDescriptor, bringsEveryTempoDivisionBackWhole)
{
    const ParameterDescriptor division { .maxValue = 22.0f, .isChoice = true };

    // The cast cuts off the fraction, so a choice that came back as 6.9999 would turn into 6.
    for (int i = 0; i < numTempoDivisions; ++i)
        EXPECT_EQ ((int) division.fromNormalised (division.toNormalised ((float) i)), i) << tempoDivisions[(size_t) i].label;

    EXPECT_NEAR (tempoDivisionSeconds (22, 120.0), 0.04166, 1.0e-5);
}
