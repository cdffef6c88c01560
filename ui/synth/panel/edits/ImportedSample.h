// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/audio/AudioFiles.h"
#include "ui/synth/panel/edits/SilenceTrim.h"

namespace halcyne
{

/** A dropped audio file on its way into the folder "Imported" of the user's wavetables. */
class ImportedSample
{
public:
    /** Reads and trims it. */
    ImportedSample (const juce::File& source, TrimChoice);

    enum class SameName
    {
        replace,
        keepBoth
    };

    /** Puts it there as a WAV file, whole or not at all. Returns its name in the library, or nothing when that failed. */
    juce::String store (const juce::File& waveTableFolder, SameName) const;

    const LoadedAudio& getAudio() const noexcept { return loaded; }

    /** What the user should know of the trimming, or nothing. */
    const juce::String& getReport() const noexcept { return report; }

private:
    bool writeTo (const juce::File&) const;

    const juce::File source;
    LoadedAudio loaded;
    bool isCopiedAsItIs;
    juce::String report;
};

} // namespace halcyne
