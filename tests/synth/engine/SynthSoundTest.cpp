// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/PlayingSynth.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestSignals.h"
#include "tests/support/WrittenMemory.h"

using namespace halcyne;
using Values = PlayingSynth::Values;
using State = SynthVoice::State;
using Source = PerVoiceModSource;

namespace
{
/** How far the strongest tone within a semitone of a frequency lies from it. */
double centsOff (signals::Signal signal, double frequency, double rate = 48000.0)
{
    // Fading towards both ends keeps a tone whose cycles do not fit the length from spreading over
    // the search. The signal is a copy, so the caller's stays as it was.
    const int half = signal.getNumSamples() / 2;
    signal.applyGainRamp (0, half, 0.0f, 1.0f);
    signal.applyGainRamp (half, signal.getNumSamples() - half, 1.0f, 0.0f);
    const auto level = [&] (double cents) { return signals::magnitudeAt (signal, frequency * std::exp2 (cents / 1200.0), rate); };
    double best = 0.0;

    // Steps of 50, 25, 12.5 cents and so on down to about 0.1 add up to almost 100, a semitone
    // each way. The current best comes first in the list, so it stays when a neighbour is only as
    // loud.
    for (double step = 50.0; step > 0.05; step *= 0.5)
        best = std::ranges::max ({ best, best - step, best + step }, {}, level);

    // With no clear tone near the frequency the loudest spot means nothing, and 1000 cents lies
    // beyond the tolerances used below.
    return level (best) > 0.02 * signals::rms (signal) * half ? best : 1000.0;
}

double pitchOf (double note) { return 440.0 * std::exp2 ((note - 69.0) / 12.0); }

Values operator+ (Values values, const Values& more)
{
    values.insert (values.end(), more.begin(), more.end());
    return values;
}

const Values steadyGrains { { "osc1_mode", 1 }, { "osc1_grain_spread", 0 }, { "osc1_pos", 30 } };
const Values pluck { { "osc1_mode", 3 }, { "osc1_modal_exctype", 1 }, { "osc1_modal_modes", 1 } };

/** Every unit at once, in three patches. */
const Values busyPatches[] {
    { { "osc1_wave", 1 }, { "osc1_pos", 30 }, { "osc1_pd", 30 }, { "osc1_fold", 40 }, { "osc1_foldsrc", 1 }, { "osc1_harm", 20 }, { "osc1_grit_drive", 30 }, { "mix_osc2_level", 50 }, { "mix_osc2_pan", 40 }, { "fm_amount", 10 }, { "sync_2to1", 1 }, { "mix_noise_level", 30 }, { "mix_overload", 30 }, { "filter_order", 0 }, { "f1_model", 0 }, { "f1_cutoff", 900 }, { "f1_env_amount", 50 }, { "f2_model", 2 }, { "f2_resonance", 50 }, { "unison", 2 }, { "detune", 0.5f }, { "analog", 50 }, { "glide", 20 }, { "venv_sync", 1 }, { "venv_div", 20 }, { "lfo1_wave", 5 }, { "lfo1_sync", 1 }, { "lfo1_div", 20 } },
    { { "osc1_mode", 1 }, { "osc1_grain_sizems", 20 }, { "osc1_grain_jitter", 50 }, { "osc1_grain_prand", 20 }, { "osc2_mode", 2 }, { "mix_osc2_level", 50 }, { "osc2_proc_air", 80 }, { "f1_model", 4 }, { "f1_shift_hz", 70 }, { "f2_model", 5 }, { "filter_order", 1 } },
    { { "osc1_mode", 3 }, { "osc1_modal_excsrc", 1 }, { "osc1_modal_scin", 50 }, { "osc1_modal_drift", 50 }, { "osc1_modal_clock", 50 }, { "osc2_mode", 1 }, { "mix_osc2_level", 50 }, { "osc2_grain_sync", 1 }, { "osc2_grain_syncdiv", 20 }, { "f1_model", 3 } },
};

// Each call adds its two routes again. The allocation test calls it every round and so has eight
// of them by the fourth.
void loadEverything (PlayingSynth& synth)
{
    synth.loadTone (0);
    synth.loadTone (1);
    synth->setOscGrainPitchShift (1, true);
    synth.addRoute (Source::lfo1, "f1_cutoff", 0.2f);
    synth.addRoute (Source::env3, "osc1_pos", 0.3f, { .viaKind = ModulationKind::smooth, .viaAmount = 0.2f });
}
} // namespace

TEST (Synth, isInTuneInEveryModeAndAtEveryRate)
{
    // Patch, note and the cents allowed. The empty patch needs the defaults and must stay first,
    // since the cases at one rate share a synthesiser and the later ones change its mode.
    const std::tuple<Values, int, double> cases[] {
        { {}, 69, 0.2 }, { steadyGrains, 64, 2.0 }, { { { "osc1_mode", 2 } }, 67, 1.0 }, { pluck, 45, 1.0 }, { pluck, 81, 1.0 }
    };

    for (const double rate : { 44100.0, 96000.0, 192000.0 })
    {
        PlayingSynth synth ({}, rate);
        synth.loadTone (0);

        for (const auto& [values, note, tolerance] : cases)
        {
            synth->reset();
            synth.set (values);
            synth->noteOn (note, 1.0f, 1, 0);
            EXPECT_NEAR (centsOff (synth.play ((int) (0.15 * rate)), pitchOf (note), rate), 0.0, tolerance)
                << "note " << note << " at " << rate;
        }
    }
}

