// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/EmbeddedAudio.h"

#include "plugin/parameters/HostParameters.h"
#include "state/PresetLibrary.h"

namespace halcyne
{

namespace
{
// Moves audio between a patch's members, where it stands as Base64 text, and binary chunks that
// are kept by name. Both directions visit the same members through forEachAudioMember(), which
// derives a chunk's name from the place of its object. On the way out the member gives way to a
// reference holding that name; on the way back the stored name finds the chunk, wherever the
// object stands by then. The two readEmbeddedAudio() functions go the way back for a single engine
// or layer, with the chunks of a preset file.
constexpr int numOscillators = 3;
constexpr int mostEnginesWithAudio = 2 * maxEnginesPerLayer; // those of unknown types leave their places to later ones
constexpr const char* sampleAudio = "sampleAudio";
constexpr const char* impulseAudio = "irAudio";

juce::String referenceTo (const juce::String& member)
{
    return member + "Ref";
}

juce::StringArray layerAudioMembers()
{
    juce::StringArray members { "sourceSampleAudio" };

    // The oscillators count from 1 in the names, as in "sourceSynthGrainAudio1", whereas layers
    // and engines count from 0 in the chunks' names.
    for (const auto* stem : { "sourceSynthGrainAudio", "sourceSynthWaveTableAudio" })
        for (int i = 1; i <= numOscillators; ++i)
            members.add (stem + juce::String (i));

    return members;
}

/** Calls the function with the objects of a list and their places in it, but with no more than a patch takes: any number
    of them could ask for a copy of the same large chunk. */
template <typename Function>
void forFirstObjects (const juce::var& list, int limit, Function&& function)
{
    for (int i = 0; i < list.size() && limit > 0; ++i)
    {
        // An entry that is no object uses up none of the limit but still counts as a place: in a
        // list of null and one engine, the engine has place 1.
        if (list[i].getDynamicObject() != nullptr)
        {
            function (list[i], i);
            --limit;
        }
    }
}

/** Calls the function with every object that may hold audio, the member's name and the name of its chunk. */
template <typename Function>
void forEachAudioMember (const juce::var& topology, Function&& function)
{
    static const auto layerMembers = layerAudioMembers();

    const auto visit = [&] (const juce::var& object, const juce::String& member, const juce::String& chunkPrefix) {
        // A missing "customState" arrives here as a void var, which has no object, and is passed
        // over.
        if (auto* members = object.getDynamicObject())
            function (*members, member, chunkPrefix + "." + member);
    };

    const auto visitLayer = [&] (const juce::var& layer, int i) {
        const auto visitEngine = [&] (const juce::var& engine, int e) {
            // The second engine of the first layer gets "L0E1.sampleAudio" and "L0E1.irAudio".
            const auto prefix = "L" + juce::String (i) + "E" + juce::String (e);
            visit (engine, sampleAudio, prefix);
            visit (engine["customState"], impulseAudio, prefix);
        };

        for (const auto& member : layerMembers)
            visit (layer, member, "L" + juce::String (i));

        forFirstObjects (layer["engines"], mostEnginesWithAudio, visitEngine);
    };

    forFirstObjects (topology["layers"], maxLayers, visitLayer);
}

const juce::MemoryBlock* findBlob (const PresetBlobs& blobs, const juce::String& name)
{
    // An empty chunk counts as missing. The pointer leads into the map and is good only as long as
    // the map lives.
    const auto found = blobs.find (name);
    return found != blobs.end() && ! found->second.isEmpty() ? &found->second : nullptr;
}

void moveAudioBack (juce::DynamicObject& object, const juce::String& member, const PresetBlobs& blobs)
{
    const auto reference = referenceTo (member);

    // Audio that still stands in the text itself has no reference and stays untouched.
    if (! object.hasProperty (reference))
        return;

    if (const auto* blob = findBlob (blobs, object.getProperty (reference).toString()))
        object.setProperty (member, juce::Base64::toBase64 (blob->getData(), blob->getSize()));

    // The reference goes even if its chunk wasn't found; the member is then simply not set.
    object.removeProperty (reference);
}
} // namespace

//==============================================================================
void moveAudioIntoBlobs (const juce::var& topology, PresetBlobs& blobs)
{
    forEachAudioMember (topology,
                        [&] (juce::DynamicObject& object, const juce::String& member, const juce::String& chunkName) {
                            const auto text = object.getProperty (member).toString();
                            object.removeProperty (member);

                            if (text.isEmpty())
                                return;

                            juce::MemoryOutputStream bytes;

                            // Text that can't be decoded yields no chunk, yet the reference is
                            // written all the same; moveAudioBack() later drops it. try_emplace()
                            // keeps a chunk that already has this name.
                            if (juce::Base64::convertFromBase64 (bytes, text))
                                blobs.try_emplace (chunkName, bytes.getMemoryBlock());

                            object.setProperty (referenceTo (member), chunkName);
                        });
}

void moveAudioOutOfBlobs (const juce::var& topology, const PresetBlobs& blobs)
{
    forEachAudioMember (topology,
                        [&] (juce::DynamicObject& object, const juce::String& member, const juce::String&) {
                            moveAudioBack (object, member, blobs);
                        });
}

void readEmbeddedAudio (PresetLibraryEntry& entry)
{
    const bool hasImpulse = entry.customState.hasProperty (referenceTo (impulseAudio));

    // Saves opening the preset's file when the engine refers to no audio.
    if (entry.sampleAudioReference.isEmpty() && ! hasImpulse)
        return;

    const auto blobs = readPresetContainer (entry.file).blobs;

    if (const auto* blob = findBlob (blobs, entry.sampleAudioReference))
        entry.sampleAudio = juce::Base64::toBase64 (blob->getData(), blob->getSize());

    if (hasImpulse)
    {
        // Copies of a var share their object, so the engine gets one of its own before it is
        // changed. hasImpulse has shown that there is an object.
        entry.customState = entry.customState.clone();
        moveAudioBack (*entry.customState.getDynamicObject(), impulseAudio, blobs);
    }
}

void readEmbeddedAudio (const juce::var& layer, const juce::File& preset)
{
    const juce::DynamicObject::Ptr topology = new juce::DynamicObject();
    // The walk starts at "layers", hence the wrapping. The list shares the layer's object, so the
    // caller's layer receives the audio.
    topology->setProperty ("layers", juce::Array<juce::var> { layer });
    moveAudioOutOfBlobs (topology.get(), readPresetContainer (preset).blobs);
}

} // namespace halcyne
