// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class EditorAlerts;

/** Small text files that the user keeps beside the presets and knows by their names: sequences, Ziduraze's subjects. */
class NamedFiles
{
public:
    struct Kind
    {
        const char* extension; // ".seq"
        const char* noun;      // "Sequence", as titles have it
        const char* prompt;    // what the dialog for saving asks
    };

    /** Takes a file's text, which is never blank. False when it can make nothing of it, and has changed nothing. */
    using Loader = std::function<bool (const juce::String& text)>;

    NamedFiles (EditorAlerts& a, const juce::File& user, const juce::File& common) : alerts (a), userFolder (user), commonFolder (common) {}

    /** Those of both folders, by title. */
    juce::Array<juce::File> find (const Kind&) const;

    /** Lists them at a key of the page, given in the page's coordinates. Nothing is loaded once the page has gone. */
    void showMenu (const Kind&, juce::Component& page, juce::Rectangle<int> key, Loader);

    /** Tells the user of a file that can't be read or that the loader refuses. */
    void load (const Kind&, const juce::File&, const Loader&);

    /** Asks for a name, and saves. */
    void showSaveDialog (const Kind&, const juce::String& text);

    /** Writes into the user's folder, with CR LF between lines. Asks before it overwrites, and tells of a failure. */
    void save (const Kind&, const juce::String& typedName, const juce::String& text);

private:
    void write (const Kind&, const juce::File&, const juce::String& text);

    EditorAlerts& alerts;
    const juce::File userFolder, commonFolder;

    JUCE_DECLARE_NON_COPYABLE (NamedFiles)
};

} // namespace halcyne
