// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/SavedWaveTable.h"

#include "plugin/WholeFile.h"
#include "synth/engine/material/OscillatorNames.h"
#include "synth/sources/wavetables/NoteNames.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"

#include <mutex>

namespace halcyne
{

namespace
{
constexpr auto namesKey = "sourceSynthWaveTables";

juce::Identifier audioKeyOf (int osc) { return "sourceSynthWaveTableAudio" + juce::String (osc + 1); }

/** "Pads/Air.wav", then "Pads/Air(2).wav" and on, whatever number it has now. */
juce::String withNumber (const juce::String& name, int number)
{
    const auto folder = name.substring (0, name.lastIndexOfChar ('/') + 1), given = givenNameOf (name);
    const auto ending = (number > 1 ? "(" + juce::String (number) + ")" : juce::String()) + ".wav";
    return folder + shortenFileName (number > 1 ? given : given.trimEnd(), ending) + ending;
}

juce::File getFile (WaveTableLibrary& library, const juce::String& name)
{
    const auto entry = library.getEntry (library.indexOf (name));
    return entry.has_value() ? entry->file : library.getUserFile (name);
}

/** False also while somebody plays an older version of the file, which is what they are going to save. */
bool isPlaceOf (const WaveTableAudio& audio, const juce::String& name, WaveTableLibrary& library)
{
    const auto file = getFile (library, name);

    if (! audio.isIn (file))
        return false;

    const auto played = WaveTableAudio::read (file, library.getBuiltVersion (library.indexOf (name)));
    return played != nullptr && played->text() == audio.text();
}

/** The name of a file that holds this table, or else a free one. */
juce::String findPlace (const SavedWaveTable& table, WaveTableLibrary& library)
{
    if (isPlaceOf (*table.audio, table.name, library))
        return table.name;

    for (int number = 1;; ++number)
    {
        const auto name = withNumber (table.name, number);

        if (isPlaceOf (*table.audio, name, library))
            return name;

        if (! getFile (library, name).exists())
            return getFile (library, table.name).exists() ? name : table.name;
    }
}

/** What is built may be of an older version of the file. */
void bringUpToDate (WaveTableLibrary& library, int index)
{
    if (library.getMipSet (index) != nullptr)
        library.buildTable (index);
}

/** While it lives, no other instance looks for a free name, in this process or in another. */
class NameSearch
{
public:
    ~NameSearch()
    {
        if (isLocked)
            others.exit();
    }

private:
    static constexpr int timeoutMilliseconds = 2000;

    static std::mutex& getMutex()
    {
        static std::mutex mutex;
        return mutex;
    }

    const std::lock_guard<std::mutex> held { getMutex() };
    juce::InterProcessLock others { "BrontexHalcyneWaveTables" };
    const bool isLocked = others.enter (timeoutMilliseconds);
};
} // namespace

int SavedWaveTable::settleIn (WaveTableLibrary& library)
{
    const int listed = library.indexOf (name);
    const auto entry = library.getEntry (listed);
    const auto played = library.getBuiltVersion (listed);

    if (audio == nullptr)
    {
        if (entry.has_value() && entry->isUser)
            audio = WaveTableAudio::read (entry->file, played);

        if (audio != nullptr && ! audio->wasIn (entry->file, played))
            bringUpToDate (library, listed);

        return listed;
    }

    if (entry.has_value() && audio->wasIn (entry->file, played))
        return listed; // it plays, whatever has become of its file

    const NameSearch search;
    const auto place = findPlace (*this, library);

    if (! audio->isIn (getFile (library, place)) && ! audio->writeTo (library.getUserFile (place)))
        return -1;

    name = place;
    const int index = library.indexOf (name);
    bringUpToDate (library, index);
    return index;
}

SavedWaveTables readWaveTables (const juce::var& layer)
{
    SavedWaveTables tables;

    for (int osc = 0; osc < numSynthOscillators; ++osc)
        tables[(size_t) osc] = { readOscillatorName (layer, namesKey, osc), WaveTableAudio::of (layer[audioKeyOf (osc)].toString()) };

    return tables;
}

void writeWaveTables (juce::DynamicObject& layer, const SavedWaveTables& tables)
{
    writeOscillatorNames (layer, namesKey, [&] (int osc) { return tables[(size_t) osc].name; });

    for (int osc = 0; osc < numSynthOscillators; ++osc)
        if (const auto& audio = tables[(size_t) osc].audio; audio != nullptr)
            layer.setProperty (audioKeyOf (osc), audio->text());
}

} // namespace halcyne
