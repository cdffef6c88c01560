// SPDX-License-Identifier: AGPL-3.0-or-later
// A small VST3 host: loads a module and does what the options ask, in a fixed order.
#include "ScreenCapture.h"

#include <juce_audio_formats/juce_audio_formats.h>
#include <juce_audio_processors/juce_audio_processors.h>

#include <pluginterfaces/base/funknown.h>
#include <pluginterfaces/base/ipluginbase.h>
#include <pluginterfaces/vst/ivstcomponent.h>

#include <iostream>

namespace
{
constexpr auto usage = R"(Usage: halcyne_host MODULE.vst3 [OPTION]...

Loads the module and does what the options ask, in this order:
  --load-state FILE     restore the state
  --set NAME=VALUE      set a parameter, found by name, to a value from 0 to 1; may be repeated
  --render FILE.wav     process audio and write the main output
    --input FILE.wav      what the main input gets (silence)
    --sidechain FILE.wav  turn the sidechain on and give it this
    --notes FILE          notes to play, one a line: START LENGTH KEY VELOCITY, times in seconds
    --length SECONDS      how much to render (2)
    --rate HZ             sample rate (48000)
    --block SAMPLES       block size (512)
  --editor FILE.png     open the editor and write a picture of it; needs a display
    --size WxH            resize the editor first
    --wait MS             how long it stays open before the picture (1000)
  --save-state FILE     write the state
  --info                print identity, buses and parameters as JSON
  --folder FOLDER       where relative file names start (the current folder)
)";

struct Failure
{
    juce::String message;
};

/** The command line: a module and options, most of which have a value after them. */
struct Options
{
    bool has (const juce::String& name) const { return words.contains (name); }

    juce::String operator[] (const juce::String& name) const
    {
        const auto index = words.indexOf (name);
        return index >= 0 ? words[index + 1] : juce::String();
    }

    double number (const juce::String& name, double otherwise) const
    {
        return has (name) ? (*this)[name].getDoubleValue() : otherwise;
    }

    void check() const
    {
        static const juce::StringArray withValue { "--load-state", "--set", "--render", "--input", "--sidechain", "--notes", "--length", "--rate",
                                                   "--block", "--editor", "--size", "--wait", "--save-state", "--folder" };

        for (int i = 1; i < words.size(); ++i)
        {
            if (withValue.contains (words[i]))
                ++i;
            else if (words[i] != "--info")
                throw Failure { "Unknown option " + words[i] };

            if (i == words.size())
                throw Failure { words[i - 1] + " needs a value" };
        }
    }

    juce::StringArray words;
};

juce::File fileFrom (const juce::String& path)
{
    return juce::File::getCurrentWorkingDirectory().getChildFile (path);
}

//==============================================================================
juce::String textOf (const Steinberg::char8* text)
{
    return juce::String::fromUTF8 (text);
}

juce::String textOf (const Steinberg::Vst::String128 text)
{
    return juce::String (juce::CharPointer_UTF16 (reinterpret_cast<const juce::CharPointer_UTF16::CharType*> (text)));
}

/** What the module's factory says of itself, which the framework's hosting keeps to itself. */
juce::var describeFactory (const juce::File& bundle)
{
    juce::DynamicLibrary library;

    for (const auto& binary : bundle.findChildFiles (juce::File::findFiles, true, bundle.getFileNameWithoutExtension() + ".*"))
        if (library.open (binary.getFullPathName()))
            break;

    using GetFactory = Steinberg::IPluginFactory* (*) ();
    const auto getFactory = reinterpret_cast<GetFactory> (library.getFunction ("GetPluginFactory"));

    if (getFactory == nullptr)
        throw Failure { "The module has no factory" };

    const auto firstVersion = Steinberg::owned (getFactory());
    const Steinberg::FUnknownPtr<Steinberg::IPluginFactory2> factory (firstVersion);

    if (factory == nullptr)
        throw Failure { "The module's factory is too old" };

    juce::Array<juce::var> classes;

    for (int i = 0; i < factory->countClasses(); ++i)
    {
        Steinberg::PClassInfo2 info;

        if (factory->getClassInfo2 (i, &info) != Steinberg::kResultOk)
            continue;

        auto* entry = new juce::DynamicObject();
        entry->setProperty ("name", textOf (info.name));
        entry->setProperty ("category", textOf (info.category));
        entry->setProperty ("subCategories", textOf (info.subCategories));
        entry->setProperty ("vendor", textOf (info.vendor));
        entry->setProperty ("version", textOf (info.version));
        entry->setProperty ("sdkVersion", textOf (info.sdkVersion));
        entry->setProperty ("id", juce::String::toHexString (info.cid, sizeof (info.cid), 0));
        classes.add (juce::var (entry));
    }

    return classes;
}

