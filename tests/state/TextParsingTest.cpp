// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/TextParsing.h"

#include "state/StateFormat.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Checks parseXmlText and parseJsonText from both sides. What the framework writes, or what a
// lenient reader should accept, has to come back intact. Damaged or oversized text has to give a
// null pointer or a void value, and the matching reason in the error string. The helpers build the
// huge inputs from a short pattern, and the last test chains both parsers by reading JSON out of
// an XML attribute.
juce::String times (int count, const juce::String& text)
{
    return juce::String::repeatedString (text, count);
}

/** The pattern so many times, each with another number in place of its "#". */
juce::String numbered (int count, const juce::String& pattern)
{
    juce::MemoryOutputStream text;

    // With count 3, "b#='' " gives "b0='' b1='' b2='' ", so no two attribute or member names are
    // the same.
    for (int i = 0; i < count; ++i)
        text << pattern.replace ("#", juce::String (i));

    return text.toString();
}
} // namespace

TEST (TextParsing, readsWhatTheFrameworkWrites)
{
    juce::XmlElement root ("Root");
    // The literal "&amp;" must be escaped once more when written, or it would come back as a lone
    // ampersand.
    root.setAttribute ("text", juce::String (L"<a b=\"c\"> & 'd';\n\t\u00e4 \u20ac \U0001f3b9 &amp;"));
    root.setAttribute ("empty", "");

    for (int i = 0; i < 3; ++i)
        root.createNewChildElement ("Child")->createNewChildElement ("a.b-c_d")->setAttribute ("n", i);

    for (const auto& format : { juce::XmlElement::TextFormat(), juce::XmlElement::TextFormat().singleLine() })
        EXPECT_TRUE (root.isEquivalentTo (parseXmlText (root.toString (format)).get(), false));

    // An unknown entity and a lone ampersand stay as they are. Number 0 and 55296, half of a
    // surrogate pair, are no characters and become U+FFFD. Only <d/> counts as a child, not the
    // text, the CDATA or the instruction.
    const auto byHand = parseXmlText ("<!-- <x> --><a b = '\"&#x41;&what; &' c='&#0;&#55296;'> text <![CDATA[<y>]]><?z <z>?><d/></a>");
    ASSERT_NE (byHand, nullptr);
    EXPECT_EQ (byHand->getStringAttribute ("b"), "\"A&what; &");
    EXPECT_EQ (byHand->getStringAttribute ("c"), juce::String (L"\ufffd\ufffd"));
    EXPECT_EQ (byHand->getNumChildElements(), 1);
}

TEST (TextParsing, refusesWhatWouldCrashOrTakeMinutesAndSaysWhy)
{
    // The "</" marks inside the declaration must not be set off against the <a> tags behind it, or
    // the depth would seem to be 0.
    const std::pair<juce::String, const char*> xml[] {
        { R"(<!DOCTYPE a [<!ENTITY x "& x;">]><a b="&x;"/>)", stateFormat::damaged },
        { "<a><!ENTITY x></a>", stateFormat::damaged },
        { "<a><b/>", stateFormat::damaged },
        { "<a b=\"c/>", stateFormat::damaged },
        { "<?xml " + times (200000, "</") + "?>" + times (200000, "<a>"), stateFormat::tooLarge },
        { "<a " + numbered (2000, "b#='' ") + "/>", stateFormat::tooLarge },
        { "<a>" + times (200000, "<b/>") + "</a>", stateFormat::tooLarge }
    };

    // The escaped quote does not end the string, so the "]]" in it closes nothing. The last three
    // texts are wide instead of deep.
    const std::pair<juce::String, const char*> json[] {
        { "{\"a\": \"\\", stateFormat::damaged },
        { "[\"\\\"]]\", " + times (200000, "["), stateFormat::tooLarge },
        { "{" + numbered (5000, "\"m#\": [],") + "}", stateFormat::tooLarge },
        { "[" + times (600000, "[],") + "]", stateFormat::tooLarge },
        { "[" + times (60000, "{\"m\": 1},") + "]", stateFormat::tooLarge }
    };

    for (const auto& [text, reason] : xml)
    {
        juce::String error;
        EXPECT_EQ (parseXmlText (text, &error), nullptr);
        // Some inputs have more than a million characters, so a failure shows only the first 40.
        EXPECT_EQ (error, reason) << text.substring (0, 40);
    }

    for (const auto& [text, reason] : json)
    {
        juce::String error;
        EXPECT_TRUE (parseJsonText (text, &error).isVoid());
        EXPECT_EQ (error, reason) << text.substring (0, 40);
    }
}

// With a copy of the text so far at each entity, this would not end within the tests' time limit.
TEST (TextParsing, readsManyQuotesBehindMuchAudio)
{
    // About 4 million characters, followed by 200000 entities.
    const auto audio = times (1 << 20, "QUJD");
    const auto xml = parseXmlText ("<a json=\"[&quot;" + audio + "&quot;" + times (100000, ", &quot;&quot;") + "]\"/>");
    ASSERT_NE (xml, nullptr);

    const auto json = parseJsonText (xml->getStringAttribute ("json"));
    EXPECT_EQ (json.size(), 100001);
    // A plain comparison, so that a failure does not print the whole audio.
    EXPECT_TRUE (json[0].toString() == audio);
}
