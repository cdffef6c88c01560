// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/Harmony.h"

#include <numeric>

namespace halcyne::ziduraze
{

namespace
{
// Degrees count from 0, so the dominant, the fifth degree of the scale, is 4.
constexpr int numDegrees = 7, tonic = 0, dominant = 4, leadingNote = 6;

// Each profile is first divided by its value for the tonic, so that neither outweighs the other by
// its scale. The tonic becomes 1, and the fifth in major 0.5 * (4.5 / 5.0 + 5.19 / 6.35), about
// 0.86.
constexpr PitchWeights blend (const PitchWeights& a, const PitchWeights& b)
{
    PitchWeights mean {};

    for (size_t i = 0; i < mean.size(); ++i)
        mean[i] = 0.5 * (a[i] / a[0] + b[i] / b[0]);

    return mean;
}

/** Temperley's key profiles, and Krumhansl and Kessler's. */
constexpr auto majorTemplate = blend ({ 5.0, 2.0, 3.5, 2.0, 4.5, 4.0, 2.0, 4.5, 2.0, 3.5, 1.5, 4.0 },
                                      { 6.35, 2.23, 3.48, 2.33, 4.38, 4.09, 2.52, 5.19, 2.39, 3.66, 2.29, 2.88 });
constexpr auto minorTemplate = blend ({ 5.0, 2.0, 3.5, 4.5, 2.0, 4.0, 2.0, 4.5, 3.5, 2.0, 1.5, 4.0 },
                                      { 6.33, 2.68, 3.52, 5.38, 2.60, 3.53, 2.54, 4.75, 3.98, 2.69, 3.34, 3.17 });

// The cosine between the weights and the template: it depends on how the weights are spread over
// the pitch classes, not on how much was played. The weights are turned so that index 0 is the
// root. Without any weights the result is 0, not a division by zero.
double likenessToTemplate (const PitchWeights& weights, Key key) noexcept
{
    const auto& pattern = key.isMinor ? minorTemplate : majorTemplate;
    double product = 0.0, patternSquares = 0.0, weightSquares = 0.0;

    for (size_t i = 0; i < pattern.size(); ++i)
    {
        const double weight = weights[pitchClassOf (key.root + (int) i)];
        product += weight * pattern[i];
        patternSquares += pattern[i] * pattern[i];
        weightSquares += weight * weight;
    }

    const double norm = std::sqrt (patternSquares * weightSquares);
    return norm > tolerance ? product / norm : 0.0;
}

// Stacks thirds within the scale and reads the quality from their size. Degree 6 in major is step
// 11: two degrees on lie 3 semitones above it after wrapping and four lie 6, so it is diminished.
// Minor has the natural steps, hence a minor triad on the dominant.
ZidurazeChord triadOn (int degree, Key key) noexcept
{
    using Quality = ZidurazeChord::Quality;
    static constexpr int majorSteps[] { 0, 2, 4, 5, 7, 9, 11 }, minorSteps[] { 0, 2, 3, 5, 7, 8, 10 };
    const int* steps = key.isMinor ? minorSteps : majorSteps;
    const auto above = [&] (int degrees) { return wrap (steps[(degree + degrees) % numDegrees] - steps[degree], 12); };
    const auto byThird = above (2) == 3 ? Quality::minor : Quality::major;

    return { (key.root + steps[degree]) % 12, above (4) == 6 ? Quality::diminished : byThird };
}

/** The first of 0..count-1 with the highest score. */
template <typename Score>
int findBest (int count, Score&& scoreOf) noexcept
{
    // The count must be at least 1, as index 0 is scored without a test. Equal scores leave the
    // earlier index in place.
    int best = 0;
    double bestScore = scoreOf (0);

    for (int i = 1; i < count; ++i)
    {
        if (const double score = scoreOf (i); score > bestScore)
        {
            best = i;
            bestScore = score;
        }
    }

    return best;
}

double fitOfChord (ZidurazeChord chord, const NoteList& notes, int bar, const Bars& bars) noexcept
{
    double fit = 0.0;

    for (const auto& note : notes)
    {
        // A note belongs to the bar in which it begins, with its whole length even if it is held
        // over the line.
        if (note.time < bar * bars.length || note.time >= (bar + 1) * bars.length)
            continue;

        // A root of one beat on the downbeat brings 1.7 * 1.25 = 2.125; a note foreign to the
        // chord takes away 1.7 * 0.35 = 0.595 there.
        const double weight = note.length * (bars.isDownbeat (note.time) || bars.isMiddle (note.time) ? 1.7 : 1.0);
        const double asOtherNote = chord.holds (note.note) ? 1.0 : -0.35;
        fit += weight * (wrap (note.note, 12) == chord.root ? 1.25 : asOtherNote);
    }

    return fit;
}

/** Progressions begin at home, end at home or on the dominant, move by fourths and fifths, and shun the diminished chord. */
double habitOfDegree (int degree, std::optional<int> previous, bool isLastBar) noexcept
{
    // Indexed by the degrees upwards from the previous chord: 3 is a fourth, 4 a fifth, and
    // staying on the same chord costs 0.3. Going from the tonic to the dominant in the last bar is
    // worth 0.55 + 0.7 = 1.25.
    static constexpr double byInterval[] { -0.3, 0.0, 0.0, 0.55, 0.55, 0.0, 0.0 };
    const double asFirst = degree == tonic ? 0.9 : 0.0;

    return (previous.has_value() ? byInterval[wrap (degree - *previous, numDegrees)] : asFirst)
           + (isLastBar && (degree == tonic || degree == dominant) ? 0.7 : 0.0)
           + (degree == leadingNote ? -0.35 : 0.0);
}
} // namespace

// The start value must be 0.0, as accumulate sums in the type of its start value and an int would
// cut off the fractions.
double sumOf (const PitchWeights& weights) noexcept { return std::accumulate (weights.begin(), weights.end(), 0.0); }

bool ZidurazeChord::holds (int note) const noexcept
{
    // third() and fifth() are not wrapped and may pass 11, so the root is added back before
    // comparing. For A minor, root 9, note 60 gives the interval 3, and 9 + 3 is the third, 12.
    const int interval = wrap (note - root, 12);
    return interval == 0 || root + interval == third() || root + interval == fifth();
}

ZidurazeChord Progression::chordAt (double beat, double barLength) const noexcept
{
    // Clamping before the cast keeps the index in range, and a beat before the start gets the
    // first chord. In bars of 4 beats, beat 9 gives 2.25 and so chords[2]. Without bars the answer
    // is the default chord, C major.
    return numBars > 0 ? chords[(size_t) std::clamp (beat / barLength, 0.0, numBars - 1.0)] : ZidurazeChord {};
}

//==============================================================================
double scoreKey (const KeyProfile& profile, Key key) noexcept
{
    const auto at = [&] (const PitchWeights& weights, int interval) { return weights[pitchClassOf (key.root + interval)]; };
    const double total = sumOf (profile.all), totalOfDownbeats = sumOf (profile.downbeats);
    double score = likenessToTemplate (profile.all, key);

    if (total < tolerance)
        return score;

    // Taken as a share of all downbeats, this adds 0.2 at most, however long the playing has gone
    // on.
    if (totalOfDownbeats > tolerance)
        score += 0.2 * (at (profile.downbeats, 0) + 0.55 * at (profile.downbeats, 7) + 0.45 * at (profile.downbeats, 5)) / totalOfDownbeats;

    const double triad = at (profile.all, 0) + 0.7 * at (profile.all, key.isMinor ? 3 : 4) + 0.6 * at (profile.all, 7);
    const double raisedSeventh = key.isMinor ? at (profile.all, 11) : 0.0;

    return score + 0.1 * (triad + raisedSeventh) / total + 0.07 * at (profile.first, 0) + 0.09 * at (profile.last, 0)
           + 0.05 * at (profile.lowest, 0);
}

Key findBestKey (const KeyProfile& profile) noexcept
{
    // Even indices are major and odd ones minor, so 19 is A minor. An empty profile scores alike
    // for all 24, and index 0, C major, is the answer.
    const auto keyOf = [] (int index) { return Key { index / 2, index % 2 == 1 }; };
    return keyOf (findBest (24, [&] (int index) { return scoreKey (profile, keyOf (index)); }));
}

Key analyseThemeKey (const NoteList& notes, double barLength) noexcept
{
    const double longest = std::ranges::max (notes, {}, &ZidurazeNote::length).length;
    KeyProfile profile;

    for (const auto& note : notes)
    {
        const double position = Bars { barLength }.positionOf (note.time);
        profile.all[pitchClassOf (note.note)] += note.length + (note.length >= longest ? 0.6 : 0.0);

        // The distance is to the nearer bar line, so a note played slightly early still counts as
        // a downbeat.
        if (std::min (position, barLength - position) < Bars::onBeat)
            profile.downbeats[pitchClassOf (note.note)] += 1.0;
    }

    profile.downbeats[pitchClassOf (notes[0].note)] += 1.0;
    profile.first[pitchClassOf (notes[0].note)] = 1.0;
    profile.last[pitchClassOf (notes.last().note)] = 1.0;
    profile.lowest[pitchClassOf (notes.lowestPitch())] = 1.0;
    return findBestKey (profile);
}

//==============================================================================
ZidurazeChord detectBarChord (const PitchWeights& weights, Key key) noexcept
{
    const double total = sumOf (weights);

    const auto scoreOf = [&] (int degree) {
        const auto chord = triadOn (degree, key);
        const double root = weights[pitchClassOf (chord.root)], third = weights[pitchClassOf (chord.third())],
                     fifth = weights[pitchClassOf (chord.fifth())];
        // With C 2, E 1 and G 1 in C major, the tonic triad gets 2.7 + 1 + 0.9 = 4.6, and A minor
        // 2 + 0.9 - 0.4 = 2.5, as G counts against it.
        return 1.35 * root + third + 0.9 * fifth - 0.4 * (total - root - third - fifth);
    };

    return total < tolerance ? ZidurazeChord {} : triadOn (findBest (numDegrees, scoreOf), key);
}

Progression buildChordPlan (const NoteList& notes, double themeLength, double barLength, const Progression& loop, Key key) noexcept
{
    Progression plan;
    plan.numBars = notes.isEmpty() ? 0 : std::clamp ((int) std::lround (themeLength / barLength), 1, Progression::maxBars);
    std::optional<int> previous;

    for (int bar = 0; bar < plan.numBars; ++bar)
    {
        if (loop.numBars > 0)
        {
            plan.chords[(size_t) bar] = loop.chords[(size_t) (bar % loop.numBars)];
            continue;
        }

        // The chords are chosen bar by bar and not revised later. The previous degree is read
        // while the scores are compared and replaced afterwards. A bar in which no note begins has
        // a fit of 0 for each degree, so habit alone decides there.
        previous = findBest (numDegrees, [&] (int degree) {
            return fitOfChord (triadOn (degree, key), notes, bar, { barLength })
                   + habitOfDegree (degree, previous, bar == plan.numBars - 1);
        });
        plan.chords[(size_t) bar] = triadOn (*previous, key);
    }

    return plan;
}

int nearestChordTone (int note, ZidurazeChord chord) noexcept
{
    // The gaps in a triad are 6 semitones at most, so a chord tone is found within 3. Note 62 over
    // C major has 60 and 64 at distance 2, and the lower one is tried first.
    for (int distance = 0; distance <= 6; ++distance)
        for (const int candidate : { note - distance, note + distance })
            if (chord.holds (candidate))
                return std::clamp (candidate, 0, 127);

    return note;
}

} // namespace halcyne::ziduraze
