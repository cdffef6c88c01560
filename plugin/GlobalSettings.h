// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"

#include <juce_data_structures/juce_data_structures.h>

#include <array>
#include <atomic>
#include <optional>

namespace halcyne
{

/** What the user prefers in every project.

    All instances of both editions share one file; keys that differ by edition have the edition's prefix. Every change
    is written at once, on top of what others have written meanwhile.
*/
class GlobalSettings
{
public:
    /** The user's own settings. The first call reads the file, later ones are quick. Any thread. */
    static GlobalSettings& instance (Edition);

    /** The folder of the user's application data in which that file lies. */
    static juce::File getMakerFolder();

    GlobalSettings (const juce::File&, Edition);

    //==============================================================================
    /** How many voices a synthesiser plays that has no limit of its own, 1..32. Any thread. */
    int getVoiceCap() const noexcept { return voiceCap.value; }
    void setVoiceCap (int voices) { change (voiceCap, voices); }

    /** Whether the backdrop is the animated nebula instead of pictures. */
    bool getBgSpace() const noexcept { return bgSpace.value != 0; }
    void setBgSpace (bool shown) { change (bgSpace, shown); }

    /** The set of backdrop pictures, 0..4. */
    int getBgPhotoSet() const noexcept { return bgPhotoSet.value; }
    void setBgPhotoSet (int set) { change (bgPhotoSet, set); }

    bool getModPanel() const noexcept { return modPanel.value != 0; }
    void setModPanel (bool shown) { change (modPanel, shown); }

    /** The metronome of the accompaniment. */
    bool getStarClick() const noexcept { return starClick.value != 0; }
    void setStarClick (bool on) { change (starClick, on); }

    /** The visualisers of the input, the output and the focused engine. */
    bool getVisIn() const noexcept { return visIn.value != 0; }
    void setVisIn (bool shown) { change (visIn, shown); }
    bool getVisOut() const noexcept { return visOut.value != 0; }
    void setVisOut (bool shown) { change (visOut, shown); }
    bool getVisXfm() const noexcept { return visXfm.value != 0; }
    void setVisXfm (bool shown) { change (visXfm, shown); }

    //==============================================================================
    juce::String getPresetAuthor() const;
    void setPresetAuthor (const juce::String&);

    /** The size that an editor had last, or the given one when none has been open yet. */
    juce::Point<int> getWindowSize (juce::Point<int> fallback) const;

    /** Remembers the size until saveWindowSize() writes it. */
    void setWindowSize (juce::Point<int> size);
    void saveWindowSize();

private:
    struct Setting
    {
        const char* key;
        int minimum, maximum;
        std::atomic<int> value;
    };

    class OpenFile;

    void migrateOldKeys (OpenFile&) const;
    void change (Setting&, int value);
    juce::String getKey (const Setting&) const;
    juce::String getWindowKey (const char* dimension) const;

    const juce::File path;
    const Edition edition;

    Setting voiceCap { "globalVoiceCap", 1, 32, 16 };
    Setting bgSpace { "globalBgSpace", 0, 1, 1 };
    Setting bgPhotoSet { "globalBgPhotoSet", 0, 4, 0 };
    Setting modPanel { "globalModPanel", 0, 1, 1 };
    Setting starClick { "globalStarClick", 0, 1, 0 };
    Setting visIn { "visIn", 0, 1, edition == Edition::effect };
    Setting visOut { "visOut", 0, 1, edition == Edition::effect };
    Setting visXfm { "visXfm", 0, 1, 1 };
    const std::array<Setting*, 8> settings { &voiceCap, &bgSpace, &bgPhotoSet, &modPanel, &starClick, &visIn, &visOut, &visXfm };

    std::optional<juce::Point<int>> windowSize;
    bool windowSizeUnsaved = false;

    JUCE_DECLARE_NON_COPYABLE (GlobalSettings)
};

} // namespace halcyne
