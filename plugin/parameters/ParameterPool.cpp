// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/ParameterPool.h"

namespace halcyne
{

namespace
{
// Hands out runs of neighbouring pool slots and records who holds them. An allocation first looks
// for a start with findPoolStretch(), then takeStretch() sets the used flags and adds a record;
// releasePoolSlots() undoes both, and the two must stay in agreement. This bookkeeping does not
// touch the PoolParameter objects, whose name, default and generation are set separately.
juce::String unusedSlotName (int slot)
{
    return "(unused) " + juce::String (slot);
}

bool isStretchFree (const PoolAllocator& allocator, int start, int count) noexcept
{
    // The default preferredStart of -1 fails here, which sends the caller on to its search. The
    // end is exclusive: start 1020 with count 4 just fits.
    if (start < 0 || start + count > numPoolSlots)
        return false;

    const auto first = allocator.used.begin() + start;
    return std::none_of (first, first + count, [] (bool used) { return used; });
}

PoolAllocation takeStretch (PoolAllocator& allocator,
                            int start,
                            const juce::String& owner,
                            const std::vector<ParameterDescriptor>& descriptors)
{
    const auto count = (int) descriptors.size();

    // An empty list leaves no record. One of length 0 would share its start with the next
    // allocation, and releasePoolSlots() erases records by start.
    if (count == 0)
        return {};

    std::fill_n (allocator.used.begin() + start, count, true);
    const bool hasTriggers = std::ranges::any_of (descriptors, &ParameterDescriptor::isTrigger);
    // The caller gets a copy of the record, so changing one does not change the other.
    return allocator.allocations.emplace_back (PoolAllocation { start, count, owner, descriptors, hasTriggers });
}
} // namespace

//==============================================================================
PoolParameter::PoolParameter (int slotToUse)
    : juce::AudioParameterFloat (juce::ParameterID { makePoolParameterId (slotToUse), 1 },
                                 unusedSlotName (slotToUse),
                                 juce::NormalisableRange<float> { 0.0f, 1.0f },
                                 0.0f),
      slot (slotToUse),
      displayName (name)
{
}

juce::String PoolParameter::getName (int maximumLength) const
{
    const juce::SpinLock::ScopedLockType lock (nameLock);
    // The substring is taken under the lock because describe() may replace the text from another
    // thread.
    return displayName.substring (0, maximumLength);
}

void PoolParameter::describe (const juce::String& heldName, float heldDefault)
{
    // An atomic of its own, outside the name lock: getDefaultValue() can read it without waiting.
    slotDefault.store (heldDefault);

    const juce::SpinLock::ScopedLockType lock (nameLock);
    displayName = heldName;
}

//==============================================================================
int PoolAllocation::slotOf (const juce::String& id) const noexcept
{
    // Start 40 and a match at the third descriptor give slot 42.
    const auto found = std::find_if (descriptors.begin(), descriptors.end(), [&] (const auto& d) { return d.id == id; });
    return found != descriptors.end() ? start + (int) std::distance (descriptors.begin(), found) : -1;
}

juce::String makePoolParameterId (int slot)
{
    return "P" + juce::String (slot).paddedLeft ('0', 3);
}

int poolSlotFromId (const juce::String& id) noexcept
{
    // Needs at least three digits, so "P07" is refused, while extra zeros pass: "P0007" is slot 7
    // as well.
    if (! id.startsWithChar ('P') || id.length() < 4 || ! id.substring (1).containsOnly ("0123456789"))
        return -1;

    const int slot = id.substring (1).getIntValue();
    return juce::isPositiveAndBelow (slot, numPoolSlots) ? slot : -1;
}

void createPoolParameters (juce::AudioProcessorValueTreeState::ParameterLayout& layout)
{
    for (int slot = 0; slot < numPoolSlots; ++slot)
        layout.add (std::make_unique<PoolParameter> (slot));
}

//==============================================================================
int findPoolStretch (const PoolAllocator& allocator, int count, int preferredStart) noexcept
{
    if (count < 1 || count > numPoolSlots)
        return -1;

    if (isStretchFree (allocator, preferredStart, count))
        return preferredStart;

    // Length of the free run that ends at the current slot. With slots 0 and 1 taken and count 3,
    // it reaches 3 at slot 4, and the start is 4 - 3 + 1 = 2.
    int freeSlots = 0;

    for (int slot = 0; slot < numPoolSlots; ++slot)
    {
        freeSlots = allocator.used[(size_t) slot] ? 0 : freeSlots + 1;

        if (freeSlots == count)
            return slot - count + 1;
    }

    return -1;
}

PoolAllocation allocatePoolSlots (PoolAllocator& allocator,
                                  const juce::String& owner,
                                  const std::vector<ParameterDescriptor>& descriptors,
                                  int preferredStart)
{
    const int start = findPoolStretch (allocator, (int) descriptors.size(), preferredStart);
    return start >= 0 ? takeStretch (allocator, start, owner, descriptors) : PoolAllocation {};
}

std::pair<PoolAllocation, PoolAllocation> allocatePoolSlotPair (PoolAllocator& allocator,
                                                                const juce::String& owner1,
                                                                const std::vector<ParameterDescriptor>& descriptors1,
                                                                const juce::String& owner2,
                                                                const std::vector<ParameterDescriptor>& descriptors2,
                                                                int preferredStart)
{
    // One search for the sum, so either both parts fit or nothing is taken. With 4 and 3
    // descriptors and start 10, the first gets slots 10 to 13 and the second 14 to 16.
    const int start = findPoolStretch (allocator, (int) (descriptors1.size() + descriptors2.size()), preferredStart);

    if (start < 0)
        return {};

    auto first = takeStretch (allocator, start, owner1, descriptors1);
    auto second = takeStretch (allocator, start + (int) descriptors1.size(), owner2, descriptors2);
    return { std::move (first), std::move (second) };
}

void releasePoolSlots (PoolAllocator& allocator, const PoolAllocation& allocation)
{
    // An empty allocation starts at -1, which would write in front of the array.
    if (! allocation.isValid())
        return;

    std::fill_n (allocator.used.begin() + allocation.start, allocation.count, false);
    // The start identifies a record because live allocations do not overlap. Release an allocation
    // just once: an old copy would free slots that may have a new owner by then.
    std::erase_if (allocator.allocations, [&] (const auto& a) { return a.start == allocation.start; });
}

int countFreePoolSlots (const PoolAllocator& allocator) noexcept
{
    // Counts free slots wherever they lie, so a request for that many can still fail for want of
    // an unbroken run.
    return (int) std::count (allocator.used.begin(), allocator.used.end(), false);
}

ParameterBindings makeBindings (const PoolAllocation& allocation)
{
    ParameterBindings bindings;
    bindings.reserve (allocation.descriptors.size());

    // Descriptors are copied into the bindings, which therefore stay usable after the allocation
    // is gone.
    for (size_t i = 0; i < allocation.descriptors.size(); ++i)
        bindings.push_back (
            { allocation.descriptors[i].id, makePoolParameterId (allocation.start + (int) i), true, allocation.descriptors[i] });

    return bindings;
}

} // namespace halcyne
