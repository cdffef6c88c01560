// SPDX-License-Identifier: AGPL-3.0-or-later
#include "PatchText.h"

#include "Options.h"
#include "plugin/audio/AudioText.h"
#include "plugin/patch/EngineTopology.h"
#include "plugin/transformer/TransformerCatalogue.h"
#include "state/PoolPlaces.h"
#include "state/StateFormat.h"
#include "state/TextParsing.h"

using namespace halcyne;

namespace
{
// clang-format off
const std::map<juce::String, SourceType> sources { { "input", SourceType::pluginInput }, { "sidechain", SourceType::sidechain },
                                                   { "synth", SourceType::synthesiser }, { "particles", SourceType::particles },
                                                   { "noise", SourceType::noise },       { "sample", SourceType::sample },
                                                   { "layer", SourceType::layerOutput } };
// clang-format on

/** The plug-in's own state, taken out of what the framework's hosting wraps around it. */
class SavedState
{
public:
    // Unwraps the state in two steps: the host's binary XML has a child with the plug-in's own
    // state as Base64 text, and that decodes to binary XML once more. Both trees are kept, because
    // restoreInto puts the changed state back into the same wrapper.
    explicit SavedState (juce::AudioPluginInstance& plugin)
    {
        juce::MemoryBlock bytes;
        plugin.getStateInformation (bytes);
        wrapper = juce::AudioProcessor::getXmlFromBinary (bytes.getData(), (int) bytes.getSize());
        bytes.fromBase64Encoding (wrapper->getChildElementAllSubText (component, {}));
        state = juce::AudioProcessor::getXmlFromBinary (bytes.getData(), (int) bytes.getSize());

        if (state == nullptr || state->getChildByName (stateFormat::topology) == nullptr)
            throw Failure { "This plug-in has no layers" };
    }

    // Parses the JSON anew on each call, so changes to the result reach the state only through
    // setLayers.
    juce::var getLayers() const
    {
        return parseJsonText (state->getChildByName (stateFormat::topology)->getStringAttribute (stateFormat::json))["layers"];
    }

    /** False for a source whose parameters found no place in the pool. */
    bool hasRoomForSource (int layer) const
    {
        const auto type = (SourceType) (int) getLayers()[layer]["source"];
        // Only these kinds of source have parameters that need a place. For the others the answer
        // is true without a look at the pool.
        const bool hasParameters = type == SourceType::sample || type == SourceType::noise || type == SourceType::synthesiser
                                   || type == SourceType::particles;
        return ! hasParameters || state->getChildByName (PoolPlaces::elementType)->hasAttribute (PoolPlaces::sourceKey (layer));
    }

    // Replaces the whole topology with an object that has nothing but "layers"; other properties
    // it may have had are dropped.
    void setLayers (const juce::Array<juce::var>& layers)
    {
        const auto topology = juce::JSONUtils::makeObject ({ { "layers", layers } });
        state->getChildByName (stateFormat::topology)->setAttribute (stateFormat::json, juce::JSON::toString (topology, true));
    }

    // Reverses the steps of the constructor. The wrapper loses all its children first, so the
    // plug-in's own state is the only one handed back.
    void restoreInto (juce::AudioPluginInstance& plugin)
    {
        juce::MemoryBlock bytes;
        juce::AudioProcessor::copyXmlToBinary (*state, bytes);
        wrapper->deleteAllChildElements();
        wrapper->createNewChildElement (component)->addTextElement (bytes.toBase64Encoding());
        juce::AudioProcessor::copyXmlToBinary (*wrapper, bytes);
        plugin.setStateInformation (bytes.getData(), (int) bytes.getSize());
    }

private:
    // Must be the element name that JUCE's VST3 hosting gives the component's state, as it is used
    // both to find the text and to write it.
    static constexpr const char* component = "IComponent";
    std::unique_ptr<juce::XmlElement> wrapper, state;
};

/** A word of the text, and what follows its "=". */
struct Word
{
    // Splits at the first "=", so a file name may contain one: "sample=a=b.wav" gives "sample" and
    // "a=b.wav". Without "=" the value is empty.
    explicit Word (const juce::String& text)
        : name (text.upToFirstOccurrenceOf ("=", false, false).trim()), value (text.fromFirstOccurrenceOf ("=", false, false).trim())
    {
    }

    // Layers count from 1 in the text and from 0 in the state, so "layer=2" gives 1. A value that
    // is not a number reads as 0, becomes -1 and is refused.
    int getLayerIndex() const
    {
        if (! juce::isPositiveAndBelow (value.getIntValue() - 1, maxLayers))
            throw Failure { value.quoted() + " is not the number of a layer, in " + name.quoted() };

        return value.getIntValue() - 1;
    }

