// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/ZidurazePlayer.h"

#include "synth/engine/SynthDriver.h"

namespace halcyne
{

using namespace ziduraze;

namespace
{
// Saved states hold the theme under this name, so renaming it would leave their themes unread.
constexpr auto themeKey = "zidurazeTheme";
constexpr int channel = 1;
// Choices below these are a fixed root or scale; from these on, applySettings follows the key that
// was heard.
constexpr int automaticKeyChoice = 12, automaticScaleChoice = 7;

/** Fine enough for a meter, and lets a view come to rest. */
float inPercentSteps (double share) noexcept { return (float) snapToGrid (share, 0.01); }
} // namespace

ZidurazePlayer::ZidurazePlayer (SynthDriver& driverToUse, const ParameterSet& set)
    : driver (driverToUse),
      parameters (set),
      indices { .enable = set.indexOf ("synth_star_enable"),
                .capture = set.indexOf ("synth_star_capture"),
                .key = set.indexOf ("synth_star_key"),
                .scale = set.indexOf ("synth_star_scale"),
                .drift = set.indexOf ("synth_star_drift"),
                .gravity = set.indexOf ("synth_star_gravity"),
                .harmony = set.indexOf ("synth_star_harmony"),
                .self = set.indexOf ("synth_star_self"),
                .chords = set.indexOf ("synth_star_chords"),
                .listen = set.indexOf ("synth_seq_listen") }
{
}

//==============================================================================
juce::String ZidurazePlayer::getThemeText() const { return textOf (&Shared::theme); }

juce::String ZidurazePlayer::textOf (Theme Shared::*which) const
{
    // The lock covers only the copy. The text is built after it is released, so that
    // exchangeWithOtherThreads seldom finds the lock taken.
    const auto copyTheme = [&] {
        const juce::SpinLock::ScopedLockType held (sharedLock);
        return shared.*which;
    };

    return copyTheme().toText();
}

bool ZidurazePlayer::setThemeText (const juce::String& text)
{
    // Parsed before the lock is taken. Text that gives no theme leaves the current one in place.
    const auto theme = Theme::fromText (text);

    if (! theme.has_value())
        return false;

    const juce::SpinLock::ScopedLockType held (sharedLock);
    // Both are set at once, so getThemeText and writeState already give the new theme before the
    // engine has picked it up.
    shared.theme = shared.homeTheme = *theme;
    shared.isThemeNew = true;
    return true;
}

void ZidurazePlayer::clearTheme()
{
    const juce::SpinLock::ScopedLockType held (sharedLock);
    // This also withdraws a theme that was set but not yet picked up. One that is set afterwards
    // survives, since the exchange clears first.
    shared = {};
    shared.wasCleared = true;
}

StarSnap ZidurazePlayer::getSnap() const
{
    const juce::SpinLock::ScopedLockType held (sharedLock);
    auto snap = shared.snap;
    // The notes come from the shared theme, as describe leaves them out. Those beyond the room in
    // the snapshot are not shown.
    snap.themeCount = std::min ((size_t) shared.theme.notes.size(), snap.themeNotes.size());

    for (size_t i = 0; i < snap.themeCount; ++i)
        snap.themeNotes[i] = shared.theme.notes[(int) i].note;

    return snap;
}

void ZidurazePlayer::writeState (juce::DynamicObject& layer) const
{
    // A subject of its own only lasts two trips. Saved, it would take the place of the player's theme for good.
    if (const auto text = textOf (&Shared::homeTheme); text.isNotEmpty())
        layer.setProperty (themeKey, text);
}

void ZidurazePlayer::readState (const juce::var& layer)
{
    if (const auto& text = layer[themeKey]; text.isString())
        setThemeText (text.toString());
}

void ZidurazePlayer::exchangeWithOtherThreads() noexcept
{
    // Never waits for another thread. Where the lock is taken, the flags and the version
    // difference remain, and a later run catches up.
    const juce::SpinLock::ScopedTryLockType held (sharedLock);

    if (! held.isLocked())
        return;

    if (std::exchange (shared.wasCleared, false))
        forgetTheme();

    // Has to come before the copy below, or a theme the engine took in the meantime would
    // overwrite the one that was just set.
    if (std::exchange (shared.isThemeNew, false))
        engine.setTheme (shared.theme);

    // Compares the version last copied with the current one. setTheme and reset raise it too, so
    // their results also come back through here.
    if (std::exchange (sharedThemeVersion, engine.getThemeVersion()) != engine.getThemeVersion())
    {
        shared.theme = engine.getTheme();
        shared.homeTheme = engine.getHomeTheme();
    }

    shared.snap = describe();
}

void ZidurazePlayer::forgetTheme() noexcept
{
    releaseAllNotes();
    engine.reset();
    // The next theme that is heard may then choose a new origin in play.
    isOriginSet = false;
    heat = heatTarget = 0.0;
    driver.playedKeys.starNote = driver.playedKeys.starVelocity = driver.playedKeys.starGate = 0.0f;
    driver.snapshot.zidurazeValues = {};
}

StarSnap ZidurazePlayer::describe() const noexcept
{
    StarSnap snap;
    snap.waiting = waitsForPlayer;
    std::ranges::transform (driver.snapshot.zidurazeValues, snap.sourceMeters.begin(), inPercentSteps);

    if (! engine.hasTheme())
        return snap;

    const auto& listener = engine.getListener();
    snap.phrasesPerMovement = engine.settings.tripLength();
    snap.movementBars = engine.cycleBars();
    snap.movement = listener.getHabits().movement;
    snap.scaleSimilarity = listener.getBars().getFormMeters();
    snap.key = engine.getKey();

    if (isPlaying() && playedUntil.has_value())
    {
        snap.phraseIndex = std::max (engine.phraseIndexAt (origin, *playedUntil), 0);
        snap.accompaniment = inPercentSteps (listener.getHabits().activity);
        // The chord is looked up by the beat within the phrase: with origin 8, a length of 8 and
        // playback at 21, that is beat 5 of phrase 1.
        snap.chord = engine.getChordPlan().chordAt (*playedUntil - origin - snap.phraseIndex * engine.getTheme().length,
                                                    engine.getBars().length);
    }

    for (size_t i = 0; i < snap.plannedDistance.size(); ++i)
        snap.plannedDistance[i] = engine.settings.wanderAt (snap.phraseIndex + (int) i);

    for (const auto& pending : pendingNotes)
        if (pending.has_value())
            snap.soundingNotes[snap.soundingCount++] = pending->note;

    return snap;
}

float ZidurazePlayer::getListenAmount() const noexcept { return isOn ? 0.01f * parameters[indices.listen] : 0.0f; }

//==============================================================================
void ZidurazePlayer::reset() noexcept
{
    pendingNotes = {};
    engine.allKeysWereReleased();
}

void ZidurazePlayer::allNotesOff() noexcept
{
    releaseAllNotes();
    engine.allKeysWereReleased();
    // Stays set until a key goes down or the transport starts.
    waitsForPlayer = true;
    restartAtNextBar();
}

void ZidurazePlayer::transportStarted() noexcept
{
    waitsForPlayer = false;
    restartAtNextBar();
}

void ZidurazePlayer::startRun (const SourceBlock& block) noexcept
{
    const double now = driver.clock.now();
    // Beats are quarter notes, so 6/8 gives 3 and 7/8 gives 3.5. While the host stands, the origin
    // stays where keyDown may have put it.
    engine.setBarInfo (4.0 * block.timeSignatureNumerator / std::max (block.timeSignatureDenominator, 1),
                       block.isPlaying ? block.lastBarStart : engine.getBars().origin);

    // The order matters: the jump is measured with the new bars, and the settings come last
    // because the exchange may bring a theme with another key.
    followClock (now, driver.clock.willJump());
    followSwitches (now);
    exchangeWithOtherThreads();
    applySettings();
}

/** The clock only ever jumps between two runs. */
void ZidurazePlayer::followClock (double now, bool hasJumped) noexcept
{
    // Without a beat played so far there is no gap to measure. Otherwise a lead of more than a bar
    // counts as a jump, even if the clock announced none.
    const double from = playedUntil.value_or (now);

    if (! hasJumped && now - from <= engine.getBars().length)
        return;

    carryNotesOver (from, now);
    engine.clockHasJumped (from, now);
    // Otherwise play would take everything before the old position for already played after a jump
    // back.
    playedUntil.reset();

    // What is due here may be played a little early in one phrase and a little late in another. It sounds just once.
    constexpr double sixteenth = 0.25;
    const bool hasBegun = std::ranges::any_of (pendingNotes, [] (auto& pending) { return pending.has_value(); });
    // Finds the nearest sixteenth and goes half of one past it if a note was carried over, or half
    // of one ahead of it if not. At 4.02 with origin 0, playing resumes from 4.125 or from 3.875:
    // the first skips the downbeat that already sounds, the second lets in notes that are due a
    // little early.
    resumeBeat = now - std::remainder (now - engine.getBars().origin, sixteenth) + (hasBegun ? 0.5 : -0.5) * sixteenth;

    // Phrases keep their places in the song. A loop that lies before the first of them would be silent for ever.
    if (const double length = engine.getTheme().length; now < origin)
        origin -= length * std::ceil ((origin - now) / length - tolerance);
}

void ZidurazePlayer::followSwitches (double now) noexcept
{
    const bool wasCapturing = std::exchange (isCapturing, parameters[indices.capture] > 0.5f);
    const bool wasOn = std::exchange (isOn, parameters[indices.enable] > 0.5f);

    if (isCapturing && ! wasCapturing)
        engine.armCapture();

    // commitCapture is only reached when the switch goes off. An empty recording returns false and
    // leaves the origin alone.
    if (wasCapturing && ! isCapturing && engine.commitCapture ((std::uint32_t) seeds.nextInt()))
        startAtNextBar (now);

    if (isOn && ! wasOn)
        startAtNextBar (now);

    if (wasOn && ! isOn)
    {
        releaseAllNotes();
        engine.allKeysWereReleased();
    }

    // Reading the request also clears it, so each one takes effect once.
    if (restartRequested.exchange (false))
    {
        startAtNextBar (now);
        // Keeps the first theme heard after this from moving the origin again.
        isOriginSet = true;
    }
}

void ZidurazePlayer::applySettings() noexcept
{
    const int keyChoice = juce::roundToInt (parameters[indices.key]), scaleChoice = juce::roundToInt (parameters[indices.scale]);

    // The last key is kept when the theme goes, so the automatic choices don't fall back to their
    // defaults.
    if (const auto key = engine.getKey(); key.has_value() && engine.hasTheme())
        automaticKey = key;

    auto automaticScale = Scale::chromatic;

    if (automaticKey.has_value())
        automaticScale = automaticKey->isMinor ? Scale::minor : Scale::major;

    engine.settings = { .keyRoot = keyChoice < automaticKeyChoice ? keyChoice : automaticKey.value_or (Key {}).root,
                        .scale = scaleChoice < automaticScaleChoice ? (Scale) scaleChoice : automaticScale,
                        .drift = 0.01f * parameters[indices.drift],
                        .gravity = 0.01f * parameters[indices.gravity],
                        .harmony = 0.01f * parameters[indices.harmony],
                        .self = 0.01f * parameters[indices.self],
                        .chords = 0.01f * parameters[indices.chords] };
}

void ZidurazePlayer::startAtNextBar (double now) noexcept
{
    // Going back one sample catches a line that was just passed. With 0.00005 beats to a sample
    // and now at 8.00003, the origin becomes 8; without the step it would be 12.
    origin = engine.getBars().lineFrom (now - driver.clock.getBeatsPerSample()); // a bar line seldom lies right on a sample
    engine.forgetPhrases();
}

//==============================================================================
bool ZidurazePlayer::keyDown (const SynthNote& key, double beat) noexcept
{
    constexpr double restBeforeNewBar = 2.0;

    // While the host stands, the first key after a rest is beat one. Phrases that are under way keep their own count.
    if (std::abs (beat - std::exchange (lastKeyBeat, beat)) > restBeforeNewBar && ! driver.clock.isPlaying())
    {
        // Has to come before the note is captured, so that the listener follows bars that begin
        // with this very key.
        engine.setBarInfo (engine.getBars().length, beat);

        if (! isPlaying())
            startAtNextBar (beat);
    }

    // A recording runs whether or not the accompaniment is on; listening needs it on.
    engine.recordNote (beat, key.note, key.velocity);

    if (isOn)
        engine.captureNote (beat, key.note, key.velocity);

    heatTarget = std::max (heatTarget, (double) key.velocity);
    waitsForPlayer = false;
    return false;
}

bool ZidurazePlayer::keyUp (int note, int, double beat) noexcept
{
    engine.recordNoteOff (beat, note);
    engine.captureNoteOff (beat, note);
    return false;
}

//==============================================================================
void ZidurazePlayer::limitSpan (SpanLimit& limit) noexcept
{
    if (! isPlaying())
        return;

    const double now = driver.clock.now(), beatsPerSample = driver.clock.getBeatsPerSample();

    // Shortens the span to the sample of an event, so that the next span can begin with it. With
    // 0.00005 beats to a sample, an event 0.005 beats ahead cuts at sample 100. Later ones no
    // longer fit below that limit, so the earliest wins in whatever order they come.
    const auto endBefore = [&] (double beat) {
        const double sample = std::floor ((beat + tolerance - now) / beatsPerSample);

        if (sample >= 1.0 && sample < limit.numSamples)
            limit = { (int) sample, true };
        else if (sample == limit.numSamples)
            limit.endsAtEvent = true;
    };

    // Looks one sample further than the span, since an event right at its end doesn't shorten it
    // but still has to set endsAtEvent.
    engine.renderEvents (
        origin, now, now + (limit.numSamples + 1) * beatsPerSample, [&] (const ZidurazeNote& note) { endBefore (note.time); });

    for (const auto& pending : pendingNotes)
        if (pending.has_value())
            endBefore (pending->offBeat);
}

void ZidurazePlayer::play (const BeatSpan& span) noexcept
{
    // A host's position jitters, and what lies in the overlap has been played.
    const double from = std::max (span.start, playedUntil.value_or (span.start)), beats = span.end - span.start;
    playedUntil = std::max (from, span.end);

    if (isOn && beats > 0.0 && engine.advance (span.start, beats))
    {
        // The new theme may have brought another key, which the phrases built below have to
        // follow.
        applySettings();

        // Only the first theme sets the origin. Later ones join the count of phrases that is under
        // way.
        if (! std::exchange (isOriginSet, true))
            startAtNextBar (span.start);
    }

    // Releases come before starts. They go by note number, so in the other order a repeated note
    // would be cut off by the end of the one before it. This also frees slots for the new notes.
    releaseNotesBefore (span.end - tolerance);

    if (isPlaying())
    {
        // Comes before rendering, because it may change the theme. The tolerance counts a beat
        // right on a seam as part of the new phrase.
        engine.onPhrase (engine.phraseIndexAt (origin, from + tolerance));
        // renderEvents leaves out its start and includes its end. Moved back by the tolerance, the
        // window does the opposite: a note on span.start plays now, and one on span.end waits for
        // the next span.
        engine.renderEvents (origin,
                             resumeBeat.value_or (from) - tolerance,
                             span.end - tolerance,
                             [this] (const ZidurazeNote& note) { startNote (note); });
    }

    // An empty resumeBeat also compares as less, which makes the reset harmless. One that lies
    // ahead is kept, and nothing starts until it is reached.
    if (resumeBeat <= span.end)
        resumeBeat.reset();

    updateStarValues (beats);
}

void ZidurazePlayer::startNote (const ZidurazeNote& note) noexcept
{
    // It plays fewer and softer notes beside a busy player.
    const double activity = engine.getListener().getHabits().activity;
    // The share of notes left out: a level of 0.1 and an activity of 0.5 give 0.16. It never
    // exceeds 0.45.
    const double thinning = std::min (levels.thinning + 0.12 * activity, 0.45);
    const float velocity = validVelocity (levels.velocity * (1.0 - 0.25 * activity) * note.velocity);
    // A note without a free slot is not started, since nothing would remember when to release it.
    const auto slot = std::ranges::find_if (pendingNotes, [] (auto& pending) { return ! pending.has_value(); });

    if ((double) thinningRandom() < thinning * (double) std::minstd_rand::max() || slot == pendingNotes.end())
        return;

    *slot = { note.note, note.time, note.time + note.length * std::clamp (levels.gate, 0.4f, 1.0f) };
    driver.voices.startVoice ({ note.note, channel, velocity }, NoteOrigin::ziduraze);
    driver.playedKeys.setStarNote (note.note, velocity);
    driver.playedKeys.setStarGate (note.length);
    heatTarget = std::max (heatTarget, (double) velocity);
}

void ZidurazePlayer::releaseNotesBefore (double beat) noexcept
{
    // The slot is emptied as its note is released, so no note is released twice.
    for (auto& pending : pendingNotes)
        if (pending.has_value() && pending->offBeat < beat)
            driver.voices.releaseVoices (std::exchange (pending, std::nullopt)->note, channel, 0.0f, NoteOrigin::ziduraze);
}

/** A jump ends the notes, but for a loop's downbeat: that may have begun a moment before the host went back to it. */
void ZidurazePlayer::carryNotesOver (double from, double to) noexcept
{
    // True for a jump by nearly a whole number of bars: from 16.01 to 0, in bars of 4 beats, it is
    // off by only 0.01.
    const bool keepsTheBeat = std::abs (std::remainder (to - from, engine.getBars().length)) < Phrase::largestOffset;

    for (auto& pending : pendingNotes)
    {
        if (pending.has_value())
        {
            const bool goesOn = keepsTheBeat && from - pending->onBeat <= Phrase::largestOffset;
            *pending = { pending->note, pending->onBeat + to - from, goesOn ? pending->offBeat + to - from : longAgo };
        }
    }

    // Ends the notes that were given longAgo above, and any carried over whose end is already
    // past.
    releaseNotesBefore (to);
}

/** The four sources that voices may be modulated by. The heat builds up over a bar of playing, and cools over four. */
void ZidurazePlayer::updateStarValues (double beats) noexcept
{
    constexpr double smoothingSeconds = 0.012;
    // The limit of 1 keeps a long span from overshooting the target.
    heat += (heatTarget - heat) * std::min (beats / (heatTarget > heat ? 4.0 : 16.0), 1.0);
    heatTarget *= std::exp (-0.5 * beats);

    // Turns beats into seconds: 0.01 beats at 120 bpm are 5 ms, which covers about 34 % of the
    // distance. For a steady target the result doesn't depend on how the time is cut into spans.
    const auto share = (float) (1.0 - std::exp (-beats * 60.0 / (driver.clock.getTempo() * smoothingSeconds)));
    const std::array targets { driver.playedKeys.starNote, driver.playedKeys.starVelocity, (float) heat, driver.playedKeys.starGate };

    for (size_t i = 0; i < targets.size(); ++i)
        driver.snapshot.zidurazeValues[i] += (targets[i] - driver.snapshot.zidurazeValues[i]) * share;
}

} // namespace halcyne
