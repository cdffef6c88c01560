// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/MidiSources.h"

namespace halcyne
{

namespace
{
// Smooths controller movements: set() stores a target, advance() moves each current value towards
// its target block by block, and get() reads the result. Atomics carry the values between callers.
constexpr float atRest = -1.0f;
}

MidiSources::MidiSources()
{
    for (const auto source : { MidiSource::modWheel, MidiSource::aftertouch })
    {
        sources[(size_t) source].target = atRest;
        sources[(size_t) source].value = atRest;
    }
}

void MidiSources::set (MidiSource source, float value) noexcept
{
    sources[(size_t) source].target.store (value, std::memory_order_relaxed);
}

// The target is stored before the flag is raised, so a block that sees the flag also finds the new
// target.
void MidiSources::restModWheel() noexcept
{
    set (MidiSource::modWheel, atRest);
    sources[(size_t) MidiSource::modWheel].snaps.store (true);
}

void MidiSources::advance (int numSamples, double sampleRate) noexcept
{
    constexpr double glideSeconds = 0.005;
    // The share of the distance that remains after the block. At 48 kHz the glide constant is 240
    // samples, so a block of 240 keeps about 0.37, and a move from -1 to 1 reaches about 0.26. The
    // lower bound of 1 avoids a division by zero.
    const auto keep = (float) std::exp (-numSamples / juce::jmax (1.0, sampleRate * glideSeconds));

    for (auto& source : sources)
    {
        // The plain load comes first so that the exchange runs only when a snap is waiting; the
        // exchange then uses it up.
        const bool snaps = source.snaps.load() && source.snaps.exchange (false);
        const float target = source.target.load (std::memory_order_relaxed);
        const float value = source.value.load (std::memory_order_relaxed);
        source.value.store (snaps ? target : target + (value - target) * keep, std::memory_order_relaxed);
    }
}

float MidiSources::get (int index) const noexcept
{
    return juce::isPositiveAndBelow (index, numMidiSources) ? sources[(size_t) index].value.load (std::memory_order_relaxed)
                                                            : 0.0f;
}

} // namespace halcyne
