// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/TextParsing.h"

namespace halcyne
{

namespace
{
constexpr int deepestLevel = 200;

bool isJsonTooDeep (const char* text) noexcept
{
    int level = 0;
    char quote = 0; // of the string that the position is in

    for (; *text != 0; ++text)
    {
        if (quote != 0 && *text == '\\' && text[1] != 0)
            ++text;
        else if (quote != 0)
            quote = *text == quote ? 0 : quote;
        else if (*text == '"' || *text == '\'')
            quote = *text;
        else if ((*text == '[' || *text == '{') && ++level > deepestLevel)
            return true;
        else if (*text == ']' || *text == '}')
            --level;
    }

    return false;
}

/** Where the text goes on behind a comment, a tag's quoted value and the like; its end when the closing is missing. */
const char* skipPast (const char* text, const char* closing) noexcept
{
    const auto* found = std::strstr (text, closing);
    return found != nullptr ? found + std::strlen (closing) : text + std::strlen (text);
}

/** The closing bracket of a tag, or the end of the text. */
const char* findEndOfTag (const char* text) noexcept
{
    while (*text != 0 && *text != '>')
        text = *text == '"' ? skipPast (text + 1, "\"") : *text == '\'' ? skipPast (text + 1, "'") : text + 1;

    return text;
}

bool isXmlTooDeep (const char* text) noexcept
{
    int level = 0;

    while ((text = std::strchr (text, '<')) != nullptr)
    {
        if (std::strncmp (text, "<!--", 4) == 0)
        {
            text = skipPast (text, "-->");
        }
        else if (std::strncmp (text, "<![CDATA[", 9) == 0)
        {
            text = skipPast (text, "]]>");
        }
        else if (text[1] == '/')
        {
            --level;
            ++text;
        }
        else if (text[1] == '!' || text[1] == '?')
        {
            ++text;
        }
        else
        {
            text = findEndOfTag (text);
            level += text[-1] == '/' ? 0 : 1;
        }

        if (level > deepestLevel)
            return true;
    }

    return false;
}
} // namespace

std::unique_ptr<juce::XmlElement> parseXmlText (const juce::String& text)
{
    return isXmlTooDeep (text.toRawUTF8()) ? nullptr : juce::parseXML (text);
}

juce::var parseJsonText (const juce::String& text)
{
    return isJsonTooDeep (text.toRawUTF8()) ? juce::var() : juce::JSON::parse (text);
}

} // namespace halcyne
