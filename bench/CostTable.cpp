// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/CostTable.h"

#include "bench/BlockBenchmark.h"
#include "bench/Memory.h"
#include "processor/TransformerProcessor.h"
#include "synth/sources/sampler/SamplePlayer.h"
#include "tests/support/AudioFileOnDisk.h"

using namespace halcyne;

namespace
{
// Prints two tables: the memory of one and of thirty instances, then a row for each listed source
// and each registered engine. For a row, printRow makes a fresh processor at each of two block
// sizes, lets a Setup function fit it out, and has measurePercent time its processBlock on noise.
// A row is printed piece by piece as the results come in, so the order of the calls is the order
// of the columns.
constexpr int numNotes = 16;

using Setup = std::function<void (TransformerProcessor&)>;

// The seed is fixed, so each run hears the same noise, between -0.125 and 0.125.
juce::AudioBuffer<float> makeNoise (int numSamples)
{
    juce::AudioBuffer<float> noise (2, numSamples);
    juce::Random random (1);

    for (int channel = 0; channel < 2; ++channel)
        std::generate_n (noise.getWritePointer (channel), numSamples, [&] { return 0.25f * (random.nextFloat() - 0.5f); });

    return noise;
}

// The rate and block size are stored first because prepareToPlay doesn't store them by itself, and
// code that asks the processor for them would get old values.
std::unique_ptr<TransformerProcessor> makeInstance (Edition edition, int blockSize)
{
    auto processor = std::make_unique<TransformerProcessor> (edition);
    processor->setRateAndBufferSizeDetails (benchSampleRate, blockSize);
    processor->prepareToPlay (benchSampleRate, blockSize);
    return processor;
}

/** The share of a core in the quickest of many half seconds: the others were disturbed by the machine. */
double measurePercent (TransformerProcessor& processor, int blockSize, bool playsNotes)
{
    // A round is 48 blocks of 512 or 384 blocks of 64. Another block size must divide 24576 as
    // well, or the last copy would read past the end of the noise.
    constexpr int samplesInRound = 24576, numWarmingRounds = 5, numRounds = 12;
    static const auto noise = makeNoise (samplesInRound);
    juce::AudioBuffer<float> block (2, blockSize);
    juce::MidiBuffer midi;
    double quickest = std::numeric_limits<double>::max();

    // Sixteen notes in whole tones, from 48 to 78, all at the start of the first block. No
    // note-off follows, so they are held through the rounds.
    for (int i = 0; i < numNotes && playsNotes; ++i)
        midi.addEvent (juce::MidiMessage::noteOn (1, 48 + 2 * i, 0.3f), 0);

    // Rounds below zero warm up the processor and aren't counted.
    for (int round = -numWarmingRounds; round < numRounds; ++round)
    {
        const auto start = std::chrono::steady_clock::now();

        for (int first = 0; first < samplesInRound; first += blockSize)
        {
            for (int channel = 0; channel < 2; ++channel)
                block.copyFrom (channel, 0, noise, channel, first, blockSize);

            processor.processBlock (block, midi);
            // Without this, the notes would start again in every block.
            midi.clear();
        }

        if (round >= 0)
            quickest = std::min (quickest, std::chrono::duration<double> (std::chrono::steady_clock::now() - start).count());
    }

    // A round lasts 0.512 seconds of sound. If the quickest took 0.00512 seconds, this gives 1
    // percent.
    return 100.0 * quickest * benchSampleRate / samplesInRound;
}

void printRow (const juce::String& name, Edition edition, const Setup& setUp, bool playsNotes = false)
{
    std::printf ("%-28s", name.toRawUTF8());

    for (const int blockSize : { benchBlockSize, 64 })
    {
        const double before = allocatedMegabytes();
        const auto processor = makeInstance (edition, blockSize);
        setUp (*processor);
        processor->getDeferredWork().poll(); // frees what was replaced
        processor->releaseResources();       // without workers, all the time is spent on this thread
        std::printf ("%10.2f", measurePercent (*processor, blockSize, playsNotes));

        // Latency and memory are printed once, at the end of the row, while the processor of the
        // second pass still exists. The noise of measurePercent was made in the first pass and
        // isn't counted.
        if (blockSize != benchBlockSize)
            std::printf ("%10d%10.1f\n", processor->getBlocks().getLatency(), allocatedMegabytes() - before);
    }
}

void setSourceParameter (TransformerProcessor& processor, const char* id, float value)
{
    // The slot counts through the whole pool of host parameters, the descriptors only through this
    // source. With a start of 40, slot 43 has descriptor 3. The host parameter takes the
    // normalised value.
    const auto& allocation = processor.getPatch().getLayer (0).source.allocation;
    const int slot = allocation.slotOf (id);
    processor.getHostParameters().pool (slot).setValueNotifyingHost (
        allocation.descriptors[(size_t) (slot - allocation.start)].toNormalised (value));
}

void loadLoop (TransformerProcessor& processor)
{
    processor.setLayerSource (0, { SourceType::sample });
    auto& player = dynamic_cast<SamplePlayer&> (*processor.getPatch().getLayer (0).source.object);
    // The file object is a temporary and lives until the end of this statement, so it is there
    // while the player loads it.
    player.loadSampleFile (AudioFileOnDisk ("loop.wav", makeNoise (48000), benchSampleRate).file, benchSampleRate);
    setSourceParameter (processor, "mode", 1.0f);   // loops
    setSourceParameter (processor, "voices", 2.0f); // 16
}

void printSources()
{
    const auto withSource = [] (SourceType type) -> Setup {
        return [type] (auto& processor) { processor.setLayerSourceWithDefaults (0, { type }); };
    };

    printRow ("Empty layer", Edition::instrument, withSource (SourceType::sidechain));
    printRow ("Synthesiser, silent", Edition::instrument, withSource (SourceType::synthesiser));
    printRow ("Synthesiser, 16 notes", Edition::instrument, withSource (SourceType::synthesiser), true);
    printRow ("Sampler, 16 notes", Edition::instrument, loadLoop, true);
    printRow ("Particles, 16 notes", Edition::instrument, withSource (SourceType::particles), true);
    printRow ("Noise", Edition::instrument, withSource (SourceType::noise), true);
}

void printEngines()
{
    for (const auto& info : TransformerRegistry::instance().getInfos())
    {
        // Captures info by reference, which is enough because printRow calls it before the loop
        // moves on.
        const auto withEngine = [&] (TransformerProcessor& processor) {
            processor.replaceEngine (0, 0, info.id);

            if (info.acceptsModifier)
                processor.setEngineModifierSource (0, 0, ModifierType::pluginInput);
        };

        printRow (info.name, Edition::effect, withEngine);
    }
}

void printInstances (Edition edition)
{
    // All instances stay alive in the vector, so the second figure is their sum. If one took 40 MB
    // and thirty took 98, each further one would add 2.
    constexpr size_t many = 30;
    const double before = allocatedMegabytes();
    std::vector<std::unique_ptr<TransformerProcessor>> instances;
    double first = 0.0;

    while (instances.size() < many)
    {
        instances.push_back (makeInstance (edition, benchBlockSize));

        if (instances.size() == 1)
            first = allocatedMegabytes() - before;
    }

    std::printf ("%-28s%10.1f%10.1f\n", identityOf (edition).name, first, allocatedMegabytes() - before);
}
} // namespace

// What the process allocates once and keeps falls to whichever call comes first, so moving these
// calls changes the memory figures.
void printCostTable()
{
    std::printf ("%-28s%10s%10s\n", "MB of new instances", "one", "thirty");
    printInstances (Edition::effect);
    printInstances (Edition::instrument);

    std::printf ("\n%-28s%10s%10s%10s%10s\n", "% of a core, 48 kHz", "at 512", "at 64", "latency", "MB");
    printSources();
    printEngines();
}