TEST (Synth, playsASampleCleanlyAsGrainsAndAsPartials)
{
    // The partials drop their even harmonics, so there the second is expected at 0 in place of
    // 0.3, while the third keeps its tenth of the first.
    for (const auto& values : { steadyGrains, Values { { "osc1_mode", 2 }, { "osc1_proc_oddeven", -100 } } })
    {
        PlayingSynth synth (values);
        synth.loadTone (0);
        synth->noteOn (57, 1.0f, 1, 0);
        const auto sound = signals::from (synth.play (19200), 9600);
        const auto harmonic = [&] (int number) { return signals::magnitudeAt (sound, 220.0 * number, 48000.0) / 4800.0; };

        EXPECT_NEAR (harmonic (3) / harmonic (1), 0.1, 0.01);
        EXPECT_NEAR (harmonic (2) / harmonic (1), values == steadyGrains ? 0.3 : 0.0, 0.02);
        // A sine of amplitude a has an RMS level of a * sqrt (0.5), and the levels of separate
        // harmonics add by their squares. If the first three account for the whole level to within
        // 1 per cent, there is no other sound to speak of.
        EXPECT_NEAR (std::hypot (harmonic (1), harmonic (2), harmonic (3)) * std::sqrt (0.5),
                     signals::rms (sound),
                     0.01 * signals::rms (sound));
        EXPECT_LT (signals::sharpestBend (sound), 0.004f * signals::peak (sound));
    }
}

TEST (Synth, keepsItsCloudOfGrainsWhileItsLevelTouchesZero)
{
    // Grains of 300 ms last 14400 samples. A cloud that was dropped during the 1000 muted samples
    // could not refill within the 2000 that are measured, and the level would fall short.
    PlayingSynth synth (steadyGrains + Values { { "osc1_grain_sizems", 300 } });
    synth.loadTone (0);
    synth->noteOn (60, 1.0f, 1, 0);
    const float level = signals::rms (signals::from (synth.play (19200), 17200));

    synth.set ({ { "mix_osc1_mute", 1 } });
    synth.play (1000);
    synth.set ({ { "mix_osc1_mute", 0 } });
    EXPECT_NEAR (signals::rms (synth.play (2000)), level, 0.15f * level);
}

TEST (Synth, shiftsThePitchOfItsGrainsWithBothAlgorithms)
{
    for (const int algorithm : { 0, 1 })
    {
        PlayingSynth synth (steadyGrains + Values { { "osc1_grain_count", 1 }, { "osc1_grain_sizems", 600 } });
        synth.loadTone (0);
        synth->setOscGrainPitchShift (0, true);
        synth->setOscGrainPitchShiftAlgo (0, algorithm);
        synth->noteOn (67, 1.0f, 1, 0);
        EXPECT_NEAR (centsOff (signals::from (synth.play (19200), 4800), pitchOf (67)), 0.0, algorithm == 0 ? 70.0 : 2.0)
            << "the taps jump 16 times a second";
    }
}

TEST (Synth, addsUpItsPitchControls)
{
    PlayingSynth synth ({ { "osc1_octave", 3 }, { "osc1_freq", -5 }, { "osc1_fine", 25 }, { "unison", 2 }, { "detune", 1 } });
    synth->pitchBend (1, 1.0f, 0);  // two semitones, for all
    synth->pitchBend (2, 0.25f, 0); // a quarter of 24, for its own
    synth->pitchBend (3, -1.0f, 0);
    synth->noteOn (60, 1.0f, 2, 0);
    // Key, octave, semitones, fine tuning, the common bend, the channel's own bend of 0.25 * 24
    // and half the detune add up to note 74.75, about 613 Hz. The bend of channel 3 must not show.
    EXPECT_NEAR (centsOff (synth.play (6000), pitchOf (60 + 12 - 5 + 0.25 + 2 + 6 - 0.5)), 0.0, 0.3) << "the left has the lower voice";
}

TEST (Synth, glidesFromTheLastNote)
{
    PlayingSynth synth ({ { "glide", 2000 }, { "voice_cap", 1 } });
    synth->noteOn (81, 1.0f, 1, 0);
    EXPECT_NEAR (centsOff (synth.play (2400), 880.0), 0.0, 1.0);

    synth->noteOn (83, 1.0f, 1, 0);
    // 200 cents in 2000 ms are 0.1 cents a millisecond. The 4800 samples last 100 ms and are
    // measured around their middle, at 50 ms, where 5 cents have been covered.
    EXPECT_NEAR (centsOff (synth.play (4800), 880.0), 5.0, 3.0);

    synth.set ({ { "glide", 5 } });
    synth.play (4800);
    EXPECT_NEAR (centsOff (synth.play (2400), pitchOf (83)), 0.0, 1.0);
}