    juce::String name, value;
};

juce::String listEngines()
{
    juce::String list;

    for (const auto& type : transformerCatalogue)
        list << "\n  " << juce::String (type.id).paddedRight (' ', 18) << type.name;

    return list;
}

juce::var makeEngine (const Word& word)
{
    if (findTransformerType (word.name) == nullptr)
        throw Failure { "There is no engine " + word.name.quoted() + ". These are:" + listEngines() };

    // A value other than the two words is taken for a layer's number: "vocoder=1" gives
    // layerOutput with layer index 0, while "vocoder=x" fails in getLayerIndex. Without a value
    // the index is -1.
    const auto modifier = word.value.isEmpty()        ? ModifierType::none
                          : word.value == "input"     ? ModifierType::pluginInput
                          : word.value == "sidechain" ? ModifierType::sidechain
                                                      : ModifierType::layerOutput;
    constexpr double asInTheEditor = 0.5;

    return juce::JSONUtils::makeObject ({ { "type", word.name },
                                          { "mix", asInTheEditor },
                                          { "level", asInTheEditor },
                                          { "modifierSource", (int) modifier },
                                          { "modifierSourceLayer", modifier == ModifierType::layerOutput ? word.getLayerIndex() : -1 } });
}

void embedSample (const juce::File& file, juce::DynamicObject& layer)
{
    auto loaded = readAudioFile (file);
    // Only the audio is moved out, so the rate and the error text can still be read. A failed read
    // is noticed by the null that comes back from here.
    const auto text = AudioText::encode (std::move (loaded.audio), loaded.sampleRate);

    if (text == nullptr)
        throw Failure { "Cannot read audio from " + file.getFullPathName() + ": " + loaded.error };

    // The audio itself goes into the layer as text, and the file name is stored without its
    // folder.
    layer.setProperty ("sourceSampleFileName", file.getFileName());
    layer.setProperty ("sourceSampleAudio", text->text());
}

/** A source of the same kind as the plug-in's first starts like that one. */
juce::var makeSource (const Word& word, const juce::var& firstLayer)
{
    // Throws for a name that is not in the table, so makeLayer looks the word up before it calls
    // this.
    const auto type = sources.at (word.name);
    // The clone is deep, which matters because a var shares its object when copied: the properties
    // set below would otherwise change the first layer for the layers made after this one.
    const auto layer = firstLayer["source"] == juce::var ((int) type)
                           ? firstLayer.clone()
                           : juce::JSONUtils::makeObject ({ { "source", (int) type } });

    if (type == SourceType::layerOutput)
        layer.getDynamicObject()->setProperty ("sourceLayer", word.getLayerIndex());

    // A bare "sample" skips this and keeps what the cloned layer had, if the first layer was a
    // sample too.
    if (type == SourceType::sample && word.value.isNotEmpty())
        embedSample (fileFrom (word.value), *layer.getDynamicObject());

    return layer;
}

juce::var makeLayer (const juce::String& text, const juce::var& firstLayer)
{
    auto words = juce::StringArray::fromTokens (text, ",", {});
    words.removeEmptyStrings();

    // The first word is a source only if the table knows it; otherwise it is already an engine.
    // "synth,phaser" makes a synth source with one engine, while "lpf,chorus" keeps the first
    // layer's source and gets two.
    const bool namesSource = sources.contains (Word (words[0]).name);
    const auto layer = namesSource ? makeSource (Word (words[0]), firstLayer) : firstLayer.clone();
    juce::Array<juce::var> engines;

    for (int i = namesSource ? 1 : 0; i < words.size(); ++i)
        engines.add (makeEngine (Word (words[i])));

    // Overwrites the engines that came along with a clone of the first layer.
    layer.getDynamicObject()->setProperty ("engines", engines);
    return layer;
}
} // namespace

void applyPatchText (juce::AudioPluginInstance& plugin, const juce::String& text)
{
    SavedState state (plugin);
    // Taken before the layers are replaced, as it is the model for each new one.
    const auto firstLayer = state.getLayers()[0];
    juce::Array<juce::var> layers;

    for (const auto& layer : juce::StringArray::fromTokens (text, ";", {}))
        layers.add (makeLayer (layer, firstLayer));

    state.setLayers (layers);
    state.restoreInto (plugin);

    // The plug-in leaves out what it has no room for.
    const SavedState restored (plugin);
    // Read back from the plug-in, because the state above still says what was asked for, not what
    // was accepted.
    const auto taken = restored.getLayers();

    // The size test must come first, as the index is valid only inside the array. If two engines
    // were asked for and one was kept, the counts differ and the layer is reported by its number
    // in the text.
    for (int i = 0; i < layers.size(); ++i)
        if (i >= taken.size() || taken[i]["engines"].size() != layers[i]["engines"].size() || ! restored.hasRoomForSource (i))
            throw Failure { "The plug-in could not make all of layer " + juce::String (i + 1) };
}
