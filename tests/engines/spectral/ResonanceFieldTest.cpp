// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/CeilingLimiter.h"
#include "engines/spectral/resonance/ResonanceFieldTransformer.h"
#include "tests/engines/spectral/SpectralSignals.h"

#include <gmock/gmock.h>

using namespace halcyne;
using namespace spectralTests;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
// Checks an engine whose resonators ring at the partials of its voices: where the partials lie,
// which inputs make them ring, how they decay or freeze, and how voices follow notes, a tracked
// pitch or a chord. The helpers run signals through the engine and reduce the result to voice
// frequencies, a level, a crossing count or note numbers. Many cases use note 69, which is 440 Hz
// and has its fourth harmonic at 1760 Hz. Where a test keeps one runner, each step starts from the
// state the last one left.
constexpr auto id = ResonanceFieldTransformer::typeId;

/** In whole Hz, after some more frames. */
std::vector<int> voicesOf (EngineRunner& runner, int numSamples = 512)
{
    // The voices are read after a run of silence, so each call also moves the engine on by
    // numSamples.
    runner.process (signals::silence (numSamples));
    std::vector<int> voices;

    for (const float frequency : runner.as<ResonanceFieldTransformer>().getVoiceFrequencies())
        voices.push_back (juce::roundToInt (frequency));

    return voices;
}

/** The level of a noisy tone, from 20 Hz below it to 20 Hz above. */
double levelAround (const signals::Signal& signal, double frequency)
{
    double power = 0.0;

    // levelAt() looks at 9600 samples, which at 48 kHz resolves steps of 5 Hz. Nine such steps
    // cover the band, and their powers are added because the parts of a noisy tone have unrelated
    // phases.
    for (double offset = -20.0; offset <= 20.0; offset += 5.0)
        power += juce::square (levelAt (signal, frequency + offset));

    return std::sqrt (power);
}

/** How often the signal rises through 0. */
int countCrossings (const signals::Signal& signal)
{
    const auto samples = std::span (signal.getReadPointer (0), (size_t) signal.getNumSamples());
    int count = 0;

    // Only one side of the comparison includes 0, so a sample of exactly 0 isn't counted twice:
    // -0.1, 0, 0.1 is one crossing.
    for (size_t i = 1; i < samples.size(); ++i)
        count += samples[i - 1] < 0.0f && samples[i] >= 0.0f;

    return count;
}

/** Note-ons as their numbers, note-offs negative. */
std::vector<int> listen (EngineRunner& runner, const signals::Signal& input)
{
    std::vector<int> notes;

    // Events are collected after each block of 512. A shorter rest is left out: of 10000 samples,
    // 19 blocks or 9728 samples are played.
    for (int start = 0; start + 512 <= input.getNumSamples(); start += 512)
    {
        auto block = signals::silence (512);

        for (int channel : { 0, 1 })
            block.copyFrom (channel, 0, input, channel, start, 512);

        runner.process (block);

        for (const auto& event : runner.as<ResonanceFieldTransformer>().getNoteTracker().takeEvents())
            notes.push_back (event.isNoteOn ? event.note : -event.note);
    }

    return notes;
}
} // namespace

TEST (ResonanceField, placesPartialsByItsLawsAndScales)
{
    using Law = HarmonicSeries::Law;
    using Selection = HarmonicSeries::Selection;

    // The second series asks for 256 harmonics but ends at the 900 Hz limit. In the third, the
    // factor 0.5 halves the spacing, so harmonics 1, 3 and 5 land at 100, 200 and 300 Hz.
    for (const auto& [series, expected] : { std::pair<HarmonicSeries, std::vector<int>> { { 4 }, { 100, 200, 300, 400 } },
                                            { { 256, Selection::even }, { 200, 400, 600, 800 } },
                                            { { 5, Selection::odd, Law::linear, 0.5f }, { 100, 200, 300 } },
                                            { { 3, Selection::all, Law::fletcher, 4.0f }, { 100, 202, 305 } },
                                            { { 4, Selection::all, Law::octave, 2.0f }, { 100, 200, 400, 800 } },
                                            { { 4, Selection::all, Law::octave, 0.5f }, { 100, 141, 173, 200 } },
                                            { { .numHarmonics = 3, .root = 9, .scale = 8 }, { 100, 185, 277 } } })
    {
        std::vector<int> partials;
        series.forEachPartial (100.0f, 900.0f, [&] (float frequency) { partials.push_back (juce::roundToInt (frequency)); });
        EXPECT_EQ (partials, expected);
    }

    EXPECT_NEAR (quantizeFrequencyToScale (450.0f, 0, 2), 440.0f, 0.01f);
    EXPECT_EQ (quantizeFrequencyToScale (450.0f, 0, 12), 450.0f);
}

