// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/audio/AudioText.h"
#include "processor/TransformerProcessor.h"
#include "state/PresetFiles.h"
#include "state/PresetLibrary.h"
#include "state/TopologyDocument.h"

#include <benchmark/benchmark.h>

using namespace halcyne;

namespace
{
/** 0 where the system doesn't tell. */
double residentMegabytes()
{
    juce::StringArray lines;
    juce::File ("/proc/self/status").readLines (lines);
    // The line gives kilobytes after the colon, and the number is read up to its unit: "VmRSS:
    // 204800 kB" gives 200. Without such a file the list stays empty and the result is 0.
    const auto line = std::ranges::find_if (lines, [] (const auto& text) { return text.startsWith ("VmRSS:"); });
    return line != lines.end() ? line->fromFirstOccurrenceOf (":", false, false).getDoubleValue() / 1024.0 : 0.0;
}

/** What one more instance costs a host. */
void newInstance (benchmark::State& state, Edition edition)
{
    // The instances stay alive until the function ends. Otherwise a new one could take the memory
    // of the last, and the growth would say nothing.
    std::vector<std::unique_ptr<TransformerProcessor>> instances;
    const auto add = [&] { instances.emplace_back (std::make_unique<TransformerProcessor> (edition))->prepareToPlay (48000.0, 512); };
    // The first instance is made before the measurement, so that what all instances share is not
    // counted as the cost of one more.
    add();
    const double before = residentMegabytes();

    for (auto _ : state)
        add();

    // The mean growth: 600 MB more after 30 iterations gives 20.
    state.counters["MB"] = (residentMegabytes() - before) / (double) state.iterations();
}

void saveProject (benchmark::State& state)
{
    // Made once, outside the loop, so only the writing of the state is timed.
    TransformerProcessor processor (Edition::instrument);
    juce::MemoryBlock chunk;

    for (auto _ : state)
        processor.getStateInformation (chunk);
}

/** Two minutes of noise are some 20 MB as FLAC. */
void restoreProjectWithAudio (benchmark::State& state)
{
    juce::AudioBuffer<float> noise (2, 120 * 44100);
    juce::Random random (1);

    for (int channel = 0; channel < 2; ++channel)
        std::generate_n (noise.getWritePointer (channel), noise.getNumSamples(), [&] { return random.nextFloat() - 0.5f; });

    juce::MemoryBlock chunk;

    {
        // The scope ends the saving processor before the timing starts; only the chunk is left for
        // the loop.
        TransformerProcessor saved (Edition::instrument);
        const auto tree = saved.buildStateTree();
        const auto audio = AudioText::encode (std::move (noise), 44100.0);
        // The sampled layer goes in at index 0, and the layers that were there move down by one.
        // The tree is then restored and saved again, so the chunk is what a host would have
        // stored.
        readTopology (tree)["layers"].getArray()->insert (
            0, juce::JSONUtils::makeObject ({ { "source", (int) SourceType::sample }, { "sourceSampleAudio", audio->text() } }));
        saved.restoreStateTree (tree);
        saved.getStateInformation (chunk);
    }

    // A new processor for each pass, so the time includes its construction and destruction as well
    // as the restoring.
    for (auto _ : state)
        TransformerProcessor (Edition::instrument).setStateInformation (chunk.getData(), (int) chunk.getSize());

    state.counters["MB"] = (double) chunk.getSize() / (1 << 20);
}

/** What a save, a deletion and an editor's opening do with 3000 presets that were read before. */
void refreshPresets (benchmark::State& state)
{
    const PresetFolders folders { juce::File::createTempFile ("presets") };
    PresetManager manager (Edition::instrument, folders);
    // Only this preset is a file of its own. The other 2999, named "1" to "2999", are links to it,
    // which relies on the save having made it the current preset.
    savePresetFile (manager, { .name = "First" }, TransformerProcessor (Edition::instrument).buildStateTree());

    for (int i = 1; i < 3000; ++i)
        manager.getCurrent().file.createSymbolicLink (manager.getFileForName (juce::String (i)), false);

    juce::Thread::sleep (100); // what was written just now is always read again
    // Made before the loop, so that the timed passes meet presets that were already read.
    const PresetManager readsAll (Edition::instrument, folders);

    for (auto _ : state)
    {
        manager.refreshPresetList();
        PresetLibrary().listPresetFiles (manager);
    }

    folders.user.deleteRecursively();
}
} // namespace

// The number of iterations is fixed because the instances pile up in memory: with the one made
// beforehand, 31 are alive at the end.
BENCHMARK_CAPTURE (newInstance, effect, Edition::effect)->Iterations (30)->Unit (benchmark::kMillisecond);
BENCHMARK_CAPTURE (newInstance, instrument, Edition::instrument)->Iterations (30)->Unit (benchmark::kMillisecond);
BENCHMARK (saveProject)->Unit (benchmark::kMillisecond);
BENCHMARK (restoreProjectWithAudio)->Iterations (2)->Unit (benchmark::kMillisecond);
BENCHMARK (refreshPresets)->Iterations (5)->Unit (benchmark::kMillisecond);
