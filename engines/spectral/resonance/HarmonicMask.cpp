// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/HarmonicMask.h"

#include "dsp/pitch/Pitches.h"

namespace halcyne
{

namespace
{
// Turns voices and a harmonic series into a weight for each bin. update decides whether a rebuild
// is due, addSeries notes where partials fall, and findBins turns these places into weights and
// nearest partials. Between rebuilds the last mask stays in use.
constexpr float highestPartial = 20000.0f;
// Stands for "no partial": far beyond the bins, so that a real place wins each min and max.
constexpr float far = 1.0e6f; // bins

/** There can be 20,000 partials and a hop of 16 samples. So large a mask serves for several hops. */
constexpr int affordablePartialsPerSample = 16;
} // namespace

void HarmonicMask::reset() noexcept
{
    grid = {};
    bins = {};
    partialsToPayFor = 0;
}

void HarmonicMask::update (const Settings& newSettings, const ResonanceGrid& newGrid, juce::Random& random) noexcept
{
    // Partials are a debt that hops pay off: 20,000 of them at 256 a hop (16 * 16) hold the next
    // rebuild back until the 79th update. Changed settings stay outdated until then, but a new
    // grid can't wait, as the old bins don't fit it.
    partialsToPayFor = std::max (0, partialsToPayFor - affordablePartialsPerSample * newGrid.hopSize);
    const bool isOutdated = newSettings != settings || newSettings.density < 1.0f;

    if (newGrid != grid || (isOutdated && partialsToPayFor == 0))
    {
        settings = newSettings;
        grid = newGrid;
        buildHarmonicMask (random);
    }
}

void HarmonicMask::buildHarmonicMask (juce::Random& random) noexcept
{
    std::fill_n (lowestIn.begin(), grid.getNumBins(), far);
    std::fill_n (highestIn.begin(), grid.getNumBins(), -far);

    for (const float voice : settings.voices)
    {
        for (int subVoice = 0; subVoice < settings.unison; ++subVoice)
        {
            // Three sub-voices lie at -0.5, 0 and 0.5 times the detune; a single one stays in the
            // middle and avoids a division by 0.
            const float place = settings.unison > 1 ? (float) subVoice / (float) (settings.unison - 1) - 0.5f : 0.0f;
            addSeries (voice * ratioOfSemitones (0.01f * settings.fine + place * settings.detune), random);
        }
    }

    findBins();
}

void HarmonicMask::addSeries (float fundamental, juce::Random& random) noexcept
{
    const float binsPerHz = 1.0f / grid.getBinWidth();

    const auto addPartial = [&] (float frequency) {
        ++partialsToPayFor;

        if (settings.density < 1.0f && random.nextFloat() > settings.density)
            return;

        const float place = frequency * binsPerHz;
        const auto bin = (size_t) place;
        // The two extremes are enough: with partials at 10.2, 10.4 and 10.7, bin 10 is nearest to
        // 10.2 and bin 11 to 10.7.
        lowestIn[bin] = std::min (lowestIn[bin], place);
        highestIn[bin] = std::max (highestIn[bin], place);
    };

    settings.series.forEachPartial (fundamental, std::min (highestPartial, 0.5f * grid.sampleRate), addPartial);
}

/** Weights fall with the distance, so the nearest partial decides: one pass finds it below each bin, one above. */
void HarmonicMask::findBins() noexcept
{
    const int numBins = (int) grid.getNumBins();
    const float halfWidth = 0.5f * (float) settings.width;
    float below = -far, above = far;
    BinValues distances;
    shape.setShape (settings.shape);

    for (int k = 0; k < numBins; ++k)
    {
        // Measured before the bin's own partials join in, since they lie at or above k and belong
        // to the second pass.
        distances[(size_t) k] = (float) k - below;
        below = std::max (below, highestIn[(size_t) k]);
    }

    for (int k = numBins; --k >= 0;)
    {
        above = std::min (above, lowestIn[(size_t) k]);
        const float toBelow = distances[(size_t) k], toAbove = above - (float) k, distance = std::min (toBelow, toAbove);
        bins.weights[(size_t) k] = distance < halfWidth + 1.0f ? shape (distance / halfWidth) : 0.0f;

        // Without a weight the old place stays.
        if (bins.weights[(size_t) k] > 0.0f)
            bins.partials[(size_t) k] = (float) k + (toBelow < toAbove ? -toBelow : toAbove);
    }
}

} // namespace halcyne
