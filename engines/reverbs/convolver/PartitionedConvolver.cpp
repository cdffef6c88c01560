// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/PartitionedConvolver.h"

#include "dsp/RealFft.h"

namespace halcyne
{

namespace
{
// Cuts a response into stages of partitions of 256, 2048 and 16384 samples and convolves them with
// the input as spectra. Once 256 samples are in, the convolver's tick hands them to each stage,
// which adds its part to a shared output. A stage gathers such chunks into a block, spreads the
// transforms and products for it over the ticks until the next block is full, and plays the result
// while it works on that one. Both channels share one set of work buffers, so the steps for a
// block have to run in order.
constexpr std::array blockOrders { 8, 11, 14 };
// The first stage has to begin at sample 0. If the smallest block had 512 samples, firstSampleFor
// would give 512, and no stage would play what comes before.
static_assert (1 << blockOrders[0] == PartitionedConvolver::latency);

/** A block takes its own length to arrive and, but for one tick, as long again to be worked on. The latency pays for
    another tick. */
constexpr int firstSampleFor (int blockOrder)
{
    // For a block of B samples this is B + (B - 256) - 256: 0 for 256, 3584 for 2048 and 32256 for
    // 16384.
    return 2 * ((1 << blockOrder) - PartitionedConvolver::latency);
}

/** Bins with their real and imaginary parts apart, so that a register's worth is multiplied at a time. */
class Spectrum
{
public:
    // Rounds up to whole registers: 257 bins in registers of 4 floats take 65. The spare floats
    // stay zero, as read fills no more than the bins.
    explicit Spectrum (size_t numBins) : real ((numBins + width - 1) / width), imaginary (real.size()) { clear(); }

    void clear() noexcept
    {
        for (auto* parts : { &real, &imaginary })
            juce::FloatVectorOperations::clear (floatsOf (*parts), parts->size() * width);
    }

    void read (const std::vector<Bin>& bins) noexcept
    {
        float *re = floatsOf (real), *im = floatsOf (imaginary);

        for (const auto& bin : bins)
        {
            *re++ = bin.real();
            *im++ = bin.imag();
        }
    }

    void write (std::vector<Bin>& bins) noexcept
    {
        const float *re = floatsOf (real), *im = floatsOf (imaginary);

        for (auto& bin : bins)
            bin = { *re++, *im++ };
    }

    // Adds to what is there, so the sum has to be cleared before a side's first partition.
    void addProduct (const Spectrum& a, const Spectrum& b) noexcept
    {
        const Register *aRe = a.real.data(), *aIm = a.imaginary.data(), *bRe = b.real.data(), *bIm = b.imaginary.data();
        Register *re = real.data(), *im = imaginary.data();

        for (size_t i = 0, size = real.size(); i < size; ++i)
        {
            re[i] += aRe[i] * bRe[i] - aIm[i] * bIm[i];
            im[i] += aRe[i] * bIm[i] + aIm[i] * bRe[i];
        }
    }

private:
    using Register = juce::dsp::SIMDRegister<float>;
    static constexpr size_t width = Register::size();

    static float* floatsOf (std::vector<Register>& registers) noexcept { return reinterpret_cast<float*> (registers.data()); }

    std::vector<Register> real, imaginary;
};
} // namespace

/** The partitions of one size, by overlap-save. It counts the blocks since its reset, and takes older ones for silence. */
class PartitionedConvolver::Stage
{
public:
    Stage (const juce::AudioBuffer<float>& response, int blockOrder, int end) : blockSize (1 << blockOrder), fft (blockOrder + 1)
    {
        // The age goes up for silent partitions too, so that those kept still meet the right
        // input. One is left out only where both channels are silent.
        for (int start = firstSampleFor (blockOrder), age = 0; start < end; start += blockSize, ++age)
            if (const int length = std::min (blockSize, end - start); response.getMagnitude (start, length) > 0.0f)
                addPartition (response, start, length, age);

        for (auto& side : sides)
        {
            side.heard.resize ((size_t) (numInputBlocks * blockSize));
            side.results.resize ((size_t) (2 * blockSize));
            // Ages rise, so the last one tells how far back the input is needed. The empty sum
            // serves as a pattern that gives each entry its size.
            side.history.resize (ages.empty() ? 0 : (size_t) ages.back() + 1, sum);
        }
    }

    bool isSilent() const noexcept { return ages.empty(); }

    // Clears no buffer. With numBlocks at 0, transformInput and multiply pass over what was heard
    // before, and hasResult keeps an old result from playing. The ring positions may stay where
    // they are, and startBlock sets stepsDone before work runs again.
    void reset() noexcept
    {
        ticks = numBlocks = 0;
        hasResult = false;
    }

    /** Takes the next chunk in, does its share of the work, and adds to the output. */
    void tick (const Chunk& in, Chunk& out) noexcept
    {
        for (size_t channel = 0; channel < sides.size(); ++channel)
            std::ranges::copy (in[channel], inputBlock (sides[channel], 0) + ticks * latency);

        if (++ticks == ticksPerBlock)
            startBlock();

        if (numBlocks > 0)
            work();

        // A result is ready on the last tick of a block, hence the offset by one. With 8 ticks per
        // block, the tick that has ticks at 7 plays chunk 0, and the next, with ticks back at 0,
        // plays chunk 1.
        if (hasResult)
            for (size_t channel = 0; channel < sides.size(); ++channel)
                juce::FloatVectorOperations::add (
                    out[channel].data(), resultBlock (sides[channel], playing) + (ticks + 1) % ticksPerBlock * latency, latency);
    }

private:
    static constexpr int numInputBlocks = 3; // one fills while two are transformed

