// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/sequencer/SequencerStateText.h"

#include <charconv>
#include <cmath>
#include <limits>
#include <utility>

namespace halcyne
{

namespace
{
// Writes a sequencer's settings as one line of numbers and reads them back, also from older
// versions. The text holds the version, then the global settings, then each lane, with a bar
// between these groups and commas within them. Numbers carry no names, so writer and reader must
// agree on their order, and a field added later is read only from the version that brought it. A
// single lane can travel alone through the clipboard, behind a tag in place of a version. Both
// parsers fill a local copy and hand it over only when all of it was readable.
constexpr int oldestVersion = 2, currentVersion = 5;
constexpr std::string_view laneTag = "HCSEQLANE4|";

class NumberWriter
{
public:
    // The bar is used up by the next number, after which append goes back to commas: 5, a new
    // group, then 0.25 and 0 give "5|0.25,0".
    void startGroup() noexcept { separator = "|"; }

    template <typename... Numbers>
    void write (Numbers... numbers)
    {
        (writeOne (numbers), ...);
    }

    std::string text;

private:
    template <typename Whole>
    void writeOne (Whole number)
    {
        // Flags and enums come through here as well and are written as whole numbers.
        append (std::to_string ((long long) number));
    }

    void writeOne (float number)
    {
        std::array<char, 32> digits;
        // Nine significant digits are enough to bring back the very same float: 0.1f is written as
        // 0.100000001. Unlike printf, to_chars ignores the locale, so a decimal comma can never
        // mix with the separators.
        const auto written = std::to_chars (digits.data(),
                                            digits.data() + digits.size(),
                                            (double) number,
                                            std::chars_format::general,
                                            std::numeric_limits<float>::max_digits10);
        append ({ digits.data(), written.ptr });
    }

    void append (const std::string& number) { text += std::exchange (separator, ",") + number; }

    const char* separator = "";
};

/** Reads on after a failure, with zeros, so that its caller only has to ask once, at the end. */
class NumberReader
{
public:
    // Only a view of the text is kept, so the text must outlive the reader.
    NumberReader (std::string_view textToRead, std::string_view separatorsToSkip) : text (textToRead), separators (separatorsToSkip) {}

    double number() noexcept
    {
        // from_chars takes neither leading blanks nor a plus sign, so both are removed first.
        text.remove_prefix (std::min (text.find_first_not_of (" \t\n\v\f\r"), text.size()));

        if (text.starts_with ('+'))
            text.remove_prefix (1);

        double value = 0.0;
        const auto [end, error] = std::from_chars (text.data(), text.data() + text.size(), value);
        text.remove_prefix ((size_t) (end - text.data()));
        // from_chars accepts "inf" and "nan", which the finite test turns into failures. The flag
        // is never cleared, so one bad number spoils the whole text.
        hasFailed |= error != std::errc() || ! std::isfinite (value);
        followedByComma = text.starts_with (',');

        // At most one separator is skipped, so an empty field as in "1,,2" makes the next read
        // fail.
        if (! text.empty() && separators.find (text.front()) != std::string_view::npos)
            text.remove_prefix (1);

        return hasFailed ? 0.0 : value;
    }

    bool flag() noexcept { return number() >= 0.5; }
    // Clamping comes before the cast, because a double beyond the range of int has no defined
    // conversion. Fractions are cut off: 2.7 reads as 2.
    int whole (int lowest, int highest) noexcept { return (int) std::clamp (number(), (double) lowest, (double) highest); }
    float real (float lowest = -largest, float highest = largest) noexcept
    {
        return (float) std::clamp (number(), (double) lowest, (double) highest);
    }
    // The remainder keeps the low 32 bits of a whole number, and the signed step in between lets
    // negative ones wrap: -1 gives 4294967295 and 4294967297 gives 1.
    std::uint32_t lowBits() noexcept { return (std::uint32_t) (std::int64_t) std::fmod (number(), 0x1p32); }

    bool hasFailed = false, followedByComma = false;

private:
    static constexpr float largest = std::numeric_limits<float>::max();