juce::var describeBuses (juce::AudioPluginInstance& plugin)
{
    auto* component = plugin.getVST3Client()->getIComponentPtr();
    juce::Array<juce::var> buses;

    using namespace Steinberg::Vst;

    for (auto media : { kAudio, kEvent })
        for (auto direction : { kInput, kOutput })
            for (int i = 0; i < component->getBusCount (media, direction); ++i)
            {
                BusInfo info;
                component->getBusInfo (media, direction, i, info);
                auto* entry = new juce::DynamicObject();
                entry->setProperty ("name", textOf (info.name));
                entry->setProperty ("media", media == kAudio ? "audio" : "event");
                entry->setProperty ("direction", direction == kInput ? "input" : "output");
                entry->setProperty ("type", info.busType == kMain ? "main" : "aux");
                entry->setProperty ("channels", info.channelCount);
                entry->setProperty ("on", (info.flags & BusInfo::kDefaultActive) != 0);
                buses.add (juce::var (entry));
            }

    return buses;
}

juce::var describe (juce::AudioPluginInstance& plugin, const juce::File& bundle)
{
    juce::Array<juce::var> parameters;

    for (auto* parameter : plugin.getParameters())
    {
        // The wrapper stands in for MIDI controllers with some 2000 of these.
        if (! parameter->isAutomatable())
            continue;

        auto* entry = new juce::DynamicObject();
        entry->setProperty ("name", parameter->getName (128));
        entry->setProperty ("value", parameter->getValue());
        entry->setProperty ("default", parameter->getDefaultValue());
        entry->setProperty ("text", parameter->getCurrentValueAsText());
        entry->setProperty ("label", parameter->getLabel());
        parameters.add (juce::var (entry));
    }

    auto* result = new juce::DynamicObject();
    result->setProperty ("name", plugin.getName());
    result->setProperty ("classes", describeFactory (bundle));
    result->setProperty ("buses", describeBuses (plugin));
    result->setProperty ("latency", plugin.getLatencySamples());
    result->setProperty ("parameters", parameters);
    return juce::var (result);
}

//==============================================================================
std::unique_ptr<juce::AudioPluginInstance> load (const juce::File& bundle, double rate, int blockSize)
{
    juce::VST3PluginFormat format;
    juce::OwnedArray<juce::PluginDescription> found;
    format.findAllTypesForFile (found, bundle.getFullPathName());

    if (found.isEmpty())
        throw Failure { "No VST3 plug-in in " + bundle.getFullPathName() };

    juce::String error;
    auto plugin = format.createInstanceFromDescription (*found.getFirst(), rate, blockSize, error);

    if (plugin == nullptr)
        throw Failure { "The plug-in did not start: " + error };

    return plugin;
}

void setParameter (juce::AudioPluginInstance& plugin, const juce::String& assignment)
{
    const auto name = assignment.upToLastOccurrenceOf ("=", false, false);

    for (auto* parameter : plugin.getParameters())
        if (parameter->getName (128) == name)
        {
            parameter->setValue (assignment.fromLastOccurrenceOf ("=", false, false).getFloatValue());
            return;
        }

    throw Failure { "No parameter is called \"" + name + "\"" };
}

juce::AudioBuffer<float> readAudio (const juce::String& path, int length)
{
    juce::AudioBuffer<float> audio (2, length);
    audio.clear();

    if (path.isEmpty())
        return audio;

    juce::AudioFormatManager formats;
    formats.registerBasicFormats();
    const std::unique_ptr<juce::AudioFormatReader> reader (formats.createReaderFor (fileFrom (path)));

    if (reader == nullptr)
        throw Failure { "Cannot read audio from " + path };

    reader->read (&audio, 0, static_cast<int> (std::min<juce::int64> (length, reader->lengthInSamples)), 0, true, true);
    return audio;
}

