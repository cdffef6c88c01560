// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** Parsers for text that may come from anywhere.

    They refuse what would overflow the stack or take minutes: thousands of levels, or far more members than any patch
    has. The error then gets the reason, as a sentence for the user.
*/
std::unique_ptr<juce::XmlElement> parseXmlText (const juce::String&, juce::String* error = nullptr);

/** Void when the text is no JSON object or array. */
juce::var parseJsonText (const juce::String&, juce::String* error = nullptr);

} // namespace halcyne
