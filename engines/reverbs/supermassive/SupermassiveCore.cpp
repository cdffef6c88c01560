// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/supermassive/SupermassiveCore.h"

#include "dsp/Hadamard8.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

namespace
{
/** They keep the lengths from standing in exact ratios. */
constexpr std::array<double, SupermassiveCore::maxLines> warpOffsets { 0.0,    0.0031, 0.0071, 0.0107, 0.0149, 0.0191,
                                                                       0.0233, 0.0277, 0.0311, 0.0353, 0.0397, 0.0439 };

constexpr double shortestLine = 24.0, longestLine = 191901.0;      // samples
constexpr double deepestModSeconds = 0.001, deepestModShare = 0.1; // the share of a short line
constexpr double smoothingCutoff = 17000.0, dcCutoff = 3.98, levelReleaseSeconds = 0.128;
constexpr float shareOfEight = 0.35355339f, shareOfTwelve = 0.28867513f; // one over their roots
constexpr float outputGain = 3.5f;

double lengthOf (float milliseconds, double sampleRate) noexcept
{
    return std::min (milliseconds * sampleRate / 1000.0, longestLine);
}

/** The coefficient of a one-pole filter by the trapezoidal rule. */
float onePoleShare (double cutoff, double sampleRate) noexcept
{
    const double t = std::tan (juce::MathConstants<double>::pi * std::min (cutoff / sampleRate, 0.49));
    return (float) (t / (1.0 + t));
}

float loopGainOf (float feedback) noexcept
{
    const float rest = 1.0f - feedback;
    return feedback < 0.01f ? 0.0f : 0.985f * (1.0f - rest * rest * rest);
}

forcedinline StereoSample toLoudspeakers (StereoSample left, StereoSample right) noexcept
{
    return makeStereo (meanOfSides (left), meanOfSides (right));
}

constexpr size_t numLinesOf (SupermassiveCore::Mode mode) noexcept
{
    return mode == SupermassiveCore::Mode::ple ? SupermassiveCore::maxLines : 8;
}
constexpr float alternatingSign (size_t line) noexcept { return line % 2 == 0 ? 1.0f : -1.0f; }
} // namespace

inline StereoSample SupermassiveCore::BandFilter::process (StereoSample input, const Feed& feed) noexcept
{
    withoutHighs += (input - withoutHighs) * feed.highShare;
    const auto change = (withoutHighs - lows) * feed.lowShare;
    const auto output = withoutHighs - (lows + change);
    lows += change * 2.0f;
    return output;
}

void SupermassiveCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    tank.setMaximumDelay ((int) (lengthOf (longestMilliseconds, sampleRate) + deepestModSeconds * sampleRate) + 1);
    smoothingShare = shareAtCutoff (smoothingCutoff, sampleRate);
    modDepth.prepare (depthGlideSeconds, sampleRate, ControlClock::interval);
    prepareGlides (sampleRate, loopGain, density, dampShare, lowShare, highShare, width);
    dcBlocker.prepare (sampleRate, dcCutoff);
    outputLevel.prepare (sampleRate, levelReleaseSeconds);
    modPhase = 0.0f;
    reset();
}

void SupermassiveCore::reset() noexcept
{
    resetAll (clock, tunedTo, tank, modDepth, loopGain, density, dampShare, lowShare, highShare, width, dcBlocker, outputLevel);
    lines = {};
    outputBand = {};
}

void SupermassiveCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    processInRuns (
        clock, left, right, numSamples, [&] { startRun (settings); }, [&] (StereoSample input) { return processSample (input); });
    outputLevel.add (left, right, numSamples);
}

void SupermassiveCore::tune (const Settings& settings) noexcept
{
    tunedTo = settings;
    const double longest = lengthOf (settings.delay, sampleRate), lastLine = (double) numLinesOf (settings.mode) - 1.0;

    // Full warp spreads the lines from a twentieth of the delay to all of it.
    for (size_t i = 0; i < maxLines; ++i)
    {
        const double warped = 0.05 + 0.95 * (double) i / lastLine + warpOffsets[i];
        lines[i].length = std::max (longest * std::min (std::lerp (1.0, warped, (double) settings.warp), 1.0), shortestLine);
    }

    dampTarget = onePoleShare (1.5 * settings.high, sampleRate);
    lowTarget = onePoleShare (settings.low, sampleRate);
    highTarget = std::min (2.0f * onePoleShare (settings.high, sampleRate), 1.0f); // beyond 1 it boosts, and a loop runs away
}

void SupermassiveCore::startRun (const Settings& settings) noexcept
{
    if (tunedTo != settings)
        tune (settings);

    modPhase = ControlClock::movePhase (modPhase, modRateInHz (settings.modRate), (float) sampleRate);
    const float depth = modDepth.next (settings.modDepth);

    for (size_t i = 0; i < numLinesOf (settings.mode); ++i)
    {
        const double reach = std::min (deepestModSeconds * sampleRate, deepestModShare * lines[i].length);
        tank.aim (i, lines[i].length, reach * depth * sineOfTurns (modPhase + goldenTurn * (float) i));
    }

    loopGain.aim (loopGainOf (settings.feedback));
    density.aim (settings.density);
    dampShare.aim (dampTarget);
    lowShare.aim (lowTarget);
    highShare.aim (highTarget);
    width.aim (settings.width);
}

inline StereoSample SupermassiveCore::processSample (StereoSample input) noexcept
{
    const Feed feed { input, loopGain.next(), density.next(), dampShare.next(), lowShare.next(), highShare.next() };
    const auto wide = outputBand.process (runMode (feed), feed);
    const auto mid = (wide + withSidesSwapped (wide)) * 0.5f;
    return dcBlocker.process (mid + (wide - mid) * width.next()) * outputGain;
}

