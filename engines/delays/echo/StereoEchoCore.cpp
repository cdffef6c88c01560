// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/echo/StereoEchoCore.h"

#include "engines/shared/CoreTools.h"

namespace halcyne
{

namespace
{
constexpr float leastDrive = 0.001f, faded = 1.0e-6f;

// At full drive.
constexpr float emphasis = 0.25f, gainBefore = 3.0f, lossAfter = 0.3f, squareShare = 0.15f;

/** A tanh whose lower half bends later, which adds even harmonics, with some of a signed square mixed in. */
float shape (float x, float drive) noexcept
{
    constexpr float lowerBend = 0.85f;
    const float bent = x >= 0.0f ? fastTanh (x) : fastTanh (lowerBend * x) * (1.0f / lowerBend);
    const float squared = x * std::abs (x) / (1.0f + 2.0f * std::abs (x));
    return bent + (squared - bent) * squareShare * drive;
}
} // namespace

inline StereoSample StereoEchoCore::Cascade::process (StereoSample input, float share) noexcept
{
    const auto follow = [share] (StereoSample& stage, StereoSample x) { return stage = stage * (1.0f - share) + x * share; };
    return follow (stages[3], follow (stages[2], follow (stages[1], follow (stages[0], input))));
}

void StereoEchoCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;

    for (auto& line : lines)
        line.prepare ((int) std::ceil (longestSeconds * sampleRate), headGlideSeconds, sampleRate);

    prepareGlides (sampleRate, feedback, crossFeed, lowCutShare, highCutShare, drive, drivenShare);
    reset();
}

void StereoEchoCore::reset() noexcept
{
    resetAll (clock, lines[0], lines[1], feedback, crossFeed, lowCutShare, highCutShare, drive, drivenShare);
    lowCut = highCut = {};
    loopLows = lastEcho = lastShaped = 0.0f;
}

void StereoEchoCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    lowCutTarget = shareAtCutoff (settings.lowCut, sampleRate);
    highCutTarget = shareAtCutoff (settings.highCut, sampleRate);

    processInRuns (
        clock,
        left,
        right,
        numSamples,
        [&] { startRun (settings); },
        [&] (StereoSample input) { return recirculate (input); },
        [&] (StereoSample echo) { return saturate (echo); });
}

void StereoEchoCore::startRun (const Settings& settings) noexcept
{
    for (size_t side = 0; side < lines.size(); ++side)
        lines[side].aim (std::min (settings.seconds[side], longestSeconds) * sampleRate);

    feedback.aim (makeStereo (settings.feedback[0], settings.feedback[1]));
    crossFeed.aim (settings.crossFeed);
    lowCutShare.aim (lowCutTarget);
    highCutShare.aim (highCutTarget);
    drive.aim (settings.drive);
    drivenShare.aim (settings.drive >= leastDrive ? 1.0f : 0.0f); // even the least drive bends a loud echo
}

forcedinline StereoSample StereoEchoCore::recirculate (StereoSample input) noexcept
{
    const auto delayed = makeStereo (lines[0].read(), lines[1].read());
    const float lowShare = lowCutShare.next();
    const auto echo = highCut.process (delayed - lowCut.process (delayed, lowShare), highCutShare.next());

    // The low cut peaks at 2.8 dB near its cutoff, where the loop would grow without end. One more pole keeps it below 1.
    loopLows += (echo - loopLows) * lowShare;
    const auto repeat = (echo - loopLows) * feedback.next();
    const auto fed = input + repeat + (withSidesSwapped (repeat) - repeat) * crossFeed.next();
    lines[0].write (leftOf (fed));
    lines[1].write (rightOf (fed));

    return echo;
}

/** The highs are lifted before the curve and lowered after it, so they are the first to give way. */
forcedinline StereoSample StereoEchoCore::saturate (StereoSample echo) noexcept
{
    const float amount = drive.next(), share = drivenShare.next();
    const auto echoBefore = std::exchange (lastEcho, echo);

    if (share < faded)
        return lastShaped = echo;

    const auto lifted = (echo + (echo - echoBefore) * (emphasis * amount)) * (1.0f + gainBefore * amount);
    const auto shaped = makeStereo (shape (leftOf (lifted), amount), shape (rightOf (lifted), amount));
    const auto lowered = shaped - (shaped - std::exchange (lastShaped, shaped)) * (emphasis * amount);
    return echo + (lowered * (1.0f / (1.0f + lossAfter * amount)) - echo) * share;
}

} // namespace halcyne
