// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/SampleMath.h"
#include "synth/engine/control/SynthEnvelope.h"
#include "synth/engine/filters/SynthFilter.h"
#include "synth/engine/filters/Vowels.h"
#include "synth/engine/oscillators/GranularOscillator.h"
#include "synth/engine/oscillators/WarpStages.h"
#include "tests/support/TestSignals.h"

using namespace halcyne;
using Model = SynthFilterModel;
using Type = SynthFilterType;

namespace
{
// Checks the synth's filters, envelope, wave folder and granular oscillator against expected
// figures or a plain reference model. Most filter tests go through filtered, which runs a signal
// tick by tick through its filters, and gainOf, which boils the result down to one gain at one
// frequency. The other tests drive their objects directly. These carry their state from call to
// call, so the order and sizes of the calls decide the numbers expected.
constexpr double rate = 48000.0;

/** Filters one signal with so many equal filters side by side, and returns the last one's output. */
signals::Signal filtered (const signals::Signal& input, const SynthFilterSettings& settings, size_t numFilters = 1, double sampleRate = rate)
{
    std::vector<SynthFilter> filters (numFilters);
    std::vector<signals::Signal> outputs (numFilters, input);
    SynthFilterGlide glide;
    glide.aim (settings, sampleRate, { 0, true });

    // Each filter gets its own line full of NaN, so that a stale sample reaching the output fails
    // the comparisons.
    std::vector lines (filters.size(), std::vector (SynthFilter::getCombLength (sampleRate), std::numeric_limits<float>::quiet_NaN()));

    for (size_t i = 0; i < filters.size(); ++i)
        filters[i].prepare (sampleRate, lines[i]);

    // Only whole ticks are filtered; a shorter remainder stays as it was in the input.
    for (int start = 0; start + SynthTick::length <= input.getNumSamples(); start += SynthTick::length)
    {
        // All filters of a tick share this bank, so numFilters decides which place in it the
        // returned output depends on. It is finished only after the last filter has been
        // processed.
        LadderBank ladders ({ 0, SynthTick::length }, sampleRate);

        for (size_t i = 0; i < numFilters; ++i)
            filters[i].process (outputs[i].getWritePointer (0, start), { 0, SynthTick::length }, glide, ladders);

        ladders.finish();
    }

    return outputs.back();
}

// The first 4800 samples are dropped to let the filter settle. Over the other 4800 a sine of
// amplitude 0.01 correlates to 0.01 * 4800 / 2, so an unchanged sine reads 1.0. They last 0.1 s,
// which holds whole cycles of every multiple of 10 Hz and keeps such tones from leaking into each
// other.
double gainOf (const SynthFilterSettings& settings, double frequency, double heardFrequency)
{
    // The low amplitude keeps saturating stages nearly linear; a loud sine would be squashed and
    // read as less gain.
    const auto input = signals::sine (frequency, rate, 9600, 0.01f);
    return signals::magnitudeAt (signals::from (filtered (input, settings), 4800), heardFrequency, rate) / (0.01 * 2400.0);
}
} // namespace

