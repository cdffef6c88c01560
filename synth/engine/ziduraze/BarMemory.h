// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/Harmony.h"

namespace halcyne::ziduraze
{

/** What the player played in one bar, or on average in several. */
struct ZidurazeBarStats
{
    PitchWeights pitchWeights {};
    double meanPitch = 60.0, noteCount = 0.0, meanVelocity = 0.0;
    std::array<double, 8> onsetSlots {}; // notes in each eighth of the bar
};

/** The last 64 bars of the playing, and what follows from them: the pitches in use, the loop of chords, the form. */
class BarMemory
{
public:
    /** For spans of 1, 2, 4, 8, 16 and 32 bars: how alike the last two are, 0..1, or -1 while there are not yet two. */
    using FormMeters = std::array<float, 6>;
    static constexpr FormMeters noForm { -1.0f, -1.0f, -1.0f, -1.0f, -1.0f, -1.0f };

    /** The place is a share of the bar. A note that begins a chord or stands alone says more of the harmony. */
    void addNote (int note, float velocity, double place, bool beginsOnset) noexcept;
    void closeBar (Key) noexcept;

    /** The share that each pitch class has had in the last 16 bars, if anything was played in them. */
    const std::optional<PitchWeights>& getStyleProfile() const noexcept { return styleProfile; }

    /** It has no bars until the player has repeated some chords, and is then kept until another one is heard. */
    const Progression& getLoop() const noexcept { return loop; }

    const FormMeters& getFormMeters() const noexcept { return formMeters; }

    /** How much the long spans repeat; 1 while that is not known. */
    double formStability() const noexcept;

private:
    static constexpr int maxBars = 64;

    const ZidurazeBarStats& barAgo (int age) const noexcept { return barHistory[(size_t) wrap (newestBar - age, maxBars)]; }
    ZidurazeBarStats aggregateBars (int newest, int oldest) const noexcept;
    void updateStyleProfile() noexcept;
    void addChord (ZidurazeChord) noexcept;
    void detectHarmonicLoop() noexcept;

    ZidurazeBarStats currentBar;
    PitchWeights barOnsetWeights {};

    std::array<ZidurazeBarStats, maxBars> barHistory;
    int newestBar = 0, barsRecorded = 0;

    std::array<ZidurazeChord, 2 * Progression::maxBars> chordHistory; // the newest comes last
    int chordHistoryCount = 0, barsWithoutChord = 0;

    std::optional<PitchWeights> styleProfile;
    Progression loop;
    FormMeters formMeters = noForm;
};

} // namespace halcyne::ziduraze
