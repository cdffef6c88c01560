// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/FileVersion.h"

namespace halcyne
{

/** A wavetable's file, byte for byte, as the text that saved patches hold of it.

    Reading and encoding a file takes a while, so it happens once: everybody in the process who has the same file shares
    the text, the undo history included. Not for the audio thread.
*/
class WaveTableAudio : public std::enable_shared_from_this<WaveTableAudio>
{
public:
    using Pointer = std::shared_ptr<const WaveTableAudio>;

    /** nullptr for an empty text, and for a damaged one, whose table may still lie on this machine. */
    static Pointer of (const juce::String& text);

    /** What the file held at this version, if anybody still has that, else what it holds now. nullptr when that is nothing. */
    static Pointer read (const juce::File&, FileVersion);

    /** Whether the file holds the same now. */
    bool isIn (const juce::File&) const;

    /** Whether it is known to have held the same at this version, whatever has become of it since. */
    bool wasIn (const juce::File&, FileVersion) const;

    /** Writes the whole file, or nothing. */
    bool writeTo (const juce::File&) const;

    const juce::String& text() const noexcept { return base64; }

private:
    explicit WaveTableAudio (const juce::String& text) : base64 (text) {}
    juce::MemoryBlock decode() const;

    const juce::String base64;
};

} // namespace halcyne
