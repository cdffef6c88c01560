// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Tells the audio thread whether any view looks at something, so that it works for none that isn't there.

    Each view holds a token for as long as it lives, which may be longer than what it watches.
*/
class Watchers
{
public:
    void add (juce::Component& view) const { view.getProperties().set ("watchToken", token.get()); }

    bool any() const noexcept { return token->getReferenceCount() > 1; }

private:
    const juce::DynamicObject::Ptr token { new juce::DynamicObject };
};

} // namespace halcyne
