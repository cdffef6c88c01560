// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/OctaveFilterBank.h"

namespace halcyne
{

namespace
{
constexpr float highestFrequencyInRate = 0.49f; // as a share of the sample rate
constexpr float gainRange = 14.0f;              // what full resonance adds to a stage's gain
// The most that the three stages of a band, together with the headroom, may raise its centre: 4,
// or about 12 dB.
constexpr float highestPeak = 4.0f;
constexpr double glideSeconds = 0.005;
} // namespace

double OctaveFilterBank::frequencyAt (double proportion) noexcept
{
    // The way between two bands is even in pitch, not in Hz: 0.5 gives position 4.5, so 500 *
    // 2^0.5, about 707 Hz. At 1 the position is 9 and both ends are the last band, which gives
    // 16000.
    const double position = juce::jlimit (0.0, 1.0, proportion) * (numBands - 1);
    const auto lower = (size_t) position;
    const double from = frequencies[lower];
    const double to = frequencies[juce::jmin (lower + 1, frequencies.size() - 1)];
    return from * std::pow (to / from, position - (double) lower);
}

//==============================================================================
/** Trapezoidal state-variable filters in a row. Their band outputs aren't scaled, so resonance adds gain. */
OctaveFilterBank::Lanes OctaveFilterBank::Group::process (Lanes signal) noexcept
{
    for (auto& stage : stages)
    {
        // Solves the stage's feedback within the sample, from the states that the last sample
        // left, so both must be read before they are updated. The result feeds the next stage.
        signal = fromBand * stage.band + fromInput * (signal - stage.low);
        stage.band = signal + signal - stage.band;
        stage.low += integration * signal;
    }

    return signal;
}

void OctaveFilterBank::Group::tune (size_t leftLane, float frequencyInRate, float damping) noexcept
{
    const float g = std::tan (juce::MathConstants<float>::pi * frequencyInRate);
    const float h = 1.0f / (1.0f + g * (g + damping));

    // Both channels of a band share its coefficients.
    for (const size_t lane : { leftLane, leftLane + 1 })
    {
        fromBand.set (lane, h);
        fromInput.set (lane, h * g);
        integration.set (lane, 2.0f * g);
    }
}

//==============================================================================
void OctaveFilterBank::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    // The resonance moves once per run of the clock, the weights once per sample, hence the
    // interval here only.
    resonance.prepare (glideSeconds, sampleRate, ControlClock::interval);

    for (auto& group : groups)
        group.weight.prepare (glideSeconds, sampleRate);

    reset();
}

void OctaveFilterBank::reset() noexcept
{
    clock.reset();
    resonance.reset();

    for (auto& group : groups)
    {
        group.stages = {};
        group.weight.reset();
    }
}

void OctaveFilterBank::tune() noexcept
{
    const float damping = 1.0f / (1.0f + gainRange * juce::square (resonance.get()));
    // At a resonance of 1 the damping is 1 / 15, so the stages peak at 15^3 = 3375 and the
    // headroom is 4 / 3375. At 0 it stays 1.
    headroom = std::min (1.0f, highestPeak * damping * damping * damping); // each of three stages peaks at 1 / damping

    // The tangent has its pole at half the rate, so high bands stop short of it: at 32000 Hz the
    // top one is tuned to 15680 Hz. With four lanes, band 3 sits in group 1 from lane 2 on.
    for (size_t band = 0; band < frequencies.size(); ++band)
        groups[2 * band / lanesInGroup].tune (
            2 * band % lanesInGroup, juce::jmin (frequencies[band] / (float) sampleRate, highestFrequencyInRate), damping);
}

void OctaveFilterBank::startRun() noexcept
{
    if (! resonance.restsAt (targetResonance))
    {
        // Must come before tune(), which reads the resonance just reached.
        resonance.next (targetResonance);
        tune();
    }

    for (auto& group : groups)
        group.weight.aim (group.targetWeight);
}

void OctaveFilterBank::process (const Weights& weights, float* left, float* right, int numSamples) noexcept
{
    // Lanes 2n and 2n + 1 both take the weight of band n. The glides are aimed at it when the next
    // run starts.
    for (size_t i = 0; i < 2 * weights.size(); ++i)
        groups[i / lanesInGroup].targetWeight.set (i % lanesInGroup, weights[i / 2]);

    Lanes leftLanes, rightLanes;

    for (size_t lane = 0; lane < lanesInGroup; ++lane)
    {
        // Masks that put the left channel into even lanes and the right into odd ones, and later
        // part the sums again.
        leftLanes.set (lane, lane % 2 == 0 ? 1.0f : 0.0f);
        rightLanes.set (lane, lane % 2 == 0 ? 0.0f : 1.0f);
    }

    // The headroom is taken at the input: bands that still ring must not get louder when the resonance falls.
    const auto render = [&] (int start, int count) {
        for (int i = start; i < start + count; ++i)
        {
            const auto input = leftLanes * (headroom * left[i]) + rightLanes * (headroom * right[i]);
            Lanes sum (0.0f);

            for (auto& group : groups)
                sum += group.weight.next() * group.process (input);

            left[i] = (sum * leftLanes).sum();
            right[i] = (sum * rightLanes).sum();
        }
    };

    clock.run (
        numSamples, [this] { startRun(); }, render);
}

} // namespace halcyne
