// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/gate/NoiseGateCore.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

// Compares the louder detector channel with the threshold at each sample, and multiplies the sound
// by a gain that glides between open and closed. The open state, the hold count and the gain carry
// over from block to block. Call prepare() first, as the times depend on the sample rate; it ends
// in reset(), which leaves the gate open at full gain.
void NoiseGateCore::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    meterInterval.prepare (Display::intervalSeconds, sampleRate);
    reset();
}

void NoiseGateCore::reset() noexcept
{
    isOpen = true;
    holdRemaining = 0;
    gain.reset (1.0f);
    start.reset();
    meterInterval.reset();
    peak = 0.0f;
    display.level.clear();
    display.gain.clear();
}

void NoiseGateCore::joinSound() noexcept
{
    isOpen = false;
    gain.reset();
    start.begin();
}

void NoiseGateCore::process (const Settings& settings, Detector detector, float* left, float* right, int numSamples) noexcept
{
    constexpr float hysteresis = 3.0f; // dB
    const float opensAt = juce::Decibels::decibelsToGain (settings.threshold);
    // At a threshold of -40 dB the gate opens at 0.01 and stays open down to about 0.0071, so a
    // level hovering at the threshold does not make it chatter.
    const float holdsAt = juce::Decibels::decibelsToGain (settings.threshold - hysteresis);
    const int holdLength = (int) (settings.hold * sampleRate);
    gain.setTimes (settings.attack, settings.release, sampleRate);

    for (int i = 0; i < numSamples; ++i)
    {
        // Read before the sound is written below, since the detector may be the same buffers.
        const float level = std::max (std::abs (detector.left[i]), std::abs (detector.right[i]));

        if (level >= (isOpen ? holdsAt : opensAt))
        {
            isOpen = true;
            holdRemaining = holdLength;
        }
        else if (holdRemaining > 0)
        {
            // isOpen stays true during the hold, so the lower threshold is still enough to start
            // the count afresh.
            --holdRemaining;
        }
        else
        {
            isOpen = false;
        }

        if (start.isHurrying())
        {
            // Follows the sound itself, not the detector, and scales the attack time for this
            // sample.
            const double share = start.next (std::max (std::abs (left[i]), std::abs (right[i])), settings.attack, sampleRate);
            gain.setTimes (share * settings.attack, settings.release, sampleRate);
        }

        const float factor = gain.process (isOpen ? 1.0f : settings.closedGain), l = left[i], r = right[i];
        left[i] = factor * l;
        right[i] = factor * r;
        peak = std::max (peak, level);

        if (meterInterval.endsNow())
        {
            display.level.push (std::exchange (peak, 0.0f));
            display.gain.push (factor);
        }
    }
}

} // namespace halcyne
