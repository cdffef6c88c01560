// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetContainer.h"

#include <filesystem>

namespace halcyne
{

namespace
{
constexpr char magic[] { 'H', 'C', 'P', 'R', 'E', 'S', 'E', 'T', '\n', '\n' };
constexpr char blobTag[] { 'B', 'L', 'O', 'B' };
constexpr juce::uint32 containerVersion = 1;

constexpr juce::int64 maxTextBytes = 64 << 20;
constexpr juce::int64 maxNameBytes = 4096;
constexpr juce::int64 maxBlobBytes = 256 << 20;
constexpr size_t writeBufferBytes = 16384;

/** What a container starts with, or a whole file of bare text. */
enum class Opening
{
    refused,
    bareText,
    container
};

bool isWithin (juce::int64 value, juce::int64 lowest, juce::int64 highest) noexcept
{
    return value >= lowest && value <= highest;
}

/** False when the stream ends before. */
template <typename Number>
bool readNumber (juce::InputStream& in, Number& number)
{
    Number raw {};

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

    if (! readNumber (in, size) || ! isWithin (size, 1, maxBytes) || ! readBytes (in, size, bytes))
        return false;

    text = juce::String::fromUTF8 (static_cast<const char*> (bytes.getData()), (int) bytes.getSize());
    return true;
}

Opening readOpening (juce::FileInputStream& in, juce::String& xml)
{
    std::array<char, sizeof (magic)> start {};
    juce::uint32 version = 0;

    if (! in.openedOk() || in.read (start.data(), (int) start.size()) != (int) start.size())
        return Opening::refused;

    if (! std::equal (start.begin(), start.end(), magic))
    {
        in.setPosition (0);
        xml = in.readEntireStreamAsString();
        return xml.isNotEmpty() ? Opening::bareText : Opening::refused;
    }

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

    if (size > (juce::uint64) maxBlobBytes || ! readBytes (in, (juce::int64) size, bytes))
        return false;

    blobs.try_emplace (name, std::move (bytes)); // the first of two equal names wins
    return true;
}

bool fitsTheReader (const juce::String& xml, const PresetBlobs& blobs)
{
    return isWithin ((juce::int64) xml.getNumBytesAsUTF8(), 1, maxTextBytes)
           && std::all_of (blobs.begin(),
                           blobs.end(),
                           [] (const auto& blob)
                           {
                               return isWithin ((juce::int64) blob.first.getNumBytesAsUTF8(), 1, maxNameBytes)
                                      && (juce::int64) blob.second.getSize() <= maxBlobBytes;
                           });
}

bool writeText (juce::OutputStream& out, const juce::String& text)
{
    return out.writeInt ((int) text.getNumBytesAsUTF8()) && out.write (text.toRawUTF8(), text.getNumBytesAsUTF8());
}

bool writeContainer (juce::OutputStream& out, const juce::String& xml, const PresetBlobs& blobs)
{
    if (! out.write (magic, sizeof (magic)) || ! out.writeInt ((int) containerVersion) || ! writeText (out, xml))
        return false;

    return std::all_of (blobs.begin(),
                        blobs.end(),
                        [&] (const auto& blob)
                        {
                            const auto& [name, bytes] = blob;
                            return out.write (blobTag, sizeof (blobTag)) && writeText (out, name)
                                   && out.writeInt64 ((juce::int64) bytes.getSize())
                                   && (bytes.isEmpty() || out.write (bytes.getData(), bytes.getSize()));
                        });
}

bool writeFile (const juce::File& file, const juce::String& xml, const PresetBlobs& blobs)
{
    juce::FileOutputStream out (file, writeBufferBytes);

    if (! out.openedOk() || ! writeContainer (out, xml, blobs))
        return false;

    out.flush();
    return out.getStatus().wasOk();
}

/** The framework would delete the target first where this fails. */
bool renameOver (const juce::File& file, const juce::File& target)
{
    const auto pathOf = [] (const juce::File& f)
    { return std::filesystem::path (reinterpret_cast<const char8_t*> (f.getFullPathName().toRawUTF8())); };

    std::error_code error;
    std::filesystem::rename (pathOf (file), pathOf (target), error);
    return ! error;
}
} // namespace

//==============================================================================
PresetContainer readPresetContainer (const juce::File& file)
{
    PresetContainer container;
    juce::FileInputStream in (file);
    const auto opening = readOpening (in, container.xml);

    container.plainText = opening == Opening::bareText;
    container.ok = opening != Opening::refused;

    while (opening == Opening::container && container.ok && ! in.isExhausted())
        container.ok = readBlob (in, container.blobs);

    return container;
}

bool readPresetFile (const juce::File& file, juce::String& xml)
{
    juce::FileInputStream in (file);
    return readOpening (in, xml) != Opening::refused;
}

bool writePresetContainer (const juce::File& target, const juce::String& xml, const PresetBlobs& blobs)
{
    if (! fitsTheReader (xml, blobs))
        return false;

    const juce::File temporary (target.getFullPathName() + ".tmp");
    temporary.deleteFile();

    if (writeFile (temporary, xml, blobs) && renameOver (temporary, target))
        return true;

    temporary.deleteFile();
    return false;
}

} // namespace halcyne
