// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/ZidurazeEngine.h"

#include <gtest/gtest.h>

#include <set>

using namespace halcyne::ziduraze;

namespace
{
// Tests how themes are read from text and from playing, how the engine listens to a player, and
// which phrases it makes of a theme. The listening tests use Lesson, which moves its own clock in
// beats, sends notes on and off at that time and counts the themes that advance reports. Most
// phrase tests set a theme from text through themeOf, which throws if the text is refused, and
// then look at phrases by index. Phrases depend on the settings and on what was heard before, so
// both have to be in place first.
Theme themeOf (const char* text) { return Theme::fromText (text).value(); }

// The theme's length in beats and a second number come first, then each note as time, length,
// pitch and velocity.
constexpr auto tuneInC = "8;7;0,1,60,0.8;1,1,64,0.6;2,1,67,0.7;3,1,65,0.6;4,1,62,0.8;5,1,71,0.6;6,2,72,0.7";

/** An engine, and a player under a host that moves its bar start on with every bar. */
struct Lesson
{
    void wait (double beats)
    {
        constexpr double step = 1.0 / 16.0;

        // The end is fixed before the member now starts moving. The half step of slack keeps
        // rounding from adding a step when now began off the grid, as at 3.94.
        for (const double end = now + beats; now < end - 0.5 * step; now += step)
        {
            // The bar start is the last multiple of 4, so at beat 9.5 it is 8. The engine is told
            // before it advances over the step.
            engine.setBarInfo (4.0, 4.0 * std::floor (now / 4.0));
            numThemes += engine.advance (now, step) ? 1 : 0;
        }
    }

    void strike (const std::vector<int>& chord, double beats)
    {
        for (const int note : chord)
        {
            engine.recordNote (now, note, 0.8f);
            engine.captureNote (now, note, 0.8f);
        }

        wait (beats);

        for (const int note : chord)
        {
            engine.recordNoteOff (now, note);
            engine.captureNoteOff (now, note);
        }
    }

    void play (const std::vector<int>& melody, int transposition = 0)
    {
        for (const int note : melody)
            strike ({ note + transposition }, 1.0);
    }

    // C, F, G and C major for a bar each, 16 beats in all.
    void playCadence()
    {
        for (const auto& chord : { std::vector { 60, 64, 67 }, { 65, 69, 72 }, { 67, 71, 74 }, { 60, 64, 67 } })
            strike (chord, 4.0);
    }

    // Cuts off the length and the second number, so that only the notes are compared.
    juce::String notes() const
    {
        return engine.getTheme().toText().fromFirstOccurrenceOf (";", false, false).fromFirstOccurrenceOf (";", false, false);
    }

    ZidurazeEngine engine;
    double now = 0.0;
    int numThemes = 0;
};
} // namespace

TEST (ZidurazeTheme, readsWhatMakesSenseOfAText)
{
    // 97 notes are one more than a theme may have, so the whole text is refused.
    const auto tooMany = "8;1" + juce::String::repeatedString (";0,1,60,1", 97);
    // Notes come out sorted by time, and an incomplete or non-finite one is dropped while the
    // others stay. Finite values are clamped: a length of 1e9 becomes 264, a note's length of 0
    // becomes 0.125, and pitch 1e12 becomes 127. Words count as zero and are then clamped as well.
    // An empty result means refusal, for want of a usable note or length.
    const std::pair<const char*, const char*> cases[] {
        { "8;517;1,0.5,64,0.75;0,1,60,0.5", "8;517;0,1,60,0.5;1,0.5,64,0.75" },
        { "3;4294967295;0.1,0.33,62,0.7", "3;4294967295;0.1,0.33,62,0.7" },
        { "8;0;1,1,62,0.5;1,1,62", "8;1;1,1,62,0.5" },
        { "1e9;-1;-5,0,1e12,7;1e30,1e30,-3,0;nan,1,60,1;0,inf,60,1", "264;4294967295;0,0.125,127,1;264,264,0,0.05" },
        { "x;y;a,b,c,d", "0.5;1;0,0.125,0,0.05" },
        { "8;0;1,1,62", "" },
        { "nan;1;0,1,60,1", "" },
        { "8;1", "" },
        { tooMany.toRawUTF8(), "" }
    };

    for (const auto& [text, wanted] : cases)
        EXPECT_EQ (Theme::fromText (text).value_or (Theme {}).toText(), juce::String (wanted)) << text;
}

