// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetDocument.h"

#include "state/PresetCatalogue.h"
#include "state/PresetContainer.h"
#include "state/StateFormat.h"
#include "state/TextParsing.h"

namespace halcyne
{

// Parses a preset's text once and answers the queries from the resulting XML tree. The root is
// either a description with the patch as its child or, in the older form, the patch itself;
// getState hides the difference. When parsing fails the root is null: hasDescription, getState and
// getTopology allow for that, while getRoot and the getters of name, author and tags dereference
// it, so check isValid first.
PresetDocument::PresetDocument (const juce::String& xml, juce::String* error) : root (parseXmlText (xml, error)) {}

PresetDocument PresetDocument::read (const juce::File& file)
{
    juce::String xml;
    return PresetDocument (readPresetFile (file, xml) ? xml : juce::String());
}

bool PresetDocument::hasDescription() const
{
    return isValid() && root->hasTagName (stateFormat::presetRoot);
}

// The element belongs to this document and must not be used after it.
juce::XmlElement* PresetDocument::getState() const
{
    if (! isValid())
        return nullptr;

    if (hasDescription())
        return root->getChildByName (stateFormat::root);

    return root->hasTagName (stateFormat::root) ? root.get() : nullptr;
}

juce::var PresetDocument::getTopology() const
{
    const auto* state = getState();
    const auto* topology = state != nullptr ? state->getChildByName (stateFormat::topology) : nullptr;
    return topology != nullptr ? parseJsonText (topology->getStringAttribute (stateFormat::json)) : juce::var();
}

juce::String PresetDocument::getName (const juce::File& file) const
{
    return root->getStringAttribute ("name", file.getFileNameWithoutExtension());
}

juce::String PresetDocument::getAuthor() const
{
    return root->getStringAttribute ("author", defaultPresetAuthor);
}

juce::StringArray PresetDocument::getTags() const
{
    // Empty pieces are dropped: "pad, warm,," gives "pad" and "warm".
    auto tags = juce::StringArray::fromTokens (root->getStringAttribute ("tags"), ",", {});
    tags.trim();
    tags.removeEmptyStrings();
    return tags;
}

} // namespace halcyne