TEST (ResonanceField, ringsWhereTheShapedInputMeetsItsPartials)
{
    struct Case
    {
        Settings settings;
        double input, output;
        bool rings;
    };

    // At note 69, 1980 Hz is 4.5 times the fundamental and falls between partials. A second voice
    // 7 semitones up has its third harmonic at 1978 Hz, so there it rings. Three harmonics end at
    // 1320 Hz, below the 1760 Hz input. 3622 Hz is half a semitone above the eighth harmonic, 3520
    // Hz, and needs the detuned unison.
    for (int row = 0; const auto& each :
                      { Case { {}, 1760.0, 1760.0, true },
                        Case { {}, 1980.0, 1980.0, false },
                        Case { { { "harm_count", 3.0f } }, 1760.0, 1760.0, false },
                        Case { { { "v2_enable", 1.0f }, { "v2_offset", 7.0f } }, 1980.0, 1980.0, true },
                        Case { { { "fine", 100.0f } }, 1760.0, 1760.0, false },
                        Case { {}, 3622.0, 3622.0, false },
                        Case { { { "unison", 3.0f }, { "detune", 100.0f } }, 3622.0, 3622.0, true },
                        Case { { { "density", 0.0f } }, 1760.0, 1760.0, false },
                        Case { { { "filter_type", 0.0f }, { "filter_bw", 6.0f } }, 1760.0, 1760.0, false },
                        Case { { { "filter_type", 1.0f }, { "filter_bw", 6.0f } }, 1760.0, 1760.0, true },
                        Case { { { "filter_type", 0.0f }, { "filter_bw", 6.0f }, { "filter_shape", 0.0f } }, 1760.0, 1760.0, false },
                        Case { { { "filter_type", 0.0f }, { "filter_bw", 12.0f }, { "filter_shape", 0.0f } }, 1760.0, 1760.0, true },
                        Case { { { "shift", 8.0f } }, 1175.0, 1760.0, true },
                        Case { { { "blur_amt", 12.0f }, { "blur_shape", 0.0f }, { "decay", 3000.0f } }, 1980.0, 1760.0, true } })
    {
        auto settings = each.settings;
        settings.emplace_back ("v1_note", 69.0f);
        const double level = levelAround (play (id, settings, tones ({ each.input }, 20000, 0.1f)), each.output);
        // The two limits are 20 dB apart, so a level between them fails either way.
        EXPECT_TRUE (each.rings ? level > 0.03 : level < 0.003) << row << ": " << level;
        ++row;
    }

    const auto faint = tones ({ 261.6 }, 20000, 0.001f);
    EXPECT_LT (lastRms (play (id, { { "gate_thresh", 0.0f } }, faint)), 1.0e-9f);
}

