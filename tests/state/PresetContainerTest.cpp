// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetContainer.h"

#include <thread>

using namespace halcyne;

namespace
{
/** Builds the bytes of a file piece by piece. */
struct Bytes
{
    // The pieces follow each other without padding, and numbers are little-endian. Each method
    // returns the object, so a case reads as one chain in file order.
    juce::MemoryOutputStream out;

    // The flags write plain UTF-8 without a byte order mark, and the null line ending leaves
    // newlines as they are.
    Bytes& text (const char* piece) { return out.writeText (piece, false, false, nullptr), *this; }
    Bytes& u32 (juce::uint32 value) { return out.writeInt ((int) value), *this; }
    Bytes& u64 (juce::uint64 value) { return out.writeInt64 ((juce::int64) value), *this; }
    Bytes& header (juce::uint32 version = 1) { return text ("HCPRESET\n\n").u32 (version); }
    // Writes a length and then the bytes without a terminator. blob() uses it for chunk names too,
    // which have the same form.
    Bytes& xml (const char* xmlText) { return u32 ((juce::uint32) std::strlen (xmlText)).text (xmlText); }
    // The size is given apart from the data, so a case can claim more bytes than it writes.
    Bytes& blob (const char* name, juce::uint64 size, const char* data) { return text ("BLOB").xml (name).u64 (size).text (data); }
};

struct Case
{
    const char* name;
    std::function<void (Bytes&)> write;
    bool ok;
    // Compared only for files that are accepted.
    size_t numBlobs = 0;
    bool hasText = true; // for the reader of the text alone
};
} // namespace

TEST (PresetContainer, readsWhatIsCompleteAndRefusesTheRest)
{
    // In the last cases the text is whole and the damage comes after it, so the container is
    // refused while the text alone can be read. 67108865 is 64 MiB plus one byte. A size field
    // that breaks off after four of its eight bytes is still accepted, and its chunk counts as a
    // blob.
    const Case cases[] {
        { "text only", [] (Bytes& b) { b.header().xml ("x"); }, true },
        { "empty chunk", [] (Bytes& b) { b.header().xml ("x").blob ("a", 0, ""); }, true, 1 },
        { "two chunks of a name", [] (Bytes& b) { b.header().xml ("x").blob ("a", 3, "one").blob ("a", 3, "two"); }, true, 1 },
        { "cut in a size field", [] (Bytes& b) { b.header().xml ("x").text ("BLOB").xml ("a").u32 (3); }, true, 1 },
        { "plain text", [] (Bytes& b) { b.text ("<a b='12'/>"); }, true },
        { "too short for any text", [] (Bytes& b) { b.text ("<a b=''/>"); }, false, 0, false },
        { "empty file", [] (Bytes&) {}, false, 0, false },
        { "no text", [] (Bytes& b) { b.header().u32 (0); }, false, 0, false },
        { "text above the limit", [] (Bytes& b) { b.header().u32 (67108865).text ("x"); }, false, 0, false },
        { "other version", [] (Bytes& b) { b.header (2).xml ("x"); }, false, 0, false },
        { "cut text", [] (Bytes& b) { b.header().u32 (5).text ("x"); }, false, 0, false },
        { "unknown chunk", [] (Bytes& b) { b.header().xml ("x").text ("BLUB").xml ("a").u64 (0); }, false },
        { "cut tag", [] (Bytes& b) { b.header().xml ("x").text ("BL"); }, false },
        { "chunk without a name", [] (Bytes& b) { b.header().xml ("x").blob ("", 0, ""); }, false },
        { "cut data", [] (Bytes& b) { b.header().xml ("x").blob ("a", 5, "one"); }, false },
        { "data above the limit", [] (Bytes& b) { b.header().xml ("x").blob ("a", ~juce::uint64 (0), "one"); }, false }
    };

    const juce::TemporaryFile file;

    for (const auto& test : cases)
    {
        Bytes bytes;
        test.write (bytes);
        file.getFile().replaceWithData (bytes.out.getData(), bytes.out.getDataSize());
        const auto container = readPresetContainer (file.getFile());
        juce::String text;

        EXPECT_EQ (container.ok, test.ok) << test.name;
        // Reads the same file again through the other reader, which has its own expected result.
        EXPECT_EQ (readPresetFile (file.getFile(), text), test.hasText) << test.name;

        if (test.ok)
        {
            EXPECT_EQ (container.blobs.size(), test.numBlobs) << test.name;
            EXPECT_EQ (text, container.xml) << test.name;
        }
    }
}

