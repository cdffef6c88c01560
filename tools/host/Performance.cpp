// SPDX-License-Identifier: AGPL-3.0-or-later
#include "Performance.h"

#include "plugin/audio/AudioFiles.h"

#include <iostream>
#include <thread>

namespace
{
// Prepares audio and notes once, then feeds them to a plug-in block by block. The constructor
// settles the rate before anything counted in samples, and gives both inputs the final length, so
// Player can copy blocks without checking their ends. render and loopDuring each make a Player,
// which prepares the plug-in, fills and processes one block for each call of play, and releases
// the plug-in when it goes. It refers to the Performance without copying it, so the Performance
// must outlive it.
constexpr double longestSeconds = 3600.0;

// Without a path nothing is read and a default LoadedAudio stands for silence. Reading stops at
// the limit, and a file cut short by it is refused, not played in part.
halcyne::LoadedAudio readInput (const juce::String& path)
{
    auto loaded = path.isEmpty() ? halcyne::LoadedAudio() : halcyne::readAudioFile (fileFrom (path), { .seconds = longestSeconds });

    if (! loaded.ok() || loaded.isTruncated())
        throw Failure { "Cannot read audio from " + path + ": " + (loaded.ok() ? "It is longer than an hour." : loaded.error) };

    return loaded;
}

juce::AudioBuffer<float> atRate (const halcyne::LoadedAudio& loaded, double rate)
{
    // An empty buffer has nothing to convert and is passed on as it is.
    const bool fits = loaded.audio.getNumSamples() == 0 || juce::approximatelyEqual (loaded.sampleRate, rate);
    return fits ? loaded.audio : halcyne::resampled (loaded.audio, loaded.sampleRate, rate);
}

juce::MidiBuffer readNotes (const juce::String& path, double rate)
{
    juce::MidiBuffer notes;

    if (path.isEmpty())
        return notes;

    // A missing file would read as empty text and pass for a performance without notes.
    if (! fileFrom (path).existsAsFile())
        throw Failure { "Cannot read notes from " + path };

    for (const auto& line : juce::StringArray::fromLines (fileFrom (path).loadFileAsString()))
    {
        const auto fields = juce::StringArray::fromTokens (line, true);

        // Skips blank and short lines. The test for "#" is still needed, as a remark can have four
        // words or more.
        if (fields.size() < 4 || line.startsWithChar ('#'))
            continue;

        const auto start = fields[0].getDoubleValue(), end = start + fields[1].getDoubleValue();
        const auto key = fields[2].getIntValue();
        // Times become samples: at 48000 Hz a start of 0.5 and a length of 0.25 give events at
        // 24000 and 36000. The buffer sorts by time, so the lines may come in any order.
        notes.addEvent (juce::MidiMessage::noteOn (1, key, static_cast<juce::uint8> (fields[3].getIntValue())),
                        juce::roundToInt (start * rate));
        notes.addEvent (juce::MidiMessage::noteOff (1, key), juce::roundToInt (end * rate));
    }

    return notes;
}

} // namespace

//==============================================================================
class Performance::Player
{
public:
    // Takes the last input bus for the sidechain.
    Player (const Performance& performanceToPlay, juce::AudioPluginInstance& pluginToPlay)
        : performance (performanceToPlay), plugin (pluginToPlay), sidechainBus (plugin.getBusCount (true) - 1)
    {
        // Buses have to be settled before prepareToPlay, which readies the plug-in for the layout
        // it has then.
        if (performance.hasSidechain && ! plugin.getBus (true, sidechainBus)->enable())
            throw Failure { "The sidechain could not be turned on" };

        plugin.setRateAndBufferSizeDetails (performance.rate, performance.blockSize);
        plugin.prepareToPlay (performance.rate, performance.blockSize);
    }

    ~Player() { plugin.releaseResources(); }

    /** The output of the block that starts here. */
    const juce::AudioBuffer<float>& play (int position)
    {
        // The last block may be shorter: a length of 1200 in blocks of 512 gives 512, 512 and 176.
        // The position must lie below the length.
        const int count = std::min (performance.blockSize, performance.length - position);
        // The plug-in works in place, so one buffer has to hold whichever is more, its inputs or
        // its outputs.
        block.setSize (std::max (plugin.getTotalNumInputChannels(), plugin.getTotalNumOutputChannels()), count, false, false, true);
        block.clear();

        for (int bus = 0; bus < plugin.getBusCount (true); ++bus)
        {
            auto channels = plugin.getBusBuffer (block, true, bus);
            // Both sources have two channels, so a bus may ask for two at most.
            const auto& source = bus == sidechainBus ? performance.sidechain : performance.mainInput;

            for (int channel = 0; channel < channels.getNumChannels(); ++channel)
                block.copyFrom (plugin.getChannelIndexInProcessBlockBuffer (true, bus, channel), 0, source, channel, position, count);
        }

        events.clear();
        // Events are counted from the start of the block: a note at 600 reaches the block at 512
        // as 88.
        events.addEvents (performance.notes, position, count, -position);
        plugin.processBlock (block, events);
        // The caller gets the buffer itself, which the next call overwrites.
        return block;
    }

private:
    const Performance& performance;
    juce::AudioPluginInstance& plugin;
    const int sidechainBus;
    juce::AudioBuffer<float> block;
    juce::MidiBuffer events;
};