    std::string_view text;
    const std::string_view separators;
};

void writeLane (NumberWriter& writer, const SequencerLane& lane)
{
    writer.write (lane.length, lane.quantise, lane.muted);

    // Repeats come before the chance here, unlike in the struct; readLane follows the same order.
    for (const auto& step : lane.steps)
        writer.write (step.on, step.value, step.tie, step.octave, step.repeats, step.chance);
}

SequencerLane readLane (NumberReader& reader, int version)
{
    SequencerLane lane;
    lane.length = reader.whole (1, SequencerLane::numSteps);
    lane.quantise = reader.whole (0, SequencerLane::maxQuantise);

    // Version 2 has no such number. Reading one anyway would take the first step's flag and shift
    // all that follows.
    if (version >= 3)
        lane.muted = reader.flag();

    for (auto& step : lane.steps)
    {
        step.on = reader.flag();
        step.value = reader.real (0.0f, 1.0f);
        step.tie = reader.flag();
        step.octave = reader.whole (-SequencerStep::maxOctave, SequencerStep::maxOctave);
        step.repeats = reader.whole (1, SequencerStep::maxRepeats);
        step.chance = reader.whole (1, SequencerStep::maxChance);
    }

    return lane;
}

SequencerState readGlobals (NumberReader& reader, int version)
{
    SequencerState state;
    state.stepBeats = reader.real();

    // Only positive lengths are brought into range, so 0.001 becomes 1/64; 0 and below stay as
    // they are.
    if (state.stepBeats > 0.0f)
        state.stepBeats = std::clamp (state.stepBeats, SequencerState::minStepBeats, SequencerState::maxStepBeats);

    state.swingPercent = reader.real();
    state.gatePercent = reader.real();
    // The upper limit relies on random being the last enumerator, as it does for the arp style
    // below.
    state.direction = (SequencerDirection) reader.whole (0, (int) SequencerDirection::random);
    state.linkLanes = reader.flag();
    state.retrigger = reader.flag();
    state.enabled = reader.flag();
    state.randomSeed = reader.lowBits();

    // What a text is too old to hold keeps the default from SequencerState.
    if (version >= 3)
    {
        state.arpStyle = (ArpStyle) reader.whole (0, (int) ArpStyle::random);
        state.arpOctaves = reader.whole (1, SequencerState::maxArpOctaves);
    }

    if (version >= 4)
    {
        for (auto& route : state.oscRoute)
            route = reader.flag();

        state.latch = reader.flag();
    }

    if (version >= 5)
        state.quantiseIn = reader.flag();
    else if (reader.followedByComma)
        reader.number(); // older texts may have one more, which means nothing now

    return state;
}
} // namespace

std::string serializeSequencerState (const SequencerState& state)
{
    NumberWriter writer;
    writer.write (currentVersion);
    writer.startGroup();
    // Default settings begin "5|0.25,0,100,0,1,1,0,2654435769," and go on with the arpeggiator.
    // readGlobals reads in this order, so a new field belongs at the end, with a higher version.
    writer.write (state.stepBeats,
                  state.swingPercent,
                  state.gatePercent,
                  state.direction,
                  state.linkLanes,
                  state.retrigger,
                  state.enabled,
                  state.randomSeed);
    writer.write (state.arpStyle, state.arpOctaves, state.oscRoute[0], state.oscRoute[1], state.oscRoute[2], state.latch, state.quantiseIn);

    for (const auto& lane : state.lanes)
    {
        writer.startGroup();
        writeLane (writer, lane);
    }

    return writer.text;
}

bool parseSequencerState (std::string_view text, SequencerState& result)
{
    NumberReader reader (text, ",|");
    // The limits lie one outside the known versions, so that an unknown one stays recognisable: 9
    // is read as 6 and refused below, and an unreadable one becomes 1.
    const int version = reader.whole (oldestVersion - 1, currentVersion + 1);
    auto state = readGlobals (reader, version);

    for (auto& lane : state.lanes)
        lane = readLane (reader, version);

    if (reader.hasFailed || version < oldestVersion || version > currentVersion)
        return false;

    // On failure the caller's state is left as it was.
    result = state;
    return true;
}

std::string serializeLaneClipboardText (const SequencerLane& lane)
{
    NumberWriter writer;
    writeLane (writer, lane);
    return std::string (laneTag) + writer.text;
}

bool isLaneClipboardText (std::string_view text) noexcept
{
    return text.starts_with (laneTag);
}

bool parseLaneClipboardText (std::string_view text, SequencerLane& result)
{
    if (! isLaneClipboardText (text))
        return false;

    // The bar is no separator here, so a lane with one between its numbers fails to read.
    NumberReader reader (text.substr (laneTag.size()), ",");
    // The clipboard text names no version and is read in the current layout, so a change to the
    // lane's layout needs a new tag too.
    const auto lane = readLane (reader, currentVersion);

    if (! reader.hasFailed)
        result = lane;

    return ! reader.hasFailed;
}

} // namespace halcyne
