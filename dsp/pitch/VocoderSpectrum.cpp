// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/VocoderSpectrum.h"

#include "dsp/SpectrumMath.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace halcyne
{

namespace
{
// Measures each bin's magnitude, phase and frequency, and turns the moved ones back into complex
// bins. A shifting frame goes through analyse(), the shifter's own moves, advance() and
// synthesise(), while pass() does a whole frame alone. Found and moved phases last from frame to
// frame, since frequencies come from their differences and the output from their sums.
constexpr double phasePerRadian = 0x1.0p31 / std::numbers::pi;
} // namespace

VocoderSpectrum::VocoderSpectrum (int maxNumBins)
{
    const auto resize = [maxNumBins] (auto&... arrays) { (arrays.resize ((size_t) maxNumBins), ...); };
    resize (found.magnitudes, found.frequencies, found.phases, radians, lastPassed);
    resize (moved.magnitudes, moved.phases, moved.steps, moved.sources);
}

void VocoderSpectrum::reset() noexcept
{
    std::ranges::fill (found.phases, 0);
    std::ranges::fill (moved.phases, 0);
    hasPassed = false;
}

void VocoderSpectrum::pass (std::span<Bin> bins) noexcept
{
    std::ranges::copy (bins, lastPassed.begin());
    hasPassed = true;

    for (auto& bin : bins)
        bin *= gain;
}

void VocoderSpectrum::measure (std::span<const Bin> bins) noexcept
{
    spectrum::magnitudes (bins, found.magnitudes.data());
    spectrum::phases (bins, radians.data());

    for (size_t k = 0; k < bins.size(); ++k)
    {
        const Phase phase = std::isnan (radians[k]) ? 0 : wrapped (radians[k] * phasePerRadian);
        // The turn beyond the k quarter turns expected, wrapped to half a turn either way, which
        // is two bins. In bin 3, a surplus of 2^28 is a quarter of a bin and gives 3.25.
        const auto surplus = (std::int32_t) (phase - found.phases[k] - (Phase) k * (Phase) quarterTurn);
        found.frequencies[k] = (int) k + surplus * (1.0 / quarterTurn);
        found.phases[k] = phase;
    }
}

void VocoderSpectrum::analyse (std::span<const Bin> bins) noexcept
{
    if (std::exchange (hasPassed, false))
    {
        // The passed frame was only stored. Measured now, it is the one that the new phases are
        // compared with, and the moved phases go on from it.
        measure ({ lastPassed.data(), bins.size() });
        std::ranges::copy (found.phases, moved.phases.begin());
    }

    measure (bins);
    numBins = bins.size();
    // The moved phases are not cleared, as advance() adds to them.
    std::fill_n (moved.magnitudes.begin(), numBins, 0.0f);
    std::fill_n (moved.steps.begin(), numBins, 0);
    std::fill_n (moved.sources.begin(), numBins, noSource);
}

void VocoderSpectrum::advance() noexcept
{
    for (size_t k = 0; k < numBins; ++k)
        moved.phases[k] += moved.steps[k];
}

void VocoderSpectrum::synthesise (std::span<Bin> bins) noexcept
{
    for (size_t k = 0; k < bins.size(); ++k)
    {
        radians[k] = (float) (std::int32_t) moved.phases[k] * (float) (1.0 / phasePerRadian);
        moved.magnitudes[k] *= gain;
    }

    spectrum::fromPolar (moved.magnitudes.data(), radians.data(), bins);
}

} // namespace halcyne
