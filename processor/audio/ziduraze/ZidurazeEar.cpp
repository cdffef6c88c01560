// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/ziduraze/ZidurazeEar.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace halcyne
{

// Turns the level of the output into three slowly moving pieces of advice. listen() gathers the
// squares of the mono signal over windows of 256 samples, which may span several calls, and
// endWindow() hands each level to followDecay(), followOnsets() and updateAdvice() in turn. A new
// note is booked when the current window ends, with the level of the window before as its starting
// point.
void ZidurazeEar::listen (const float* left, const float* right, int numSamples, bool aNoteHasBegun) noexcept
{
    windowHasOnset |= aNoteHasBegun;

    for (int i = 0; i < numSamples; ++i)
    {
        const double mono = 0.5 * (left[i] + right[i]);
        sumOfSquares += mono * mono;

        if (++numInWindow == windowLength)
        {
            // Silence would give minus infinity, which the smoothing could never leave again.
            endWindow (std::max (floorLevel, 10.0 * std::log10 (sumOfSquares / windowLength)));
            sumOfSquares = 0.0;
            numInWindow = 0;
        }
    }
}

void ZidurazeEar::endWindow (double level) noexcept
{
    constexpr double peakFallPerSecond = 10.0;
    const auto freeSlot = std::ranges::find_if (onsets, [] (auto& onset) { return ! onset.has_value(); });

    // The exchange comes first, so the flag is cleared even when all four slots are taken and the
    // note is passed over.
    if (std::exchange (windowHasOnset, false) && freeSlot != onsets.end())
        *freeSlot = Onset { previousLevel };

    peakHold = std::max (level, peakHold - peakFallPerSecond * windowSeconds);
    followDecay (level);
    followOnsets (level);

    if (level <= silentLevel)
        punch -= 0.002 * punch;

    previousLevel = level;
    updateAdvice();
}

void ZidurazeEar::followDecay (double level) noexcept
{
    constexpr int shortestRun = 8;
    smoothedLevel += 0.3 * (level - smoothedLevel);
    // The slot about to be overwritten holds the smoothed level of four windows ago.
    const double earlierLevel = std::exchange (levelHistory[historyIndex], smoothedLevel);
    historyIndex = (historyIndex + 1) % levelHistory.size();

    // Only a clear fall above -70 dB with no note in its attack counts as decay; anything else
    // ends the run.
    if (smoothedLevel >= earlierLevel - 0.08 || smoothedLevel <= silentLevel
        || std::ranges::any_of (onsets, [] (auto& onset) { return onset.has_value(); }))
    {
        decayRun = 0;
        return;
    }

    if (decayRun++ == 0)
        decayStartLevel = smoothedLevel;

    // A fall of 20 dB per second means 2 s for 40 dB, and moves an estimate of 0.25 to 0.46.
    if (const double fallPerSecond = (decayStartLevel - smoothedLevel) / (decayRun * windowSeconds);
        decayRun >= shortestRun && fallPerSecond > 1.0)
        decayEstimate += 0.12 * (std::clamp (40.0 / fallPerSecond, 0.02, 8.0) - decayEstimate);
}

void ZidurazeEar::followOnsets (double level) noexcept
{
    constexpr int windowsOfAttack = 8;
    constexpr double range = 30.0; // below the peak, in which a sound still gets in a new note's way

    for (auto& onset : onsets)
    {
        if (! onset.has_value())
            continue;

        onset->peakLevel = std::max (onset->peakLevel, level);

        if (++onset->numWindows == windowsOfAttack)
        {
            contrast += 0.15 * ((onset->peakLevel - onset->startLevel < 6.0 ? 0.0 : 1.0) - contrast);
            // With the peak at -10 dB, a note that begins over -25 dB counts as 0.5, over -40 dB
            // or less as 0.
            punch += 0.2 * (std::clamp ((onset->startLevel - (peakHold - range)) / range, 0.0, 1.0) - punch);
            onset.reset();
        }
    }
}

void ZidurazeEar::updateAdvice() noexcept
{
    constexpr double smoothingSeconds = 0.4;
    // No ringing up to a decay of 0.35 s, full ringing from 2.85 s.
    const double ringing = std::clamp ((decayEstimate - 0.35) / 2.5, 0.0, 1.0);
    const auto approach = [share = std::min (windowSeconds / smoothingSeconds, 1.0)] (float& value, double target) {
        value += (float) (share * (target - value));
    };

    approach (advice.shorten, 0.3 * punch + 0.7 * ringing);
    approach (advice.soften, punch);
    approach (advice.thinOut, 0.6 * punch + 0.4 * (1.0 - contrast));
}

} // namespace halcyne