TEST (Synth, startsOnItsSampleAndHasTheLevelOfItsLaws)
{
    PlayingSynth synth ({ { "mix_output_level", 80 }, { "key_low", 57 }, { "key_high", 105 }, { "key_mode", 1 }, { "vel_curve", 100 } });
    synth->noteOn (56, 1.0f, 1, 10);   // outside the zone
    synth->noteOn (81, 0.25f, 1, 101); // and fades in from 0
    const auto sound = synth.play (4800);

    // The note starts at sample 101 with its level at 0, so 102 is the first sample that can be
    // heard.
    EXPECT_EQ (sound.getMagnitude (0, 102), 0.0f);
    EXPECT_GT (sound.getMagnitude (102, 1), 0.0f);
    // Output 80 counts as 0.8 squared, key 81 is half way from 57 to 105, and velocity 0.25 counts
    // as 0.5 on this curve: 0.25 * 0.64 * 0.5 * 0.5 = 0.04.
    EXPECT_NEAR (signals::peak (signals::from (sound, 2400)), 0.25 * 0.64 * 0.5 * 0.5, 0.0005) << "level, output, zone, velocity";

    // startVoice() does not ask for the key zone: key 56, which made no sound through noteOn(), is
    // now held beside 81.
    synth->startVoice (56, 1.0f); // from within the patch
    synth.play (1);
    EXPECT_EQ (synth.count (State::held), 2);
}

TEST (Synth, neverClicks)
{
    using Action = std::function<void (PlayingSynth&)>;
    const auto setting = [] (Values values) -> Action { return [=] (auto& synth) { synth.set (values); }; };

    const std::pair<const char*, Action> cases[] {
        { "a release of no time", [] (auto& synth) { synth->noteOff (45, 0.0f, 1, 7); } },
        { "the same key again", [] (auto& synth) { synth->noteOn (45, 0.3f, 1, 7); } },
        { "a stolen voice", [] (auto& synth) { synth.set ({ { "voice_cap", 1 } }), synth->noteOn (47, 1.0f, 1, 7); } },
        { "all sound off", [] (auto& synth) { synth->allNotesOff (false, 0), synth.record (300), synth->allNotesOff (true, 7); } },
        { "the filter's model", setting ({ { "f1_model", 0 } }) },
        { "the filter's type", setting ({ { "f1_type", 2 } }) },
        { "the filters' order", setting ({ { "filter_order", 1 } }) },
        { "the other filter", setting ({ { "osc1_filt_route", 1 } }) },
        { "the mode", setting ({ { "osc1_mode", 2 } }) },
        { "the wave", setting ({ { "osc1_wave", 7 } }) },
        { "pan", setting ({ { "mix_osc1_pan", 100 } }) },
        { "mute", setting ({ { "mix_osc1_mute", 1 } }) },
        { "overload", setting ({ { "mix_overload", 5 } }) },
        { "fold", setting ({ { "osc1_fold", 5 } }) },
        { "the output's level", setting ({ { "mix_output_level", 0 } }) },
    };

    PlayingSynth synth;
    synth.loadTone (0);
    synth.set ({ { "venv_attack", 0 }, { "venv_release", 0 } });
    Values start;

    // substring (6) takes off "synth_", as set() wants the short ids. The list holds every
    // parameter, so each case starts from the same patch whatever the last one changed.
    for (const auto& descriptor : synth->getParameterDescriptors())
        start.push_back ({ descriptor.id.substring (6), synth->getParameter (descriptor.id) });

    for (const auto& [name, action] : cases)
    {
        synth->reset();
        synth.set (start);
        synth->noteOn (45, 1.0f, 1, 0);
        // Key 45 has periods of 436.4 samples, so 1400 is 3.21 of them, close to the crest at
        // 3.25.
        synth.play (1400); // near a crest, where a cut would be a step of 0.25
        action (synth);
        // record() returns the samples played before it as well, so the bend across the join,
        // where the action takes effect, is measured too.
        EXPECT_LT (signals::sharpestBend (synth.record (1500)), 0.008f) << name;
    }
}

TEST (Synth, takesOverAVoiceWithoutAClickWhenAllSound)
{
    PlayingSynth synth ({ { "unison", 16 } });
    synth->noteOn (40, 1.0f, 1, 0);
    synth->noteOn (41, 1.0f, 1, 0);
    synth.play (750);

    // Two keys already fill the 32 voices. Three more, one sample apart, ask for 48, so some
    // voices are taken over again only a sample or two after the first time.
    for (const int note : { 42, 43, 44 })
        synth->noteOn (note, 1.0f, 1, note);

    EXPECT_LT (signals::sharpestBend (synth.record (1500)), 0.03f) << "of a peak of 2";
    EXPECT_EQ (synth.count (State::held), 32);
}

TEST (Synth, opensTheGateForEachNoteThatAVoicePlays)
{
    PlayingSynth synth ({ { "f1_model", 3 }, { "f1_lpg_fall", 100 } });
    synth.play (256);

    for (int note = 1; note <= 3; ++note)
    {
        // The key is never let go, so each round strikes a voice that is still held. The gate has
        // to open afresh every time for the peak to reach 0.25 again.
        synth->noteOn (45, 1.0f, 1, 0);
        // The recording grows by 7000 samples a round behind the first 256, so this cuts out the
        // current note: from 256, 7256 and 14256.
        const auto sound = signals::from (synth.record (7000), 256 + 7000 * (note - 1));
        EXPECT_NEAR (signals::peak (sound), 0.25f, 0.02f) << note;
    }

    EXPECT_EQ (synth.count (State::held), 1);
    EXPECT_LT (signals::sharpestBend (synth.record (1)), 0.003f);
}

