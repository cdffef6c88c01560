// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/audio/AudioFiles.h"

#include <memory>

namespace halcyne
{

/** Stereo audio together with the text that a saved patch holds of it: 16-bit FLAC in Base64. It never changes.

    Encoding is slow and loses a little, so it happens once, when the audio is loaded, and saving only copies text().
    Undo, redo and restore make engines and sources anew from such texts: as long as somebody still holds the AudioText,
    decode() hands out the same one again at once. Any thread but the audio thread.
*/
class AudioText
{
public:
    using Pointer = std::shared_ptr<const AudioText>;

    /** Takes the audio, fitted to full scale and with mono on both channels. nullptr when it is empty or can't be encoded.
        The rare rates that FLAC cannot name are converted to one that it can. */
    static Pointer encode (juce::AudioBuffer<float>, double sampleRate);

    /** With the checks of readAudio(). On failure nullptr, and the reason in the error. */
    static Pointer decode (const juce::String& text, juce::String* error = nullptr);

    const juce::AudioBuffer<float>& audio() const noexcept { return buffer; }
    int numFrames() const noexcept { return buffer.getNumSamples(); }
    double sampleRate() const noexcept { return rate; }
    const juce::String& text() const noexcept { return base64; }

private:
    AudioText() = default;
    static Pointer make (juce::AudioBuffer<float>, double sampleRate, const juce::String& text);

    juce::AudioBuffer<float> buffer;
    double rate = 0.0;
    juce::String base64;
};

} // namespace halcyne
