// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/audio/AudioFiles.h"
#include "synth/engine/material/SavedWaveTable.h"
#include "ui/synth/panel/edits/SilenceTrim.h"

namespace halcyne
{

/** A dropped audio file on its way into the folder "Imported" of the user's wavetables. */
class ImportedSample
{
public:
    /** Reads and trims it. */
    ImportedSample (const juce::File& source, TrimChoice);

    /** These put it there as a WAV file, whole or not at all, and beside others of its name. A wavetable that is there already
        is not written again. The name is the one in the library, and empty when that failed. */
    juce::String storeSample (const juce::File& waveTableFolder) const;
    SavedWaveTable storeWaveTable (WaveTableLibrary&) const;

    const LoadedAudio& getAudio() const noexcept { return loaded; }

    /** What the user should know of the trimming, or nothing. */
    const juce::String& getReport() const noexcept { return report; }

private:
    juce::String getName() const;
    bool write (juce::OutputStream&) const;

    const juce::File source;
    LoadedAudio loaded;
    bool isCopiedAsItIs;
    juce::String report;
};

} // namespace halcyne