TEST (Synth, keepsToItsVoiceLimit)
{
    // The choice is not always the limit itself: 1 stands for one voice, but 5 for eight.
    for (const auto& [choice, limit] : { std::pair (1, 1), std::pair (5, 8) })
    {
        PlayingSynth synth ({ { "voice_cap", choice }, { "mix_osc1_level", 10 } });

        for (int note = 40; note < 60; ++note)
        {
            synth->noteOn (note, 1.0f, 1, 0);
            synth.play (note % 3 == 0 ? 300 : 1);
            EXPECT_EQ (synth.count (State::held), std::min (note - 39, limit));
        }
    }

    // Lowered under a chord, it takes hold with the next note or an old one that is struck again, and what it has ended
    // stays silent.
    for (const int next : { 70, 45 })
    {
        PlayingSynth synth ({ { "mix_osc1_level", 10 } });

        for (int note = 40; note < 56; ++note)
            synth->noteOn (note, 1.0f, 1, 0);

        synth.play (2000);
        synth.set ({ { "voice_cap", 1 } });
        synth->noteOn (next, 1.0f, 1, 0);
        EXPECT_LT (signals::sharpestBend (signals::from (synth.record (1000), 1900)), 0.01f);
        EXPECT_EQ (synth.count (State::held), 1) << next;

        // If an ended voice were taken up again once its successor leaves, it would not be idle
        // here.
        synth->noteOff (next, 0.0f, 1, 0);
        synth.play (4800);
        EXPECT_EQ (synth.count (State::idle), numSynthVoices);
    }

    // A chord in unison may have more voices, and one note without it takes only one of them.
    PlayingSynth stacked ({ { "voice_cap", 5 }, { "unison", 12 } });
    stacked->noteOn (40, 1.0f, 1, 0);
    stacked->noteOn (47, 1.0f, 1, 0);
    stacked.play (500);
    stacked.set ({ { "unison", 1 } });
    stacked->noteOn (70, 1.0f, 1, 0);
    stacked.play (500);
    // Twelve voices for each of two keys are 24, though the limit is 8. The single voice of key 70
    // replaces one of them, and 24 are held again.
    EXPECT_EQ (stacked.count (State::held), 24);
}

TEST (Synth, fadesOnlyAsManyReleasedVoicesAsHeadroomNeeds)
{
    PlayingSynth synth ({ { "venv_release", 5000 } });

    for (int note = 40; note < 70; ++note)
        synth->noteOn (note, 1.0f, 1, 0);

    synth.play (500);
    EXPECT_EQ (synth.count (State::held), 30);

    for (int note = 40; note < 50; ++note)
        synth->noteOff (note, 0.0f, 1, 0);

    synth.play (500);
    // 20 keys stay held and ten are let go. Of 32 voices two were free; ending two of the ten
    // makes four free ones and leaves eight to ring on.
    EXPECT_EQ (synth.count (State::released), 8);
    EXPECT_EQ (synth.count (State::idle), 4);
}

TEST (Synth, takesPedalAndKeysInTheirOrder)
{
    PlayingSynth synth ({ { "venv_release", 20000 } });
    synth->noteOn (60, 1.0f, 1, 0);
    synth->noteOn (62, 1.0f, 1, 0);
    synth.play (256);
    // Key 60 is let go before the pedal goes down and is released. Key 62 is let go after it and
    // is sustained. Key 60, struck again at 40, gets another voice and is held, so each state is
    // found once.
    synth->noteOff (60, 0.0f, 1, 10);
    synth->sustainPedal (true, 20);
    synth->noteOff (62, 0.0f, 1, 30);
    synth->noteOn (60, 1.0f, 1, 40);
    synth.play (256);

    for (const auto state : { State::released, State::sustained, State::held })
        EXPECT_EQ (synth.count (state), 1);

    synth->sustainPedal (false, 0);
    synth.play (1);
    EXPECT_EQ (synth.count (State::released), 2);

    synth->noteOn (70, 1.0f, 1, 5);
    synth->allNotesOff (false, 6);
    // After allNotesOff (false) the voices still sound near 20000 samples but are gone by 39000,
    // far short of the 20 seconds of release that are set: 0.8 seconds are 38400 samples.
    EXPECT_GT (synth.play (38000).getMagnitude (20000, 2000), 0.05f);
    synth.play (1000);
    EXPECT_EQ (synth.count (State::idle), numSynthVoices) << "after 0.8 seconds";
}

TEST (Synth, leavesNoNoteHangingInAFloodOfEvents)
{
    PlayingSynth synth;

    for (int i = 0; i < 3000; ++i)
    {
        // Twelve pairs fall on each sample, the last on 2999 / 12 = 249, so all 6000 events are
        // handed over before a single sample is played.
        synth->noteOn (i % 128, 1.0f, 1, i / 12);
        synth->noteOff (i % 128, 0.0f, 1, i / 12);
    }

    synth.play (3000);
    EXPECT_EQ (synth.count (State::idle), numSynthVoices);
}

