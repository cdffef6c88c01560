// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/WaveTableData.h"

#include "plugin/audio/AudioFiles.h"
#include "synth/sources/wavetables/HarmonicAnalysis.h"
#include "synth/sources/wavetables/NoteNames.h"

#include <numeric>

namespace halcyne
{

namespace
{
using Samples = std::vector<float>;

constexpr double tableRate = 44100.0;
// Limits both the frames of a table cut from cycles and how much of a file is read for it.
constexpr int maxReadyMadeFrames = 512;

// Rates within 1 Hz of the tables' rate count as equal. 4096 samples at 48000 Hz become 3763, and
// anything shorter than a frame is counted as a whole one.
juce::int64 getLengthAtTableRate (juce::int64 length, double rate)
{
    const auto converted = std::abs (rate - tableRate) > 1.0 ? std::llround ((double) length * tableRate / rate) : length;
    return std::max<juce::int64> (converted, waveFrameSize);
}

/** One channel, recorded at this rate, at the tables' rate and at least a frame long. */
Samples takeChannel (const juce::AudioBuffer<float>& audio, int channel, double rate)
{
    const float* input = audio.getReadPointer (channel);
    const int length = audio.getNumSamples();
    const double step = std::abs (rate - tableRate) > 1.0 ? rate / tableRate : 1.0;
    Samples output ((size_t) getLengthAtTableRate (length, rate));

    // Interpolates linearly between neighbouring samples. Where the input ends before the output
    // does, as with a sound shorter than a frame, the rest stays at 0.
    for (size_t i = 0; i < output.size() && (double) i * step < length; ++i)
    {
        const double place = (double) i * step;
        const int index = (int) place;
        output[i] = std::lerp (input[index], input[std::min (index + 1, length - 1)], (float) (place - index));
    }

    return output;
}

LoadedAudio readBeginning (const juce::File& file)
{
    juce::AudioFormatManager formats;
    formats.registerBasicFormats();
    const std::unique_ptr<juce::AudioFormatReader> reader (formats.createReaderFor (file));

    if (reader == nullptr)
        return {};

    // Enough is read to fill the table after conversion: 96000 Hz gives a factor of 3, so (3 * 512
    // + 1) * 2048 samples. The cap of 32 keeps a very high rate from asking for ever more and the
    // product within an int.
    const double oversampling = reader->sampleRate > tableRate ? std::min (std::ceil (reader->sampleRate / tableRate), 32.0) : 1.0;
    return readAudio (*reader, { .frames = ((int) oversampling * maxReadyMadeFrames + 1) * waveFrameSize });
}

float findMean (const float* frame)
{
    return (float) (std::accumulate (frame, frame + waveFrameSize, 0.0) / waveFrameSize);
}

/** The step from the end of one piece of sound to the start of the next, but for what their slopes explain. */
double findBend (const float* end, const float* next)
{
    return 1.5 * (next[0] - end[-1]) - 0.5 * (next[1] - end[-2]);
}

/** The level of a frame, without its offset. */
double findLevel (const float* frame)
{
    const float mean = findMean (frame);
    const auto power = [=] (double sum, float value) { return sum + juce::square ((double) (value - mean)); };
    return std::sqrt (std::accumulate (frame, frame + waveFrameSize, 0.0, power) / waveFrameSize);
}

/** How much a frame bends at each sample. Only noise bends about as much as it is loud. */
double findRoughness (const float* frame)
{
    double sum = 0.0;

    // The limits keep all four samples that findBend() reads within the frame.
    for (int i = 2; i + 1 < waveFrameSize; ++i)
        sum += juce::square (findBend (frame + i, frame + i));

    return std::sqrt (sum / waveFrameSize);
}

/** A recording goes on from frame to frame more smoothly than from a frame's end to its own start. Most cycles don't. */
bool consistsOfCycles (const Samples& sound)
{
    // With fewer frames nothing is judged and the sound passes as cycles. This is how a sound of
    // one frame or less becomes a single cycle.
    constexpr size_t fewestToJudge = 3;
    constexpr double silence = 1.0e-4, audibleShare = 0.01, noisyShare = 0.5;
    const size_t numFrames = sound.size() / waveFrameSize;
    int numSounding = 0, numRecorded = 0;

    for (size_t i = 0; i + 1 < numFrames && numFrames >= fewestToJudge; ++i)
    {
        const float* const frame = sound.data() + i * waveFrameSize;
        const float* const next = frame + waveFrameSize;
        const double level = findLevel (frame);
        // Compares the bend from the frame's end back to its own start with the bend into the next
        // frame. The share of the level keeps tiny differences from deciding.
        const bool goesOn = std::abs (findBend (next, frame)) > 2.0 * std::abs (findBend (next, next)) + audibleShare * level;

        numSounding += level > silence;
        // Noise doesn't go on smoothly anywhere, so its roughness has to give it away.
        numRecorded += level > silence && (goesOn || findRoughness (frame) > noisyShare * level);
    }

    // Silent frames have no vote and a tie means cycles. Of 9 sounding frames, 4 recorded ones
    // still pass (8 <= 9), but 5 don't.
    return 2 * numRecorded <= numSounding;
}

/** Each frame without its offset and at full level. */
WaveFrames cutIntoFrames (const Samples& sound)
{
    // Rounds down, so samples after the last whole frame are dropped.
    WaveFrames frames (std::min<size_t> (sound.size() / waveFrameSize, maxReadyMadeFrames));
    const float* next = sound.data();

    for (auto& frame : frames)
    {
        juce::FloatVectorOperations::add (frame.data(), next, -findMean (next), frame.size());
        next += waveFrameSize;

        // A frame that is practically silent stays so, rather than being divided by almost
        // nothing.
        if (const float peak = findPeak (frame); peak > 1.0e-6f)
            for (auto& sample : frame)
                sample /= peak;
    }

    return frames;
}

/** A name is trusted with the note, the sound with the octave. */
int chooseNote (const Samples& sound, const juce::String& fileName)
{
    const int named = parseNoteFromName (fileName);
    const double hz = estimateFundamentalHz (sound, tableRate);

    // Without a pitch in the sound, the name's own octave counts, and then middle C.
    if (! (hz > 0.0))
        return named >= 0 ? named : 60;

    const int heard = (int) std::lround (69.0 + 12.0 * std::log2 (hz / 440.0));
    // Keeps the named note within the octave and moves it as near as it gets to the heard one.
    // Named 69 and heard as 58, it becomes 9 + 12 * lround (49 / 12.0) = 57.
    return named >= 0 ? named % 12 + 12 * (int) std::lround ((heard - named % 12) / 12.0) : heard;
}

float findDistance (const WaveFrame& a, const WaveFrame& b)
{
    WaveFrame difference;
    juce::FloatVectorOperations::subtract (difference.data(), a.data(), b.data(), a.size());
    return findPeak (difference);
}

/** How far the last frame is from the first, compared with their level and with the usual step between frames. */
struct LoopSeam
{
    // Gathered over both channels: the largest seam and peak, but the smallest usual step. That
    // one starts at the highest float so that the first channel replaces it.
    float seam = 0.0f, peak = 0.0f, usualStep = std::numeric_limits<float>::max();

