// SPDX-License-Identifier: AGPL-3.0-or-later
#include "Description.h"

#include "Options.h"

#include <pluginterfaces/base/funknown.h>
#include <pluginterfaces/base/ipluginbase.h>
#include <pluginterfaces/vst/ivstcomponent.h>

namespace
{
// Builds a tree of juce::var objects that describes a plug-in from two sources. The running
// instance supplies the name, buses, latency and parameters, while the classes come from the
// factory of the module's binary, which is opened a second time for this. A factory that is absent
// or too old ends the description with a Failure, whereas a single class that cannot be read is
// only left out. All texts are copied into juce::String on the way.
juce::String textOf (const Steinberg::char8* text)
{
    return juce::String::fromUTF8 (text);
}

juce::String textOf (const Steinberg::Vst::String128 text)
{
    // The text must end with a zero, as the array's length is lost when it is passed.
    return juce::String (juce::CharPointer_UTF16 (reinterpret_cast<const juce::CharPointer_UTF16::CharType*> (text)));
}

/** What the module's factory says of itself, which the framework's hosting keeps to itself. */
juce::var describeFactory (const juce::File& bundle)
{
    // Declared first so that it is closed last: the factory pointers below release their objects
    // through code in this library.
    juce::DynamicLibrary library;

    // The binary lies somewhere inside the bundle and shares its name. Files that do not open as a
    // library are passed over, and the first that does is used.
    for (const auto& binary : bundle.findChildFiles (juce::File::findFiles, true, bundle.getFileNameWithoutExtension() + ".*"))
        if (library.open (binary.getFullPathName()))
            break;

    using GetFactory = Steinberg::IPluginFactory* (*) ();
    // This is also null when no binary could be opened, so both cases end in the same Failure.
    const auto getFactory = reinterpret_cast<GetFactory> (library.getFunction ("GetPluginFactory"));

    if (getFactory == nullptr)
        throw Failure { "The module has no factory" };

    // owned() takes over the reference that the call returned without adding another, so it is
    // released exactly once.
    const auto firstVersion = Steinberg::owned (getFactory());
    // Only the second version of the interface gives subcategories, vendor and versions. The
    // pointer is null if the factory does not offer it.
    const Steinberg::FUnknownPtr<Steinberg::IPluginFactory2> factory (firstVersion);

    if (factory == nullptr)
        throw Failure { "The module's factory is too old" };

    juce::Array<juce::var> classes;

    for (int i = 0; i < factory->countClasses(); ++i)
    {
        Steinberg::PClassInfo2 info;

        if (factory->getClassInfo2 (i, &info) != Steinberg::kResultOk)
            continue;

        // The juce::var made from the entry below takes shared ownership of it, so it is not
        // deleted by hand.
        auto* entry = new juce::DynamicObject();
        entry->setProperty ("name", textOf (info.name));
        entry->setProperty ("category", textOf (info.category));
        entry->setProperty ("subCategories", textOf (info.subCategories));
        entry->setProperty ("vendor", textOf (info.vendor));
        entry->setProperty ("version", textOf (info.version));
        entry->setProperty ("sdkVersion", textOf (info.sdkVersion));
        // Sixteen bytes give 32 hexadecimal digits; the 0 means no spaces between groups.
        entry->setProperty ("id", juce::String::toHexString (info.cid, sizeof (info.cid), 0));
        classes.add (juce::var (entry));
    }

    return classes;
}

juce::var describeBuses (juce::AudioPluginInstance& plugin)
{
    // The instance has to be a hosted VST3 plug-in, as the buses are read from its component
    // directly.
    auto* component = plugin.getVST3Client()->getIComponentPtr();
    juce::Array<juce::var> buses;

    using namespace Steinberg::Vst;

    // The list holds audio inputs, audio outputs, event inputs and event outputs, in this order.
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
                // Tells whether the bus is meant to be on by default, not whether it is on now.
                entry->setProperty ("on", (info.flags & BusInfo::kDefaultActive) != 0);
                buses.add (juce::var (entry));
            }

    return buses;
}

} // namespace

juce::var describe (juce::AudioPluginInstance& plugin, const juce::File& bundle, bool withUnusedSlots)
{
    // Parameters are filtered, so a place in this list is not the plug-in's parameter index.
    juce::Array<juce::var> parameters;

    for (auto* parameter : plugin.getParameters())
    {
        // The wrapper stands in for MIDI controllers with some 2000 of these.
        if (! parameter->isAutomatable())
            continue;

        if (! withUnusedSlots && parameter->getName (128).startsWith ("(unused)"))
            continue;

        auto* entry = new juce::DynamicObject();
        entry->setProperty ("name", parameter->getName (128));
        // The value and the default are normalised from 0 to 1, while the text shows the value in
        // the plug-in's own form.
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
