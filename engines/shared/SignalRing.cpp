// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/SignalRing.h"

namespace halcyne
{

void SignalRing::write (const float* left, const float* right, int numSamples) noexcept
{
    int index = position.load (std::memory_order_relaxed);

    for (int i = 0; i < numSamples; ++i)
    {
        samples[(size_t) index].store (0.5f * (left[i] + right[i]), std::memory_order_relaxed);
        index = (index + 1) % size;
    }

    position.store (index, std::memory_order_release);
}

void SignalRing::readLatest (std::span<float> destination) const noexcept
{
    jassert (destination.size() <= size / 2);
    size_t index = (size_t) position.load (std::memory_order_acquire) + size - destination.size();

    for (auto& sample : destination)
        sample = samples[index++ % size].load (std::memory_order_relaxed);
}

//==============================================================================
static const juce::Identifier showsPostKey ("scopePost");

juce::var FilterScope::getState() const
{
    auto state = std::make_unique<juce::DynamicObject>();
    state->setProperty (showsPostKey, showsPost.load());
    return state.release();
}

void FilterScope::setState (const juce::var& state)
{
    if (const auto& value = state[showsPostKey]; ! value.isVoid())
        showsPost = (bool) value;
}

} // namespace halcyne
