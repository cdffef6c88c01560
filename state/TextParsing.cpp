// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/TextParsing.h"

#include "state/StateFormat.h"
#include "state/XmlReader.h"

namespace halcyne
{

namespace
{
// The framework compares each new member with all before it. The largest object of a patch holds one source's parameters.
constexpr int maxMembersOfAnObject = 4096;
constexpr int maxMembers = 50000;

// Of all lists. An empty one takes 25 times as much memory as its text.
constexpr int maxCommas = 500000;

/** Where the text goes on behind the string whose opening quote it stands on. */
const char* skipString (const char* text) noexcept
{
    const char stops[] { *text++, '\\', 0 };

    for (text += std::strcspn (text, stops); *text == '\\'; text += std::strcspn (text, stops))
        text += text[1] != 0 ? 2 : 1;

    return *text != 0 ? text + 1 : text;
}

bool isJsonTooLarge (const char* text)
{
    std::vector<int> membersOfOpenLevels;
    int numMembers = 0, numCommas = 0;

    while (*text != 0)
    {
        const char c = *text;
        text = c == '"' || c == '\'' ? skipString (text) : text + 1;

        if (c == '[' || c == '{')
            membersOfOpenLevels.push_back (0);
        else if (membersOfOpenLevels.empty())
            continue;
        else if (c == ']' || c == '}')
            membersOfOpenLevels.pop_back();
        else if (c == ':' && (++membersOfOpenLevels.back() > maxMembersOfAnObject || ++numMembers > maxMembers))
            return true;
        else if (c == ',' && ++numCommas > maxCommas)
            return true;

        if ((int) membersOfOpenLevels.size() > stateFormat::deepestLevel)
            return true;
    }

    return false;
}

void tell (juce::String* error, const char* reason)
{
    if (error != nullptr)
        *error = reason;
}
} // namespace

std::unique_ptr<juce::XmlElement> parseXmlText (const juce::String& text, juce::String* error)
try
{
    return XmlReader (text.toRawUTF8()).read();
}
catch (const XmlReader::Refusal& refusal)
{
    tell (error, refusal.reason);
    return nullptr;
}

juce::var parseJsonText (const juce::String& text, juce::String* error)
{
    const bool isTooLarge = isJsonTooLarge (text.toRawUTF8());
    const auto parsed = isTooLarge ? juce::var() : juce::JSON::parse (text);

    if (parsed.isVoid())
        tell (error, isTooLarge ? stateFormat::tooLarge : stateFormat::damaged);

    return parsed;
}

} // namespace halcyne