    struct Side
    {
        std::vector<Spectrum> partitions, history;
        std::vector<float> heard, results;
    };

    void addPartition (const juce::AudioBuffer<float>& response, int start, int length, int age)
    {
        ages.push_back (age);

        for (int channel = 0; auto& side : sides)
        {
            // The zeros in the second half keep the wrap-around of the product out of the half
            // that transformSum takes.
            std::fill (std::copy_n (response.getReadPointer (channel++, start), length, frame.begin()), frame.end(), 0.0f);
            fft.forward (frame.data(), bins.data());
            side.partitions.emplace_back (bins.size()).read (bins);
        }
    }

    /** Age 0 is the block that is filling. */
    float* inputBlock (Side& side, int age) const noexcept
    {
        return side.heard.data() + (filling + numInputBlocks - age) % numInputBlocks * blockSize;
    }

    float* resultBlock (Side& side, int index) const noexcept { return side.results.data() + index * blockSize; }

    void startBlock() noexcept
    {
        const auto historyLength = sides[0].history.size();
        ticks = stepsDone = 0;
        filling = (filling + 1) % numInputBlocks;
        newest = (newest + 1) % historyLength;
        // The cap is one above the history's length, so that numBlocks gets past 1, as
        // transformInput needs, even where the history holds a single block.
        numBlocks = std::min (numBlocks + 1, (int) historyLength + 1);
    }

    /** For each side in turn: a transform, a product for each partition, and the transform back. */
    void work() noexcept
    {
        const int stepsPerSide = (int) ages.size() + 2;

        // Rounds down, yet comes to all steps on the last tick. Three partitions make 10 steps,
        // and over 8 ticks the total due runs 1, 2, 3, 5, 6, 7, 8, 10.
        for (const int due = 2 * stepsPerSide * (ticks + 1) / ticksPerBlock; stepsDone < due; ++stepsDone)
        {
            auto& side = sides[(size_t) (stepsDone / stepsPerSide)];

            if (const int step = stepsDone % stepsPerSide; step == 0)
                transformInput (side);
            else if (step < stepsPerSide - 1)
                multiply (side, (size_t) step - 1);
            else
                transformSum (side);
        }

        if (ticks == ticksPerBlock - 1)
        {
            // The old result played its last chunk on the tick before, so the two can change
            // places now.
            playing = 1 - playing;
            hasResult = true;
        }
    }

    void transformInput (Side& side) noexcept
    {
        // In the first block after a reset, the block before it still holds older input, so
        // silence takes its place.
        if (numBlocks > 1)
            std::copy_n (inputBlock (side, 2), blockSize, frame.data());
        else
            std::fill_n (frame.data(), blockSize, 0.0f);

        std::copy_n (inputBlock (side, 1), blockSize, frame.data() + blockSize);
        fft.forward (frame.data(), bins.data());
        side.history[newest].read (bins);
        sum.clear();
    }

    void multiply (Side& side, size_t partition) noexcept
    {
        const auto length = side.history.size();

        // Entries of this age or older date from before the reset until enough blocks have come
        // in. At numBlocks 1 only age 0 counts.
        if (const int age = ages[partition]; age < numBlocks)
            sum.addProduct (side.history[(newest + length - (size_t) age) % length], side.partitions[partition]);
    }

    void transformSum (Side& side) noexcept
    {
        sum.write (bins);
        fft.inverse (bins.data(), frame.data());
        // The first half of the frame is spoilt by the wrap-around of the circular convolution.
        // The result goes to the block that isn't playing.
        std::copy_n (frame.data() + blockSize, blockSize, resultBlock (side, 1 - playing));
    }

    // The order of these members matters: the block size sets the ticks, and the transform sets
    // the sizes of the buffers after it.
    const int blockSize, ticksPerBlock = blockSize / latency;
    RealFft fft;
    std::vector<float> frame = std::vector<float> ((size_t) fft.getSize());
    std::vector<Bin> bins = std::vector<Bin> ((size_t) fft.getNumBins());
    Spectrum sum { bins.size() };

    std::vector<int> ages; // in blocks, of the input that each partition meets
    std::array<Side, 2> sides;

    int ticks = 0, stepsDone = 0, numBlocks = 0;
    int filling = 0, playing = 0;
    size_t newest = 0;
    bool hasResult = false;
};

//==============================================================================
PartitionedConvolver::PartitionedConvolver (const juce::AudioBuffer<float>& response)
{
    const int length = response.getNumSamples();

    // A response of 10000 samples gets two stages, for 0 to 3584 and 3584 to 10000. The second has
    // four partitions, the last with 272 samples.
    for (size_t i = 0; i < blockOrders.size() && firstSampleFor (blockOrders[i]) < length; ++i)
    {
        const int end = i + 1 < blockOrders.size() ? std::min (length, firstSampleFor (blockOrders[i + 1])) : length;

        // A silent stage has to be left out: its history is empty, and startBlock takes a
        // remainder by the history's length.
        if (auto stage = std::make_unique<Stage> (response, blockOrders[i], end); ! stage->isSilent())
            stages.push_back (std::move (stage));
    }
}

// Stands here because deleting a Stage needs its full definition.
PartitionedConvolver::~PartitionedConvolver() = default;

void PartitionedConvolver::reset() noexcept
{
    position = 0;
    // The input needs no clearing, since process overwrites all of it before the next tick.
    output = {};

    for (auto& stage : stages)
        stage->reset();
}

void PartitionedConvolver::tick() noexcept
{
    position = 0;
    output = {};

    for (auto& stage : stages)
        stage->tick (input, output);
}

} // namespace halcyne
