// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/SignalRing.h"

namespace halcyne
{

// Keeps a mono history, the mean of left and right, from which displays copy the newest samples,
// and stores the scope's pre or post choice as a property of a var.
void SignalRing::write (const float* left, const float* right, int numSamples) noexcept
{
    for (int i = 0; i < numSamples; ++i)
        history.push (0.5f * (left[i] + right[i]));
}

void SignalRing::readLatest (std::span<float> destination) const noexcept
{
    // Checked in debug builds only, so callers must keep to half the ring themselves.
    jassert (destination.size() <= size / 2);
    history.readLatest (destination);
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
    // A state without this property leaves the current choice as it is.
    if (const auto& value = state[showsPostKey]; ! value.isVoid())
        showsPost = (bool) value;
}

} // namespace halcyne
