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
    resetAll (runs, lines[0], lines[1], feedback, crossFeed, lowCutShare, highCutShare, drive, drivenShare);
    lowCut = highCut = {};
    loopLows = lastEcho = lastShaped = 0.0f;
}

void StereoEchoCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    lowCutTarget = shareAtCutoff (settings.lowCut, sampleRate);
    highCutTarget = shareAtCutoff (settings.highCut, sampleRate);

    runs.process (
        left, right, numSamples, [&] { return play (settings); }, [this] (const WideRun& input) { record (input); });
}

void StereoEchoCore::aim (const Settings& settings) noexcept
{
    feedback.aim (makeStereo (settings.feedback[0], settings.feedback[1]));
    crossFeed.aim (settings.crossFeed);
    lowCutShare.aim (lowCutTarget);
    loopCutShare = lowCutShare; // the same ramp once more, for the end of the run
    highCutShare.aim (highCutTarget);
    drive.aim (settings.drive);
    drivenShare.aim (settings.drive >= leastDrive ? 1.0f : 0.0f); // even the least drive bends a loud echo
}

forcedinline WideRun StereoEchoCore::play (const Settings& settings) noexcept
{
    const auto read = [&] (size_t side) { return lines[side].read (std::min (settings.seconds[side], longestSeconds) * sampleRate); };
    const bool wasDriven = drivenShare.get() >= faded;
    aim (settings);
    echoes = transformed (interleaved (read (0), read (1)), [this] (StereoSample delayed) { return cut (delayed); });

    if (wasDriven || drivenShare.get() >= faded)
        return transformed (echoes, [this] (StereoSample echo) { return saturate (echo); });

    lastShaped = lastEcho = echoes.at (runLength - 1);
    return echoes;
}

forcedinline StereoSample StereoEchoCore::cut (StereoSample delayed) noexcept
{
    return highCut.process (delayed - lowCut.process (delayed, lowCutShare.next()), highCutShare.next());
}

/** The highs are lifted before the curve and lowered after it, so they are the first to give way. */
forcedinline StereoSample StereoEchoCore::saturate (StereoSample echo) noexcept
{
    const float amount = drive.next(), share = drivenShare.next();
    const auto echoBefore = std::exchange (lastEcho, echo);
    const auto lifted = (echo + (echo - echoBefore) * (emphasis * amount)) * (1.0f + gainBefore * amount);
    const auto shaped = makeStereo (shape (leftOf (lifted), amount), shape (rightOf (lifted), amount));
    const auto lowered = shaped - (shaped - std::exchange (lastShaped, shaped)) * (emphasis * amount);
    return echo + (lowered * (1.0f / (1.0f + lossAfter * amount)) - echo) * share;
}

forcedinline void StereoEchoCore::record (const WideRun& input) noexcept
{
    const auto fed = makeRun ([&] (size_t i) {
        // The low cut peaks at 2.8 dB near its cutoff, where the loop would grow without end. One more pole keeps it below 1.
        const auto echo = echoes.at (i);
        loopLows += (echo - loopLows) * loopCutShare.next();
        const auto repeat = (echo - loopLows) * feedback.next();
        return input.at (i) + repeat + (withSidesSwapped (repeat) - repeat) * crossFeed.next();
    });

    lines[0].write (sideOf (fed, 0));
    lines[1].write (sideOf (fed, 1));
}

} // namespace halcyne
