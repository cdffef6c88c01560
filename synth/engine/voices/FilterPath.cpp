// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/voices/FilterPath.h"

namespace halcyne
{

// Sizes one block for all comb lines and hands out slices channel by channel, then stage by stage:
// with 2 filters and a length of 1000, the right channel's second filter starts at 3000. At most
// two filters fit a channel.
void FilterPath::prepare (double sampleRate, size_t numFilters)
{
    const auto combLength = SynthFilter::getCombLength (sampleRate);
    combLines.resize (channels.size() * numFilters * combLength);

    for (float* line = combLines.data(); auto& channel : channels)
    {
        channel.overload.prepare (sampleRate);

        for (size_t stage = 0; stage < numFilters; ++stage, line += combLength)
            channel.filters[stage].prepare (sampleRate, { line, combLength });
    }

    reset();
}

void FilterPath::reset() noexcept
{
    isInUse = isHeard = isStereo = false;
    // Only the left side is cleared, since becomeStereo() overwrites the right side's state before
    // it is used.
    channels[0].overload.reset();
    channels[0].lows = {};
    std::ranges::for_each (channels[0].filters, &SynthFilter::reset);
    samples = {};
}

bool FilterPath::openGates() noexcept
{
    bool hasOpened = false;

    for (size_t side = 0; side < (isStereo ? 2u : 1u); ++side)
        for (auto& filter : channels[side].filters)
            hasOpened |= filter.openGate();

    return hasOpened && isHeard;
}

void FilterPath::beginSpan() noexcept
{
    // Must come before the loop: while folded, getNumChannels() gives 1, and the right side would
    // keep its old samples.
    isFolded = false;

    for (size_t side = 0; side < getNumChannels(); ++side)
        samples[side] = {};
}

void FilterPath::becomeStereo() noexcept
{
    const auto& left = channels[0];
    auto& right = channels[1];

    isStereo = true;
    samples[1] = samples[0];
    right.overload = left.overload; // of the same sizes, so nothing is allocated
    right.lows = left.lows;

    for (size_t stage = 0; stage < left.filters.size(); ++stage)
        right.filters[stage].copyStateFrom (left.filters[stage]);
}

void FilterPath::add (const OscillatorSignal& signal, const TickRamp& leftGain, const TickRamp& rightGain, TickSpan span) noexcept
{
    use();
    isHeard = true;

    // Splits before anything is added. Afterwards, the copied right side would already hold this
    // signal at the left gain. The path then stays stereo until reset(), even if the gains meet
    // again.
    if (! isStereo && (signal.hasSide || leftGain != rightGain))
        becomeStereo();

    addWithRamp (samples[0].data(), signal.mid.data(), leftGain, span);

    if (isStereo)
        addWithRamp (samples[1].data(), signal.mid.data(), rightGain, span);

    if (signal.hasSide)
    {
        // Left is mid + side, right is mid - side: 0.5 and 0.2 give 0.7 and 0.3 at unit gains.
        addWithRamp (samples[0].data(), signal.side.data(), leftGain, span);
        addWithRamp (samples[1].data(), signal.side.data(), { -rightGain.from, -rightGain.to }, span);
    }
}

void FilterPath::condition (const TickRamp& overload, TickSpan span, RumbleFilterBank& rumbleFilters) noexcept
{
    constexpr float asymmetry = 0.15f;

    for (size_t side = 0; side < getNumChannels(); ++side)
    {
        channels[side].overload.process (samples[side].data(), span, overload, { asymmetry * overload.from, asymmetry * overload.to });
        rumbleFilters.add (channels[side].lows, samples[side]);
    }
}

void FilterPath::foldToMono (int numSamples) noexcept
{
    // A mono path adds the left side to itself, so 0.3 becomes 0.6, just as two equal sides would.
    const auto& other = samples[isStereo ? 1 : 0];

    for (size_t i = 0; i < (size_t) numSamples; ++i)
        samples[0][i] += other[i];

    isFolded = true;
}

void FilterPath::filter (size_t stage, const SynthFilterGlide& glide, TickSpan span, LadderBank& ladders) noexcept
{
    for (size_t side = 0; side < getNumChannels(); ++side)
        channels[side].filters[stage].process (samples[side].data(), span, glide, ladders);
}

} // namespace halcyne
