// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/BarMemory.h"

#include <numeric>
#include <span>
#include <utility>

namespace halcyne::ziduraze
{

namespace
{
constexpr double nothing = 1.0e-6;

double dot (std::span<const double> a, std::span<const double> b) noexcept
{
    return std::inner_product (a.begin(), a.end(), b.begin(), 0.0);
}

/** Two silences are alike. */
double cosineSimilarity (std::span<const double> a, std::span<const double> b) noexcept
{
    // The comparison also keeps the division away from a norm of zero. A silence beside a sound
    // gives 0.
    if (const double norm = std::sqrt (dot (a, a) * dot (b, b)); norm > nothing)
        return dot (a, b) / norm;

    return dot (a, a) + dot (b, b) < nothing ? 1.0 : 0.0;
}

double similarityOf (const ZidurazeBarStats& a, const ZidurazeBarStats& b) noexcept
{
    const auto nearness = [] (double x, double y, double far) { return 1.0 - std::min (std::abs (x - y) / far, 1.0); };

    // The weights add up to 1. Mean pitches of 60 and 72 are 12 of 24 semitones apart, so that
    // term gives 0.5 and adds 0.08. The lower limit of 1 on the note counts avoids dividing by
    // zero for two empty bars.
    return std::clamp (0.38 * cosineSimilarity (a.pitchWeights, b.pitchWeights)
                           + 0.24 * cosineSimilarity (a.onsetSlots, b.onsetSlots)
                           + 0.16 * nearness (a.meanPitch, b.meanPitch, 24.0)
                           + 0.12 * nearness (a.noteCount, b.noteCount, std::max (a.noteCount + b.noteCount, 1.0))
                           + 0.1 * nearness (a.meanVelocity, b.meanVelocity, 0.6),
                       0.0,
                       1.0);
}

void addScaled (std::span<double> sum, std::span<const double> values, double factor) noexcept
{
    for (size_t i = 0; i < sum.size(); ++i)
        sum[i] += values[i] * factor;
}
} // namespace

void BarMemory::addNote (int note, float velocity, double place, bool beginsOnset) noexcept
{
    // The first note sets the means outright and later ones pull them by 0.35, so they lean to the
    // recent notes: 60 and then 70 give 63.5. The note count must therefore be raised last.
    const double share = currentBar.noteCount > 0.0 ? 0.35 : 1.0;

    barOnsetWeights[pitchClassOf (note)] += beginsOnset ? 1.2 : 1.0;
    currentBar.pitchWeights[pitchClassOf (note)] += velocity + 0.5;
    // A place of 0.5 falls in slot 4; places outside the bar go to the first or last slot.
    currentBar.onsetSlots[(size_t) std::clamp (place * 8.0, 0.0, 7.0)] += 1.0;
    currentBar.meanPitch += share * (note - currentBar.meanPitch);
    currentBar.meanVelocity += share * (velocity - currentBar.meanVelocity);
    currentBar.noteCount += 1.0;
}

void BarMemory::closeBar (Key key) noexcept
{
    constexpr int longestRest = 4; // in bars; the chords after a longer one start afresh

    // The history is a ring, in which the oldest bar is overwritten once maxBars are in.
    newestBar = (newestBar + 1) % maxBars;
    barHistory[(size_t) newestBar] = std::exchange (currentBar, {});
    barsRecorded = std::min (barsRecorded + 1, maxBars);
    updateStyleProfile();

    for (size_t meter = 0; meter < formMeters.size(); ++meter)
        if (const int period = 1 << meter; barsRecorded >= 2 * period)
            formMeters[meter] = (float) similarityOf (aggregateBars (period, 2 * period), aggregateBars (0, period));

    // A bar without notes adds no chord. Once a loop is known, the fifth such bar in a row empties
    // the chord count, but the loop itself stays.
    if (barAgo (0).noteCount > 0.0)
        addChord (detectBarChord (std::exchange (barOnsetWeights, {}), key));
    else if (loop.numBars > 0 && ++barsWithoutChord > longestRest)
        chordHistoryCount = barsWithoutChord = 0;
}

double BarMemory::formStability() const noexcept
{
    double sum = 0.0;
    int count = 0;

    for (const float meter : std::span (formMeters).last (3))
    {
        // A negative meter has no measurement and adds neither to the sum nor to the count. With
        // none measured, the form passes as stable.
        sum += std::max (meter, 0.0f);
        count += meter >= 0.0f ? 1 : 0;
    }

    return count > 0 ? sum / count : 1.0;
}

ZidurazeBarStats BarMemory::aggregateBars (int newest, int oldest) const noexcept
{
    // Ages run from newest up to but not including oldest, so oldest must be the greater or this
    // divides by zero.
    const double share = 1.0 / (oldest - newest);
    // The mean pitch is summed up below and has to start from zero, whatever a fresh bar holds.
    ZidurazeBarStats mean { .meanPitch = 0.0 };

    for (int age = newest; age < oldest; ++age)
    {
        const auto& bar = barAgo (age);
        addScaled (mean.pitchWeights, bar.pitchWeights, share);
        addScaled (mean.onsetSlots, bar.onsetSlots, share);
        mean.meanPitch += share * bar.meanPitch;
        mean.noteCount += share * bar.noteCount;
        mean.meanVelocity += share * bar.meanVelocity;
    }

    return mean;
}

void BarMemory::updateStyleProfile() noexcept
{
    const int numBars = std::min (barsRecorded, 16);
    PitchWeights weights {};

    for (int age = 0; age < numBars; ++age)
        addScaled (weights, barAgo (age).pitchWeights, 1.0 - 0.5 * age / numBars);

    // Cleared first, so that bars without any pitch weight leave no profile instead of an outdated
    // one.
    styleProfile.reset();

    if (const double total = sumOf (weights); total >= nothing)
        addScaled (styleProfile.emplace(), weights, 1.0 / total);
}

void BarMemory::addChord (ZidurazeChord chord) noexcept
{
    // The newest chord is always at the back, which detectHarmonicLoop relies on when it takes the
    // last chords.
    std::shift_left (chordHistory.begin(), chordHistory.end(), 1);
    chordHistory.back() = chord;
    chordHistoryCount = std::min (chordHistoryCount + 1, (int) chordHistory.size());
    barsWithoutChord = 0;
    detectHarmonicLoop();
}

void BarMemory::detectHarmonicLoop() noexcept
{
    // Goes from the longest period down by halves, so the longest loop that fits wins. If none
    // fits, the earlier loop is kept.
    for (size_t period = Progression::maxBars; period > 0; period /= 2)
    {
        const auto twoRounds = std::span (chordHistory).last (2 * period);
        double score = 0.0;

        for (size_t bar = 0; bar < period; ++bar)
            if (twoRounds[bar].root == twoRounds[period + bar].root)
                score += twoRounds[bar] == twoRounds[period + bar] ? 1.0 : 0.8;

        // Four bars need a score of 3: three equal chords and one miss are enough, but with one of
        // the three alike only in its root the score is 2.8 and fails. The count keeps out places
        // not filled since the history was last emptied.
        if ((size_t) chordHistoryCount >= twoRounds.size() && score >= 0.75 * (double) period)
        {
            std::ranges::copy (twoRounds.last (period), loop.chords.begin());
            loop.numBars = (int) period;
            return;
        }
    }
}

} // namespace halcyne::ziduraze
