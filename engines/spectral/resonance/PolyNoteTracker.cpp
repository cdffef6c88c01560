// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/PolyNoteTracker.h"

#include "dsp/pitch/Pitches.h"
#include "engines/spectral/shared/BinValues.h"

namespace halcyne
{

namespace
{
// Turns successive magnitude spectra into note-on and note-off events. analyse() finds a frame's
// peaks, follows the held notes, ages the shadows of ended ones, and then sorts the peaks: one is
// explained by something known, belongs to a held note, or feeds a candidate. Ripe candidates take
// a free slot through begin(); notes that stay weak leave theirs through release(), which writes
// the echoes and shadows that peaks are judged against. The order matters, because the peaks are
// judged by state that the earlier steps have just updated. Events wait in one array until
// takeEvents() empties it.
constexpr float lowestFrequency = 40.0f, highestFrequency = 2500.0f;
constexpr float silentLevel = 0.0001f;

// Shares of a note's own peak level, or of the loudest bin.
constexpr float lost = 0.03f, faint = 0.08f, weak = 0.25f, strong = 0.7f, louder = 1.5f;

// Distances in semitones.
constexpr float samePitch = 0.5f, sameNote = 0.75f, neighbouring = 1.5f;

// Times in frames.
constexpr int patience = 15, echoLength = 130, freshEchoFrom = 111, framesAgainstEcho = 9;

// The tolerance is 3% of the harmonic's own frequency, so it widens upwards. Over 100 Hz, 308 Hz
// is a third harmonic (3.08 is 0.08 off, 0.09 allowed) and 311 Hz is not. A ratio near 1 never
// counts, so a peak can't be its own harmonic.
bool isHarmonicOf (float frequency, float fundamental) noexcept
{
    constexpr float tolerance = 0.03f, highestHarmonic = 16.0f;
    const float ratio = frequency / fundamental, harmonic = std::round (ratio);
    return harmonic >= 2.0f && harmonic <= highestHarmonic && std::abs (ratio - harmonic) < tolerance * harmonic;
}
} // namespace

/** One frame's magnitudes, within the range where notes are looked for. */
class PolyNoteTracker::Spectrum
{
public:
    // The bins from first to last keep a neighbour on both sides, which isPeak() reads without a
    // check. With bins of 20 Hz the range starts at bin 2 and ends at bin 125, or sooner in a
    // short spectrum. If it is empty, loudest stays 0 and the frame counts as silent.
    Spectrum (std::span<const float> magnitudesToUse, float binWidthToUse) noexcept
        : magnitudes (magnitudesToUse),
          binWidth (binWidthToUse),
          first (std::max ((int) std::ceil (lowestFrequency / binWidth), 2)),
          last (std::min ((int) (highestFrequency / binWidth), (int) magnitudes.size() - 2))
    {
        for (int k = first; k <= last; ++k)
            loudest = std::max (loudest, at (k));
    }

    float getLoudest() const noexcept { return loudest; }
    bool isSilent() const noexcept { return loudest <= silentLevel; }

    // Interpolates between the two nearest bins: with bins of 20 Hz, 450 Hz is place 22.5, halfway
    // between bins 22 and 23. Beyond the last pair of bins the level is 0.
    float levelAt (float frequency) const noexcept
    {
        const float place = frequency / binWidth;
        const int below = (int) place;
        return below + 1 < (int) magnitudes.size() ? std::lerp (at (below), at (below + 1), place - (float) below) : 0.0f;
    }

    // Goes from low to high and stops when the room is full, so it is the highest peaks that are
    // left out. The frequency is refined between bins, but the level is that of the bin itself.
    std::span<const Peak> findPeaks (std::span<Peak> room) const noexcept
    {
        size_t count = 0;

        for (int k = first; k <= last && count < room.size(); ++k)
            if (isPeak (k) && at (k) > std::max (faint * loudest, silentLevel))
                room[count++] = { ((float) k + vertexOffset (at (k - 1), at (k), at (k + 1))) * binWidth, at (k) };

        return room.first (count);
    }

