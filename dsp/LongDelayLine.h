// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CubicDelayLine.h"

#include <array>
#include <concepts>
#include <span>
#include <type_traits>

namespace halcyne
{

/** A delay of up to many seconds that forgets in no time: clearing megabytes on the audio thread would be a dropout.

    It counts what has been written since its reset, and whatever is older reads as silence. As in CubicDelayLine, a
    delay of 0 is the sample written last; who reads before writing asks for one sample less.
*/
template <typename Sample>
class LongDelayLineOf
{
public:
    static constexpr bool isStereo = std::is_same_v<Sample, StereoSample>;

    // Half of a StereoSample is empty, which would double the memory.
    using Stored = std::conditional_t<isStereo, std::array<float, 2>, Sample>;

    static forcedinline Stored pack (Sample sample) noexcept
    {
        if constexpr (isStereo)
            return { leftOf (sample), rightOf (sample) };
        else
            return sample;
    }

    static forcedinline Sample unpack (const Stored& stored) noexcept
    {
        if constexpr (! isStereo)
            return stored;
        else
            return loadStereo (stored.data());
    }

    /** Makes room for delays up to this many samples, and silence. */
    void setMaximumDelay (int numSamples)
    {
        longest = std::max (numSamples, 1);
        length = longest + neighbours;
        buffer.resize ((size_t) (length + neighbours));
        position = 0;
        reset();
    }

    int getMaximumDelay() const noexcept { return longest; }

    /** Takes no time, however long the line is. */
    void reset() noexcept { numWritten = 0; }

    forcedinline void write (Sample sample) noexcept
    {
        position = position + 1 == length ? 0 : position + 1;
        numWritten += numWritten < length ? 1 : 0;
        buffer[(size_t) position] = pack (sample);

        if (position < neighbours)
            buffer[(size_t) (position + length)] = pack (sample);
    }

    /** The same as writing them one by one. */
    forcedinline void write (std::span<const Stored> samples) noexcept
    {
        const int count = (int) samples.size();

        if (position + 1 < neighbours || position + count >= length) [[unlikely]]
        {
            for (const auto& sample : samples)
                write (unpack (sample));

            return;
        }

        std::ranges::copy (samples, buffer.begin() + position + 1);
        position += count;
        numWritten = std::min (numWritten + count, length);
    }

    /** So many samples, from the one written so long ago to newer ones; null unless they are all there, side by side. */
    forcedinline const Stored* findStretch (int delay, int count) const noexcept
    {
        const bool isThere = delay < numWritten && delay >= count - 1;
        return isThere && indexOf (delay) + (size_t) count <= buffer.size() ? buffer.data() + indexOf (delay) : nullptr;
    }

    /** The sample written so long ago, from 0 to the maximum delay. */
    forcedinline Sample at (int delay) const noexcept { return sampleOrSilence (std::clamp (delay, 0, longest)); }

    /** Reads between the samples on a smooth curve, from 1 to the maximum delay. A delay that moves beyond some 100,000
        samples should be a double: there a float has too few places left for the fraction. */
    template <std::floating_point Delay>
    forcedinline Sample read (Delay delay) const noexcept
    {
        delay = std::clamp (delay, (Delay) 1, (Delay) longest);
        const int whole = (int) delay;
        const auto t = (float) (delay - (Delay) whole);

        if (whole + 2 >= numWritten) [[unlikely]]
            return readNearSilence (whole, t);

        const Stored* from = buffer.data() + indexOf (whole + 2);
        return interpolateCubic (unpack (from[3]), unpack (from[2]), unpack (from[1]), unpack (from[0]), t);
    }

private:
    static constexpr int neighbours = 3;

    forcedinline size_t indexOf (int delay) const noexcept
    {
        const int index = position - delay;
        return (size_t) (index < 0 ? index + length : index);
    }

    forcedinline Sample sampleOrSilence (int delay) const noexcept
    {
        return delay < numWritten ? unpack (buffer[indexOf (delay)]) : Sample {};
    }

    Sample readNearSilence (int whole, float t) const noexcept
    {
        return interpolateCubic (
            sampleOrSilence (whole - 1), sampleOrSilence (whole), sampleOrSilence (whole + 1), sampleOrSilence (whole + 2), t);
    }

    // The buffer's start follows once more at its end, so that neighbours are never apart.
    int longest = 1, length = longest + neighbours;
    std::vector<Stored> buffer = std::vector<Stored> ((size_t) (length + neighbours));
    int position = 0;
    int numWritten = 0;
};

/** One channel, or two that are read at the same place. */
using LongDelayLine = LongDelayLineOf<float>;
using LongStereoDelayLine = LongDelayLineOf<StereoSample>;

} // namespace halcyne
