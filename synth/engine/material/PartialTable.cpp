// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/PartialTable.h"

#include "dsp/RealFft.h"

#include <bitset>
#include <numeric>

namespace halcyne
{

namespace
{
// Order 12 means 4096 points, so it must change together with the table's frame length.
constexpr int frameOrder = 12, frameLength = PartialTable::frameLength, lastBin = frameLength / 2 - 1;
constexpr double highestShareOfRate = 0.45, lowestAir = 60.0;

/** Fills a table frame by frame. */
class PartialAnalysis
{
public:
    // Pitch, rate and number of partials must be in the table already. Then comes addFrame() for
    // each frame in order, and finish() once.
    explicit PartialAnalysis (PartialTable& tableToFill) : table (tableToFill)
    {
        juce::dsp::WindowingFunction<float>::fillWindowingTables (
            window.data(), window.size(), juce::dsp::WindowingFunction<float>::hann, false);
        layOutBands();
    }

    void addFrame (const float* samples)
    {
        juce::FloatVectorOperations::multiply (frame.data(), samples, window.data(), frameLength);
        fft.forward (frame.data(), bins.data());
        std::ranges::transform (bins, magnitudes.begin(), [] (Bin bin) { return std::sqrt (std::norm (bin)); });
        isHarmonic.reset();

        // Partials first: each marks the bins that it fills, and addAir() counts only the unmarked
        // ones.
        for (int partial = 0; partial < table.numPartials; ++partial)
            addPartial (partial);

        addAir();
    }

    void finish()
    {
        // One factor for partials and air keeps their balance; the floor avoids a division by zero
        // on silence.
        const float scale = 1.0f / std::max ({ 1.0e-9f, std::ranges::max (table.amplitudes), std::ranges::max (table.bandLevels) });

        for (auto& amplitude : table.amplitudes)
            amplitude *= scale;

        for (size_t i = 0; i < table.bandLevels.size(); ++i)
            table.bandActive[i % PartialTable::numAirBands] |= (table.bandLevels[i] *= scale) > 1.0e-5f;

        for (size_t i = 0; i < (size_t) table.numPartials; ++i)
        {
            const auto harmonic = (double) i + 1.0;
            // The mean over the frames, weighted by amplitude, so that quiet frames hardly count;
            // a silent partial takes its harmonic number. Within 0.45 neighbours cannot cross: the
            // third ends at 3.45, the fourth begins at 3.55.
            const double measured = amplitudeSums[i] > 1.0e-9 ? ratioSums[i] / amplitudeSums[i] : harmonic;
            table.ratios.push_back ((float) std::clamp (measured, harmonic - 0.45, harmonic + 0.45));
        }

        findStartFrame();
    }

private:
    void layOutBands()
    {
        const double top = highestShareOfRate * table.sampleRate;
        // Equal ratios from 60 Hz to the top: at a rate of 44100 Hz that is 19845 Hz, and each
        // band ends at 1.44 times its start.
        const double width = std::pow (top / lowestAir, 1.0 / PartialTable::numAirBands);

        for (size_t band = 0; band < PartialTable::numAirBands; ++band)
        {
            const double centre = lowestAir * std::pow (width, (double) band + 0.5);
            table.bandCentres[band] = (float) centre;
            // Whole octaves above the pitch: 1000 Hz over 220 Hz is 2.18, so 2. Centres below the
            // pitch count as 0.
            table.bandOctaves[band] = (int) std::min (std::log2 (std::max (centre / table.pitch, 1.0)), numPartialBands - 1.0);
        }

        // Bins outside the range keep their -1. Rounding just below the top could give band 16,
        // hence the limit.
        for (size_t bin = 1; bin <= lastBin; ++bin)
            if (const double frequency = (double) bin * table.sampleRate / frameLength; frequency >= lowestAir && frequency < top)
                bandOfBin[bin] = std::min ((int) (std::log (frequency / lowestAir) / std::log (width)), PartialTable::numAirBands - 1);
    }

