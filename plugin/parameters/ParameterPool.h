// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterBinding.h"

#include <array>
#include <atomic>

namespace halcyne
{

inline constexpr int numPoolSlots = 1024;

/** One of the 1024 host parameters that the plug-in binds at run time to whatever the patch holds.

    Its value is always normalised. The generation changes whenever the slot gets a new owner, so that a
    knob of an older patch can tell that the slot is no longer its own.
*/
class PoolParameter final : public juce::AudioParameterFloat
{
public:
    explicit PoolParameter (int slot);

    juce::String getName (int maximumLength) const override;

    /** Tells hosts the name and the default, in 0..1, of the parameter that the slot holds now. */
    void describe (const juce::String& heldName, float heldDefault);

    /** Gives the slot the name and the default of a free one. */
    void setUnused() { describe (name, 0.0f); }

    int getSlot() const noexcept { return slot; }

    juce::uint32 getGeneration() const noexcept { return generation.load (std::memory_order_acquire); }
    void startNewGeneration() noexcept { generation.fetch_add (1, std::memory_order_acq_rel); }

private:
    float getDefaultValue() const override { return slotDefault.load(); }

    const int slot;
    std::atomic<float> slotDefault { 0.0f };
    std::atomic<juce::uint32> generation { 0 };
    mutable juce::SpinLock nameLock; // hosts ask for names on threads of their own
    juce::String displayName;
};

/** Pool slots in a row: slot start + i holds descriptor i. */
struct PoolAllocation
{
    int start = -1;
    int count = 0;
    juce::String owner {};
    std::vector<ParameterDescriptor> descriptors {};
    bool hasTriggers = false; // seldom true, which spares the audio path a look at every descriptor

    bool isValid() const noexcept { return start >= 0 && count >= 1; }
    bool contains (int slot) const noexcept { return isValid() && slot >= start && slot < start + count; }

    /** The slot of the descriptor with this id, or -1. */
    int slotOf (const juce::String& id) const noexcept;
};

/** Which slots are taken, and by which allocations. */
struct PoolAllocator
{
    std::array<bool, numPoolSlots> used {};
    std::vector<PoolAllocation> allocations {};
};

/** A modulator's allocation together with the bindings of its panel. */
struct PoolBinding
{
    PoolAllocation allocation {};
    ParameterBindings bindings {};
};

/** "P007" for slot 7, "P1023" for slot 1023. */
juce::String makePoolParameterId (int slot);

/** The slot that such an id names, or -1. */
int poolSlotFromId (const juce::String& id) noexcept;

void createPoolParameters (juce::AudioProcessorValueTreeState::ParameterLayout&);

/** Where an allocation of so many slots would start: at the preferred start when that stretch is free, else in the lowest
    one that fits; -1 when none does. */
int findPoolStretch (const PoolAllocator&, int count, int preferredStart = -1) noexcept;

/** Takes the lowest stretch of free slots that fits; an empty allocation when none does.

    An allocation that had a place before takes preferredStart instead when that stretch is free, so that a host's
    automation keeps driving the same knobs.
*/
PoolAllocation allocatePoolSlots (PoolAllocator&,
                                  const juce::String& owner,
                                  const std::vector<ParameterDescriptor>&,
                                  int preferredStart = -1);

/** Two allocations back to back, or two empty ones. */
std::pair<PoolAllocation, PoolAllocation> allocatePoolSlotPair (PoolAllocator&,
                                                                const juce::String& owner1,
                                                                const std::vector<ParameterDescriptor>& descriptors1,
                                                                const juce::String& owner2,
                                                                const std::vector<ParameterDescriptor>& descriptors2,
                                                                int preferredStart = -1);

void releasePoolSlots (PoolAllocator&, const PoolAllocation&);

int countFreePoolSlots (const PoolAllocator&) noexcept;

/** One binding for each descriptor of an allocation, in order. */
ParameterBindings makeBindings (const PoolAllocation&);

} // namespace halcyne