//==============================================================================
Performance::Performance (const Options& options)
{
    constexpr double usualRate = 48000.0, usualSeconds = 2.0, secondsAfterNotes = 1.0;
    const auto main = readInput (options["--input"]), side = readInput (options["--sidechain"]);
    // The main input's rate wins over the sidechain's; the other file is then converted.
    const double rateOfFiles = main.sampleRate > 0.0 ? main.sampleRate : side.sampleRate;

    rate = options.number ("--rate", rateOfFiles > 0.0 ? rateOfFiles : usualRate);
    // Rounded up, so a fraction such as 0.5 gives 1 and not a block of 0, with which render would
    // never advance.
    blockSize = (int) std::ceil (options.number ("--block", 512.0));
    hasSidechain = options.has ("--sidechain");
    mainInput = atRate (main, rate);
    sidechain = atRate (side, rate);
    notes = readNotes (options["--notes"], rate);

    // With the last event at 36000 and a rate of 48000 this is 0.75 + 1 = 1.75 seconds.
    const double ofNotes = notes.isEmpty() ? 0.0 : notes.getLastEventTime() / rate + secondsAfterNotes;
    const double ofAll = std::max ({ mainInput.getNumSamples() / rate, sidechain.getNumSamples() / rate, ofNotes });
    const double seconds = options.number ("--length", ofAll > 0.0 ? ofAll : usualSeconds);

    // Positions are ints, and half their range leaves headroom for stepping past the end.
    if (seconds * rate > std::numeric_limits<int>::max() / 2)
        throw Failure { "That is too long to play" };

    // At least one sample, since loopDuring takes the remainder by the length and render divides
    // by the seconds.
    length = std::max (1, juce::roundToInt (seconds * rate));

    // Cuts what is longer and fills what is shorter, or lacks a channel, with silence.
    for (auto* audio : { &mainInput, &sidechain })
        audio->setSize (2, length, true, true);
}

void Performance::render (juce::AudioPluginInstance& plugin, const juce::File& file) const
{
    Player player (*this, plugin);
    juce::AudioBuffer<float> rendered (2, length);
    const auto started = juce::Time::getMillisecondCounterHiRes();

    for (int position = 0; position < length; position += blockSize)
    {
        const auto& block = player.play (position);

        for (int channel = 0; channel < 2; ++channel)
            rendered.copyFrom (channel, position, block, channel, 0, block.getNumSamples());
    }

    const double seconds = length / rate;
    // Milliseconds over ten times the seconds is a percentage: 50 ms for 2 s gives 50 / 20 = 2.5.
    const auto share = (juce::Time::getMillisecondCounterHiRes() - started) / (10.0 * seconds);
    std::cerr << "Rendered " << seconds << " s in " << juce::String (share, 2) << " % of real time\n";

    // JUCE opens an existing file for appending, so the old one has to go first.
    file.deleteFile();
    std::unique_ptr<juce::OutputStream> stream = file.createOutputStream();
    const auto wav = juce::AudioFormatWriterOptions {}.withSampleRate (rate).withNumChannels (2).withBitsPerSample (32);
    const auto writer = stream != nullptr ? juce::WavAudioFormat().createWriterFor (stream, wav) : nullptr;

    if (writer == nullptr || ! writer->writeFromAudioSampleBuffer (rendered, 0, length))
        throw Failure { "Cannot write " + file.getFullPathName() };
}

void Performance::loopDuring (juce::AudioPluginInstance& plugin, const std::function<void()>& function) const
{
    Player player (*this, plugin);

    // Declared after the player, so it is stopped and joined before the plug-in is released, even
    // if the function throws. The function itself runs on the calling thread.
    const std::jthread audioThread (
        [&] (std::stop_token stop) {
            // Adding an empty duration of doubles makes this a time point of doubles, which can
            // take the fractions added below.
            auto due = std::chrono::steady_clock::now() + std::chrono::duration<double>();

            for (int position = 0; ! stop.stop_requested();)
            {
                const int count = player.play (position).getNumSamples();
                // play stops at the end of the performance, so the remainder is exactly 0 there
                // and the loop starts afresh.
                position = (position + count) % length;
                // The deadline moves on by the block's length, 10.67 ms for 512 samples at 48000
                // Hz, whatever the processing took, so delays do not add up.
                std::this_thread::sleep_until (due += std::chrono::duration<double> (count / rate));
            }
        });

    function();
}