    void addPartial (int partial)
    {
        // 220 Hz at a rate of 44100 Hz is 20.43 bins, so partial 2, the third harmonic, is sought
        // from bin 61. Bins stay within 1 to 2047 so that both neighbours exist.
        const double binsPerHarmonic = table.pitch * frameLength / table.sampleRate;
        const auto inside = [] (long bin) { return (size_t) std::clamp (bin, 1L, (long) lastBin); };
        auto peak = inside (std::lround ((partial + 1) * binsPerHarmonic));

        // The offsets count from the moved peak, so it can end three bins away: one up, then two.
        for (long offset = -2; offset <= 2; ++offset) // climbs: each try starts from the best so far
            if (const auto bin = inside ((long) peak + offset); magnitudes[bin] > magnitudes[peak])
                peak = bin;

        // The top of the parabola through the peak and its neighbours.
        const float below = magnitudes[peak - 1], above = magnitudes[peak + 1];
        // With 0.4, 1 and 0.6 the curvature is -1, the offset 0.1 and the amplitude 1.005. A flat
        // top keeps the bin's own magnitude.
        const float curvature = below - 2.0f * magnitudes[peak] + above;
        const float offset = std::abs (curvature) > 1.0e-9f ? std::clamp (0.5f * (below - above) / curvature, -0.5f, 0.5f) : 0.0f;
        const float amplitude = std::max (0.0f, magnitudes[peak] - 0.25f * (below - above) * offset);

        table.amplitudes.push_back (amplitude);
        table.phases.push_back (std::arg (bins[peak]));

        // The parabola would miss the frequency by up to a twentieth of a bin. This is exact under a Hann window.
        const double place =
            (double) peak
            + std::clamp (2.0 * (above - below) / std::max (below + 2.0 * magnitudes[peak] + above, 1.0e-9), -0.5, 0.5);
        // The same three magnitudes give a place 0.133 bins above the peak.
        ratioSums[(size_t) partial] += amplitude * place / binsPerHarmonic;
        amplitudeSums[(size_t) partial] += amplitude;

        // A Hann window spreads a steady tone over two bins to each side, and the tone may lie
        // half a bin off the peak.
        for (long distance = -3; distance <= 3; ++distance)
            isHarmonic.set (inside ((long) peak + distance));
    }

    void addAir()
    {
        constexpr double windowBandwidth = 1.5; // of a Hann window, in bins
        std::array<double, PartialTable::numAirBands> energies {};

        for (size_t bin = 1; bin <= lastBin; ++bin)
            if (! isHarmonic[bin] && bandOfBin[bin] >= 0)
                energies[(size_t) bandOfBin[bin]] += std::norm (bins[bin]);

        // Under this window the noise energy summed over bins is 1.5 times too large: a sum of 6
        // becomes 4, and so a level of 2.
        for (const double energy : energies)
            table.bandLevels.push_back ((float) std::sqrt (energy / windowBandwidth));
    }

    void findStartFrame()
    {
        std::vector<float> sums;

        for (auto first = table.amplitudes.begin(); first != table.amplitudes.end(); first += table.numPartials)
            sums.push_back (std::accumulate (first, first + table.numPartials, 0.0f));

        // The loudest frame itself passes, so one is found even in silence. Sums of 0.2, 2 and 50
        // need 0.5 and start at frame 1.
        const float audible = 0.01f * std::ranges::max (sums);
        table.startFrame = (int) (std::ranges::find_if (sums, [=] (float sum) { return sum >= audible; }) - sums.begin());
    }

    PartialTable& table;
    RealFft fft { frameOrder };
    std::vector<float> window = std::vector<float> (frameLength), frame = window;
    std::vector<Bin> bins = std::vector<Bin> (lastBin + 2);
    std::vector<float> magnitudes = std::vector<float> (lastBin + 2);
    std::vector<int> bandOfBin = std::vector<int> (lastBin + 1, -1);
    std::bitset<lastBin + 1> isHarmonic;
    std::array<double, PartialTable::maxPartials> ratioSums {}, amplitudeSums {};
};
} // namespace

PartialTable::Pointer analysePartials (const std::vector<float>& samples,
                                       double sampleRate,
                                       double pitch,
                                       const juce::String& name,
                                       const std::function<bool()>& shouldStop)
{
    // The negation also turns away NaN, for which these comparisons are false.
    if (samples.size() < frameLength || ! (sampleRate > 0.0 && pitch > 0.0 && highestShareOfRate * sampleRate / pitch >= 1.0))
        return {};

    auto table = std::make_shared<PartialTable>();
    // A pitch of 220 Hz at a rate of 44100 Hz gets 90 partials; 110 Hz would have 180 and gets
    // 128.
    table->numPartials = (int) std::min (highestShareOfRate * sampleRate / pitch, (double) PartialTable::maxPartials);
    // Only whole frames count: 44100 samples make 40, and the last 68 are left out.
    table->numFrames = (int) ((samples.size() - frameLength) / PartialTable::hop) + 1;
    table->pitch = pitch;
    table->sampleRate = sampleRate;
    table->name = name;

    PartialAnalysis analysis (*table);

    for (size_t frame = 0; frame < (size_t) table->numFrames; ++frame)
    {
        if (shouldStop != nullptr && shouldStop())
            return {};

        analysis.addFrame (samples.data() + frame * PartialTable::hop);
    }

    analysis.finish();
    return table;
}

} // namespace halcyne