    /** The strongest peak nearby that is above the given one but not above a limit, or else the given one. */
    Peak findStrongerNear (Peak given, float limit) const noexcept
    {
        // Two limits hold at once. With bins of 20 Hz, four bins are 80 Hz, which is the tighter
        // limit at 2000 Hz, while at 200 Hz the 1.5 semitones are tighter, at about 18 Hz.
        constexpr int reach = 4;
        const int middle = (int) std::lround (given.frequency / binWidth);
        Peak best = given;

        for (int k = std::max (first, middle - reach); k <= std::min (last, middle + reach); ++k)
            if (isPeak (k) && at (k) > best.level && at (k) <= limit
                && semitonesBetween ((float) k * binWidth, given.frequency) <= neighbouring)
                best = { (float) k * binWidth, at (k) };

        return best;
    }

private:
    float at (int bin) const noexcept { return magnitudes[(size_t) bin]; }
    // The unequal comparisons make two equal bins at a top count once, as the lower one.
    bool isPeak (int bin) const noexcept { return at (bin) > at (bin - 1) && at (bin) >= at (bin + 1); }

    const std::span<const float> magnitudes;
    const float binWidth;
    const int first, last;
    float loudest = 0.0f;
};

//==============================================================================
void PolyNoteTracker::analyse (std::span<const float> magnitudes, float binWidth, float hint) noexcept
{
    const Spectrum spectrum (magnitudes, binWidth);
    std::array<Peak, 24> room;
    const auto peaks = spectrum.findPeaks (room);

    // Comes before the peaks are judged, so that a note released in this frame already has its
    // echo and shadows when its remains turn up among them.
    for (auto& note : held)
        if (note.note >= 0)
            follow (note, spectrum);

    for (auto& shadow : shadows)
        if (shadow.peak.level > 0.0f)
            age (shadow, spectrum);

    // The order of the tests matters: refineHeldNote() moves a note's frequency, so it must not
    // see peaks that are explained otherwise.
    for (const auto peak : peaks)
        if (! isExplained (peak, peaks) && ! refineHeldNote (peak))
            addCandidate (peak);

    // One frame without its peak is enough to clear a candidate. The exchange also resets the mark
    // for the next frame.
    for (auto& candidate : candidates)
        if (! std::exchange (candidate.isSeenNow, false))
            candidate = {};

    for (auto& echo : echoes)
        echo.countdown = std::max (0, echo.countdown - 1);

    // The longest frames take longer to see a note whole.
    promoteCandidates (magnitudes.size() <= 1500 ? 3 : 5, hint);
}

// Unlike release(), this leaves no echoes or shadows behind. Those already there stay.
void PolyNoteTracker::releaseAll() noexcept
{
    for (auto& note : held)
        if (note.note >= 0)
            end (note);

    candidates = {};
}

bool PolyNoteTracker::holds (int note) const noexcept
{
    return std::ranges::any_of (held, [note] (const HeldNote& each) { return each.note == note; });
}

//==============================================================================
void PolyNoteTracker::follow (HeldNote& note, const Spectrum& spectrum) noexcept
{
    const Peak inPlace { note.frequency, spectrum.levelAt (note.frequency) };
    // The neighbourhood is searched only once the note has left its place. The limit of 1.5 times
    // its peak level keeps a much louder neighbour from being taken for it.
    const Peak found = note.driftFrames > 0 ? spectrum.findStrongerNear (inPlace, louder * note.peakLevel) : inPlace;
    note.peakLevel = std::max (note.peakLevel, found.level);

    const bool hasLeftItsPlace = inPlace.level < weak * note.peakLevel;
    // Weakness is also measured against the loudest bin, so a note that fades together with the
    // whole sound is held on until it is lost. With a peak level of 1 and 0.2 left, it is weak
    // beside a loudest bin of 1, but not beside one of 0.5.
    const bool isWeak = hasLeftItsPlace && found.level < weak * spectrum.getLoudest();
    const bool isLost = found.level < lost * note.peakLevel || found.level <= silentLevel || spectrum.isSilent();
    // Counts frames in a row; a single good one starts it again.
    note.weakFrames = isWeak || isLost ? note.weakFrames + 1 : 0;

    if (note.weakFrames >= patience)
    {
        release (note, spectrum);
    }
    else if (note.driftFrames >= patience && found.level > strong * note.peakLevel)
    {
        // The pitch has moved for good, as in a slide. The old note must end first: that frees the
        // slot and its number, which begin() would otherwise find held.
        end (note);
        begin (note, found);
    }
    else
    {
        note.driftFrames = hasLeftItsPlace ? note.driftFrames + 1 : 0;
    }
}

void PolyNoteTracker::release (HeldNote& note, const Spectrum& spectrum) noexcept
{
    constexpr float highestHarmonic = 8.0f;
    // The echoes form a ring, in which a seventh replaces the oldest.
    echoes[nextEcho] = { { note.frequency, note.peakLevel }, echoLength };
    nextEcho = (nextEcho + 1) % echoes.size();

    // Starting from level 0 lets any peak nearby win, so the shadow lies where the remains really
    // ring. It keeps the note's peak level, while the harmonics below keep their present one;
    // age() relies on that difference.
    addShadow ({ spectrum.findStrongerNear ({ note.frequency, 0.0f }, spectrum.getLoudest()).frequency, note.peakLevel }, true);

    // A note at 500 Hz gets shadows for harmonics 2 to 4 at most, as the fifth reaches the 2500 Hz
    // limit.
    for (float harmonic = 2.0f; harmonic <= highestHarmonic && harmonic * note.frequency < highestFrequency; ++harmonic)
        if (const float level = spectrum.levelAt (harmonic * note.frequency); level > faint * spectrum.getLoudest())
            addShadow ({ harmonic * note.frequency, level }, false);

    end (note);
}

void PolyNoteTracker::end (HeldNote& note) noexcept
{
    // Must come before the slot is cleared, because the event takes its number and frequency from
    // it.
    emit (false, note);
    note = {};
}

/** Unless that note sounds already. */
void PolyNoteTracker::begin (HeldNote& slot, Peak peak) noexcept
{
    if (const int note = (int) std::lround (noteOfFrequency (peak.frequency)); ! holds (note))
    {
        // The reference keeps the starting pitch, from which refineHeldNote() may not stray by
        // more than half a semitone.
        slot = { .note = note, .frequency = peak.frequency, .reference = peak.frequency, .peakLevel = peak.level };
        emit (true, slot);
    }
}

void PolyNoteTracker::emit (bool isNoteOn, const HeldNote& note) noexcept
{
    // With 32 events waiting, further ones are dropped.
    if (numEvents < events.size())
        events[numEvents++] = { isNoteOn, note.note, note.frequency };
}

void PolyNoteTracker::addShadow (Peak peak, bool isFundamental) noexcept
{
    // When all places are taken, the new shadow is dropped.
    if (const auto free = std::ranges::find_if (shadows, [] (const Shadow& each) { return each.peak.level <= 0.0f; });
        free != shadows.end())
        *free = { peak, 0, isFundamental };
}

/** A shadow goes when its place has been quiet for a while, or when something is struck there anew. */
void PolyNoteTracker::age (Shadow& shadow, const Spectrum& spectrum) noexcept
{
    const float level = spectrum.levelAt (shadow.peak.frequency);
    // A fundamental is compared with the note's former peak, so 70% of that is a new strike. A
    // harmonic is compared with what was left at the release, so it must grow to more than 1.5
    // times that.
    const bool isStruck = level > (shadow.isFundamental ? strong : louder) * shadow.peak.level;
    const bool isQuiet =
        shadow.isFundamental ? level < faint * spectrum.getLoudest() || spectrum.isSilent() : level < weak * shadow.peak.level;
    shadow.misses = isQuiet ? shadow.misses + 1 : 0;

    if (isStruck || shadow.misses >= patience)
        shadow = {};
}

//==============================================================================
/** True for a harmonic, and for what is left of a note that fades or has ended. */
bool PolyNoteTracker::isExplained (Peak peak, std::span<const Peak> others) const noexcept
{
    constexpr float weakestFundamental = 0.15f;
    // Something louder than 70% of the old level is taken for a new note rather than a remainder.
    const auto isRemainderOf = [peak] (Peak old) {
        return semitonesBetween (peak.frequency, old.frequency) <= neighbouring && peak.level <= strong * old.level;
    };

    const auto byNote = [&] (const HeldNote& note) {
        return note.note >= 0
               && (isHarmonicOf (peak.frequency, note.frequency)
                   || (note.weakFrames > 0 && isRemainderOf ({ note.frequency, note.peakLevel })));
    };

    // An echo explains peaks for 20 frames, while its countdown goes from 130 to 111. After that
    // it only makes isRipe() stricter.
    const auto byEcho = [&] (const Echo& echo) {
        return echo.countdown >= freshEchoFrom
               && (isHarmonicOf (peak.frequency, echo.peak.frequency) || isRemainderOf (echo.peak));
    };

    // The level doesn't matter here: a new strike gets through because age() has removed the
    // shadow earlier in the same frame.
    const auto byShadow = [&] (const Shadow& shadow) {
        return shadow.peak.level > 0.0f && semitonesBetween (peak.frequency, shadow.peak.frequency) <= samePitch;
    };

    // A faint low peak can't explain a far louder one: for a peak of level 1 at 400 Hz, one at 200
    // Hz must exceed 0.15.
    const auto byPeak = [&] (Peak other) {
        return other.level > weakestFundamental * peak.level && isHarmonicOf (peak.frequency, other.frequency);
    };

    using std::ranges::any_of;
    return any_of (held, byNote) || any_of (echoes, byEcho) || any_of (shadows, byShadow) || any_of (others, byPeak);
}

/** False when the peak belongs to no held note. */
bool PolyNoteTracker::refineHeldNote (Peak peak) noexcept
{
    for (auto& note : held)
    {
        const bool isDrifting = note.driftFrames > 0 && peak.level <= strong * note.peakLevel;

        // The test for a free slot comes first, because such a slot has no frequency to compare
        // with.
        if (note.note < 0 || semitonesBetween (peak.frequency, note.frequency) > (isDrifting ? neighbouring : sameNote))
            continue;

        // Moves a fifth of the way: from 440 Hz towards a peak at 445 Hz gives 441 Hz. Too far
        // from the reference, the note stays where it is but still claims the peak.
        if (const float refined = std::lerp (note.frequency, peak.frequency, 0.2f); semitonesBetween (refined, note.reference) <= samePitch)
            note.frequency = refined;

        return true;
    }

    return false;
}

void PolyNoteTracker::addCandidate (Peak peak) noexcept
{
    const auto isSame = [peak] (const Candidate& each) {
        return each.framesSeen > 0 && semitonesBetween (peak.frequency, each.peak.frequency) <= samePitch;
    };

    // The frequency is smoothed, from 440 Hz towards 450 Hz to 443 Hz, but the level is the
    // newest. With no free place the peak is ignored.
    if (const auto same = std::ranges::find_if (candidates, isSame); same != candidates.end())
        *same = { { std::lerp (same->peak.frequency, peak.frequency, 0.3f), peak.level }, same->framesSeen + 1, true };
    else if (const auto free = std::ranges::find (candidates, 0, &Candidate::framesSeen); free != candidates.end())
        *free = { peak, 1, true };
}

/** Where a note has just ended, a new one must stay longer and be half as loud at least. */
bool PolyNoteTracker::isRipe (const Candidate& candidate, int framesNeeded) const noexcept
{
    if (candidate.framesSeen < framesNeeded)
        return false;

    // The first echo that matches decides. After a note that peaked at 0.4, a candidate needs 9
    // frames and a level of 0.2.
    for (const auto& echo : echoes)
        if (echo.countdown > 0 && semitonesBetween (candidate.peak.frequency, echo.peak.frequency) <= samePitch)
            return candidate.framesSeen >= framesAgainstEcho && candidate.peak.level >= 0.5f * echo.peak.level;

    return true;
}

/** The lowest first. */
void PolyNoteTracker::promoteCandidates (int framesNeeded, float hint) noexcept
{
    for (size_t round = 0; round < held.size(); ++round)
    {
        Candidate* lowest = nullptr;

        for (auto& candidate : candidates)
            if (isRipe (candidate, framesNeeded) && (lowest == nullptr || candidate.peak.frequency < lowest->peak.frequency))
                lowest = &candidate;

        if (lowest == nullptr)
            return;

        // The candidate is cleared before a slot is sought, so with six notes held it is lost and
        // must be seen anew from its first frame.
        auto peak = std::exchange (*lowest, {}).peak;
        const auto free = std::ranges::find (held, -1, &HeldNote::note);

        if (free == held.end())
            return;

        // Within a semitone the hint replaces the peak's frequency: a peak at 442 Hz with a hint
        // of 440.3 Hz starts the note at 440.3 Hz.
        if (hint > 0.0f && semitonesBetween (hint, peak.frequency) < 1.0f)
            peak.frequency = hint;

        begin (*free, peak);
    }
}

} // namespace halcyne
