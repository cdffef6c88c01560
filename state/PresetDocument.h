// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** The text of a preset file: a description around one saved patch, without its audio. */
class PresetDocument
{
public:
    /** Parses the text. Files of some older versions hold the bare patch; they have no description. */
    explicit PresetDocument (const juce::String& xml, juce::String* error = nullptr);

    /** Reads a file's text; nothing of its audio. */
    static PresetDocument read (const juce::File&);

    bool isValid() const noexcept { return root != nullptr; }
    bool hasDescription() const;

    /** The part that describes the preset. The document must be valid. */
    const juce::XmlElement& getRoot() const noexcept { return *root; }

    /** The saved patch, or nullptr. */
    juce::XmlElement* getState() const;

    /** The layers of the saved patch; void when there are none that can be read. */
    juce::var getTopology() const;

    juce::String getName (const juce::File&) const;
    juce::String getAuthor() const;
    juce::StringArray getTags() const;

private:
    std::unique_ptr<juce::XmlElement> root;
};

} // namespace halcyne
