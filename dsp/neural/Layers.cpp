// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/neural/Layers.h"

#define EIGEN_NO_DEBUG // its checks would keep unoptimised builds from playing in real time
#include <Eigen/Core>

namespace halcyne::nam
{

namespace
{
using Four = Eigen::Array4f;
using Values = Eigen::Map<Eigen::ArrayXf, Eigen::Aligned16>;
using ConstValues = Eigen::Map<const Eigen::ArrayXf, Eigen::Aligned16>;

// The logistic function 1 / (1 + exp (-x)), written as a tanh of half the argument so that it
// shares Eigen's vectorised tanh.
template <typename Expression>
auto sigmoidOf (const Expression& x) noexcept
{
    return 0.5f * (0.5f * x).tanh() + 0.5f;
}

/** Calls step (index) for each index, written out by the compiler so that small arrays can live in registers. */
template <int count, typename Step>
forcedinline void unrolled (Step&& step) noexcept
{
    [&]<int... indices> (std::integer_sequence<int, indices...>) { (step (indices), ...); }
    (std::make_integer_sequence<int, count>());
}
} // namespace

// Only the first value of each frame is written; the rest of the stride keeps what it held.
void Frames::readFrom (const float* samples, int numFrames) noexcept
{
    for (int i = 0; i < numFrames; ++i)
        *(*this)[i] = samples[i];
}

void Frames::writeTo (float* samples, int numFrames, float gain) const noexcept
{
    for (int i = 0; i < numFrames; ++i)
        samples[i] = gain * *(*this)[i];
}

void Frames::add (const Frames& other, int numFrames) noexcept
{
    // Counts whole strides, padding included, so the length is always a multiple of four.
    Values (values.data(), numFrames * stride) += ConstValues (other[0], numFrames * stride);
}

void Frames::multiply (const Frames& other, int numFrames) noexcept
{
    Values (values.data(), numFrames * stride) *= ConstValues (other[0], numFrames * stride);
}

//==============================================================================
void Activation::apply (float* values, int numValues) const noexcept
{
    // The map promises Eigen an address aligned to 16 bytes, so values has to start at a frame or
    // a register within one.
    Values x (values, numValues);

    switch (shape)
    {
        case Shape::tanh:
            x = x.tanh();
            return;

        case Shape::hardTanh:
            x = x.max (-1.0f).min (1.0f);
            return;

        case Shape::sigmoid:
            x = sigmoidOf (x);
            return;

        case Shape::rectifier:
            // A slope of 0 makes this the plain rectifier; with 0.01, an input of -2 becomes
            // -0.02.
            x = x.max (0.0f) + negativeSlope * x.min (0.0f);
            return;

        case Shape::swish:
            x *= sigmoidOf (x);
            return;

        case Shape::hardSwish:
            // Zero up to -3 and x itself from 3 on. In between, 1 becomes 1 * 4 / 6, about 0.67.
            x *= (x + 3.0f).max (0.0f).min (6.0f) * (1.0f / 6.0f);
            return;

        case Shape::softSign:
            x /= 1.0f + x.abs();
    }
}

void stepCells (Frames& gates, float* cells, float* outputs) noexcept
{
    const auto gate = [&] (int index) { return ConstValues (gates[index], gates.getStride()); };
    Values cell (cells, gates.getStride());

    // The cells have to move on first, because the outputs below are made from their new values.
    cell = sigmoidOf (gate (1)) * cell + sigmoidOf (gate (0)) * gate (2).tanh();
    Values (outputs, gates.getStride()) = sigmoidOf (gate (3)) * cell.tanh();
}

//==============================================================================
Convolution::Convolution (const Shape& newShape, WeightReader& reader) : shape (newShape)
{
    // In the file the tap varies fastest, but runTile() walks through the columns tap by tap and,
    // within a tap, input by input. The loops below reorder them: with 3 inputs, the weights of
    // tap 1 and input 2 go to column 1 * 3 + 2 = 5. Rows that only pad the stride stay zero.
    auto next = reader.take (shape.numOutputs * shape.numInputs * shape.numTaps).begin();
    weights = Frames (shape.numOutputs, shape.numTaps * shape.numInputs);
    bias = Frames (shape.numOutputs, 1);
    // One tap has a reach of 0, which leaves the ring empty.
    past = Frames (shape.numInputs, shape.getReach());
    settled = Frames (shape.numInputs, 1);

    for (int output = 0; output < shape.numOutputs; ++output)
        for (int input = 0; input < shape.numInputs; ++input)
            for (int tap = 0; tap < shape.numTaps; ++tap)
                weights[tap * shape.numInputs + input][output] = *next++;
}

void Convolution::readBias (WeightReader& reader)
{
    std::ranges::copy (reader.take (shape.numOutputs), bias[0]);
}

void Convolution::scaleOutput (int output, float gain, float offset) noexcept
{
    for (int i = 0; i < shape.numTaps * shape.numInputs; ++i)
        weights[i][output] *= gain;

    // The old bias comes before the gain, so it is scaled along with the weights; the offset comes
    // after it.
    bias[0][output] = gain * bias[0][output] + offset;
}

/** Time 0 is the chunk's first frame. */
forcedinline const float* Convolution::frameAt (const Frames& input, int time) const noexcept
{
    if (time >= 0)
        return input[time];

    // Further back than anything since the last reset lies the settled frame, which stands for
    // endless silence.
    if (-time > numRemembered)
        return settled[0];

    // pastEnd is where the next frame will go, so time -1 is the one just before it. With a reach
    // of 4 and pastEnd at 1, time -2 gives index -1, which wraps to 3.
    const int index = pastEnd + time;
    return past[index < 0 ? index + shape.getReach() : index];
}

void Convolution::remember (const Frames& input, int numFrames) noexcept
{
    const int reach = shape.getReach();

    // Only the last frames within reach can matter later: of 64 frames with a reach of 10, copying
    // starts at 54. It takes two turns if the ring wraps. With a reach of 0 the loop never runs,
    // so the remainder by reach is never taken.
    for (int frame = std::max (0, numFrames - reach); frame < numFrames;)
    {
        const int count = std::min (numFrames - frame, reach - pastEnd);
        std::copy_n (input[frame], count * input.getStride(), past[pastEnd]);
        pastEnd = (pastEnd + count) % reach;
        frame += count;
    }

    numRemembered = std::min (numRemembered + numFrames, reach);
}

/** Some outputs of some frames, summed in registers. A general matrix product would spend longer on packing such small
    matrices than on multiplying them, and would round differently at every block size. */
template <int numRegisters, int numFrames>
[[gnu::flatten]] void
Convolution::runTile (const Frames& input, Frames& output, int firstOutput, int firstFrame, bool isAdding) const noexcept
{
    // Each sum holds four neighbouring outputs of one frame. The tiles that run() picks need at
    // most eight such sums.
    Four sums[numFrames][numRegisters];
    const auto forEachSum = [&] (auto&& step) {
        unrolled<numFrames * numRegisters> ([&] (int i) { step (i / numRegisters, i % numRegisters); });
    };
    const auto outputOf = [&] (int f, int r) { return Four::MapAligned (output[firstFrame + f] + firstOutput + 4 * r); };

    // The bias is part of the sum when adding too, so addTo() adds it to what the output already
    // holds.
    forEachSum ([&] (int f, int r) { sums[f][r] = Four::MapAligned (bias[0] + firstOutput + 4 * r); });

    if (isAdding)
        forEachSum ([&] (int f, int r) { sums[f][r] += outputOf (f, r); });

    const float* column = weights[0] + firstOutput;

    for (int tap = 0; tap < shape.numTaps; ++tap)
    {
        const float* from[numFrames];
        // Tap 0 is the oldest. With 2 taps and a dilation of 4, frame 0 takes tap 0 from time -4
        // and tap 1 from time 0.
        unrolled<numFrames> ([&] (int f) { from[f] = frameAt (input, firstFrame + f - (shape.numTaps - 1 - tap) * shape.dilation); });

        for (int i = 0; i < shape.numInputs; ++i, column += weights.getStride())
            forEachSum ([&] (int f, int r) { sums[f][r] += Four::MapAligned (column + 4 * r) * from[f][i]; });
    }

    forEachSum ([&] (int f, int r) { outputOf (f, r) = sums[f][r]; });
}

template <int numRegisters, int framesAtOnce>
void Convolution::runRows (const Frames& input, Frames& output, int firstOutput, int numFrames, bool isAdding) const noexcept
{
    int frame = 0;

    for (; frame + framesAtOnce <= numFrames; frame += framesAtOnce)
        runTile<numRegisters, framesAtOnce> (input, output, firstOutput, frame, isAdding);

    // The frames left over go one by one, through the same additions in the same order as in a
    // larger tile.
    for (; frame < numFrames; ++frame)
        runTile<numRegisters, 1> (input, output, firstOutput, frame, isAdding);
}

void Convolution::run (const Frames& input, Frames& output, int numFrames, bool isAdding) noexcept
{
    // Only the first call ever gets here, and reset() doesn't undo it, so that call has to carry
    // the network's answer to silence, as prewarming does. It comes before the tiles because they
    // already look up this frame.
    if (! std::exchange (hasSettled, true))
        std::copy_n (input[0], input.getStride(), settled[0]);

    // The stride is a multiple of four, so the three loops cover it exactly: 28 rows are 16, 8 and
    // 4. The input must not be the output as well, since later rows read it again.
    const int numRows = weights.getStride();
    int row = 0;

    for (; row + 16 <= numRows; row += 16)
        runRows<4, 2> (input, output, row, numFrames, isAdding);

    for (; row + 8 <= numRows; row += 8)
        runRows<2, 4> (input, output, row, numFrames, isAdding);

    for (; row < numRows; row += 4)
        runRows<1, 4> (input, output, row, numFrames, isAdding);

    // Last, because the tiles take the ring to end just before this chunk.
    remember (input, numFrames);
}

} // namespace halcyne::nam
