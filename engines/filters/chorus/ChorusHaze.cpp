// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusHaze.h"

namespace halcyne
{

namespace
{
// Smears a stereo signal through four allpass stages in series, with slowly swinging delays, and
// mixes the result with the input and with highs from the opposite side. Each control run starts
// by storing the last run in the delay lines and reading the next one ahead. Processing then
// replaces the delayed samples in that buffer with what the lines must store next. So startRun has
// to come before the samples of its run.
struct StageDesign
{
    float leftDelay, rightDelay; // samples at 48 kHz
    float gain;
    float rate; // Hz
};

// The right delay is 41 samples longer than the left in every stage, so the sides differ even
// without the swing.
constexpr std::array<StageDesign, 4> designs { {
    { 331.0f, 372.0f, 0.55f, 0.07f },
    { 743.0f, 784.0f, -0.62f, 0.11f },
    { 1109.0f, 1150.0f, 0.58f, 0.15f },
    { 1597.0f, 1638.0f, -0.64f, 0.19f },
} };

constexpr float designRate = 48000.0f;
constexpr float swing = 47.0f; // samples at that rate
} // namespace

void ChorusHaze::prepare (double newSampleRate)
{
    sampleRate = (float) newSampleRate;

    for (size_t i = 0; i < stages.size(); ++i)
    {
        // Spreads the stages evenly over the cycle, at 0, 0.25, 0.5 and 0.75, so they don't swing
        // together.
        stages[i].phase = (float) i / (float) stages.size();

        for (auto& line : stages[i].lines)
            line.setMaximumDelay ((int) std::ceil ((designs[i].rightDelay + swing) * sampleRate / designRate));
    }

    hazeLows.prepare (500.0, newSampleRate);
    inputLows.prepare (2000.0, newSampleRate);
    reset();
}

void ChorusHaze::reset() noexcept
{
    for (auto& stage : stages)
    {
        for (auto& line : stage.lines)
            line.reset();

        // Marks the run as unfinished, so the next startRun doesn't write old samples into the
        // cleared lines.
        stage.numDone = 0;
    }

    hazeLows.reset();
    inputLows.reset();
}

void ChorusHaze::startRun (bool isHeard) noexcept
{
    for (size_t i = 0; i < stages.size(); ++i)
    {
        // Moves on before the check, so the swing continues while the haze is off.
        stages[i].phase = ControlClock::movePhase (stages[i].phase, designs[i].rate, sampleRate);

        if (! isHeard)
            continue;

        // The sides swing against each other.
        const float offset = swing * std::sin (juce::MathConstants<float>::twoPi * stages[i].phase);
        // At 48 kHz and phase 0.25 the first stage aims for 331 + 47 = 378 samples on the left and
        // 372 - 47 = 325 on the right.
        stages[i].startRun ({ (designs[i].leftDelay + offset) * sampleRate / designRate,
                              (designs[i].rightDelay - offset) * sampleRate / designRate });
    }
}

void ChorusHaze::Stage::startRun (std::array<float, 2> targetDelays) noexcept
{
    const auto exchange = [&] (size_t side) {
        // Only a complete run is stored, and before the read, so that the line is up to date when
        // the coming run is taken from it.
        if (numDone == runLength)
            lines[side].write (sideOf (run, side));

        delays[side].aim (targetDelays[side]);
        return readComingRun (lines[side], delays[side].next(), targetDelays[side]);
    };

    run = interleaved (exchange (0), exchange (1));
    numDone = 0;
}

inline void ChorusHaze::Stage::process (std::span<StereoSample> samples, float gain) noexcept
{
    // A run may arrive in several pieces. The index resumes where the last piece stopped, and the
    // count moves on for the next.
    for (size_t i = std::exchange (numDone, numDone + samples.size()); auto& sample : samples)
    {
        // With a gain of 0.5, an input of 1 and nothing delayed, the output is -0.5 and the line
        // gets 1 - 0.25 = 0.75.
        const auto output = run.at (i) - sample * gain;
        run.set (i++, sample + output * gain);
        sample = output;
    }
}

void ChorusHaze::process (std::span<StereoSample> samples, Ramp& amount) noexcept
{
    std::array<StereoSample, ControlClock::interval> copy;
    const auto haze = std::span (copy).first (samples.size());
    // The stages work in place, so they get a copy and the input stays available for the mix.
    std::copy (samples.begin(), samples.end(), haze.begin());

    for (size_t i = 0; i < stages.size(); ++i)
        stages[i].process (haze, designs[i].gain);

    for (size_t i = 0; i < samples.size(); ++i)
    {
        // At full amount the haze gets 0.75 and the input 0.25. At zero both the share and the
        // added highs vanish, and the input passes unchanged.
        const float strength = amount.next(), share = 0.75f * strength;
        // Taking the lows away leaves the highs, and only these cross to the other side, so the
        // low end keeps its place.
        const auto hazeHighs = haze[i] - hazeLows.process (haze[i]);
        const auto inputHighs = samples[i] - inputLows.process (samples[i]);
        samples[i] = (haze[i] + withSidesSwapped (hazeHighs) * 0.4f) * share + samples[i] * (1.0f - share)
                     + withSidesSwapped (inputHighs) * (0.2f * strength);
    }
}

} // namespace halcyne
