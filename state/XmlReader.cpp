// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/XmlReader.h"

#include "state/StateFormat.h"

#include <charconv>

namespace halcyne
{

namespace
{
// Turns XML text into a tree of juce::XmlElement by recursive descent over one view, rest, which
// shrinks from the front as it is used up. read skips to the outermost element, then readElement
// and readChildren call each other with a rising depth, and the markup is matched by skip, expect
// and takeUpTo. A missing token or a passed limit throws a Refusal through all levels, so the
// caller gets a whole tree or none. numNames runs on over the whole text and is never reset.
constexpr int maxAttributes = 1024; // of one element
constexpr int maxNames = 100000;    // of all elements and attributes; a patch with the most routes has 70,000
// The semicolon must be among the twelve characters after the ampersand, so a lone ampersand
// doesn't cause a search through megabytes of text.
constexpr size_t longestEntity = 12;
constexpr juce::juce_wchar replacementCharacter = 0xfffd;
constexpr std::string_view space = " \t\r\n";

constexpr std::pair<std::string_view, char> namedEntities[] {
    { "quot", '"' }, { "amp", '&' }, { "lt", '<' }, { "gt", '>' }, { "apos", '\'' }
};

bool isCharacter (juce::uint32 code) noexcept
{
    // Surrogate halves, 0xd800 to 0xdfff, are no characters of their own, and a zero would end the
    // string early.
    return code != 0 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
}

/** What stands between an ampersand and a semicolon; 0 when that is no entity. */
juce::juce_wchar decodeEntity (std::string_view name)
{
    for (const auto& [known, character] : namedEntities)
        if (name == known)
            return character;

    if (! name.starts_with ('#'))
        return 0;

    const bool isHex = name.starts_with ("#x") || name.starts_with ("#X");
    const auto digits = name.substr (isHex ? 2 : 1);
    juce::uint32 code = 0;
    // On missing digits or overflow code stays 0 and so becomes the replacement character:
    // #9999999999 doesn't fit into 32 bits. #x41 is read from its third character on, in base 16,
    // and gives 65, an A.
    std::from_chars (digits.data(), digits.data() + digits.size(), code, isHex ? 16 : 10);
    return isCharacter (code) ? (juce::juce_wchar) code : replacementCharacter;
}

/** Bytes that are no UTF-8 become question marks: the framework misjudges the length of a text that holds them. */
juce::String makeString (std::string bytes)
{
    // One bad byte costs the text all its non-ASCII characters, well-formed ones too; ASCII and
    // the number of bytes stay the same.
    if (! juce::CharPointer_UTF8::isValidString (bytes.c_str(), (int) bytes.size()))
        std::replace_if (
            bytes.begin(), bytes.end(), [] (char byte) { return (byte & 0x80) != 0; }, '?');

    return juce::String::fromUTF8 (bytes.data(), (int) bytes.size());
}

juce::String decodeText (std::string_view text)
{
    std::string decoded;
    decoded.reserve (text.size());

    for (size_t next; (next = text.find ('&')) != text.npos;)
    {
        decoded += text.substr (0, next);
        text.remove_prefix (next + 1);

        // With "lt;b" left after the ampersand, end is 2, a < is written and three characters go,
        // which leaves "b". Without a known entity the ampersand itself is written and nothing
        // more is removed.
        const auto end = text.substr (0, longestEntity).find (';');
        const auto character = end != text.npos ? decodeEntity (text.substr (0, end)) : 0;
        // UTF-8 needs at most four bytes for a character, so a zero is left to end the string
        // appended below.
        std::array<char, 8> bytes {};
        juce::CharPointer_UTF8 (bytes.data()).write (character != 0 ? character : '&');
        decoded += bytes.data();
        text.remove_prefix (character != 0 ? end + 1 : 0);
    }

    decoded += text;
    return makeString (std::move (decoded));
}

bool isNameCharacter (char c) noexcept
{
    return (c & 0x80) == 0 && (juce::CharacterFunctions::isLetterOrDigit (c) || c == '_' || c == '-' || c == ':' || c == '.');
}
} // namespace

//==============================================================================
std::unique_ptr<juce::XmlElement> XmlReader::read()
{
    skipSpaceAndComments();
    return readElement (1);
}

std::unique_ptr<juce::XmlElement> XmlReader::readElement (int depth)
{
    if (depth > stateFormat::deepestLevel)
        throw Refusal { stateFormat::tooLarge };

    expect ("<");
    auto element = std::make_unique<juce::XmlElement> (readName());

    for (int numAttributes = 0;; ++numAttributes)
    {
        skipSpaceAndComments();

        if (skip ("/>"))
            return element;

        if (skip (">"))
            break;

        // Tested after the end of the tag, so an element with exactly maxAttributes can still
        // close.
        if (numAttributes == maxAttributes)
            throw Refusal { stateFormat::tooLarge };

        readAttribute (*element);
    }

    readChildren (*element, depth + 1);
    return element;
}

void XmlReader::readAttribute (juce::XmlElement& element)
{
    const auto name = readName();
    skipSpaceAndComments();
    expect ("=");
    skipSpaceAndComments();

    const std::string_view quote = rest.starts_with ('\'') ? "'" : "\"";
    expect (quote);
    // setAttribute walks the attributes set so far: a repeated name takes the later value, and
    // maxAttributes bounds the walk.
    element.setAttribute (name, decodeText (takeUpTo (quote)));
}

void XmlReader::readChildren (juce::XmlElement& parent, int depth)
{
    // Owns the children until the end, so a Refusal from a deeper level frees them.
    std::vector<std::unique_ptr<juce::XmlElement>> children;

    // Every pass uses up text or throws: when no < is left, readElement fails at its first expect.
    for (skipSpaceAndComments(); ! skip ("</"); skipSpaceAndComments())
    {
        // No patch has text between its elements.
        if (skip ("<![CDATA["))
            takeUpTo ("]]>");
        else if (const auto tag = rest.find ('<'); tag > 0 && tag != rest.npos)
            rest.remove_prefix (tag);
        else
            children.push_back (readElement (depth));
    }

    takeUpTo (">");

    // From the back, since appending a child walks past all others.
    std::for_each (children.rbegin(), children.rend(), [&] (auto& child) { parent.prependChildElement (child.release()); });
}

juce::String XmlReader::readName()
{
    const auto length = (size_t) std::distance (rest.begin(), std::find_if_not (rest.begin(), rest.end(), isNameCharacter));

    if (length == 0)
        throw Refusal { stateFormat::damaged };

    if (++numNames > maxNames)
        throw Refusal { stateFormat::tooLarge };

    const juce::String name (rest.data(), length);
    rest.remove_prefix (length);
    return name;
}

//==============================================================================
void XmlReader::skipSpaceAndComments()
{
    for (;;)
    {
        // Without the min, npos for a rest of nothing but space would remove more than there is.
        rest.remove_prefix (std::min (rest.find_first_not_of (space), rest.size()));

        if (skip ("<!--"))
            takeUpTo ("-->");
        else if (skip ("<?"))
            takeUpTo ("?>");
        else
            return;
    }
}

bool XmlReader::skip (std::string_view opening) noexcept
{
    const bool isThere = rest.starts_with (opening);
    rest.remove_prefix (isThere ? opening.size() : 0);
    return isThere;
}

void XmlReader::expect (std::string_view opening)
{
    if (! skip (opening))
        throw Refusal { stateFormat::damaged };
}

std::string_view XmlReader::takeUpTo (std::string_view closing)
{
    // If closing is missing, this takes everything and expect then throws on the empty rest. The
    // result points into the caller's text and leaves closing out.
    const auto taken = rest.substr (0, rest.find (closing));
    rest.remove_prefix (taken.size());
    expect (closing);
    return taken;
}

} // namespace halcyne