TEST (ZidurazeTheme, fitsWhatWasPlayedIntoBars)
{
    // Both notes last one beat. From 8 to 16.5 is just over two bars and gets four; from 8 to 44
    // is nine bars and is held to eight. With a loop of four bars, a start at 9 stays one beat
    // into its bar. A start at 7.8 counts as an early downbeat of the bar at 8. In the last row
    // bars are counted from 3.37.
    const struct
    {
        double origin, first, last;
        int loopBars;
        double wantedFirst, wantedLength;
    } cases[] { { 0.0, 8.0, 15.5, 0, 0.0, 16.0 },
                { 0.0, 8.0, 43.0, 0, 0.0, 32.0 },
                { 0.0, 9.0, 11.0, 4, 1.0, 16.0 },
                { 0.0, 7.8, 10.0, 0, 0.0, 4.0 },
                { 3.37, 3.37, 6.36, 0, 0.0, 4.0 } };

    for (const auto& c : cases)
    {
        NoteList played;
        // The later note goes in first, so notes[0] is right only if the theme sorts them.
        played.add ({ c.last, 1.0, 62 });
        played.add ({ c.first, 1.0, 60 });
        const auto theme = Theme::fromPlaying (played, { 4.0, c.origin }, 0.25, c.loopBars, 0);
        EXPECT_EQ (theme.notes[0], (ZidurazeNote { c.wantedFirst, 1.0, 60 })) << c.first;
        EXPECT_EQ (theme.length, c.wantedLength) << c.last;
    }
}

TEST (ZidurazeListener, takesAThemeAfterTwoBarsAndANewOneAtEachPause)
{
    Lesson lesson;
    lesson.play ({ 60, 62 });
    lesson.wait (6.0);
    lesson.play ({ 57, 60, 64, 62, 60, 59, 56, 59 });
    EXPECT_EQ (lesson.numThemes, 0) << "two notes are no theme, and these are not yet two bars";

    // The second tune began at beat 8, so this note at 16 is the first beyond its two bars.
    lesson.play ({ 57 });
    EXPECT_EQ (lesson.numThemes, 1);

    lesson.wait (3.0);
    EXPECT_EQ (lesson.numThemes, 2);
    EXPECT_EQ (lesson.engine.getKey(), (Key { 9, true }));

    lesson.play ({ 69, 67, 64 });
    lesson.wait (2.0);
    EXPECT_EQ (lesson.notes(), "0,1,69,0.8;1,1,67,0.8;2,1,64,0.8");

    lesson.play ({ 69, 67, 64 });
    lesson.engine.reset();
    lesson.wait (2.0);
    EXPECT_FALSE (lesson.engine.hasTheme()) << "what was heard before the theme was cleared is gone too";
}

TEST (ZidurazeListener, leavesARecordingAloneThroughRestsAndAfterwards)
{
    Lesson lesson;
    lesson.engine.armCapture();
    // Nothing was played since arming, so there is nothing to commit.
    EXPECT_FALSE (lesson.engine.commitCapture (1));

    lesson.engine.armCapture();
    lesson.play ({ 60, 62, 64 });
    lesson.wait (3.0);
    // Struck at beat 6 and still held at the commit, with no time passing and no velocity. The
    // theme gives it the length 0.5 and the velocity 0.05.
    lesson.engine.recordNote (lesson.now, 67, 0.0f);
    EXPECT_TRUE (lesson.engine.commitCapture (1));

    lesson.wait (8.0);
    EXPECT_EQ (lesson.numThemes, 0);
    EXPECT_EQ (lesson.notes(), "0,1,60,0.8;1,1,62,0.8;2,1,64,0.8;6,0.5,67,0.05");
}