TEST (PresetContainer, replacesAFileOnlyWithWhatItCanReadAgain)
{
    const juce::TemporaryFile file (".hcpreset");
    const PresetBlobs blobs { { "b", { "two", 3 } }, { "L0", { "one", 3 } }, { "empty", {} } };
    // Stands for a temporary file left behind by an earlier writing. It is made a day old, and a
    // successful save has to remove it.
    const juce::File stale (file.getFile().getFullPathName() + ".tmp");
    stale.replaceWithText (juce::String::repeatedString ("stale", 1000));
    stale.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (1));

    // The two escaped bytes are one UTF-8 character, so the text needs the explicit pointer type
    // to be read as such.
    ASSERT_TRUE (writePresetContainer (file.getFile(), juce::CharPointer_UTF8 ("<a n='\xc3\xa9'/>"), blobs));
    const auto container = readPresetContainer (file.getFile());
    EXPECT_TRUE (container.ok && ! container.plainText);
    EXPECT_EQ (container.xml, juce::String (juce::CharPointer_UTF8 ("<a n='\xc3\xa9'/>")));
    EXPECT_EQ (container.blobs, blobs);
    EXPECT_FALSE (stale.exists());

    // Three refusals with different causes: no text, a chunk name of 4097 characters, and a path
    // whose parent is a file.
    EXPECT_FALSE (writePresetContainer (file.getFile(), {}, {}));
    EXPECT_FALSE (writePresetContainer (file.getFile(), "<a/>", { { juce::String::repeatedString ("n", 4097), {} } }));
    EXPECT_FALSE (writePresetContainer (file.getFile().getChildFile ("below a file"), "<a/>", {}));
    EXPECT_EQ (readPresetContainer (file.getFile()).blobs, blobs) << "a refused writing leaves the file alone";
}

TEST (PresetContainer, isOneOfThoseThatWereWrittenAtOnce)
{
    const juce::TemporaryFile file (".hcpreset");
    // Each blob repeats a single letter 200000 times, so a file mixed from both writers would
    // equal neither.
    const auto blobsOf = [] (char letter) { return PresetBlobs { { "audio", { std::string (200000, letter).data(), 200000 } } }; };

    const auto saveOften = [&] (char letter) {
        for (int i = 0; i < 20; ++i)
        {
            EXPECT_TRUE (writePresetContainer (file.getFile(), "<a/>", blobsOf (letter)));
            const auto read = readPresetContainer (file.getFile());
            // Either writer may have been last, so both contents are right, but the file must be
            // complete at every read.
            EXPECT_TRUE (read.ok && (read.blobs == blobsOf ('a') || read.blobs == blobsOf ('b')));
        }
    };

    // Declared after the file and the lambdas it uses. A jthread joins when destroyed, so they
    // outlive it.
    const std::jthread other (saveOften, 'a');
    saveOften ('b');
}

TEST (PresetContainer, holdsJustTheBytesOfADamagedText)
{
    const juce::TemporaryFile file (".hcpreset");
    // 0x80 can only continue a UTF-8 character, never begin one, so none of these 2000 bytes is
    // valid text.
    const auto bytes = "<a b='" + std::string (2000, '\x80') + "'/>";
    const juce::CharPointer_UTF8 text (bytes.c_str());

    ASSERT_TRUE (writePresetContainer (file.getFile(), juce::String (text, juce::CharPointer_UTF8 (bytes.c_str() + bytes.size())), {}));
    // 18 is the 10 byte signature, 4 for the version and 4 for the text length. Any replaced or
    // re-encoded byte would change the total.
    EXPECT_EQ (file.getFile().getSize(), 18 + (juce::int64) bytes.size());
}

TEST (PresetContainer, saysWhenThereIsTooMuchAudio)
{
    const juce::TemporaryFile file (".hcpreset");
    PresetBlobs blobs;
    // One byte above 256 MiB. The content is never set, since only the size matters here.
    blobs["audio"].setSize ((256 << 20) + 1);
    juce::String error;

    EXPECT_FALSE (writePresetContainer (file.getFile(), "<a/>", blobs, &error));
    EXPECT_TRUE (error.contains ("256 MiB")) << error;
}