TEST (Synth, countsTheOpenNotesOfASenderAndLetsItStealNoPlayedVoice)
{
    PlayingSynth synth ({ { "voice_cap", 2 } });
    // The voices are spoken to directly, without the sample offsets of noteOn() and noteOff(), so
    // each call takes effect at once and can be counted without playing in between.
    auto& voices = synth->getDriver().voices;
    constexpr auto sender = NoteOrigin::sequencer1;
    synth.play (1);

    voices.startVoice ({ 60, 1, 1.0f }, sender);
    voices.startVoice ({ 60, 1, 1.0f }, sender);
    voices.releaseVoices (60, 1, 0.0f, NoteOrigin::ziduraze);
    voices.releaseVoices (60, 1, 0.0f, sender);
    EXPECT_EQ (synth.count (State::held), 1) << "the first note's end comes after the second's start";
    voices.releaseVoices (60, 1, 0.0f, sender);
    EXPECT_EQ (synth.count (State::held), 0);

    voices.startVoice ({ 60, 1, 1.0f }, sender);
    voices.startVoice ({ 70, 1, 1.0f }, NoteOrigin::played);
    voices.startVoice ({ 71, 1, 1.0f }, NoteOrigin::played); // steals it, with its count
    // Both places now belong to played notes, and a sender may not take one of those. The number
    // of stolen voices stays at the one that key 71 took.
    voices.startVoice ({ 50, 1, 1.0f }, sender);
    EXPECT_EQ (synth.count (State::stolen), 1);

    voices.releaseVoices (70, 1, 0.0f, NoteOrigin::played);
    voices.releaseVoices (71, 1, 0.0f, NoteOrigin::played);
    synth.play (3000);
    // One start and one release must close the key. Had the count of the stolen voice survived,
    // the new one would still wait for a second release.
    voices.startVoice ({ 60, 1, 1.0f }, sender);
    voices.releaseVoices (60, 1, 0.0f, sender);
    EXPECT_EQ (synth.count (State::held), 0);
}

TEST (Synth, letsAPlayerStartNotesOnTheirSamples)
{
    struct OneNote : NotePlayer
    {
        explicit OneNote (SynthDriver& d) : driver (d) {}

        void limitSpan (SpanLimit& limit) noexcept override
        {
            // Ends the run at the beat if that lies within reach, and leaves a shorter limit
            // alone. Without this the beat could fall in the middle of a run, where play() has no
            // way to say on which sample the note starts.
            if (const int distance = driver.clock.getGrid().findNextLine (beat, 1000); distance <= limit.numSamples)
                limit = { distance, true };
        }

        void play (const BeatSpan& span) noexcept override
        {
            // The end is not part of the span, so a beat on the border of two spans starts one
            // note and not two.
            if (span.start <= beat && beat < span.end)
                driver.voices.startVoice ({ 81, 1, 1.0f }, NoteOrigin::sequencer2);
        }

        SynthDriver& driver;
        // At 120 beats a minute and 48 kHz a beat has 24000 samples, which puts the note on sample
        // 1001 and its first audible sample at 1002.
        const double beat = 1001.0 / 24000.0;
    };

    PlayingSynth synth;
    synth->getDriver().addPlayer (std::make_unique<OneNote> (synth->getDriver()));
    const auto sound = synth.play (1500);
    EXPECT_EQ (sound.getMagnitude (0, 1002), 0.0f);
    EXPECT_GT (sound.getMagnitude (1002, 1), 0.0f);
}

//==============================================================================
TEST (Synth, modulatesEachVoiceByItself)
{
    PlayingSynth synth;
    synth.addRoute (Source::velocity, "osc1_freq", 1.0f / 3.0f);
    synth.addRoute (Source::pressure, "osc1_freq", 1.0f / 3.0f, { .scale = 2 });
    synth.addRoute (Source::polyPressure, "osc1_freq", 1.0f / 3.0f);
    const int muted = synth.addRoute (Source::velocity, "osc1_fine", 1.0f);
    synth.processor.getModulation().editRoute (muted, [] (auto& route) { route.muted = true; });

    synth->channelPressure (3, 0.5f, 0); // between the fourth and the fifth: the lower one
    synth->noteOn (60, 1.0f, 2, 0);
    synth->noteOn (60, 0.25f, 3, 0);
    synth->notePressure (60, 3, 0.5f, 0);
    synth->notePressure (61, 3, 1.0f, 0); // another key
    const auto sound = synth.play (9600);
    EXPECT_NEAR (centsOff (sound, pitchOf (72)), 0.0, 1.0);
    // An amount of a third is 12 semitones at full source, which is what velocity 1 gives on
    // channel 2. Channel 3 gets 3 from velocity 0.25, 5 from its pressure, held to the scale, and
    // 6 from the key pressure of 0.5: note 74 in all.
    EXPECT_NEAR (centsOff (sound, pitchOf (60 + 3 + 5 + 6)), 0.0, 2.0);

    synth.processor.getModulation().clearRoutes();
    EXPECT_NEAR (centsOff (synth.play (4800), pitchOf (60)), 0.0, 1.0);
}