TEST (SynthFilter, hasTheGainsOfItsCircuits)
{
    // Each row holds the settings, the frequency sent in, the one listened for and the gain. Half
    // resonance lowers the bass to 1 / 3.54, about 0.28, and compensation restores it to 1. The
    // comb's feedback arrives in step at its cutoff, giving 1 / (1 - 0.495), about 1.98. The
    // shifter must move 4000 Hz to 4500 Hz and leave nothing at the mirror image, 3500 Hz.
    const std::tuple<SynthFilterSettings, double, double, double> cases[] {
        { { .cutoff = 1000 }, 1000, 1000, 0.25 }, // four poles of -3 dB
        { { .cutoff = 5000, .resonance = 0.5f }, 100, 100, 1.0 / (1.0 + 2.24 * 1.134) },
        { { .cutoff = 5000, .resonance = 0.5f, .bassCompensation = true }, 100, 100, 1.0 },
        { { .cutoff = 5000, .drive = 0.2f, .trimDecibels = -6.0f }, 100, 100, 0.501 * std::pow (4.0, 0.45) },
        { { .structure = { .type = Type::highPass }, .cutoff = 2000 }, 100, 100, 0.0 },
        { { .structure = { .type = Type::highPass }, .cutoff = 2000, .resonance = 0.5f }, 100, 100, 0.0 },
        { { .structure = { .type = Type::multi, .lpPoles = 1 }, .cutoff = 500 }, 500, 500, 0.707 },
        { { .structure = { Model::zdf, Type::bandPass }, .cutoff = 2000, .resonance = 0.1f }, 2000, 2000, 5.45 },
        { { .structure = { Model::comb }, .cutoff = 100, .resonance = 0.5f }, 100, 100, 1.0 / (1.0 - 0.495) },
        { { .structure = { Model::comb }, .cutoff = 4000, .resonance = 0.5f }, 4000, 4000, 1.0 / (1.0 - 0.495 * 0.933) },
        { { .structure = { Model::lpg }, .lpgFall = 5 }, 100, 100, 0.0 },
        { { .structure = { Model::shift }, .shiftHz = 500 }, 4000, 4500, 1.0 },
        { { .structure = { Model::shift }, .shiftHz = 500 }, 4000, 3500, 0.0 },
        { { .structure = { Model::shift }, .shiftHz = 500 }, 100, 600, 1.0 },
        { { .structure = { Model::shift }, .shiftHz = 500 }, 100, 400, 0.0 },
    };

    // The fixed 0.005 gives rows that expect silence some room; the rest grows with the gain, so
    // 5.45 may be off by about 0.087.
    for (int row = 0; const auto& [settings, frequency, heard, gain] : cases)
        EXPECT_NEAR (gainOf (settings, frequency, heard), gain, 0.005 + 0.015 * gain) << "row " << row++;
}

TEST (SynthFilter, ladderIsItsFormulaInEveryLane)
{
    const SynthFilterSettings settings { .cutoff = 3000, .resonance = 0.7f, .drive = 0.3f };
    const auto c = computeSynthFilterCoefficients (settings, rate);
    // This must be a whole number of ticks long, as the reference below covers every sample.
    const auto input = signals::sine (220.0, rate, 1280);
    auto expected = input;
    double s[4] {}, lastS4 = 0.0, lastX = 0.0, lastY = 0.0, output = 0.0;

    for (int i = 0; i < input.getNumSamples(); ++i)
    {
        const double x = input.getSample (0, i) * c.inputGain;

        // Two half steps per sample: first the midpoint between the previous input and this one,
        // then the input itself.
        for (const double in : { 0.5 * (x + std::exchange (lastX, x)), x })
        {
            // The feedback uses the mean of the last stage's current and previous state. Taking
            // off the tanh of the bias keeps silence silent, although the bias makes the curve
            // lopsided.
            double drive = std::tanh (2.0 * (in - 0.5 * c.feedback * (s[3] + std::exchange (lastS4, s[3]))) + c.bias) - std::tanh (c.bias);

            // The coefficient is halved because there are two steps per sample. Each stage hands
            // on its new state, so the next one already works with this step's value.
            for (auto& stage : s)
                drive = std::tanh (2.0 * (stage += 0.5 * c.stageCoefficient * (drive - std::tanh (2.0 * stage))));
        }

        const double y = s[3] * c.driveMakeup;
        // A DC blocker near 8 Hz, with its pole at about 0.99895, removes the offset that the
        // biased drive leaves.
        output = y - std::exchange (lastY, y) + (1.0 - synthMath::twoPi * 8.0 / rate) * output;
        expected.setSample (0, i, (float) output);
    }

    for (const size_t numFilters : { 1, 7, 16, 19, 35 })
        EXPECT_LT (signals::difference (filtered (input, settings, numFilters), expected), 0.003f) << numFilters;
}