TEST (ResonanceField, decaysInTuneAndHoldsStillWhenFrozen)
{
    // Lets a 1760 Hz tone ring, applies the settings and returns in decibels how far the level
    // falls from one run of 24000 samples to the next. The second run must come after the first,
    // as it goes on from its state.
    const auto fallIn = [] (const Settings& settings, const signals::Signal& afterwards) {
        EngineRunner runner (id);
        runner.set ({ { "v1_note", 69.0f }, { "decay", 2000.0f } });
        runner.process (tones ({ 1760.0 }, 12000, 0.05f));
        runner.set (settings);

        const auto first = runner.process (signals::from (afterwards, 24000)), second = runner.process (signals::from (afterwards, 24000));
        // A sine's amplitude is 1.41 times its RMS, so this holds only if more than half of the
        // power lies around 1760 Hz.
        EXPECT_GT (levelAround (first, 1760.0), lastRms (first));
        return juce::Decibels::gainToDecibels (lastRms (second, 16000) / lastRms (first, 16000), -200.0f);
    };

    // The measured stretches are half a second apart. A fall of 60 dB in 2000 ms makes 15 dB in
    // that time.
    EXPECT_NEAR (fallIn ({}, signals::silence (48000)), -15.0f, 4.0f);
    EXPECT_NEAR (fallIn ({ { "hf_damp", 1428.0f } }, signals::silence (48000)), -30.0f, 5.0f);
    // The input is now ten times as loud as the one that was frozen, and must not change the
    // level.
    EXPECT_NEAR (fallIn ({ { "freeze", 1.0f } }, tones ({ 1760.0 }, 48000, 0.5f)), 0.0f, 3.0f);
}

TEST (ResonanceField, ringsAtItsPartialsAndNotAtItsInputs)
{
    constexpr int length = 480000; // the jitter makes it a band of noise
    const auto slightlyFlat = tones ({ 515.0 }, length);

    for (const auto& [fine, frequency] : { std::pair { 0.0f, 523.25 }, { 50.0f, 538.6 } })
    {
        const auto output = play (id, { { "v1_note", 72.0f }, { "harm_count", 1.0f }, { "fine", fine } }, slightlyFlat);
        // Ten seconds of 523.25 Hz have about 5232 rising crossings, and the tolerance of 3 Hz
        // allows 30 more or fewer. The input at 515 Hz lies outside it.
        EXPECT_NEAR (countCrossings (output) * rate / length, frequency, 3.0) << fine;
    }
}

TEST (ResonanceField, staysNearItsLevelAtEveryBlockHopAndDecay)
{
    const auto chord = tones ({ 261.6, 523.3, 1046.5, 2093.0 }, 24000, 0.1f);
    const float usual = lastRms (play (id, {}, chord));

    for (float block = 0.0f; block < 5.0f; ++block)
        for (float hop = 0.0f; hop < 4.0f; ++hop)
        {
            const float level = lastRms (play (id, { { "stft_block", block }, { "stft_hop", hop } }, chord));
            // The level may lie from 5 dB below to 11 dB above that of the default settings.
            EXPECT_NEAR (juce::Decibels::gainToDecibels (level / usual), 3.0f, 8.0f) << block << " " << hop;
        }

    const auto gathered = play (id, { { "decay", 60000.0f } }, tones ({ 261.6, 523.3, 1046.5, 2093.0 }, 96000));
    // With so long a decay the energy piles up until the limiter holds the peak at its ceiling.
    EXPECT_NEAR (signals::peak (gathered), CeilingLimiter::ceiling, 0.001f);
}