TEST (Synth, decidesUnisonAndEnvelopeTimesOncePerNote)
{
    PlayingSynth synth ({ { "venv_attack", 10 } });
    synth.addRoute (Source::velocity, "unison", 0.2f);
    synth.addRoute (Source::velocity, "venv_attack", 1.0f);
    synth->noteOn (81, 1.0f, 1, 0);
    synth.play (256);
    // Taking the routes away under the held note must change neither its four voices nor its
    // attack, which were settled when it began.
    synth.processor.getModulation().clearRoutes();

    // 80 ms are 3840 samples, inside the window from 3790 to 3850. Four voices at half gain double
    // the level of 0.25, and half way up that is 0.25 again.
    EXPECT_NEAR (synth.record (3600).getMagnitude (3790, 60), 0.5f * 0.25f * 2.0f, 0.005f)
        << "half way up 160 ms, four voices at half gain";
    EXPECT_EQ (synth.count (State::held), 4);
}

TEST (Synth, neverLetsItsDetunedVoicesCancelEachOther)
{
    for (const float mode : { 0.0f, 2.0f })
    {
        PlayingSynth synth ({ { "osc1_mode", mode }, { "unison", 5 }, { "detune", 0.5f } });
        synth.loadTone (0);
        synth.play (256);
        synth->noteOn (105, 1.0f, 1, 0);
        const auto sound = synth.play (7200); // in which they have met seven times
        float quietest = 1.0f;

        for (int start = 480; start < 7200; start += 240)
            quietest = std::min (quietest, sound.getRMSLevel (0, start, 240));

        EXPECT_GT (quietest, 0.5f * sound.getRMSLevel (0, 480, 6720)) << mode;
    }

    const auto levelAt = [] (float detune) {
        PlayingSynth synth ({ { "unison", 8 }, { "detune", detune }, { "osc1_octave", 3 } });
        synth->noteOn (57, 1.0f, 1, 0);
        return synth.play (4800).getRMSLevel (0, 480, 4320);
    };

    EXPECT_GT (levelAt (0.01f), 0.7f * levelAt (0.0f)) << "a touch of detune is no other sound";
    EXPECT_GT (std::min (levelAt (0.044f), levelAt (0.05f)), 0.2f * levelAt (0.0f)) << "nor does more of it cancel the octave";
}

TEST (Synth, takesSyncedLfosAndEnvelopesFromTheSongsPosition)
{
    PlayingSynth synth ({ { "lfo1_sync", 1 }, { "lfo1_wave", 2 }, { "venv_sync", 1 }, { "venv_attack", 100 } });
    synth.block.isPlaying = true;
    synth.block.ppqPosition = 10.7;
    synth->noteOn (93, 1.0f, 1, 0);
    synth.play (1);
    // Beat 10.7 is 0.7 into a cycle of one beat, where the rising wave reads 2 * 0.7 - 1 = 0.4. A
    // cycle that began with the note would read about -1.
    EXPECT_NEAR (synth->voiceSources[0], 2.0f * 0.7f - 1.0f, 1.0e-4f);

    const auto sound = synth.play (8000); // the next beat is 7,200 samples from the note
    EXPECT_GT (sound.getMagnitude (7150, 50), 0.24f);
    // The envelope starts again from 0 at the beat. Some 145 samples into an attack of 4800 it has
    // reached 3 per cent, and 0.03 * 0.25 = 0.0075 is under the limit.
    EXPECT_LT (sound.getMagnitude (7295, 50), 0.01f);
}

TEST (Synth, routesItsBusesAsTheFilterOrderSays)
{
    // Oscillator 1 goes to filter 1, which is open; filter 2 lets half of the tone through.
    const std::tuple<Values, float, float> cases[] { { { { "filter_order", 2 } }, 1.0f, 1.0f },
                                                     { { { "filter_order", 0 } }, 0.5f, 0.5f },
                                                     { { { "filter_order", 1 } }, 2.0f, 0.0f },
                                                     { { { "filter_order", 1 }, { "osc1_filt_route", 1 } }, 0.0f, 1.0f },
                                                     { { { "filter_order", 0 }, { "osc1_filt_route", 1 }, { "mix_osc1_pan", -100 } }, 0.5f, 0.0f },
                                                     { { { "f1_cutoff", 880 }, { "f1_env_amount", 100 }, { "fenv_sustain", 100 } }, 1.0f, 1.0f },
                                                     { { { "f1_cutoff", 261.63f }, { "f1_kb_track", 2 } }, 0.5f, 0.5f },
                                                     { { { "mix_noise_solo", 1 } }, 0.0f, 0.0f } };

    for (const auto& [values, left, right] : cases)
    {
        // Key 81 is 880 Hz, just the cutoff of filter 2, which passes half there. The same holds
        // for filter 1 in the case where it tracks the keys: 21 semitones above key 60 take its
        // 261.63 Hz to 880.
        PlayingSynth synth (values + Values { { "f2_model", 1 }, { "f2_cutoff", 880 }, { "f2_kb_track", 0 } });
        synth->noteOn (81, 1.0f, 1, 0);
        const auto sound = synth.play (4800);
        EXPECT_NEAR (sound.getMagnitude (0, 4000, 800), 0.25f * left, 0.003f);
        EXPECT_NEAR (sound.getMagnitude (1, 4000, 800), 0.25f * right, 0.003f);
    }
}

