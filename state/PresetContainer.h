// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <map>

namespace halcyne
{

/** The audio of a preset: named chunks of bytes beside its text. */
using PresetBlobs = std::map<juce::String, juce::MemoryBlock>;

/** A preset file, read whole: an XML text and the chunks that it refers to. */
struct PresetContainer
{
    bool ok = false;
    bool plainText = false; // from a version whose presets were bare XML
    juce::String xml {};
    PresetBlobs blobs {};
};

/** Nothing of the result is of use when it is not ok. */
PresetContainer readPresetContainer (const juce::File&);

/** Reads the text only, however large the audio behind it is. */
bool readPresetFile (const juce::File&, juce::String& xml);

/** Replaces the file at once or leaves it as it was. False also for what the reader would refuse; the error then says so. */
bool writePresetContainer (const juce::File&, const juce::String& xml, const PresetBlobs&, juce::String* error = nullptr);

} // namespace halcyne