TEST (SynthFilter, evensOutTheLoudnessOfItsVowelsAtEveryRate)
{
    for (const auto& [place, gain] :
         { std::pair (0, 0.074f), { 5, 0.261f }, { 11, 0.318f }, { 16, 0.255f }, { 21, 0.392f }, { 32, 0.173f } })
        EXPECT_NEAR (vowels::findGain ({ .vowel = (float) place / 32.0f, .voice = 0.0f }), gain, 0.03f * gain) << place;

    // The ratio of two gains cancels the overall level and leaves only the tilt of the spectrum.
    const auto brightnessAt = [] (float shift) {
        const SynthFilterSettings settings { .structure = { Model::vowel }, .vowel = 0.5f, .formantShift = shift };
        return gainOf (settings, 1200.0, 1200.0) / gainOf (settings, 300.0, 300.0);
    };

    EXPECT_GT (brightnessAt (1.0f), 10.0 * brightnessAt (-1.0f)) << "formants go up with their shift";

    const auto levelOf = [] (int passes, double sampleRate) {
        signals::Signal saw (2, (int) (0.3 * sampleRate));

        for (int i = 0; i < saw.getNumSamples(); ++i)
            saw.setSample (0, i, 1.0f - 2.0f * (float) synthMath::fractionOf (110.0 * i / sampleRate));

        const SynthFilterSettings settings {
            .structure = { .model = Model::vowel, .passes = passes }, .resonance = 0.5f, .vowel = 0.5f, .voice = 3.0f
        };
        // Without the first 0.1 s, 0.2 s remain, which is 22 whole periods of the saw.
        return signals::rms (signals::from (filtered (saw, settings, 1, sampleRate), (int) (0.1 * sampleRate)));
    };

    for (const int passes : { 1, 2 })
        for (const double sampleRate : { 44100.0, 48000.0, 96000.0, 192000.0 })
            EXPECT_NEAR (juce::Decibels::gainToDecibels (levelOf (passes, sampleRate) / 0.25f), 0.0f, 1.5f) << passes << " at " << sampleRate;
}

//==============================================================================
TEST (SynthEnvelope, runsThroughItsStagesAndContinuesFromItsLevel)
{
    // Decay and release fall to a thousandth in 100 samples, so 0.0316 is left after 50 and 0.501
    // after 10, the figures used below.
    const SynthEnvelopeSettings settings { .attackSamples = 100.0,
                                           .decayCoeff = std::pow (0.001, 0.01),
                                           .releaseCoeff = std::pow (0.001, 0.01),
                                           .followCoeff = 0.9,
                                           .sustain = 0.5f,
                                           .attackBend = 5.0f,
                                           .decayBend = 2.0f,
                                           .releaseBend = -3.0f };
    SynthEnvelope envelope;
    const auto after = [&] (int samples) { return envelope.advance (settings, samples), envelope.getLevel(); };

    envelope.start (0.8f, 20.0f, false);
    EXPECT_EQ (after (20), 0.0f);
    EXPECT_NEAR (after (50), 0.8f * envelopeBendCurve (0.5f, 5.0f), 1.0e-4f);
    // The first 50 of these samples finish the attack, the others decay from 0.8 towards the
    // sustain level, 0.5 * 0.8 = 0.4.
    EXPECT_NEAR (after (100), 0.4f + 0.4f * envelopeBendCurve (0.0316f, 2.0f), 1.0e-3f);
    EXPECT_NEAR (after (50), 0.4009f, 1.0e-4f);

    // The attack goes on from the level reached, about 0.4, and not from zero.
    envelope.start (0.8f, 0.0f, true);
    const float continued = after (1);
    EXPECT_NEAR (continued, 0.42f, 0.005f) << "one step on, by the bend's slope there";

    envelope.release();
    EXPECT_NEAR (after (10), continued * envelopeBendCurve (0.501f, -3.0f), 1.0e-3f);
    after (200);
    EXPECT_EQ (envelope.getStage(), SynthEnvelope::Stage::idle);
}

TEST (SynthEnvelope, loopsThroughAttackAndDecay)
{
    SynthEnvelope envelope;
    std::array<float, 1000> levels;
    envelope.start (1.0f, 0.0f, false);
    envelope.advance ({ .attackSamples = 8.0, .decayCoeff = 0.5, .sustain = 0.0f, .loop = true }, (int) levels.size(), levels.data());
    // A round takes 8 samples of attack and 10 of decay, by which halving has left about 0.001. 55
    // rounds fill 990 samples, and the last ten still hold the 56th peak.
    EXPECT_EQ (std::ranges::count (levels, 1.0f), 56) << "every 18 samples";
}

