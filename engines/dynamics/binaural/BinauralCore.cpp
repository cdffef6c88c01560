// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/binaural/BinauralCore.h"

#include "resources/Resources.h"

namespace halcyne
{

namespace hrir = resources::hrir;

namespace
{
// Splits the mono mix into highs and lows, convolves the highs with one set of taps per ear, adds
// the lows back and blends in the delayed input. A new direction only sets target taps; the clock
// then moves the taps in use towards them once per control run, while render does the work for
// each sample.
constexpr double glideSeconds = 0.005;
constexpr double splitFrequency = 200.0;

// The taps go 18 % of their way in 256 samples.
const float tapShare = 1.0f - std::pow (0.82f, ControlClock::interval / 256.0f);
constexpr int runsInGlide = 1200; // after so many, less than a millionth of the way is left

const hrir::Tables& getTables() noexcept
{
    // A copy, because compiled-in bytes are not floats to the compiler.
    static hrir::Tables tables;
    // Runs once, on the first call. prepare() already looks up the front direction, so the copy is
    // made by then.
    [[maybe_unused]] static const auto* filled = std::memcpy (&tables, resources::find (hrir::fileName).data, sizeof (tables));
    return tables;
}

/** The line of a grid before a place, and how far, 0..1, the place lies towards the next. */
std::pair<size_t, float> findOnGrid (float degreesFromFirst, int numLines) noexcept
{
    const float place = std::clamp (degreesFromFirst / hrir::gridStep, 0.0f, (float) (numLines - 1));
    const int line = std::min ((int) place, numLines - 2);
    return { (size_t) line, place - (float) line };
}
} // namespace

BinauralCore::Responses BinauralCore::interpolateHrir (Direction direction) noexcept
{
    // The table's angles run the opposite way to the azimuth, hence the minus.
    const auto [a, x] = findOnGrid (-direction.azimuth - hrir::firstAngle, hrir::numAngles);
    const auto [e, y] = findOnGrid (direction.elevation - hrir::firstElevation, hrir::numElevations);
    Responses responses;

    for (size_t ear = 0; ear < responses.size(); ++ear)
    {
        const auto& table = getTables()[ear];

        // The four weights add up to 1: with x = 0.25 and y = 0.5 they are 0.375, 0.375, 0.125 and
        // 0.125.
        for (size_t i = 0; i < hrir::numTaps; ++i)
            responses[ear][i] = (1.0f - x) * ((1.0f - y) * table[a][e][i] + y * table[a][e + 1][i])
                                + x * ((1.0f - y) * table[a + 1][e][i] + y * table[a + 1][e + 1][i]);
    }

    return responses;
}

void BinauralCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    direction = {};
    // Both sets start out equal, so there is nothing to glide from at first.
    taps = targetTaps = interpolateHrir (direction);
    history.setLength (hrir::numTaps);
    // The feedback of a one-pole high-pass, about 0.974 at 48 kHz.
    highPassShare = (float) (1.0 / (1.0 + juce::MathConstants<double>::twoPi * splitFrequency / sampleRate));
    width.prepare (glideSeconds, sampleRate);
    reset();
}

// Clears what was heard, but leaves the taps and a glide in progress alone.
void BinauralCore::reset() noexcept
{
    clock.reset();
    history.clear();
    dryLine.clear();
    width.reset();
    lastInput = lastHighs = 0.0f;
}

void BinauralCore::glideTaps() noexcept
{
    if (runsToGlide == 0)
        return;

    --runsToGlide;

    for (size_t ear = 0; ear < taps.size(); ++ear)
        for (size_t i = 0; i < hrir::numTaps; ++i)
            taps[ear][i] += (targetTaps[ear][i] - taps[ear][i]) * tapShare;
}

void BinauralCore::process (Direction newDirection, float newWidth, float* left, float* right, int numSamples) noexcept
{
    // Stores the direction and compares it with the old one in a single step. A move during a
    // glide carries on from the taps reached so far, and the count starts again.
    if (std::exchange (direction, newDirection) != newDirection)
    {
        targetTaps = interpolateHrir (direction);
        runsToGlide = runsInGlide;
    }

    const auto render = [&] (int start, int count) {
        // Render overwrites its input, so the dry signal is copied first. The arrays hold one
        // control run, which is the most that count may be.
        std::array<float, ControlClock::interval> dryLeft, dryRight;
        std::copy_n (left + start, count, dryLeft.begin());
        std::copy_n (right + start, count, dryRight.begin());
        dryLine.process (dryLeft.data(), dryRight.data(), count, latency);

        for (int i = start; i < start + count; ++i)
        {
            const float mono = 0.5f * (left[i] + right[i]);
            lastHighs = highPassShare * (lastHighs + mono - std::exchange (lastInput, mono));
            history.push (lastHighs);

            // What the high-pass took away, so highs and lows add up to the mono mix again.
            const float lows = mono - lastHighs, dryShare = width.next (newWidth);
            left[i] = (history.convolve (taps[0].data()) + lows) * (1.0f - dryShare) + dryLeft[(size_t) (i - start)] * dryShare;
            right[i] = (history.convolve (taps[1].data()) + lows) * (1.0f - dryShare) + dryRight[(size_t) (i - start)] * dryShare;
        }
    };

    clock.run (
        numSamples, [this] { glideTaps(); }, render);
}

} // namespace halcyne