TEST (ResonanceField, playsStealsBendsAndLatchesNotes)
{
    EngineRunner runner (id);
    auto& engine = *runner.engine;
    runner.set ({ { "mode", 1.0f }, { "midi_poly", 0.0f } });

    for (int note : { 69, 45, 57, 81, 93 })
        engine.noteOn (note, 1.0f, 0);

    // There are four voices for five notes, so note 93 takes the voice of 69, the first one
    // played, and 1760 stands in its place.
    EXPECT_THAT (voicesOf (runner), ElementsAre (1760, 110, 220, 880));

    for (int note : { 93, 45, 57 })
        engine.noteOff (note, 0);

    engine.pitchWheel (2.0f, 0);
    // Only note 81 is still held. Two semitones up, its 880 Hz become 988 Hz.
    EXPECT_THAT (voicesOf (runner), ElementsAre (988));

    runner.set ("midi_latch", 1.0f);
    engine.pitchWheel (0.0f, 0);
    engine.noteOn (69, 1.0f, 0);
    engine.noteOff (69, 1);
    // The latch keeps note 69 sounding after its note-off. Switching the latch off drops it, while
    // 81, whose key is still down, stays.
    EXPECT_THAT (voicesOf (runner), ElementsAre (440, 880));
    runner.set ("midi_latch", 0.0f);
    EXPECT_THAT (voicesOf (runner), ElementsAre (880));

    // The freed voice glides from where it was: 10 % of the way in a hop.
    runner.set ("midi_glide", 101.24f);
    engine.noteOn (57, 1.0f, 0);
    // The glide is linear in Hz: from 440 towards 220, a tenth of the way is 22 Hz, which gives
    // 418.
    EXPECT_THAT (voicesOf (runner), ElementsAre (418, 880));
    engine.allNotesOff (0);
    EXPECT_THAT (voicesOf (runner), IsEmpty());

    // A frame doesn't hear a note that comes after it in the same run.
    voicesOf (runner, 256);
    // The 256 samples before this shift the frames to the middle of each run of 512, so the next
    // one comes before sample 300.
    engine.noteOn (69, 1.0f, 300);
    EXPECT_THAT (voicesOf (runner), IsEmpty());
    EXPECT_THAT (voicesOf (runner), ElementsAre (440));
}

TEST (ResonanceField, tracksAPitchAtEveryRateItWasPreparedFor)
{
    EngineRunner runner (id);
    runner.set ({ { "mode", 2.0f }, { "v1_note", 72.0f } });
    EXPECT_THAT (voicesOf (runner), IsEmpty());

    for (const auto& [sampleRate, pitch] : { std::pair { 48000.0, 55.0 }, { 96000.0, 196.0 }, { 44100.0, 660.0 } })
    {
        runner.engine->prepare (sampleRate, 512);
        // The tones need the new rate as well, or their pitch would be off by the ratio of the
        // rates.
        runner.process (tones ({ pitch, 2.0 * pitch, 3.0 * pitch }, 8192, 0.2f, sampleRate));
        const auto& engine = runner.as<ResonanceFieldTransformer>();
        // With v1_note at 72 the voice sounds an octave above the pitch it hears, so 55 Hz gives
        // 110 Hz.
        EXPECT_NEAR (engine.getVoiceFrequencies().values[0] / pitch, 2.0, 0.004);
        EXPECT_GT (engine.getTrackConfidence(), 0.95f);
    }
}

TEST (ResonanceField, hearsTheNotesOfAChordButNotTheirHarmonics)
{
    EXPECT_EQ (EngineRunner (id).engine->getParameterDescriptors().size(), 39u);

    EngineRunner runner (id, rate, 512, Edition::instrument);
    runner.set ({ { "mode", 2.0f }, { "play_synth", 1.0f }, { "track_poly", 1.0f } });
    const auto chord = tones ({ 440.0, 880.0, 1320.0, 554.4, 1108.8, 659.3 }, 24000, 0.1f);

    // The chord is 440, 554.4 and 659.3 Hz, or notes 69, 73 and 76. Its other sines are harmonics
    // of the first two and must not appear as notes 81, 85 or 88.
    EXPECT_THAT (listen (runner, chord), testing::UnorderedElementsAre (69, 73, 76));
    EXPECT_THAT (listen (runner, signals::silence (24000)), testing::UnorderedElementsAre (-69, -73, -76));
    EXPECT_THAT (listen (runner, tones ({ 440.0 }, 10000, 0.01f)), IsEmpty()); // too faint after so short a time
    EXPECT_THAT (listen (runner, tones ({ 784.0 }, 10000)), ElementsAre (79));

    runner.set ("mode", 0.0f);
    // Note 79 was still sounding when the last input ended. Leaving the tracking mode must end it,
    // and the chord must start nothing new.
    EXPECT_THAT (listen (runner, chord), ElementsAre (-79));
}