TEST (Synth, letsOneOscillatorDriveAnother)
{
    const auto levelAt = [] (const Values& values, double frequency) {
        PlayingSynth synth (values);
        synth->noteOn (69, 1.0f, 1, 0);
        return signals::magnitudeAt (signals::from (synth.play (7200), 2400), frequency, 48000.0) / 2400.0 / 0.25;
    };

    // A phase swing of one radian gives side bands of J1 (1), though the modulator is not heard.
    EXPECT_NEAR (levelAt ({ { "osc2_wave", 0 }, { "osc2_freq", 12.0f * std::log2 (2.5f) }, { "fm_amount", 15.9155f } }, 1540.0),
                 0.44,
                 0.01);

    const Values second {
        { "mix_osc1_level", 0 }, { "mix_osc2_level", 50 }, { "osc2_wave", 0 }, { "osc2_freq", 7 }, { "osc2_filt_route", 0 }
    };
    EXPECT_LT (levelAt (second, 440.0), 0.01);
    // A fifth up, oscillator 2 has nothing at 440 Hz of its own. Restarted with each period of
    // oscillator 1 it repeats at that rate, and so gains a strong 440.
    EXPECT_GT (levelAt (second + Values { { "sync_2to1", 1 } }, 440.0), 0.4);
}

TEST (Synth, excitesItsResonatorsWithTheSidechainWhateverThatHolds)
{
    PlayingSynth synth ({ { "osc1_mode", 3 }, { "osc1_modal_scin", 100 }, { "osc1_modal_sustain", 100 }, { "osc1_modal_attack", 20 } });
    // 375 Hz makes exactly two cycles in 256 samples, so the same buffer can feed every run of
    // that length without a step at the seam. It has to outlive the playing, as the block is given
    // only pointers into it.
    auto side = signals::sine (375.0, 48000.0, 256);
    side.setSample (0, 3, std::numeric_limits<float>::quiet_NaN());
    side.setSample (1, 9, std::numeric_limits<float>::infinity());
    synth.block.sidechainLeft = side.getReadPointer (0);
    synth.block.sidechainRight = side.getReadPointer (1);
    synth->noteOn (60, 1.0f, 1, 0);

    const auto sound = signals::from (synth.play (25600), 12800);
    EXPECT_TRUE (signals::isFinite (sound));
    EXPECT_GT (signals::magnitudeAt (sound, 375.0, 48000.0), 20.0 * signals::magnitudeAt (sound, pitchOf (60), 48000.0));
}

TEST (Synth, exportsAnOscillatorThroughItsOwnFilter)
{
    PlayingSynth synth ({ { "f1_cutoff", 880 }, { "mix_osc2_level", 100 } });
    // A set of bits: 1 asks for the first oscillator alone, so the second has no output to give
    // although it is turned up.
    synth.block.wantedOscillators = 1;
    synth->noteOn (81, 1.0f, 1, 0);
    synth.play (2560);

    EXPECT_NEAR (juce::FloatVectorOperations::findMaximum (synth->getOscillatorOutput (0, 1), 256), 0.25f * 0.5f * 0.5623f, 0.001f);
    EXPECT_EQ (synth->getOscillatorOutput (1, 0), nullptr);
}

//==============================================================================
TEST (Synth, soundsTheSameInRunsOfAnyLength)
{
    for (const auto& patch : busyPatches)
    {
        const auto playIn = [&] (int runLength) {
            PlayingSynth synth (patch);
            loadEverything (synth);
            synth->noteOn (50, 1.0f, 1, 0);
            // None of the lengths 1111, 4000, 2400 and 2000 is a multiple of 256 or 37, so the
            // events come after runs that were cut short, at different places in the two
            // renderings.
            synth.play (1111, runLength);
            synth->noteOn (62, 0.7f, 1, 0);
            synth.record (4000, runLength);
            synth->noteOff (50, 0.0f, 1, 0);
            synth.record (2400, runLength);
            synth->noteOn (55, 1.0f, 1, 0); // on the voice that has ended
            return signals::Signal (synth.record (2000, runLength));
        };

        const auto whole = playIn (256);
        // Two silent results would agree as well, so there has to be sound first.
        EXPECT_GT (signals::peak (whole), 0.02f);
        EXPECT_LT (signals::difference (whole, playIn (37)), 0.001f);
    }
}

TEST (Synth, neitherAllocatesNorLocksWhileItPlays)
{
    for (const auto& patch : busyPatches)
    {
        PlayingSynth synth (patch);
        synth.block.wantedOscillators = allOscillators;
        std::array<float, 256> left, right;

        for (int round = 0; round < 4; ++round)
        {
            loadEverything (synth); // replaces what the voices are playing
            synth->setOscGrainPitchShiftAlgo (1, round % 2);
            // Loading is left out of the watch, which starts after it and ends with the round,
            // before the next load.
            const RealtimeGuard guard;

            for (int i = 0; i < 10; ++i)
            {
                // With two voices a key in the first patch, the second round already asks for 40
                // of the 32 voices, so stealing is watched too.
                synth->noteOn (40 + 10 * round + i, 1.0f, 1, i);
                synth.run (left.data(), right.data(), 256);
            }

            if (round == 2)
                synth->reset();

            EXPECT_EQ (guard.violations(), "");
        }
    }
}