TEST (ZidurazeListener, findsTheLoopOfChordsAlsoWhereTheHostLoops)
{
    for (const bool hostLoops : { false, true })
    {
        Lesson lesson;

        // A loop shows once it has been heard twice. One cadence is four bars and proves nothing,
        // two give a loop of 4, and four cadences are 16 bars, enough for 8 bars twice.
        for (const int wantedBars : { 0, 4, 4, 8 })
        {
            lesson.playCadence();

            // The engine hears of the jump from beat 16 back to 0 before any new note arrives, and
            // the loop must be found all the same.
            if (hostLoops)
                lesson.engine.clockHasJumped (std::exchange (lesson.now, 0.0), 0.0);

            EXPECT_EQ (lesson.engine.getListener().getBars().getLoop().numBars, wantedBars) << hostLoops;
        }

        const auto& form = lesson.engine.getListener().getBars().getFormMeters();
        EXPECT_GT (form[2], 0.99f);
        EXPECT_LT (form[0], 0.9f);
        EXPECT_EQ (form[4], -1.0f);
        // Beat 5 lies in the second bar, where the cadence has F, pitch class 5.
        EXPECT_EQ (lesson.engine.getListener().getBars().getLoop().chordAt (5.0, 4.0), ZidurazeChord { 5 });
        EXPECT_EQ (lesson.engine.getKey(), Key { 0 });
    }
}

TEST (ZidurazeListener, keepsItsKeyThroughASlipButFollowsAChange)
{
    const std::vector tune { 60, 64, 67, 65, 67, 71, 62, 60 };
    Lesson lesson;
    lesson.play (tune);
    lesson.play (tune);
    lesson.play ({ 66, 69, 62, 67 });
    EXPECT_EQ (lesson.engine.getKey(), Key { 0 });

    for (int i = 0; i < 10; ++i)
        lesson.play (tune, 15);

    EXPECT_EQ (lesson.engine.getKey(), Key { 3 });
    EXPECT_GT (lesson.engine.getListener().getHabits().movement, 0) << "so much higher is a new movement";
}

TEST (ZidurazePhrases, wanderInKeyAndReturn)
{
    const std::set inC { 0, 2, 4, 5, 7, 9, 11 };
    ZidurazeEngine engine;
    engine.settings = { .drift = 1.0f, .gravity = 0.88f, .harmony = 1.0f, .chords = 1.0f };
    engine.setTheme (themeOf ("8;7;0,2,36,0.8;0.5,1,72,0.7;2,1,76,0.6;3,1,79,0.7;4,2,43,0.8;5,1,74,0.6;6,2,72,0.7"));
    std::set<juce::String> variations;

    for (int index = 0; index < 300; ++index)
    {
        const auto notes = engine.getPhrase (index).notes;

        // Phrases go in threes of theme, variation, theme. The 300 indices therefore hold 100
        // variations, of which more than 90 must differ.
        if (index % 3 == 1)
            variations.insert (Theme { notes }.toText());
        else
            ASSERT_TRUE (std::ranges::equal (notes, engine.getTheme().notes)) << index;

        ASSERT_TRUE (std::ranges::is_sorted (notes, {}, &ZidurazeNote::time));

        for (const auto& note : notes)
        {
            ASSERT_TRUE (inC.contains (note.note % 12)) << index;
            ASSERT_TRUE (note.time >= 0.0 && note.time < 8.0 && std::fmod (note.time, 0.25) == 0.0 && note.length > 0.0) << index;
        }
    }

    EXPECT_GT (variations.size(), 90u);
}

TEST (ZidurazePhrases, keepTheBassApartFromTheMelody)
{
    constexpr int split = 54;
    constexpr double bassLength = 0.25; // the notes are known by their lengths, which are too short to be split
    ZidurazeEngine engine;
    engine.settings = { .drift = 1.0f, .gravity = 0.88f, .harmony = 1.0f };
    engine.setTheme (themeOf ("4;7;0,0.25,48,0.8;0,0.125,60,0.7;1,0.125,64,0.6;2,0.25,43,0.8;2,0.125,67,0.7;3,0.125,62,0.6"));

    // Indices 1, 4, 7 and so on are the variations. The check works both ways: no bass note may
    // rise to the split, and no melody note may fall below it.
    for (int index = 1; index < 900; index += 3)
        for (const auto& note : engine.getPhrase (index).notes)
            ASSERT_EQ (note.note < split, note.length == bassLength) << index;
}

