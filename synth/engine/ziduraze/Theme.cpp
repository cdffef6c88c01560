// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/Theme.h"

#include <bit>
#include <bitset>
#include <charconv>

namespace halcyne::ziduraze
{

namespace
{
constexpr double shortestTheme = 0.5, longestTheme = 264.0; // eight bars of 33 beats

/** The shortest plain decimal that reads back the same, whatever the locale. */
template <typename Number>
juce::String textOf (Number number)
{
    char text[400]; // the smallest double has 324 decimals
    // std::to_chars writes no closing zero, so the length is passed along. The number keeps its
    // own type: a float of 0.8 gives 0.8, while widened to double it would give 0.800000011920929.
    return { text, (size_t) (std::to_chars (text, std::end (text), number, std::chars_format::fixed).ptr - text) };
}

std::optional<ZidurazeNote> readNote (const juce::String& token)
{
    const auto fields = juce::StringArray::fromTokens (token, ",", {});
    // Reading before counting is fine, since a juce::StringArray gives an empty string for an
    // index beyond its end.
    const std::array numbers {
        fields[0].getDoubleValue(), fields[1].getDoubleValue(), fields[2].getDoubleValue(), fields[3].getDoubleValue()
    };

    if (fields.size() != 4 || ! std::ranges::all_of (numbers, [] (double number) { return std::isfinite (number); }))
        return {};

    // Values are checked for being finite and then clamped before the cast, as converting a double
    // outside the range of int is undefined. A pitch of 60.9 becomes 60.
    return ZidurazeNote { std::clamp (numbers[0], 0.0, longestTheme),
                          std::clamp (numbers[1], shortestNote, longestTheme),
                          (int) std::clamp (numbers[2], 0.0, 127.0),
                          validVelocity (numbers[3]) };
}

class Median
{
public:
    void add (double value) noexcept { values[count++] = value; }

    std::optional<double> get() noexcept
    {
        if (count == 0)
            return {};

        // This reorders the values, which is harmless since only the middle one is wanted. With an
        // even count it is the upper of the two: 1, 2, 3, 4 gives 3.
        std::nth_element (values.data(), values.data() + count / 2, values.data() + count);
        return values[count / 2];
    }

private:
    std::array<double, NoteList::capacity> values {};
    size_t count = 0;
};
} // namespace

Theme Theme::fromPlaying (NoteList played, const Bars& bars, double grid, int leastBars, std::uint32_t seed) noexcept
{
    played.sortByTime();
    // There must be at least one note. The first onset is snapped before its bar is looked up, so
    // on a grid of 0.25 a note at 7.95 counts as 8 and belongs to a bar that begins there.
    const double start = bars.lineBefore (bars.origin + snapToGrid (played[0].time - bars.origin, grid) + barLead);
    double end = 0.0;

    for (auto& note : played)
    {
        note.time = std::max (0.0, snapToGrid (note.time - start, grid)); // in this order never -0
        note.length = std::max (snapToGrid (note.length, shortestNote), shortestNote);
        end = std::max (end, note.time + note.length);
    }

    // The count of bars goes up to a power of two, so 3 become 4 and 5 become 8. The limit of 8 is
    // applied before the cast.
    const int numBars = (int) std::bit_ceil ((unsigned) std::min (bars.countHolding (end), 8.0));
    // The seed must not be 0, a state that a xorshift generator never leaves.
    return { played, std::max (numBars, leastBars) * bars.length, std::max (seed, 1u) };
}

juce::String Theme::toText() const
{
    if (notes.isEmpty())
        return {};

    // The length and the seed come first, then four fields for each note, as in 16;7;0,1,60,0.8.
    // fromText depends on this order.
    auto text = textOf (length) + ";" + juce::String (seed);

    for (const auto& note : notes)
        text << ";" << textOf (note.time) << "," << textOf (note.length) << "," << note.note << "," << textOf (note.velocity);

    return text;
}

std::optional<Theme> Theme::fromText (const juce::String& text)
{
    const auto tokens = juce::StringArray::fromTokens (text, ";", {});
    Theme theme;

    for (int i = 2; i < tokens.size(); ++i)
    {
        // A note that can't be read is skipped, but too many notes make the whole text invalid.
        if (const auto note = readNote (tokens[i]))
        {
            if (theme.notes.isFull())
                return {};

            theme.notes.add (*note);
        }
    }

    const double length = tokens[0].getDoubleValue();

    if (theme.notes.isEmpty() || ! std::isfinite (length))
        return {};

    // The text may list its notes in any order, while the rhythm analysis and the search for a
    // first melody note need them by time.
    theme.notes.sortByTime();
    theme.length = std::clamp (length, shortestTheme, longestTheme);
    theme.seed = std::max ((std::uint32_t) tokens[1].getLargeIntValue(), 1u);
    return theme;
}

//==============================================================================
double estimateGrid (const NoteList& notes, double origin) noexcept
{
    // The coarser grid is tried first, because notes on whole beats would fit the half beats as
    // well.
    for (const double grid : { 1.0, 0.5 })
    {
        // std::remainder gives the signed distance to the nearest grid line, so an early note at
        // 2.95 is 0.05 away and not 0.95.
        const auto isClose = [&] (const ZidurazeNote& note) { return std::abs (std::remainder (note.time - origin, grid)) <= 0.09; };

        // Of 20 notes one may be off the grid, of 19 none.
        if (notes.size() >= 4 && 100 * std::ranges::count_if (notes, isClose) >= 95 * notes.size())
            return grid;
    }

    return 0.25;
}

ThemeRhythm analyseThemeRhythm (const NoteList& notes, double grid, std::optional<double> liveInterval) noexcept
{
    constexpr double longest = 8.0;
    ThemeRhythm rhythm { grid };

    if (notes.size() < 2)
        return rhythm;

    Median gaps, lengths;

    for (int i = 0; i < notes.size(); ++i)
    {
        lengths.add (notes[i].length);

        // Notes of one chord are left out, or their tiny gaps would pull the median down. The
        // notes must be in the order of their times.
        if (i > 0 && notes[i].time - notes[i - 1].time > chordWindow)
            gaps.add (notes[i].time - notes[i - 1].time);
    }

    // Without gaps the player's interval is used, and without that the default step. The clamp
    // comes after the snap, which can round a short gap to 0.
    rhythm.step = std::clamp (snapToGrid (gaps.get().value_or (liveInterval.value_or (rhythm.step)), grid), grid, longest);
    rhythm.noteLength = std::clamp (lengths.get().value_or (rhythm.noteLength), shortestNote, longest);
    return rhythm;
}

std::optional<int> registerSplit (const NoteList& notes) noexcept
{
    if (notes.size() < 3)
        return {};

    std::bitset<128> isUsed;

    for (const auto& note : notes)
        isUsed[(size_t) note.note] = true;

    std::optional<int> split;
    int widestGap = 9; // a sixth is still a leap within one line

    for (int below = notes.lowestPitch(), pitch = below + 1; pitch < (int) isUsed.size(); ++pitch)
    {
        if (! isUsed[(size_t) pitch])
            continue;

        // Only a wider gap replaces the one found so far, so the lowest of equal gaps wins.
        // Pitches 48 and 64 with nothing between them give a split of 56, which makes 48 bass and
        // 64 melody.
        if (pitch - below > widestGap)
        {
            widestGap = pitch - below;
            split = below + widestGap / 2;
        }

        below = pitch;
    }

    return split;
}

} // namespace halcyne::ziduraze
