// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetContainer.h"

#include "plugin/WholeFile.h"
#include "state/StateFormat.h"

namespace halcyne
{

namespace
{
// Reads and writes preset files. A container is the magic bytes, a version, the text with its
// size, and then named chunks up to the end of the file; a file that starts otherwise is taken as
// bare text. Numbers are little-endian: 32 bits for the version and the sizes of texts, 64 bits
// for the size of a chunk. Reading stops at the first part that breaks a limit, and writing tests
// the same limits beforehand, so that it doesn't produce a file that the reader would refuse.
constexpr char magic[] { 'H', 'C', 'P', 'R', 'E', 'S', 'E', 'T', '\n', '\n' };
constexpr char blobTag[] { 'B', 'L', 'O', 'B' };
constexpr juce::uint32 containerVersion = 1;

constexpr juce::int64 maxTextBytes = 64 << 20;
constexpr juce::int64 maxNameBytes = 4096;
constexpr juce::int64 maxBlobBytes = 256 << 20;
constexpr juce::int64 maxBareTextBytes = maxBlobBytes; // its audio stands in it

/** What a container starts with, or a whole file of bare text. */
enum class Opening
{
    refused,
    bareText,
    container
};

bool isWithin (juce::int64 value, juce::int64 lowest, juce::int64 highest) noexcept
{
    // Both ends belong to the range.
    return value >= lowest && value <= highest;
}

/** False when the stream ends before. */
template <typename Number>
bool readNumber (juce::InputStream& in, Number& number)
{
    Number raw {};

    // Reads into a local first, so the caller's number stays unchanged when the stream is too
    // short.
    if (in.read (&raw, sizeof (raw)) != sizeof (raw))
        return false;

    number = juce::ByteOrder::swapIfBigEndian (raw);
    return true;
}

/** Tests the size before any memory is taken, so that a damaged one costs nothing. */
bool readBytes (juce::InputStream& in, juce::int64 size, juce::MemoryBlock& bytes)
{
    if (size > in.getNumBytesRemaining())
        return false;

    bytes.setSize ((size_t) size);
    return size == 0 || in.read (bytes.getData(), (int) size) == size;
}

bool readText (juce::InputStream& in, juce::int64 maxBytes, juce::String& text)
{
    juce::uint32 size = 0;
    juce::MemoryBlock bytes;

    // The order matters: the size has to be read and held against its limit before it decides how
    // much memory is taken. A text of size 0 is refused.
    if (! readNumber (in, size) || ! isWithin (size, 1, maxBytes) || ! readBytes (in, size, bytes))
        return false;

    text = juce::String::fromUTF8 (static_cast<const char*> (bytes.getData()), (int) bytes.getSize());
    return true;
}

Opening readOpening (juce::FileInputStream& in, juce::String& xml)
{
    std::array<char, sizeof (magic)> start {};
    juce::uint32 version = 0;

    // A file of fewer than ten bytes is refused here, even if it is bare text.
    if (! in.openedOk() || in.read (start.data(), (int) start.size()) != (int) start.size())
        return Opening::refused;

    if (! std::equal (start.begin(), start.end(), magic))
    {
        // Tested before the whole file is read into memory.
        if (in.getTotalLength() > maxBareTextBytes)
            return Opening::refused;

        // The ten bytes already read belong to the text, so reading starts over.
        in.setPosition (0);
        xml = in.readEntireStreamAsString();
        return xml.isNotEmpty() ? Opening::bareText : Opening::refused;
    }

    // The fields are read in the order of the file, and the first failure skips the rest. Any
    // other version is refused.
    const bool complete = readNumber (in, version) && version == containerVersion && readText (in, maxTextBytes, xml);
    return complete ? Opening::container : Opening::refused;
}

bool readBlob (juce::InputStream& in, PresetBlobs& blobs)
{
    std::array<char, sizeof (blobTag)> tag {};
    juce::String name;
    juce::uint64 size = 0;
    juce::MemoryBlock bytes;

    if (in.read (tag.data(), (int) tag.size()) != (int) tag.size() || ! std::equal (tag.begin(), tag.end(), blobTag)
        || ! readText (in, maxNameBytes, name))
        return false;

    if (! readNumber (in, size))
        size = 0; // a file that ends here holds an empty chunk

    // Compared as unsigned before the cast. A size of 2^63 or more would otherwise turn negative
    // and slip past the test for remaining bytes.
    if (size > (juce::uint64) maxBlobBytes || ! readBytes (in, (juce::int64) size, bytes))
        return false;

    blobs.try_emplace (name, std::move (bytes)); // the first of two equal names wins
    return true;
}

/** The framework's own count is too high for a text with invalid characters. */
std::string_view bytesOf (const juce::String& text)
{
    // The view points into the string's own memory, so the string has to outlive it.
    return text.toRawUTF8();
}

/** Why the reader would refuse such a file, or nullptr. */
const char* findRefusal (const juce::String& xml, const PresetBlobs& blobs)
{
    // Limits apply to each chunk on its own; the total isn't tested.
    for (const auto& [name, bytes] : blobs)
    {
        if ((juce::int64) bytes.getSize() > maxBlobBytes)
            return "One of its sounds holds more than 256 MiB of audio, which is the most that a preset can keep.";

        if (! isWithin ((juce::int64) bytesOf (name).size(), 1, maxNameBytes))
            return stateFormat::damaged;
    }

    return isWithin ((juce::int64) bytesOf (xml).size(), 1, maxTextBytes) ? nullptr : stateFormat::tooLarge;
}

bool writeText (juce::OutputStream& out, const juce::String& text)
{
    const auto bytes = bytesOf (text);
    return out.writeInt ((int) bytes.size()) && out.write (bytes.data(), bytes.size());
}

bool writeContainer (juce::OutputStream& out, const juce::String& xml, const PresetBlobs& blobs)
{
    if (! out.write (magic, sizeof (magic)) || ! out.writeInt ((int) containerVersion) || ! writeText (out, xml))
        return false;

    return std::all_of (blobs.begin(),
                        blobs.end(),
                        [&] (const auto& blob) {
                            // Has to mirror readBlob: tag, name with its 32-bit size, 64-bit size,
                            // bytes. An empty chunk ends after its size.
                            const auto& [name, bytes] = blob;
                            return out.write (blobTag, sizeof (blobTag)) && writeText (out, name)
                                   && out.writeInt64 ((juce::int64) bytes.getSize())
                                   && (bytes.isEmpty() || out.write (bytes.getData(), bytes.getSize()));
                        });
}
} // namespace

//==============================================================================
PresetContainer readPresetContainer (const juce::File& file)
{
    if (! isRegularFile (file))
        return {};

    PresetContainer container;
    juce::FileInputStream in (file);
    const auto opening = readOpening (in, container.xml);

    container.plainText = opening == Opening::bareText;
    container.ok = opening != Opening::refused;

    // A container without chunks is complete. When a chunk fails, those read before it stay in the
    // result, so look at ok before using them.
    while (opening == Opening::container && container.ok && ! in.isExhausted())
        container.ok = readBlob (in, container.blobs);

    return container;
}

bool readPresetFile (const juce::File& file, juce::String& xml)
{
    if (! isRegularFile (file))
        return false;

    juce::FileInputStream in (file);
    // Reads no further than the text, so a damaged chunk behind it goes unnoticed here.
    return readOpening (in, xml) != Opening::refused;
}

bool writePresetContainer (const juce::File& target, const juce::String& xml, const PresetBlobs& blobs, juce::String* error)
{
    const auto* refusal = findRefusal (xml, blobs);

    if (refusal != nullptr && error != nullptr)
        *error = refusal;

    // After a refusal the target isn't touched. If the writing itself fails, the result is false
    // but error stays as it was, so callers need a message of their own for that case.
    return refusal == nullptr && writeWholeFile (target, [&] (juce::OutputStream& out) { return writeContainer (out, xml, blobs); });
}

} // namespace halcyne
