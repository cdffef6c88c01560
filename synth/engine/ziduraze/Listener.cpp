// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/Listener.h"

#include <utility>

namespace halcyne::ziduraze
{

namespace
{
// In beats. A weight falls to about 37 % in one memorySpan; longestStep limits what a single late
// call can do to the statistics.
constexpr double memorySpan = 48.0, longestStep = 4.0;
}

void Listener::captureNote (const ZidurazeNote& played, const Bars& bars) noexcept
{
    const size_t pitchClass = pitchClassOf (played.note);
    // The added 0.5 lets soft notes count as well: at velocity 0.7 a note weighs 1.2.
    const double position = bars.positionOf (played.time), weight = played.velocity + 0.5;

    hearTiming (position);
    // hearOnset moves the onset time and stores an interval, so it must be called once for each
    // note.
    memory.addNote (played.note, played.velocity, position / bars.length, hearOnset (played.time));

    if (std::min (position, bars.length - position) < 0.2)
        downbeatWeights[pitchClass] += 1.0;

    lowestNote = std::min (lowestNote, (double) played.note);

    // lowestNote starts above the MIDI range, so the first note is a bass note. Later ones are if
    // they lie within two semitones of the lowest, which forget() raises with time.
    if (played.note <= lowestNote + 2.0)
        bassWeights[pitchClass] += 1.0;

    habits.pitchWeights[pitchClass] += weight;
    habits.totalWeight += weight;
    // Without a mean yet, the first note becomes the mean itself instead of being pulled towards
    // some preset pitch.
    habits.meanPitch = std::lerp (habits.meanPitch.value_or (played.note), (double) played.note, 0.12);
    habits.meanVelocity += 0.2 * (played.velocity - habits.meanVelocity);

    ++newNotes;
    lastNoteTime = played.time;
    heldNotes = std::min (heldNotes + 1, 32);
}

void Listener::hearTiming (double sinceBarLine) noexcept
{
    // Positive is late: 1.30 is 0.05 after 1.25. Errors near 0.125 are left out, as halfway
    // between two sixteenths a note could be late for one or early for the other.
    if (const double error = sinceBarLine - snapToGrid (sinceBarLine, 0.25); std::abs (error) <= 0.12)
    {
        const double surprise = error - habits.timingOffset;
        habits.timingOffset += 0.08 * surprise;
        habits.timingJitter += 0.06 * (std::abs (surprise) - habits.timingJitter);
    }
}

/** False for a note that only joins a chord. */
bool Listener::hearOnset (double time) noexcept
{
    constexpr double longestInterval = 16.0;
    const double interval = time - lastOnsetTime;

    // lastOnsetTime stays at the first note of the chord, so the window does not stretch with each
    // note that joins.
    if (interval < chordWindow)
        return false;

    lastOnsetTime = time;

    if (interval > longestInterval)
        return true;

    intervalRing[intervalRingIndex] = interval;
    intervalRingIndex = (intervalRingIndex + 1) % intervalRing.size();
    intervalRingCount = std::min (intervalRingCount + 1, intervalRing.size());

    auto sorted = intervalRing;
    // The unused places get the longest value that can be stored, so that sorting leaves the real
    // intervals in front and the indices below meet those alone.
    std::fill (sorted.begin() + (long) intervalRingCount, sorted.end(), longestInterval);
    std::ranges::sort (sorted);

    // Where quick notes are mixed with long ones, the long ones are rests.
    const double median = sorted[intervalRingCount / 2];
    // With 0.25 three times, 1 once and 3 four times, the median is 3 and the quarter point 0.25,
    // below 1.2. The result is then limited to 2 beats.
    const bool isMixed = sorted[intervalRingCount / 4] < 0.4 * median;

    if (intervalRingCount >= 3)
        habits.liveInterval = isMixed ? std::min (median, 2.0) : median;

    return true;
}

//==============================================================================
bool Listener::advance (double now, double elapsedBeats) noexcept
{
    // elapsedBeats must be above 0, as followPace() divides by the step.
    const double beats = std::min (elapsedBeats, longestStep), sinceLastNote = now - lastNoteTime;
    forget (beats);

    habits.silenceTime = heldNotes == 0 && sinceLastNote >= 1.0 ? habits.silenceTime + beats : 0.0;
    habits.activity += ((heldNotes > 0 || sinceLastNote < 2.0 ? 1.0 : 0.0) - habits.activity) * std::min (beats / 1.5, 1.0);
    playingTime += habits.totalWeight > 1.0 ? beats : 0.0;

    if (sinceLastNote > 8.0) // a drone, or a lost note-off
        heldNotes = 0;

    // followPace() stands first because it must run at each step, also while playingTime is still
    // too short for a verdict.
    const bool deviates = followPace (beats) > 1.0 && playingTime > 16.0;
    // Deviation has to add up to 8 beats, and it drains twice as fast as it grows, so a short
    // outburst is forgotten.
    deviationTime = deviates ? deviationTime + beats : std::max (deviationTime - 2.0 * beats, 0.0);

    if (deviationTime < 8.0)
        return false;

    ++habits.movement;
    // What was unusual becomes the usual from here on; otherwise the same change would be reported
    // again.
    longDensity = shortDensity;
    longPitch = habits.meanPitch.value_or (longPitch);
    deviationTime = 0.0;
    return true;
}

void Listener::forget (double beats) noexcept
{
    // Being exponential, the fading is the same for one long step as for several short ones of the
    // same sum. totalWeight must shrink by the same factor to remain the sum of the pitch weights.
    const double remaining = std::exp (-beats / memorySpan);

    for (auto* weights : { &habits.pitchWeights, &downbeatWeights, &bassWeights })
        for (auto& weight : *weights)
            weight *= remaining;

    habits.totalWeight *= remaining;
    lowestNote += 0.5 * beats;
}

/** How far the pace or the register is from what has been usual: 1 for twice the notes, or a fifth. */
double Listener::followPace (double beats) noexcept
{
    constexpr double hardlyAny = 0.05;
    const double slowShare = beats / memorySpan;
    // Two notes in a step of 0.5 beats are 4 per beat, of which 0.125 is taken over. A step of 4
    // beats takes over all of it, so the average cannot overshoot.
    shortDensity += (std::exchange (newNotes, 0) / beats - shortDensity) * 0.25 * beats;

    if (longDensity < hardlyAny && shortDensity > hardlyAny)
        longDensity = shortDensity;

    longDensity += (shortDensity - longDensity) * slowShare;
    longPitch += (habits.meanPitch.value_or (60.0) - longPitch) * slowShare;

    // Slowing down gives 1 at most, so of the changes in pace just a quickening can pass the limit
    // in advance(). The floor of 0.5 keeps a few extra notes in sparse playing from looking like a
    // great change.
    return std::max (std::abs (habits.meanPitch.value_or (longPitch) - longPitch) / 7.0,
                     std::abs (shortDensity - longDensity) / std::max (longDensity, 0.5));
}

//==============================================================================
void Listener::followBars (double now, const Bars& bars, Key key) noexcept
{
    // Bars can't be counted from their origin: a host moves that on with every bar.
    const double end = bars.lineBefore (now + barLead) + bars.length - barLead;

    // On the first call, and after a jump, barEnd is empty and nothing closes. Half a bar of
    // tolerance absorbs small shifts of the bar line.
    if (end - barEnd.value_or (end) > 0.5 * bars.length)
        memory.closeBar (key);

    barEnd = end;
}

void Listener::clockHasJumped (double from, double to, const Bars& bars, Key key) noexcept
{
    // At the end of a loop the next bar has only had its lead, and goes on at the loop's start.
    if (const auto end = std::exchange (barEnd, std::nullopt); end.has_value() && from - (*end - bars.length) > 2.0 * barLead)
        memory.closeBar (key);

    // All three move with the clock: on a jump from 16 to 0, a note at 15 goes to -1 and is still
    // one beat ago.
    for (auto* time : { &lastNoteTime, &lastOnsetTime, &lastKeyChange })
        *time += to - from;
}

//==============================================================================
bool Listener::updateKey (double now, double elapsedBeats, double barLength) noexcept
{
    constexpr double tooLittleWeight = 6.0; // some five notes
    keyTimer -= std::min (elapsedBeats, longestStep);

    if (keyTimer > 0.0)
        return false;

    keyTimer = 4.0;

    if (habits.totalWeight <= tooLittleWeight)
    {
        heardKey.reset();
        return false;
    }

    // first and last stay empty, as running play has no ends. A bass note counts as lowest until
    // its weight has faded to 0.5, some 33 beats later.
    KeyProfile profile { habits.pitchWeights, downbeatWeights };
    std::ranges::transform (bassWeights, profile.lowest.begin(), [] (double weight) { return weight > 0.5 ? 1.0 : 0.0; });
    const Key best = findBestKey (profile);

    if (heardKey.has_value())
    {
        // A key has the same notes as its relative, and music that repeats is unlikely to have left its key.
        const double margin = (best == heardKey->relative() ? 0.1 : 0.03) * (1.5 * memory.formStability() + 0.5);

        // If the best key is the one already heard, the difference is 0 and below the margin, so
        // nothing changes. At a stability of 1 the margin is 0.2 for the relative key and 0.06 for
        // others; at 0 it is a quarter of that.
        if (scoreKey (profile, best) - scoreKey (profile, *heardKey) < margin || ! mayChangeKey (now, barLength))
            return false;

        lastKeyChange = now;
    }

    heardKey = best;
    return true;
}

void Listener::learnFromTheme (Key key, int numNotes, double now, double barLength) noexcept
{
    const bool isTelling = numNotes >= 6;

    if (! heardKey.has_value())
    {
        heardKey = key;
    }
    else if (isTelling && key != heardKey && key == keyCandidate && mayChangeKey (now, barLength))
    {
        heardKey = key;
        lastKeyChange = now;
    }

    // Stored after the comparison above, or a theme would agree with itself. Themes under six
    // notes neither count as a vote nor break the run.
    if (isTelling)
        keyCandidate = key;
}

} // namespace halcyne::ziduraze
