// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/MipPick.h"

#include <array>
#include <memory>
#include <span>
#include <vector>

namespace halcyne
{

inline constexpr int waveFrameOrder = 11, waveFrameSize = 1 << waveFrameOrder;

/** Single cycles, one after the other. */
using WaveFrame = std::array<float, waveFrameSize>;
using WaveFrames = std::vector<WaveFrame>;

/** A wavetable ready to play: each frame at 24 band limits, half an octave apart. It never changes once it is shared. */
class MipSet
{
public:
    static constexpr int numLevels = 24;
    static constexpr size_t valuesPerFrame = (size_t) numLevels * waveFrameSize;

    /** With values that are yet to be written. */
    MipSet (int numFrames, int numChannels);

    /** From at least one frame. The right channel has as many frames, or none. */
    MipSet (const WaveFrames& left, const WaveFrames& right);

    /** The highest harmonic that a level keeps. */
    static int getBandLimit (int level) noexcept;

    bool isStereo() const noexcept { return numChannels > 1; }
    size_t getNumBytes() const noexcept { return getValues().size_bytes(); }

    /** Frame after frame, and within a frame level after level. A set of one channel has it on both sides. */
    const float* left() const noexcept { return values.get(); }
    const float* right() const noexcept { return left() + (isStereo() ? getValuesPerChannel() : 0); }

    /** The left channel, then the right one if there is one. */
    std::span<float> getValues() noexcept { return { values.get(), (size_t) numChannels * getValuesPerChannel() }; }
    std::span<const float> getValues() const noexcept { return { values.get(), (size_t) numChannels * getValuesPerChannel() }; }

    const int numFrames, numChannels;

private:
    size_t getValuesPerChannel() const noexcept { return (size_t) numFrames * valuesPerFrame; }

    const std::unique_ptr<float[]> values;
};

inline MipPick pickWaveTableMipLevels (float hz) noexcept
{
    return MipPick::forFrequency (hz, 2.0f, MipSet::numLevels);
}

/** One channel of a set at one position and pitch. Make it once for a run of samples. */
class WaveTableReader
{
public:
    /** The position runs from 0, the first frame, to 1, the last. */
    WaveTableReader (const float* levels, int numFrames, float position, const MipPick& pick) noexcept : levelBlend (pick.blend)
    {
        const float place = position > 0.0f ? std::min (position, 1.0f) * (float) (numFrames - 1) : 0.0f;
        const int frame = (int) place;
        frameBlend = place - (float) frame;

        const auto find = [levels] (int f, int level) {
            return levels + (size_t) f * MipSet::valuesPerFrame + (size_t) level * waveFrameSize;
        };
        const int nextFrame = std::min (frame + 1, numFrames - 1);
        cycles = { find (frame, pick.levelA), find (frame, pick.levelB), find (nextFrame, pick.levelA), find (nextFrame, pick.levelB) };
    }

    float operator() (CyclePhase phase) const noexcept
    {
        const CyclePlace place (phase, waveFrameSize);
        const float first = place.read (cycles[0], cycles[1], levelBlend);
        return first + (place.read (cycles[2], cycles[3], levelBlend) - first) * frameBlend;
    }

private:
    std::array<const float*, 4> cycles;
    float levelBlend, frameBlend;
};

inline float sampleWaveTable (const float* levels, int numFrames, float position, double phase, const MipPick& pick) noexcept
{
    return WaveTableReader (levels, numFrames, position, pick) (phase);
}

inline void sampleWaveTableStereo (const MipSet& set, float position, double phase, const MipPick& pick, float& left, float& right) noexcept
{
    left = sampleWaveTable (set.left(), set.numFrames, position, phase, pick);
    right = set.isStereo() ? sampleWaveTable (set.right(), set.numFrames, position, phase, pick) : left;
}

} // namespace halcyne
