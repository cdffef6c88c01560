// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/WaveTableAudio.h"

#include "plugin/services/LivingObjects.h"
#include "plugin/WholeFile.h"

namespace halcyne
{

namespace
{
/** A version of a file that is known to hold some audio. */
struct KnownFile
{
    juce::File file {};
    FileVersion version {};

    bool operator== (const KnownFile&) const = default;
};

// Shared by all the methods that look for audio: once it is listed with a version of a file, that
// version need not be read again.
LivingObjects<WaveTableAudio, KnownFile> livingAudio;

bool isBase64 (const juce::String& text)
{
    const std::string_view characters (text.toRawUTF8(), text.getNumBytesAsUTF8());
    const auto withoutPadding = characters.substr (0, characters.find_last_not_of ('=') + 1);

    // "QQ==" passes, "Q===" has too much padding. The cast matters: std::isalnum is undefined for
    // a negative char.
    return characters.size() % 4 == 0 && characters.size() - withoutPadding.size() <= 2
           && std::ranges::all_of (withoutPadding, [] (char c) { return std::isalnum ((unsigned char) c) != 0 || c == '+' || c == '/'; });
}

juce::MemoryBlock readBytes (const juce::File& file)
{
    juce::MemoryBlock bytes;
    return isRegularFile (file) && file.loadFileAsData (bytes) ? bytes : juce::MemoryBlock();
}
} // namespace

WaveTableAudio::Pointer WaveTableAudio::of (const juce::String& text)
{
    if (text.isEmpty())
        return nullptr;

    const auto* wanted = text.toRawUTF8();
    // Copies of a juce::String share their characters, so equal pointers can spare comparing a
    // long text.
    const auto isSame = [wanted] (const WaveTableAudio& audio, auto&) {
        const auto* held = audio.text().toRawUTF8();
        return held == wanted || std::strcmp (held, wanted) == 0;
    };

    if (auto living = livingAudio.find (isSame))
        return living;

    // Only after the search, as living audio has passed this already.
    if (! isBase64 (text))
        return nullptr;

    const Pointer made (new WaveTableAudio (text));
    livingAudio.add (made);
    return made;
}

WaveTableAudio::Pointer WaveTableAudio::read (const juce::File& file, FileVersion wanted)
try
{
    // Taken before the bytes are read, so that those of an older file are not listed under a newer
    // version.
    const auto present = FileVersion::of (file);

    // The wanted version comes first: it may be gone from the disk while its audio lives on.
    for (const auto& version : { wanted, present })
        if (auto living = livingAudio.find ([&] (auto&, const auto& known) { return known == KnownFile { file, version }; }))
            return living;

    // This reads the present file even if another version was wanted; a caller can tell by
    // wasIn().
    const auto bytes = readBytes (file);
    auto audio = of (juce::Base64::toBase64 (bytes.getData(), bytes.getSize()));

    if (audio != nullptr)
        livingAudio.add (audio, { file, present });

    return audio;
}
catch (const std::bad_alloc&)
{
    return nullptr;
}

bool WaveTableAudio::wasIn (const juce::File& file, FileVersion version) const
{
    // Identity counts here: another object with the same text is no match.
    const auto isThis = [&] (const auto& audio, const auto& known) { return &audio == this && known == KnownFile { file, version }; };
    return livingAudio.find (isThis) != nullptr;
}

bool WaveTableAudio::isIn (const juce::File& file) const
{
    const auto version = FileVersion::of (file);

    if (wasIn (file, version))
        return true;

    // Four characters hold three bytes, less up to two for padding: 8 characters mean 4 to 6
    // bytes, and a file of another size is refused without being read.
    const auto longest = (juce::int64) base64.getNumBytesAsUTF8() / 4 * 3;

    if (version.size <= longest - 3 || version.size > longest || readBytes (file) != decode())
        return false;

    livingAudio.add (shared_from_this(), { file, version });
    return true;
}

bool WaveTableAudio::writeTo (const juce::File& file) const
{
    const auto bytes = decode();
    const auto write = [&] (juce::OutputStream& out) { return out.write (bytes.getData(), bytes.getSize()); };

    // Empty bytes are what a failed decode() returns, so then the file is left as it is.
    if (bytes.isEmpty() || file.getParentDirectory().createDirectory().failed() || ! writeWholeFile (file, write))
        return false;

    // The version is asked for after writing, when it is that of the new file.
    livingAudio.add (shared_from_this(), { file, FileVersion::of (file) });
    return true;
}

juce::MemoryBlock WaveTableAudio::decode() const
try
{
    juce::MemoryOutputStream bytes (base64.getNumBytesAsUTF8() / 4 * 3 + 4);
    return juce::Base64::convertFromBase64 (bytes, base64) ? bytes.getMemoryBlock() : juce::MemoryBlock();
}
catch (const std::bad_alloc&)
{
    return {};
}

} // namespace halcyne