juce::MidiBuffer readNotes (const juce::String& path, double rate)
{
    juce::MidiBuffer notes;

    if (path.isEmpty())
        return notes;

    if (! fileFrom (path).existsAsFile())
        throw Failure { "Cannot read notes from " + path };

    for (const auto& line : juce::StringArray::fromLines (fileFrom (path).loadFileAsString()))
    {
        const auto fields = juce::StringArray::fromTokens (line, true);

        if (fields.size() < 4 || line.startsWithChar ('#'))
            continue;

        const auto start = fields[0].getDoubleValue(), end = start + fields[1].getDoubleValue();
        const auto key = fields[2].getIntValue();
        notes.addEvent (juce::MidiMessage::noteOn (1, key, static_cast<juce::uint8> (fields[3].getIntValue())), juce::roundToInt (start * rate));
        notes.addEvent (juce::MidiMessage::noteOff (1, key), juce::roundToInt (end * rate));
    }

    return notes;
}

void render (juce::AudioPluginInstance& plugin, const Options& options, double rate, int blockSize)
{
    const auto seconds = options.number ("--length", 2.0);
    const auto length = juce::roundToInt (seconds * rate);
    const auto mainInput = readAudio (options["--input"], length);
    const auto sidechain = readAudio (options["--sidechain"], length);
    const auto notes = readNotes (options["--notes"], rate);

    const auto sidechainIndex = plugin.getBusCount (true) - 1;

    if (options.has ("--sidechain") && ! plugin.getBus (true, sidechainIndex)->enable())
        throw Failure { "The sidechain could not be turned on" };

    plugin.setRateAndBufferSizeDetails (rate, blockSize);
    plugin.prepareToPlay (rate, blockSize);

    juce::AudioBuffer<float> rendered (2, length);
    juce::AudioBuffer<float> block (std::max (plugin.getTotalNumInputChannels(), plugin.getTotalNumOutputChannels()), blockSize);
    const auto started = juce::Time::getMillisecondCounterHiRes();

    for (int position = 0; position < length; position += blockSize)
    {
        const auto count = std::min (blockSize, length - position);
        juce::AudioBuffer<float> part (block.getArrayOfWritePointers(), block.getNumChannels(), count);
        part.clear();

        for (int bus = 0; bus < plugin.getBusCount (true); ++bus)
        {
            auto channels = plugin.getBusBuffer (part, true, bus);
            const auto& source = bus == sidechainIndex ? sidechain : mainInput;

            for (int channel = 0; channel < channels.getNumChannels(); ++channel)
                channels.copyFrom (channel, 0, source, channel, position, count);
        }

        juce::MidiBuffer events;
        events.addEvents (notes, position, count, -position);
        plugin.processBlock (part, events);

        for (int channel = 0; channel < 2; ++channel)
            rendered.copyFrom (channel, position, part, channel, 0, count);
    }

    const auto share = (juce::Time::getMillisecondCounterHiRes() - started) / (10.0 * seconds);
    std::cerr << "Rendered " << seconds << " s in " << juce::String (share, 2) << " % of real time\n";
    plugin.releaseResources();

    const auto file = fileFrom (options["--render"]);
    file.deleteFile();
    std::unique_ptr<juce::OutputStream> stream = file.createOutputStream();
    const auto wav = juce::AudioFormatWriterOptions {}.withSampleRate (rate).withNumChannels (2).withBitsPerSample (32);
    const auto writer = stream != nullptr ? juce::WavAudioFormat().createWriterFor (stream, wav) : nullptr;

    if (writer == nullptr || ! writer->writeFromAudioSampleBuffer (rendered, 0, length))
        throw Failure { "Cannot write " + file.getFullPathName() };
}

//==============================================================================
void runMessageLoopFor (int milliseconds)
{
    juce::Timer::callAfterDelay (milliseconds, [] { juce::MessageManager::getInstance()->stopDispatchLoop(); });
    juce::MessageManager::getInstance()->runDispatchLoop();
}

