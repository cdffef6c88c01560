// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/HarmonicMask.h"

#include "dsp/pitch/Pitches.h"

namespace halcyne
{

namespace
{
constexpr float highestPartial = 20000.0f;
constexpr float far = 1.0e6f; // bins

/** There can be 20,000 partials and a hop of 16 samples. So large a mask serves for several hops. */
constexpr int affordablePartialsPerSample = 16;
} // namespace

void HarmonicMask::reset() noexcept
{
    grid = {};
    partialsToPayFor = 0;
}

const BinValues& HarmonicMask::update (const Settings& newSettings, const ResonanceGrid& newGrid, juce::Random& random) noexcept
{
    partialsToPayFor = std::max (0, partialsToPayFor - affordablePartialsPerSample * newGrid.hopSize);
    const bool isOutdated = newSettings != settings || newSettings.density < 1.0f;

    if (newGrid != grid || (isOutdated && partialsToPayFor == 0))
    {
        settings = newSettings;
        grid = newGrid;
        buildHarmonicMask (random);
    }

    return weights;
}

void HarmonicMask::buildHarmonicMask (juce::Random& random) noexcept
{
    std::fill_n (lowestIn.begin(), grid.getNumBins(), far);
    std::fill_n (highestIn.begin(), grid.getNumBins(), -far);

    for (const float voice : settings.voices)
    {
        for (int subVoice = 0; subVoice < settings.unison; ++subVoice)
        {
            const float place = settings.unison > 1 ? (float) subVoice / (float) (settings.unison - 1) - 0.5f : 0.0f;
            addSeries (voice * ratioOfSemitones (0.01f * settings.fine + place * settings.detune), random);
        }
    }

    findWeights();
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
        lowestIn[bin] = std::min (lowestIn[bin], place);
        highestIn[bin] = std::max (highestIn[bin], place);
    };

    settings.series.forEachPartial (fundamental, std::min (highestPartial, 0.5f * grid.sampleRate), addPartial);
}

/** Weights fall with the distance, so the nearest partial decides: one pass finds it below each bin, one above. */
void HarmonicMask::findWeights() noexcept
{
    const int numBins = (int) grid.getNumBins();
    const float halfWidth = 0.5f * (float) settings.width;
    float below = -far, above = far;
    shape.setShape (settings.shape);

    for (int k = 0; k < numBins; ++k)
    {
        weights[(size_t) k] = (float) k - below;
        below = std::max (below, highestIn[(size_t) k]);
    }

    for (int k = numBins; --k >= 0;)
    {
        above = std::min (above, lowestIn[(size_t) k]);
        const float distance = std::min (weights[(size_t) k], above - (float) k);
        weights[(size_t) k] = distance < halfWidth + 1.0f ? shape (distance / halfWidth) : 0.0f;
    }
}

} // namespace halcyne