TEST (ZidurazePhrases, repeatAShortThemeAndBridgeLongRests)
{
    ZidurazeEngine engine;
    engine.settings.drift = 0.0f;
    engine.setTheme (themeOf ("16;1;0,0.5,60,0.8;0.5,0.5,67,0.8"));
    // Two notes within the first beat of a 16-beat theme come four times.
    EXPECT_EQ (engine.getPhrase (0).notes.size(), 8);

    engine.settings.drift = 0.5f;
    // Phrases already made are kept, so without this the new drift would not show in phrase 0.
    engine.forgetPhrases();
    const auto& filled = engine.getPhrase (0).notes;

    for (int i = 1; i < filled.size(); ++i)
        EXPECT_LE (filled[i].time - filled[i - 1].time, 2.0);
}

TEST (ZidurazePhrases, stayWithinTheirLimitsForAnyTheme)
{
    juce::Random random (3);

    for (int round = 0; round < 300; ++round)
    {
        // The power spreads the length from 0 to just under 299, with small values most frequent:
        // 0.5 gives about 16.3. The largest ones exceed the limit of 264 beats.
        auto text = juce::String (std::pow (300.0, random.nextDouble()) - 1.0) + ";" + juce::String (round);

        // Runs at least once and at most 96 times, so the text always has a note and never too
        // many for fromText.
        for (int i = random.nextInt (96); i >= 0; --i)
            text << ";" << std::pow (300.0, random.nextDouble()) - 1.0 << "," << 4.0 * random.nextDouble() << ","
                 << random.nextInt (128) << "," << random.nextDouble();

        ZidurazeEngine engine;
        engine.setBarInfo (0.6 + 8.0 * random.nextDouble(), 0.0);
        engine.settings = { random.nextInt (12), (Scale) random.nextInt (7), random.nextFloat(), random.nextFloat(), 1.0f, 1.0f, 1.0f };
        engine.setTheme (Theme::fromText (text).value());

        for (const int index : { 0, 1, 2 })
            for (const auto& note : engine.getPhrase (index).notes)
                ASSERT_TRUE (midiRange.contains (note.note) && note.time >= 0.0 && note.length > 0.0 && note.velocity >= 0.05f
                             && note.velocity <= 1.0f)
                    << text;
    }
}

TEST (ZidurazePhrases, loseNoNoteOfAPlayerWhoIsEarly)
{
    Lesson lesson;
    // Every note is then struck 0.06 beats before its beat.
    lesson.now = 3.94;

    for (int i = 0; i < 8; ++i)
        lesson.play ({ 60, 64, 67, 65, 62, 71, 72, 67 });

    lesson.engine.settings.drift = 0.0f;
    lesson.engine.setTheme (themeOf (tuneInC));
    int numNotes = 0, numEarly = 0;

    // Each window ends exactly where the next begins, so no note falls between two. They start
    // just before 0 and stop at 31.8, after the four rounds of 8 beats but before an early first
    // note of the fifth.
    for (int step = -1; step < 3180; ++step)
        lesson.engine.renderEvents (0.0, 0.01 * step, 0.01 * (step + 1), [&] (auto& note) {
            // The theme's notes lie on whole beats, so a time below the nearest whole beat is
            // early.
            ++numNotes, numEarly += note.time < std::round (note.time);
        });

    EXPECT_EQ (numNotes, 4 * 7);
    EXPECT_GT (numEarly, 14);
}

TEST (ZidurazePhrases, takeUpASubjectOfTheirOwnForTwoTrips)
{
    for (const float self : { 0.0f, 1.0f })
    {
        Lesson lesson;
        lesson.engine.settings = { .drift = 1.0f, .gravity = 0.88f, .self = self };
        lesson.engine.armCapture();
        lesson.play ({ 60, 64, 67, 65, 62, 71, 72, 67 });
        lesson.engine.commitCapture (5);
        lesson.wait (8.0);
        const auto home = lesson.notes();

        // Two trips of three phrases each; the subject must still be in place after the last one.
        for (const int index : { 0, 1, 2, 3, 4, 5 })
            lesson.engine.onPhrase (index);

        EXPECT_EQ (lesson.notes() != home, self > 0.0f);

        // With self at zero no new subject can follow, so phrase 6 has to show the player's own
        // theme again.
        lesson.engine.settings.self = 0.0f;
        lesson.engine.onPhrase (6);
        EXPECT_EQ (lesson.notes(), home);
    }
}
