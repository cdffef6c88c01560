// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/edits/SampleImport.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"
#include "synth/sources/sampler/SampleNames.h"
#include "synth/sources/wavetables/NoteNames.h"
#include "synth/sources/wavetables/WaveTableData.h"
#include "synth/sources/wavetables/WaveTableFolders.h"
#include "ui/synth/panel/edits/ImportedSample.h"
#include "ui/synth/panel/sections/WaveSelector.h"

namespace halcyne
{

namespace
{
// Turns a dropped file into an oscillator's sound. The file is loaded, trimmed and stored in the
// user's folder before the synthesiser is touched, so each early return leaves the oscillator as
// it was. The edit then runs as one undoable step: a wavetable is chosen by its stored name, while
// grains and partials both install the sample and partials also analyse it.
void installSample (
    const SynthPanelContext& context, int oscillator, const LoadedAudio& loaded, const juce::File& file, const juce::String& name)
{
    const auto channel = [&] (int index) {
        return std::vector (loaded.audio.getReadPointer (index),
                            loaded.audio.getReadPointer (index) + loaded.audio.getNumSamples());
    };

    context.synth.setOscGrainSample (
        oscillator, channel (0), channel (1), loaded.sampleRate, noteFrequencyFromName (name), name);
    // The tempo is parsed from the dropped file's own name, whereas the root frequency above comes
    // from the name that the copy was stored under.
    context.synth.setOscGrainSourceBpm (oscillator, parseSampleFileNameTempoKey (file.getFileName()).bpm);
}

void resetOscGrainParameters (const SynthPanelContext& context, int oscillator)
{
    for (const auto* name : { "count", "sizems", "spread", "attack", "release", "pano", "prand", "oct", "fifth" })
        context.parameters.ofOscillator (oscillator, "_grain_" + juce::String (name)).setToDefault();
}

/** False for a sample that is too short for it. */
bool installPartials (SynthSource& synth, int oscillator, bool isStereo)
{
    // Reads back what installSample() has just set, so that has to run first.
    const auto sample = synth.getOscGrainSample (oscillator);
    const auto analyse = [&] (const std::vector<float>& frames) {
        return analysePartials (frames, sample->sampleRate, sample->rootFrequency, sample->name);
    };
    const auto left = analyse (sample->left);

    // The right side is analysed only if the left gave a table and the file was stereo; otherwise
    // null goes in its place.
    synth.setOscPartialTable (oscillator, left, left != nullptr && isStereo ? analyse (sample->right) : nullptr);
    return left != nullptr;
}
} // namespace

ImportResult importSample (const SynthPanelContext& context, int oscillator, const juce::File& file, DropChoice choice)
{
    using enum DropChoice::As;
    const ImportedSample imported (file, choice.trim);
    const auto& audio = imported.getAudio();

    if (! audio.ok())
        return { false, "Import failed: " + audio.error };

    if (choice.as == wavetable && ! WaveTableData::canBeMadeOf (audio))
        return { false, "Import failed: Too short for a wavetable." };

    const auto table = choice.as == wavetable ? imported.storeWaveTable (context.synth.getWaveTableLibrary()) : SavedWaveTable();
    const auto name = choice.as == wavetable ? table.name : imported.storeSample (getUserWaveTableFolder());

    // An empty name is how both ways of storing report a failure.
    if (name.isEmpty())
        return { false, "Import failed: Could not write to the wavetable folder." };

    ImportResult result { true, imported.getReport() };
    const auto mode = context.parameters.ofOscillator (oscillator, "_mode");

    // The lambda writes to result by reference, so it has to have run by the time result is
    // returned.
    context.editUndoably ([&] {
        if (choice.as == wavetable)
        {
            context.processor.resolveSynthWaveTables();
            return chooseWaveTable (context, oscillator, name);
        }

        installSample (context, oscillator, audio, file, name);

        if (choice.as == grains)
            return mode.setIndex ((int) OscMode::granular);

        resetOscGrainParameters (context, oscillator);

        // Without partials the mode stays as it was, but the sample is in and the import still
        // counts as worked.
        if (installPartials (context.synth, oscillator, audio.channelsInFile > 1))
            mode.setIndex ((int) OscMode::partials);
        else
            result.status = "No partials found - the sample is loaded for GRAINS only";
    });

    return result;
}

} // namespace halcyne