//==============================================================================
TEST (WarpStages, antialiasedFolderFollowsItsCurve)
{
    OscCycle cycle;

    // The offset gives the cycle a mean of 0.3, so its running integral does not end where it
    // began.
    for (size_t i = 0; i < cycle.samples.size(); ++i)
        cycle.samples[i] = 0.3f + std::sin (2.0f * synthMath::twoPi * (float) i / OscCycle::length);

    cycle.integrate();
    // Pins the plain curve at one point, since the loop below only checks that the folder agrees
    // with it.
    EXPECT_NEAR (waveFold (0.75f, { .fold = 0.2f, .foldType = FoldType::triangle }), 0.5f, 1.0e-6f);

    for (const auto& warp : { WarpParams { .fold = 1.0f },
                              { .fold = 0.5f, .symmetry = -0.4f, .foldType = FoldType::triangle },
                              { .fold = 0.3f, .foldCycle = &cycle } })
    {
        const auto input = [] (float sample) { return -1.0f + sample / 2000.0f; };
        AntialiasedFolder folder;

        for (float i = 0.0f; i < 4000.0f; ++i)
        {
            float sample = input (i);
            folder.process (&sample, { 0, 1 }, { warp.fold, warp.fold }, { warp.symmetry, warp.symmetry }, warp);
            // The folder yields about the mean of the curve between two successive inputs, hence
            // the half sample of delay. The ramp moves so slowly that this mean is close to the
            // curve at the midpoint.
            ASSERT_NEAR (sample, waveFold (input (i - 0.5f), warp), 0.005f);
        }
    }
}

TEST (GranularOscillator, firesBurstsOnTheGridAndSnapsTheirPitches)
{
    const auto tone = signals::sine (100.0, rate, 48000);
    const auto sample =
        GrainSample::make ({ tone.getReadPointer (0), tone.getReadPointer (0) + 48000 }, std::vector<float> (48000), rate, 100.0, {});
    const auto grains = std::make_unique<GranularOscillator>();
    grains->prepare (rate, 1);
    grains->setSource (sample.get());
    grains->setTrim ({ 0.5f, 0.25f });
    // Bits 0, 4 and 7 of the mask are the semitones allowed, which makes 0, 400 and 700 cents.
    grains->setSettings ({ .count = 100,
                           .pitchRandom = 1.0f,
                           .scaleMask = 0b10010001,
                           .direction = GrainSettings::Direction::reverse,
                           .sync = true });
    grains->restartClock (false, {});

    TickSamples left, right;
    std::vector<SynthGrainRecord> records (200);
    // The beat starts at 0.95 and gains 0.001 a sample, so it reaches 1.0 after 50 samples, and
    // the burst is 14 samples old when the 64 are over.
    grains->renderGrains (left.data(), right.data(), { 0, 64 }, {}, 100.0, { 0.95, 0.001 });
    // With room for 200 records, surplus grains would be noticed too.
    ASSERT_EQ (grains->collectDisplay (records, 100.0), 100);

    for (const auto& record : std::span (records).first (100))
    {
        // Reversed grains have negative increments, hence the minus sign. The modulo folds all
        // octaves, also those below the root, into 0 to 1199 cents.
        EXPECT_THAT (juce::negativeAwareModulo (juce::roundToInt (1200.0f * std::log2 (-record.increment)), 1200),
                     testing::AnyOf (0, 400, 700));
        EXPECT_LT (record.start, 0.22f);
        EXPECT_NEAR (record.progress * 0.131 * rate, 14.0, 0.1) << "samples since the beat";
    }

    grains->renderGrains (left.data(), right.data(), { 64, 64 }, {}, 100.0, { 0.95, 0.001 });
    EXPECT_GT (samples::peakOf (left.data(), 64), 0.0f);
    EXPECT_EQ (samples::peakOf (right.data(), 64), 0.0f) << "the sample's right side is silent";
}
