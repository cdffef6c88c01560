// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <string_view>

namespace halcyne
{

/** Reads the XML of projects and presets, which may come from anywhere.

    The framework's parser won't do for them. It copies all of an attribute so far at each `&quot;`, which takes many
    seconds where audio is embedded, and it follows document types and nested elements until the stack overflows.
    This one knows no document types, stops at limits that no patch comes near, and looks at each byte once.
*/
class XmlReader
{
public:
    struct Refusal
    {
        const char* reason;
    };

    explicit XmlReader (std::string_view text) : rest (text) {}

    /** The outermost element. Throws a Refusal. */
    std::unique_ptr<juce::XmlElement> read();

private:
    std::unique_ptr<juce::XmlElement> readElement (int depth);
    void readAttribute (juce::XmlElement&);
    void readChildren (juce::XmlElement&, int depth);
    juce::String readName();

    void skipSpaceAndComments();
    bool skip (std::string_view opening) noexcept;
    void expect (std::string_view opening);
    std::string_view takeUpTo (std::string_view closing);

    std::string_view rest;
    int numNames = 0;
};

} // namespace halcyne
