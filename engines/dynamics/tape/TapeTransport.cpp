// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/tape/TapeTransport.h"

namespace halcyne
{

namespace
{
// Delays a stereo signal by a time that wanders around a fixed centre. At each control step, aim
// moves the slow oscillators and sets targets for two ramps, one for the periodic part of the
// delay and one for the depth of the noise. For each sample, process follows those ramps, adds
// smoothed noise and reads the line on either side of the result. prepare must come first, since
// it sizes the line.
constexpr float twoPi = juce::MathConstants<float>::twoPi;
constexpr double glideSeconds = 0.005;
constexpr float trackOffsetSeconds = 0.0001f; // to either side: no head is quite straight

constexpr float wowSeconds = 0.003f, usualWowRate = 1.2f, wowRateSpread = 0.15f;
constexpr float flutterSeconds = 0.0003f, flutterNoiseCutoff = 30.0f, flutterNoiseWeight = 0.3f;

struct FlutterPartial
{
    float rate, weight;
};

// The weights add up to 1, so the sum of the sines stays within -1..1.
constexpr std::array<FlutterPartial, 3> flutterPartials {
    { { 7.13f, 1.0f / 1.95f }, { 11.37f, 0.6f / 1.95f }, { 17.71f, 0.35f / 1.95f } }
};
} // namespace

void TapeTransport::prepare (double newSampleRate)
{
    sampleRate = (float) newSampleRate;
    // Twice the centre is 10 ms. The longest delay is about 5 + 3 + 0.3 + 0.09 + 0.1 = 8.49 ms,
    // and the shortest about 1.51 ms, so the swing never reaches the input.
    line.setMaximumDelay (2 * getLatencySamples());
    wowRate = usualWowRate;
    // A fixed seed makes each preparation start the same sequence; reset lets it run on.
    random = TwisterRandom (7919);
    noiseShare = shareOfWay (1.0 / (twoPi * flutterNoiseCutoff), sampleRate);
    wowDepth.prepare (glideSeconds, sampleRate, ControlClock::interval);
    flutterDepth.prepare (glideSeconds, sampleRate, ControlClock::interval);
    reset();
}

void TapeTransport::reset() noexcept
{
    line.clear();
    wowPhase = flutterNoise = 0.0f;
    flutterPhases = {};
    wowDepth.reset();
    flutterDepth.reset();
    periodicDelay = noiseDepth = {};
}

void TapeTransport::aim (float wow, float flutter) noexcept
{
    const float formerPhase = std::exchange (wowPhase, ControlClock::movePhase (wowPhase, wowRate, sampleRate));

    // A phase below its former value has wrapped, so each turn of the wow gets a rate of its own,
    // from 1.02 to 1.38. At the wrap the sine is near zero.
    if (wowPhase < formerPhase)
        wowRate = usualWowRate * (1.0f + wowRateSpread * random.nextBipolar());

    float tremble = 0.0f;

    for (size_t i = 0; i < flutterPartials.size(); ++i)
    {
        flutterPhases[i] = ControlClock::movePhase (flutterPhases[i], flutterPartials[i].rate, sampleRate);
        tremble += flutterPartials[i].weight * std::sin (twoPi * flutterPhases[i]);
    }

    const float wowSwing = wowSeconds * wowDepth.next (wow), flutterSwing = flutterSeconds * flutterDepth.next (flutter);
    periodicDelay.aim (sampleRate * ((float) centreSeconds + wowSwing * std::sin (twoPi * wowPhase) + flutterSwing * tremble));
    // The noise has a ramp apart from the sines, because it moves with every sample and so can
    // only be multiplied in by process.
    noiseDepth.aim (sampleRate * flutterSwing * flutterNoiseWeight);
}

StereoSample TapeTransport::process (StereoSample input) noexcept
{
    flutterNoise += (random.nextBipolar() - flutterNoise) * noiseShare;
    const float delay = periodicDelay.next() + noiseDepth.next() * flutterNoise;
    // At 48 kHz this is 4.8 samples, so the two reads lie 9.6 samples apart.
    const float offset = trackOffsetSeconds * sampleRate;

    line.write (input);
    return line.read (delay - offset, delay + offset);
}

} // namespace halcyne
