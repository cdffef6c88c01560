// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/neural/WeightReader.h"

namespace halcyne::nam
{

/** Networks work through a block in chunks of this many frames, which stay in the processor's nearest cache. */
constexpr int chunkLength = 64;

/** A frame is one value for each channel, filled up to whole registers. */
constexpr int strideFor (int numChannels) noexcept
{
    return (numChannels + 3) / 4 * 4;
}

/** Calls process (start, count) for each chunk of a block. */
template <typename Process>
void forEachChunk (int numFrames, Process&& process)
{
    for (int start = 0; start < numFrames; start += chunkLength)
        process (start, std::min (chunkLength, numFrames - start));
}

/** A signal of several channels for the length of one chunk. */
class Frames
{
public:
    explicit Frames (int numChannels = 1, int length = chunkLength)
        : stride (strideFor (numChannels)), values ((size_t) (stride * length))
    {
    }

    float* operator[] (int frame) noexcept { return values.data() + frame * stride; }
    const float* operator[] (int frame) const noexcept { return values.data() + frame * stride; }
    int getStride() const noexcept { return stride; }

    /** These are about the first channel. */
    void readFrom (const float* samples, int numFrames) noexcept;
    void writeTo (float* samples, int numFrames, float gain = 1.0f) const noexcept;

    /** The others have as many channels. */
    void add (const Frames&, int numFrames) noexcept;
    void multiply (const Frames&, int numFrames) noexcept;

private:
    int stride;
    std::vector<float> values;
};

/** The bend that follows a layer. */
struct Activation
{
    enum class Shape
    {
        tanh,
        hardTanh,
        sigmoid,
        rectifier,
        swish,
        hardSwish,
        softSign
    };

    /** The values are whole frames. */
    void apply (float* values, int numValues) const noexcept;
    void apply (Frames& frames, int numFrames) const noexcept { apply (frames[0], numFrames * frames.getStride()); }

    Shape shape = Shape::tanh;
    float negativeSlope = 0.0f; // of a rectifier
};

/** A causal convolution from some channels to others, whose taps lie a dilation apart. With one tap it is a matrix.

    Fed with silence, every signal in a network of these is constant. So the first frame that a convolution ever gets, which
    is the network's answer to silence, stands for all that lies before a reset: settling takes one frame, a reset no time.
*/
class Convolution
{
public:
    struct Shape
    {
        int numInputs = 1, numOutputs = 1, numTaps = 1, dilation = 1;

        int getReach() const noexcept { return (numTaps - 1) * dilation; }
    };

    Convolution() = default;

    /** Takes its weights by output, then input, then tap, the oldest tap first. */
    Convolution (const Shape&, WeightReader&);

    void readBias (WeightReader&);

    /** Folds a gain and an offset that follow one output into the weights. */
    void scaleOutput (int output, float gain, float offset) noexcept;

    void reset() noexcept { numRemembered = 0; }

    void process (const Frames& input, Frames& output, int numFrames) noexcept { run (input, output, numFrames, false); }
    void addTo (const Frames& input, Frames& output, int numFrames) noexcept { run (input, output, numFrames, true); }

private:
    void run (const Frames& input, Frames& output, int numFrames, bool isAdding) noexcept;
    const float* frameAt (const Frames& input, int time) const noexcept;
    void remember (const Frames& input, int numFrames) noexcept;

    template <int numRegisters, int numFrames>
    void runTile (const Frames& input, Frames& output, int firstOutput, int firstFrame, bool isAdding) const noexcept;

    template <int numRegisters, int framesAtOnce>
    void runRows (const Frames& input, Frames& output, int firstOutput, int numFrames, bool isAdding) const noexcept;

    Shape shape;
    Frames weights { 1, 0 }; // a frame of outputs for each tap and input
    Frames bias { 1, 0 };
    Frames past { 1, 0 }; // a ring of input frames
    Frames settled { 1, 0 };
    int pastEnd = 0, numRemembered = 0;
    bool hasSettled = false;
};

/** Moves the cells and outputs of an LSTM on by one step. Each of the three has its gates' stride: input, forget, cell and
    output gate are frames 0 to 3. */
void stepCells (Frames& gates, float* cells, float* outputs) noexcept;

} // namespace halcyne::nam
