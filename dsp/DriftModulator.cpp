// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/DriftModulator.h"

#include <algorithm>

namespace halcyne
{

namespace
{
// In cycles per second; the periods lie between 16 and 71 seconds.
constexpr std::array<double, 8> rates { 0.0618033, 0.0271828, 0.0414159, 0.0173205, 0.052236, 0.0223606, 0.0314159, 0.0141421 };

constexpr double phaseSpacing = 0.137;
constexpr double attractorStep = 0.0001; // for each sample, at any rate
} // namespace

void DriftModulator::prepare (float newSampleRate) noexcept
{
    sampleRate = newSampleRate;

    // The phases start apart, from 0 to 0.959, so all begin within 0..1.
    for (size_t i = 0; i < phase.size(); ++i)
        phase[i] = (double) i * phaseSpacing;

    // From 0, 0, 0 the attractor would never move, as all its slopes are zero there.
    x = y = z = 1.0;
}

void DriftModulator::tick() noexcept
{
    const double increment = 1.0 / sampleRate;

    for (size_t i = 0; i < phase.size(); ++i)
    {
        phase[i] += increment * rates[i];

        if (phase[i] >= 1.0)
            phase[i] -= 1.0;
    }

    constexpr double sigma = 10.0, rho = 28.0, beta = 8.0 / 3.0;
    // All three slopes are taken before any coordinate moves, so they describe the same point.
    const double dx = sigma * (y - x);
    const double dy = x * (rho - z) - y;
    const double dz = x * y - z * beta;

    // The step ignores the sample rate, so at 96 kHz the attractor runs twice as fast in time as
    // at 48 kHz.
    x = std::clamp (x + attractorStep * dx, -50.0, 50.0);
    y = std::clamp (y + attractorStep * dy, -50.0, 50.0);
    z = std::clamp (z + attractorStep * dz, -10.0, 60.0);
}

} // namespace halcyne
