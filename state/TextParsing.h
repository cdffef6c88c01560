// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** The framework's parsers for text that may come from anywhere.

    They call themselves for each level of the document, so a text of nothing but opening brackets would overflow
    the stack. Such texts are refused here; a saved patch is a few levels deep.
*/
std::unique_ptr<juce::XmlElement> parseXmlText (const juce::String&);

/** Void when the text is no JSON object or array. */
juce::var parseJsonText (const juce::String&);

} // namespace halcyne
