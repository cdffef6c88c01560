// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/NotePlayer.h"
#include "synth/engine/ziduraze/StarSnap.h"
#include "synth/engine/ziduraze/ZidurazeEngine.h"

#include <random>

namespace halcyne
{

class ParameterSet;
class SynthDriver;

/** Ziduraze's place in a synthesiser: it passes the keys and the time to the engine, and plays the engine's notes.

    The engine belongs to the audio thread. Other threads see a copy of its theme, and hand it new ones, under a lock that
    the audio thread only tries.
*/
class ZidurazePlayer final : public NotePlayer
{
public:
    /** How far it holds back, by what the patch sounds like. */
    struct Levels
    {
        float gate = 1.0f, velocity = 1.0f, thinning = 0.0f;
    };

    ZidurazePlayer (SynthDriver&, const ParameterSet&);

    /** These five are for any thread but the audio thread. A text that holds no theme changes nothing. */
    juce::String getThemeText() const;
    bool setThemeText (const juce::String&);
    void clearTheme();
    void restartAtNextBar() noexcept { restartRequested = true; }
    StarSnap getSnap() const;

    /** These three are for the audio thread. */
    bool isEnabled() const noexcept { return isOn; }
    float getListenAmount() const noexcept;
    void setLevels (Levels newLevels) noexcept { levels = newLevels; }

    //==============================================================================
    void reset() noexcept override;
    void allNotesOff() noexcept override;
    void transportStarted() noexcept override;
    void transportStopped() noexcept override { allNotesOff(); }
    void startRun (const SourceBlock&) noexcept override;
    void limitSpan (SpanLimit&) noexcept override;
    void play (const BeatSpan&) noexcept override;
    bool keyDown (const SynthNote&, double beat) noexcept override;
    bool keyUp (int note, int channel, double beat) noexcept override;
    void writeState (juce::DynamicObject& layer) const override;
    void readState (const juce::var& layer) override;

private:
    struct PendingZidurazeNote
    {
        int note;
        double onBeat, offBeat;
    };

    struct Indices
    {
        int enable, capture, key, scale, drift, gravity, harmony, self, chords, listen;
    };

    struct Shared
    {
        ziduraze::Theme theme, homeTheme;
        bool isThemeNew = false, wasCleared = false; // and the engine has yet to hear of it
        StarSnap snap;
    };

    juce::String textOf (ziduraze::Theme Shared::*) const;

    void followClock (double now, bool hasJumped) noexcept;
    void followSwitches (double now) noexcept;
    void applySettings() noexcept;
    void startAtNextBar (double now) noexcept;
    void exchangeWithOtherThreads() noexcept;
    void forgetTheme() noexcept;
    StarSnap describe() const noexcept;

    bool isPlaying() const noexcept { return isOn && ! waitsForPlayer && engine.hasTheme(); }
    void startNote (const ziduraze::ZidurazeNote&) noexcept;
    void releaseNotesBefore (double beat) noexcept;
    void carryNotesOver (double from, double to) noexcept;
    void releaseAllNotes() noexcept { releaseNotesBefore (std::numeric_limits<double>::infinity()); }
    void updateStarValues (double beats) noexcept;

    SynthDriver& driver;
    const ParameterSet& parameters;
    const Indices indices;
    ziduraze::ZidurazeEngine engine;

    bool isOn = false, isCapturing = false, waitsForPlayer = false;
    std::atomic<bool> restartRequested { false };
    std::optional<ziduraze::Key> automaticKey; // the last one that was known

    double origin = 0.0; // where phrase 0 begins
    bool isOriginSet = false;
    std::optional<double> playedUntil;
    std::optional<double> resumeBeat; // from where the notes go on after a jump
    double lastKeyBeat = ziduraze::longAgo;

    std::array<std::optional<PendingZidurazeNote>, StarSnap::maxNotes> pendingNotes;
    Levels levels;
    std::minstd_rand thinningRandom { 1470280149 };
    juce::Random seeds;
    double heat = 0.0, heatTarget = 0.0;

    juce::SpinLock sharedLock;
    Shared shared;
    unsigned sharedThemeVersion = 0;
};

} // namespace halcyne