inline StereoSample SupermassiveCore::runMode (const Feed& feed) noexcept
{
    switch (tunedTo->mode)
    {
        case Mode::gem:
            return runGem (feed);
        case Mode::hyd:
            return runHyd (feed);
        case Mode::sag:
            return runSag (feed);
        case Mode::aqu:
            return runAqu (feed);
        case Mode::ple:
            break;
    }

    return runPle (feed);
}

inline StereoSample SupermassiveCore::damp (size_t line, StereoSample sample, const Feed& feed) noexcept
{
    return lines[line].damped += (sample - lines[line].damped) * feed.dampShare;
}

inline StereoSample SupermassiveCore::runGem (const Feed& feed) noexcept
{
    const auto taps = tank.read<8>();
    auto mixed = taps;
    Hadamard8::mix (mixed);

    for (size_t i = 0; i < taps.size(); ++i)
    {
        mixed[i] = taps[i] + (mixed[i] - taps[i]) * feed.density;
        tank.write (i, damp (i, mixed[i] * feed.gain, feed) + feed.input * (shareOfEight * alternatingSign (i)));
    }

    return toLoudspeakers (sumOf<0, 2> (mixed), sumOf<1, 2> (mixed)) * 0.25f;
}

inline StereoSample SupermassiveCore::runHyd (const Feed& feed) noexcept
{
    constexpr size_t numRungs = 4;
    constexpr std::array inputSigns { -1.0f, 1.0f, -1.0f, 1.0f, 1.0f, -1.0f, 1.0f, -1.0f };
    const float climb = 0.65f * feed.density, across = 0.45f * feed.density * feed.density, scale = 1.0f / (1.0f + across);

    const auto taps = tank.read<8>();
    std::array<StereoSample, numRungs> left, right;
    StereoSample leftLadder (0.0f), rightLadder (0.0f);

    for (size_t rung = 0; rung < numRungs; ++rung)
    {
        leftLadder = taps[rung] + leftLadder * climb;
        rightLadder = taps[numRungs + rung] + rightLadder * climb;
        left[rung] = (leftLadder + rightLadder * across) * scale;
        right[rung] = (rightLadder + leftLadder * across) * scale;
    }

    // The ladders add energy, of which no more may go back than came out.
    const auto before = energyOf (taps), after = energyOf (left) + energyOf (right);
    const auto guard = [&] (size_t side) {
        return after.get (side) > std::max (before.get (side), 1.0e-12f) ? std::sqrt (before.get (side) / after.get (side))
                                                                         : 1.0f;
    };
    const auto gain = makeStereo (guard (0), guard (1)) * feed.gain;

    for (size_t i = 0; i < taps.size(); ++i)
    {
        const size_t rung = i % numRungs, next = i - rung + (rung + 1) % numRungs;
        const auto returned = damp (i, (i < numRungs ? left : right)[rung] * gain, feed);
        tank.write (next, returned + feed.input * (shareOfEight * inputSigns[next]));
    }

    return toLoudspeakers (sumOf (left), sumOf (right)) * 0.25f;
}

inline StereoSample SupermassiveCore::runSag (const Feed& feed) noexcept
{
    const float carry = 0.3f + 0.5f * feed.density;
    const auto taps = tank.read<8>();
    std::array<StereoSample, 8> heard;
    StereoSample running (0.0f), passedOn = taps.back() * feed.gain + feed.input;

    for (size_t i = 0; i < taps.size(); ++i)
    {
        tank.write (i, damp (i, std::exchange (passedOn, taps[i] * feed.gain), feed));
        running = running * carry + taps[i];
        heard[i] = running * juce::square ((float) (i + 1) / 8.0f); // it swells on its way round
    }

    return toLoudspeakers (sumOf<0, 2> (heard), sumOf<1, 2> (heard)) * 0.25f;
}

inline StereoSample SupermassiveCore::runAqu (const Feed& feed) noexcept
{
    const auto taps = tank.read<8>();
    auto mixed = taps;
    Hadamard8::mix (mixed);

    for (size_t i = 0; i < taps.size(); ++i)
    {
        const float gain = i < 2 ? feed.gain : feed.gain * feed.density;
        tank.write (i, damp (i, mixed[i] * gain, feed) + feed.input * (shareOfEight * alternatingSign (i)));
    }

    return toLoudspeakers (taps[0], taps[1]) * (1.0f - 0.4f * feed.density)
           + toLoudspeakers (sumOf<2, 2> (taps), sumOf<3, 2> (taps)) * (feed.density / 3.0f);
}

inline StereoSample SupermassiveCore::runPle (const Feed& feed) noexcept
{
    auto mixed = tank.read();
    const auto reflection = sumOf (mixed) * (feed.density * 2.0f / (float) maxLines);

    for (size_t i = 0; i < maxLines; ++i)
    {
        auto& line = lines[i];
        mixed[i] -= reflection;
        line.smoothed += (line.band.process (mixed[i] * feed.gain, feed) - line.smoothed) * smoothingShare;
        tank.write (i, line.smoothed + feed.input * (i % 3 == 0 ? -shareOfTwelve : shareOfTwelve));
    }

    const auto centre = sumOf<2, 3> (mixed) * 0.5f;
    return toLoudspeakers (sumOf<0, 3> (mixed) + centre, sumOf<1, 3> (mixed) + centre) * (1.0f / 6.0f);
}

} // namespace halcyne
