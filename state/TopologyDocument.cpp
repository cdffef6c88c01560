// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/TopologyDocument.h"

#include "modulation/ModulationRoute.h"
#include "state/StateFormat.h"
#include "state/TextParsing.h"

namespace halcyne
{

namespace
{
// Moves the layers of a patch between JSON text, as files hold them, and the object that the
// program works with. Reading checks a saved element and leaves the layers in the tree as an
// object; writing turns them back into text before the tree becomes XML. Long audio takes a way
// around the JSON writer: it is cut from a copy, a placeholder is written for it, and the audio is
// put back into the finished text.
constexpr int decimalPlaces = 15;
constexpr size_t longText = 4096;

bool isEmbeddedAudio (const juce::var& value)
{
    const auto text = value.isString() ? value.toString() : juce::String();
    const auto* characters = text.toRawUTF8();
    const auto size = text.getNumBytesAsUTF8();

    // None of these characters needs escaping in JSON, so writeJson can insert such a text as it
    // is. A quote or a backslash would break the result.
    return size > longText
           && std::all_of (characters,
                           characters + size,
                           [] (char c) { return std::isalnum ((unsigned char) c) != 0 || c == '+' || c == '/' || c == '='; });
}

/** Puts the placeholder in place of each audio and returns the audio in order. */
void cutAudio (juce::var& value, const juce::String& placeholder, juce::StringArray& audio)
{
    if (auto* object = value.getDynamicObject())
    {
        // Goes through the members in their stored order, because writeJson matches audio to
        // placeholders by order alone. The pointer lets the value be replaced in its object.
        for (int i = 0; i < object->getProperties().size(); ++i)
            cutAudio (*object->getProperties().getVarPointerAt (i), placeholder, audio);
    }
    else if (auto* array = value.getArray())
    {
        for (auto& item : *array)
            cutAudio (item, placeholder, audio);
    }
    else if (isEmbeddedAudio (value))
    {
        audio.add (value);
        value = placeholder;
    }
}

/** The framework writes texts letter by letter, which takes seconds for a long sample. */
juce::String writeJson (const juce::var& topology, juce::JSON::Spacing spacing)
{
    // A plain copy of a var shares its objects, so cutting would take the audio out of the
    // caller's patch.
    auto copy = topology.clone();
    juce::StringArray audio;
    const auto placeholder = juce::Uuid().toString(); // any fixed text could also be in a file's name
    cutAudio (copy, placeholder, audio);

    const auto format = juce::JSON::FormatOptions().withSpacing (spacing).withMaxDecimalPlaces (decimalPlaces);
    const auto text = juce::JSON::toString (copy, format);
    juce::MemoryOutputStream out;
    int position = 0;

    for (const auto& piece : audio)
    {
        // Searches on from the last find. A placeholder of 32 characters found at 100 makes the
        // next search start at 132; the quotes around it stay in the text.
        const int next = text.indexOf (position, placeholder);
        out << text.substring (position, next) << piece;
        position = next + placeholder.length();
    }

    out << text.substring (position);
    return out.toUTF8();
}
} // namespace

juce::var readTopology (const juce::ValueTree& state)
{
    // A missing child or property gives a void value, which passes through to the void result.
    const auto saved = state.getChildWithName (stateFormat::topology)[stateFormat::json];
    const auto topology = saved.isString() ? parseJsonText (saved) : saved;
    return topology["layers"].isArray() ? topology : juce::var();
}

juce::Result readSavedPatch (const juce::XmlElement& element, juce::ValueTree& state)
{
    const auto* layers = element.getChildByName (stateFormat::topology);
    const auto* routing = element.getChildByName (stateFormat::routing);

    if (routing != nullptr && routing->getNumChildElements() > maxRoutes)
        return juce::Result::fail ("It has more than " + juce::String (maxRoutes) + " modulation routes.");

    // Starts as damaged for an element without layers or with another tag; the parser replaces it
    // when it has a reason of its own.
    juce::String error (stateFormat::damaged);
    const auto topology = layers != nullptr ? parseJsonText (layers->getStringAttribute (stateFormat::json), &error) : juce::var();

    if (! element.hasTagName (stateFormat::root) || ! topology["layers"].isArray())
        return juce::Result::fail (error);

    // The caller's tree is replaced only after all checks, so a refused patch leaves it as it was.
    // The parsed layers then take the place of the text, which spares later readers the parsing.
    state = juce::ValueTree::fromXml (element);
    setTopology (state, topology);
    return juce::Result::ok();
}

void setTopology (juce::ValueTree& state, const juce::var& topology)
{
    state.getOrCreateChildWithName (stateFormat::topology, nullptr).setProperty (stateFormat::json, topology, nullptr);
}

void writeTopologyAsText (juce::ValueTree& state, juce::JSON::Spacing spacing)
{
    setTopology (state, writeJson (readTopology (state), spacing));
}

} // namespace halcyne
