// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/HarmonicAnalysis.h"

#include "dsp/SampleMath.h"
#include "dsp/SpectrumMath.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <bit>

namespace halcyne
{

namespace
{
// Turns a sound into single-cycle frames and estimates its pitch. For each channel, resynthesise()
// measures the harmonics of a known note in overlapping windows, averages them over neighbouring
// frames and builds a cycle from each set of amplitudes with phases of its own.
// analyseHarmonicFrames() then scales both channels together. estimateFundamentalHz() is a
// separate way in that needs no note and shares only the Spectrometer and the peak search.
constexpr int windowOrder = 12, windowSize = 1 << windowOrder;
constexpr int maxFrames = 1024, maxHarmonics = waveFrameSize / 2 - 1;
constexpr double shortestHopSeconds = 0.006;

/** The amplitudes of one frame's harmonics; [0] is not used. Their phases are made anew, so they aren't kept. */
using Harmonics = std::array<float, waveFrameSize / 2 + 1>;

/** The magnitudes of Hann-windowed stretches of a sound. */
class Spectrometer
{
public:
    explicit Spectrometer (int order) : fft (order), bins ((size_t) fft.getNumBins()), magnitudes (bins.size()) {}

    /** A sine shows with its amplitude. */
    const std::vector<float>& measure (const float* samples)
    {
        fft.forwardWindowed (samples, bins.data());
        spectrum::magnitudes (bins, magnitudes.data());
        // A sine of amplitude 1 leaves a quarter of the size in its bin, since half goes to the
        // negative frequency and a Hann window averages one half. For 4096 samples that is 1024,
        // which 4 / 4096 brings back to 1.
        juce::FloatVectorOperations::multiply (magnitudes.data(), 4.0f / (float) fft.getSize(), magnitudes.size());
        // The next call overwrites this vector, so a caller must be done with it by then.
        return magnitudes;
    }

private:
    // The order of these fields matters: the bins take their number from the transform, and the
    // magnitudes theirs from the bins.
    RealFft fft;
    std::vector<Bin> bins;
    std::vector<float> magnitudes;
};

/** The largest magnitude within two bins, leaving out the first and the last bin. */
float findPeakNear (const std::vector<float>& magnitudes, int bin)
{
    float peak = 0.0f;

    // A bin beyond the spectrum leaves the loop empty and the peak at 0.
    for (int i = std::max (bin - 2, 1); i <= std::min (bin + 2, (int) magnitudes.size() - 2); ++i)
        peak = std::max (peak, magnitudes[(size_t) i]);

    return peak;
}

// Multiplies the magnitudes at a bin and its multiples up to the fifth, so that a bin wins when
// its overtones are strong too. On a tie the lowest bin stays, and an empty range gives firstBin.
int findStrongestProduct (const std::vector<float>& magnitudes, int firstBin, int endBin)
{
    constexpr size_t numFactors = 5;
    int best = firstBin;
    double bestProduct = -1.0;

    for (int bin = firstBin; bin < endBin; ++bin)
    {
        // Five magnitudes of 1e-10 make 1e-50, which a float would round to 0.
        double product = 1.0;

        for (size_t m = 1; m <= numFactors && m * (size_t) bin + 1 < magnitudes.size(); ++m)
            product *= magnitudes[m * (size_t) bin];

        if (product > bestProduct)
            std::tie (best, bestProduct) = std::pair (bin, product);
    }

    return best;
}

/** The product favours even harmonics. Odd ones of the octave below give that away. */
bool hasOctaveBelow (const std::vector<float>& magnitudes, int bin)
{
    const auto peak = [&] (int centre) { return findPeakNear (magnitudes, centre); };
    const int half = bin / 2;
    const float own = peak (bin) + peak (2 * bin) + peak (3 * bin);
    // For bin 200 this compares bins 100, 300 and 500 with 200, 400 and 600. Without the first
    // test, silence would pass as 0 >= 0.
    return own > 0.0f && peak (half) + peak (3 * half) + peak (5 * half) >= 0.3f * own;
}

std::vector<Harmonics> measureHarmonics (std::span<const float> samples, double sampleRate, double fundamental)
{
    const int span = (int) samples.size() - windowSize;
    // Windows start 6 ms apart, or further in a long sound to stay near maxFrames. One second at
    // 48 kHz gives a span of 43904, a hop of 288 and 153 frames. A span below 6 ms becomes the hop
    // itself, for a frame at either end, and a span of 0 gives one frame.
    const int hop = std::max (1, std::min (std::max ((int) std::lround (sampleRate * shortestHopSeconds), span / (maxFrames - 1)), span));
    const int numHarmonics = std::clamp ((int) (0.5 * sampleRate / fundamental), 1, maxHarmonics);

    Spectrometer spectrometer (windowOrder);
    // The division above rounds down and can yield a few frames too many, hence the limit. All
    // amplitudes start at 0, and those above numHarmonics stay there.
    std::vector<Harmonics> frames ((size_t) std::min (span / hop + 1, maxFrames));

    for (size_t f = 0; f < frames.size(); ++f)
    {
        const auto& magnitudes = spectrometer.measure (samples.data() + f * (size_t) hop);

        // At 48 kHz a bin is 11.7 Hz wide, so 440 Hz falls on bin 38 and is found between 36 and
        // 40, even when slightly out of tune.
        for (int h = 1; h <= numHarmonics; ++h)
            frames[f][(size_t) h] = findPeakNear (magnitudes, (int) std::lround (h * fundamental * windowSize / sampleRate));
    }

    return frames;
}

/** A frame's harmonics averaged with those of two frames on either side. What is silent stays so. */
Harmonics smoothAround (const std::vector<Harmonics>& frames, size_t frame)
{
    constexpr size_t reach = 2;

    if (frames.size() <= reach)
        return frames[frame];

    // At the ends the range is cut short and the mean is taken over what is left: frame 0 uses
    // frames 0 to 2.
    const size_t first = frame - std::min (frame, reach), end = std::min (frame + reach + 1, frames.size());
    Harmonics mean {};

    for (size_t f = first; f < end; ++f)
        juce::FloatVectorOperations::addWithMultiply (mean.data(), frames[f].data(), 1.0f / (float) (end - first), mean.size());

    for (size_t h = 0; h < mean.size(); ++h)
        mean[h] = frames[frame][h] > 1.0e-9f ? mean[h] : 0.0f;

    return mean;
}

/** Minimum phase by folding the real cepstrum (Oppenheim and Schafer), so that neighbouring frames never cancel. */
WaveFrame synthesiseMinimumPhaseFrame (RealFft& fft, const Harmonics& amplitudes)
{
    constexpr float floor = 1.0e-5f;
    constexpr int half = waveFrameSize / 2;
    Harmonics values;
    std::array<Bin, half + 1> bins;
    WaveFrame frame;

    // The floor keeps the logarithm finite. It touches only the phases, as the cycle is built from
    // the amplitudes themselves.
    juce::FloatVectorOperations::max (values.data(), amplitudes.data(), floor, values.size());
    spectrum::logarithms (values, 0.0f, values.data());
    std::ranges::copy (values, bins.begin());
    fft.inverse (bins.data(), frame.data());

    // Doubling the first half and clearing the second, with samples 0 and half left alone, makes
    // the next transform's imaginary part the minimum phase.
    juce::FloatVectorOperations::multiply (frame.data() + 1, 2.0f, half - 1);
    std::fill (frame.begin() + half + 1, frame.end(), 0.0f);
    fft.forward (frame.data(), bins.data());

    std::ranges::transform (bins, values.begin(), [] (Bin bin) { return bin.imag(); });
    spectrum::fromPolar (amplitudes.data(), values.data(), bins);
    fft.inverse (bins.data(), frame.data());
    return frame;
}

WaveFrames resynthesise (std::span<const float> samples, double sampleRate, int note)
{
    // All frames are measured before any is built, because smoothing looks two frames ahead.
    const auto harmonics = measureHarmonics (samples, sampleRate, juce::MidiMessage::getMidiNoteInHertz (note));
    RealFft fft (waveFrameOrder);
    WaveFrames frames (harmonics.size());

    for (size_t f = 0; f < frames.size(); ++f)
        frames[f] = synthesiseMinimumPhaseFrame (fft, smoothAround (harmonics, f));

    return frames;
}

/** One gain for all, which keeps the sound's loudness contour and balance. */
void normalise (HarmonicAnalysis& analysis)
{
    float peak = 0.0f;

    for (const auto* channel : { &analysis.framesLeft, &analysis.framesRight })
        for (const auto& frame : *channel)
            peak = std::max (peak, findPeak (frame));

    // Near silence is left as it is, which also avoids dividing by 0.
    if (peak > 1.0e-9f)
        for (auto* channel : { &analysis.framesLeft, &analysis.framesRight })
            for (auto& frame : *channel)
                juce::FloatVectorOperations::multiply (frame.data(), 1.0f / peak, frame.size());
}
} // namespace

float findPeak (const WaveFrame& frame)
{
    return samples::peakOf (frame.data(), (int) frame.size());
}

double estimateFundamentalHz (std::span<const float> samples, double sampleRate)
{
    constexpr size_t shortest = 2048, longest = 32768;
    constexpr double lowestHz = 60.0, highestHz = 1000.0;

    // Written this way round, the test turns away a NaN rate too.
    if (samples.size() < shortest || ! (sampleRate > 0.0))
        return 0.0;

    const size_t size = std::min (longest, std::bit_floor (samples.size()));
    const double binsPerHz = (double) size / sampleRate;
    const int firstBin = std::max (1, (int) (lowestHz * binsPerHz));

    Spectrometer spectrometer (std::countr_zero (size));
    // Starts a third of the way in, or earlier where the window would run past the end: with 40000
    // samples at 7232 instead of 13333.
    const auto& magnitudes = spectrometer.measure (samples.data() + std::min (samples.size() / 3, samples.size() - size));
    int best = findStrongestProduct (magnitudes, firstBin, std::min ((int) size / 2, (int) std::ceil (highestHz * binsPerHz)));

    // Goes down two octaves at most, and not below the lowest bin allowed.
    for (int octaves = 0; octaves < 2 && best / 2 >= firstBin && hasOctaveBelow (magnitudes, best); ++octaves)
        best /= 2;

    return best / binsPerHz;
}

HarmonicAnalysis analyseHarmonicFrames (std::span<const float> left, std::span<const float> right, double sampleRate, int note)
{
    const size_t length = std::min (left.size(), right.size());

    if (length < windowSize || note < 0)
        return {};

    HarmonicAnalysis analysis;
    analysis.framesLeft = resynthesise (left.first (length), sampleRate, note);
    // Equal channels are analysed once and copied. Channels of different length count as
    // different, though only their common length is used.
    analysis.framesRight = std::ranges::equal (left, right) ? analysis.framesLeft : resynthesise (right.first (length), sampleRate, note);
    normalise (analysis);
    return analysis;
}

} // namespace halcyne