    void measure (const WaveFrames& frames)
    {
        if (frames.empty())
            return;

        std::vector<float> steps;

        // Takes samples of the steps in a long table: with 512 frames every 15th, which makes 35.
        for (size_t f = 0; f + 1 < frames.size(); f += std::max<size_t> (1, (frames.size() - 1) / 32))
            steps.push_back (findDistance (frames[f], frames[f + 1]));

        std::ranges::sort (steps);
        seam = std::max (seam, findDistance (frames.front(), frames.back()));
        peak = std::max ({ peak, findPeak (frames.front()), findPeak (frames.back()) });
        // The median, so that a few sudden changes don't count as usual. It needs at least two
        // frames, which healLoopSeam() makes sure of.
        usualStep = std::min (usualStep, steps[steps.size() / 2]);
    }
};

void crossfadeTailToFirst (WaveFrames& frames, size_t count)
{
    for (size_t i = 0; i < count && ! frames.empty(); ++i)
    {
        // The weight rises up to 1, so the last frame ends up equal to the first. With a count of
        // 4 the weights are 0.25, 0.5, 0.75 and 1. An empty right channel is left alone.
        auto& frame = frames[frames.size() - count + i];

        for (size_t n = 0; n < frame.size(); ++n)
            frame[n] = std::lerp (frame[n], frames.front()[n], (float) (i + 1) / (float) count);
    }
}

void healLoopSeam (WaveTableData& data)
{
    // At least 8 frames make a quarter of the table at least 2, which the lower bound of the clamp
    // below requires.
    constexpr int fewestFrames = 8, mostBlended = 16;
    constexpr float audibleShare = 0.005f;

    if (data.getNumFrames() < fewestFrames)
        return;

    LoopSeam loop;
    loop.measure (data.framesLeft);
    loop.measure (data.framesRight);

    // Also ends here for a silent table, where both sides are 0.
    if (loop.seam <= audibleShare * loop.peak)
        return;

    // Spreads the seam over so many frames that each step is about as large as usual: a seam of
    // 0.75 with a usual step of 0.125 takes 6. At most 16 frames, or a quarter of the table, are
    // changed.
    const int numSteps = (int) std::ceil (loop.seam / std::max ({ loop.seam / mostBlended, loop.usualStep, 1.0e-9f }));
    const auto count = (size_t) std::clamp (numSteps, 2, std::min (data.getNumFrames() / 4, mostBlended));
    crossfadeTailToFirst (data.framesLeft, count);
    crossfadeTailToFirst (data.framesRight, count);
}
} // namespace

bool WaveTableData::loadFromFile (const juce::File& file)
{
    return loadFromAudio (readBeginning (file), file.getFileName());
}

bool WaveTableData::canBeMadeOf (const LoadedAudio& loaded)
{
    constexpr double ampleSeconds = 0.25;
    // More than a quarter of a second is accepted without a trial, which is what keeps long sounds
    // quick. Shorter ones are loaded in full to find out.
    return loaded.audio.getNumSamples() > ampleSeconds * loaded.sampleRate || WaveTableData().loadFromAudio (loaded, {});
}

bool WaveTableData::loadFromAudio (const LoadedAudio& loaded, const juce::String& fileName)
{
    *this = {};

    if (! loaded.ok() || loaded.audio.getNumSamples() == 0)
        return false;

    Samples left, right, mono;

    // Cycles have no rate: they are whole as they stand, whatever their file says. Only other sounds need converting.
    for (const double rate : { tableRate, loaded.sampleRate })
    {
        // Both channels are read, so the audio must have two, even where they are the same.
        left = takeChannel (loaded.audio, 0, rate);
        right = takeChannel (loaded.audio, 1, rate);
        mono.resize (left.size());
        std::ranges::transform (left, right, mono.begin(), [] (float l, float r) { return 0.5f * (l + r); });

        // Judges the length of the whole file, since the audio may be just its beginning.
        if (getLengthAtTableRate (loaded.framesInFile, rate) % waveFrameSize == 0 && consistsOfCycles (mono))
        {
            setFrames (cutIntoFrames (mono));
            return true;
        }
    }

    // The last pass of the loop used the file's own rate, so all three hold the sound converted to
    // the tables' rate here. The analysis depends on that order.
    auto analysis = analyseHarmonicFrames (left, right, tableRate, chooseNote (mono, fileName));
    setFrames (std::move (analysis.framesLeft), std::move (analysis.framesRight));
    return ! framesLeft.empty();
}

void WaveTableData::setFrames (WaveFrames left, WaveFrames right)
{
    framesLeft = std::move (left);
    // Compared with the left channel that has just been stored. A right channel of another length
    // is dropped, and the table then has one channel.
    framesRight = right.size() == framesLeft.size() ? std::move (right) : WaveFrames();
    healLoopSeam (*this);
}

} // namespace halcyne
