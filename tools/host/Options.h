// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

/** Ends the program with this message. */
struct Failure
{
    juce::String message;
};

/** The command line: a module and options, most of which have a value after them. */
class Options
{
public:
    /** Throws for an option that is unknown or lacks its value. */
    explicit Options (const juce::StringArray& words);

    bool has (const juce::String& name) const { return values.contains (name); }

    /** The value; empty without the option. */
    juce::String operator[] (const juce::String& name) const { return getAll (name)[0]; }
    juce::StringArray getAll (const juce::String& name) const { return has (name) ? values.at (name) : juce::StringArray(); }

    /** Throws unless it is more than 0. */
    double number (const juce::String& name, double otherwise) const;

    juce::File getModule() const { return module; }

    static const char* const usage;

private:
    juce::File module;
    std::map<juce::String, juce::StringArray> values;
};

inline juce::File fileFrom (const juce::String& path)
{
    return juce::File::getCurrentWorkingDirectory().getChildFile (path);
}
