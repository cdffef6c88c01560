// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/shared/FilterScope.h"

namespace halcyne
{

// Saves and restores which side of the filter is shown, under one key.
static const juce::Identifier showsPostKey ("scopePost");

juce::var FilterScope::getState() const
{
    auto state = std::make_unique<juce::DynamicObject>();
    state->setProperty (showsPostKey, showsPost.load());
    // The var takes over ownership of the object.
    return state.release();
}

void FilterScope::setState (const juce::var& state)
{
    // A state without the key leaves the choice as it is.
    if (const auto& value = state[showsPostKey]; ! value.isVoid())
        showsPost = (bool) value;
}

} // namespace halcyne
