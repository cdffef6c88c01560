// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/SparkleEq.h"

#include "dsp/Glide.h"

namespace halcyne
{

namespace
{
// Turns one amount into the gains of two filters in series and moves their coefficients there step
// by step. A new amount only sets targets and a countdown; glide() then takes both bands a share
// of the way with each sample. prepare() comes first, as the targets and the share follow from the
// sample rate.
constexpr double bellFrequency = 3500.0, bellQ = 0.9, bellDecibels = 8.0;
constexpr double shelfFrequency = 10000.0, shelfDecibels = 5.0;
constexpr double glideSeconds = 0.002;
constexpr double secondsToArrive = 16.0 * glideSeconds; // what is left by then lies below a float's last place
} // namespace

void SparkleEq::Band::approach (double share) noexcept
{
    present.approach (target, share);
    filter.setCoefficients (present);
}

void SparkleEq::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    glideShare = shareOfWay (glideSeconds, sampleRate);
    amount = 0.0f;
    design();
    reset();
}

void SparkleEq::reset() noexcept
{
    for (auto* band : { &bell, &shelf })
    {
        // The whole way at once, so the countdown may go to 0.
        band->approach (1.0);
        band->filter.reset();
    }

    samplesToGlide = 0;
}

void SparkleEq::setAmount (float newAmount) noexcept
{
    if (juce::exactlyEqual (std::exchange (amount, newAmount), newAmount))
        return;

    design();
    // About 1537 samples at 48 kHz. A change during a glide starts the count anew.
    samplesToGlide = (int) (secondsToArrive * sampleRate) + 1;
}

void SparkleEq::design() noexcept
{
    bell.target = BiquadCoefficients::peak (bellFrequency, bellQ, bellDecibels * amount, sampleRate);
    shelf.target = BiquadCoefficients::highShelf (shelfFrequency, BiquadCoefficients::butterworthQ, shelfDecibels * amount, sampleRate);
}

void SparkleEq::glide() noexcept
{
    bell.approach (glideShare);
    shelf.approach (glideShare);
    --samplesToGlide;
}

} // namespace halcyne