#if ! HALCYNE_SANITISE // the sanitisers fault on pages of their own
TEST (Synth, playsAFirstChordWithoutWaitingForTheSystemsMemory)
{
    const auto countFaultsOfAChord = [] (PlayingSynth& synth) {
        std::array<float, 64> left, right;
        synth.loadTone (1);
        synth.set ({ { "osc1_mode", 3 }, { "osc2_mode", 1 }, { "mix_osc2_level", 50 }, { "f1_model", 2 } });
        const size_t before = countPageFaults();

        for (int note = 40; note < 72; ++note)
            synth->noteOn (note, 1.0f, 1, 0);

        for (int run = 0; run < 50; ++run)
            synth.run (left.data(), right.data(), (int) left.size());

        return countPageFaults() - before;
    };

    // Both are made before anything is counted. The first chord brings in the program's code, so
    // what the second one counts is mostly memory of its own that was not touched while it was set
    // up.
    PlayingSynth first, second;
    countFaultsOfAChord (first); // fetches the code
    EXPECT_LT (countFaultsOfAChord (second), 16u);
}
#endif

TEST (Synth, staysFiniteAndEndsWhereverItsKnobsAndRoutesAre)
{
    for (const double rate : { 8000.0, 48000.0, 192000.0 })
    {
        PlayingSynth synth ({}, rate);
        juce::Random random ((int) rate);
        const auto& descriptors = synth->getParameterDescriptors();

        for (int osc = 0; osc < numSynthOscillators; ++osc)
            synth.loadTone (osc);

        for (int i = 0; i < 120; ++i)
            synth.addRoute ((Source) random.nextInt (numVoiceSources),
                            descriptors[(size_t) random.nextInt (numSynthParameters)].id.substring (6),
                            2.0f * random.nextFloat() - 1.0f);

        for (int round = 0; round < 40; ++round)
        {
            // Values from -0.3 to 1.3 are clamped, so about three in eight land on one of the two
            // ends of the parameter's range.
            for (int i = 0; i < numSynthParameters; ++i)
                synth->setParameter (i, descriptors[(size_t) i].fromNormalised (std::clamp (1.6f * random.nextFloat() - 0.3f, 0.0f, 1.0f)));

            synth.set ({ { "key_low", 0 }, { "key_high", 127 }, { "unison", 1 }, { "voice_cap", 2 } });
            synth->pitchBend (2, random.nextFloat() * 2.0f - 1.0f, 0);
            synth->noteOn (random.nextBool() ? random.nextInt (128) : 127 * (round % 2), 1.0f, 2, 0);
            const auto sound = synth.play (500, 1 + random.nextInt (256));
            ASSERT_TRUE (signals::isFinite (sound)) << round << " at " << rate;
            ASSERT_LT (signals::peak (sound), 1.0e4f) << round << " at " << rate;
        }

        synth->allNotesOff (true, 0);
        // The voices get 6 ms to fade, 288 samples at 48 kHz. After that the output has to be
        // exactly 0.
        synth.play ((int) (0.006 * rate));
        EXPECT_EQ (signals::peak (synth.play (100)), 0.0f);
    }
}

TEST (Synth, showsWhatItPlays)
{
    PlayingSynth synth (steadyGrains + Values { { "osc2_mode", 3 }, { "mix_osc2_level", 50 }, { "osc2_modal_spread", 0 } });
    synth.loadTone (0);
    synth.addRoute (Source::velocity, "osc1_pos", 0.5f);
    // With no voice the knob's 30 per cent is shown. A note of velocity 1 then adds the route's
    // 0.5 to make 0.8.
    EXPECT_FLOAT_EQ (synth->getOscPositionForDisplay (0), 0.3f);

    synth->noteOn (69, 1.0f, 1, 0);
    synth.play (9600);
    EXPECT_FLOAT_EQ (synth->getOscPositionForDisplay (0), 0.8f);
    EXPECT_NEAR (synth->grainDisplaySnapshot[0].numShown, 8, 1);
    EXPECT_NEAR (synth->grainDisplaySnapshot[0].records[0].frequency, 440.0f, 0.1f);
    EXPECT_GT (synth->channelPeaks[0], 0.05f);
    EXPECT_EQ (synth->channelPeaks[2], 0.0f);
    EXPECT_EQ (synth->liveVoices[0].envelopes[amplitudeEnvelope].stage, SynthEnvelope::Stage::sustain);

    std::array<float, 1024> scope;
    std::array<float, 6> frequencies, amplitudes;
    // The result is the number of partials written, here four of the six places. With no spread
    // the third lies at 3 * 440 = 1320 Hz.
    ASSERT_EQ (synth->getOscScope (1, scope.data(), frequencies.data(), amplitudes.data()), 4);
    EXPECT_NEAR (frequencies[2], 1320.0f, 0.1f);
    EXPECT_GT (std::ranges::max (scope), 0.001f);

    synth->reset();
    synth.play (1);
    EXPECT_FALSE (synth->hasLiveValues);
    EXPECT_EQ (synth->getOscScope (1, scope.data(), frequencies.data(), amplitudes.data()), 0);
}