void photographEditor (juce::AudioPluginInstance& plugin, const Options& options)
{
    if (juce::Desktop::getInstance().getDisplays().displays.isEmpty())
        throw Failure { "The editor needs a display" };

    const std::unique_ptr<juce::AudioProcessorEditor> editor (plugin.createEditorAndMakeActive());

    if (editor == nullptr)
        throw Failure { "The plug-in has no editor" };

    if (const auto size = options["--size"]; size.isNotEmpty())
        editor->setSize (size.upToFirstOccurrenceOf ("x", false, true).getIntValue(), size.fromFirstOccurrenceOf ("x", false, true).getIntValue());

    juce::DocumentWindow window (plugin.getName(), juce::Colours::black, juce::DocumentWindow::closeButton);
    window.setUsingNativeTitleBar (true);
    window.setContentNonOwned (editor.get(), true);
    window.setTopLeftPosition (10, 30);
    window.setVisible (true);

    runMessageLoopFor (juce::roundToInt (options.number ("--wait", 1000.0)));

    const auto area = editor->getScreenBounds();
    const auto pixels = captureScreen (area.getX(), area.getY(), area.getWidth(), area.getHeight());
    window.clearContentComponent();

    if (pixels.empty())
        throw Failure { "The editor (" + area.toString() + ") does not fit on the screen, or the screen cannot be read" };

    juce::Image picture (juce::Image::RGB, area.getWidth(), area.getHeight(), false);

    for (int y = 0; y < area.getHeight(); ++y)
        for (int x = 0; x < area.getWidth(); ++x)
            picture.setPixelAt (x, y, juce::Colour (pixels[static_cast<size_t> (y * area.getWidth() + x)]));

    const auto file = fileFrom (options["--editor"]);
    file.deleteFile();
    juce::FileOutputStream stream (file);

    if (! stream.openedOk() || ! juce::PNGImageFormat().writeImageToStream (picture, stream))
        throw Failure { "Cannot write " + file.getFullPathName() };
}

//==============================================================================
void run (const Options& options)
{
    const auto rate = options.number ("--rate", 48000.0);
    const auto blockSize = juce::roundToInt (options.number ("--block", 512.0));

    if (rate <= 0.0 || blockSize <= 0)
        throw Failure { "The rate and the block size must be more than 0" };

    const auto bundle = fileFrom (options.words[0]);

    if (const auto folder = options["--folder"]; folder.isNotEmpty() && ! fileFrom (folder).setAsCurrentWorkingDirectory())
        throw Failure { "There is no folder " + folder };

    const auto plugin = load (bundle, rate, blockSize);

    if (const auto path = options["--load-state"]; path.isNotEmpty())
    {
        juce::MemoryBlock state;

        if (! fileFrom (path).loadFileAsData (state))
            throw Failure { "Cannot read " + path };

        plugin->setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    }

    for (int i = 1; i < options.words.size(); ++i)
        if (options.words[i] == "--set")
            setParameter (*plugin, options.words[i + 1]);

    if (options.has ("--render"))
        render (*plugin, options, rate, blockSize);

    if (options.has ("--editor"))
        photographEditor (*plugin, options);

    if (const auto path = options["--save-state"]; path.isNotEmpty())
    {
        juce::MemoryBlock state;
        plugin->getStateInformation (state);

        if (! fileFrom (path).replaceWithData (state.getData(), state.getSize()))
            throw Failure { "Cannot write " + path };
    }

    if (options.has ("--info"))
        std::cout << juce::JSON::toString (describe (*plugin, bundle)) << std::endl;
}
}

int main (int argc, char* argv[])
{
    const Options options { juce::StringArray (const_cast<const char**> (argv + 1), argc - 1) };

    if (options.words.isEmpty() || options.has ("--help"))
    {
        std::cout << usage;
        return options.words.isEmpty() ? 1 : 0;
    }

    const juce::ScopedJuceInitialiser_GUI framework;

    try
    {
        options.check();
        run (options);
        return 0;
    }
    catch (const Failure& failure)
    {
        std::cerr << failure.message << std::endl;
        return 1;
    }
}
