// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterSpectrum.h"

namespace halcyne
{

namespace
{
// Turns the latest dry and wet sound into smoothed levels, slowly falling peaks and a stereo width
// for each band. Each update() transforms the sound at two lengths, averages the bins around a
// band's centre, blends the two results by frequency, and moves the stored values a share of the
// way. Those values carry over between calls, so the smoothing keeps pace with the calls and not
// with the sample rate.
constexpr float startLevel = -120.0f, silentPower = 1.0e-14f;
constexpr float riseShare = 0.6f, fallShare = 0.12f, peakFall = 0.2f, widthShare = 0.25f;
constexpr float shortFrom = 700.0f;    // Hz; an octave higher the long transform has faded out
constexpr float halfBand = 1.0594631f; // a semitone

constexpr float erbSlope = 0.00437f;
constexpr float lowestErb = 1.0f + erbSlope * 20.0f, highestErb = 1.0f + erbSlope * 20000.0f;

// The added floor turns a power of zero into -140 dB instead of minus infinity, and a power that
// is not finite counts as startLevel, so it cannot lodge in the level. From -60 dB, a power of
// 0.01 (-20 dB) moves the level by 0.6 * 40 to -36 dB.
void follow (float& level, float power) noexcept
{
    const float target = std::isfinite (power) ? 10.0f * std::log10 (power + silentPower) : startLevel;
    level += (target - level) * (target > level ? riseShare : fallShare);
}
} // namespace

float ExciterSpectrum::placeOf (float frequency) noexcept
{
    return juce::mapFromLog10 (std::clamp (1.0f + erbSlope * frequency, lowestErb, highestErb), lowestErb, highestErb);
}

float ExciterSpectrum::centreOf (size_t band) noexcept
{
    return (juce::mapToLog10 ((float) band / (numBands - 1), lowestErb, highestErb) - 1.0f) / erbSlope;
}

ExciterSpectrum::Transform::Transform (int order) : fft (order), samples ((size_t) fft.getSize())
{
    spectra.fill (std::vector<Bin> ((size_t) fft.getNumBins()));
}

void ExciterSpectrum::Transform::run (const ExciterCore::Display& display)
{
    // One end for all four reads, so that left and right can be compared bin by bin.
    const auto end = display.wet[1].getPosition();

    for (size_t i = 0; i < spectra.size(); ++i)
    {
        (i < 2 ? display.dry : display.wet)[i % 2].readBefore (end, samples);
        fft.forwardWindowed (samples.data(), spectra[i].data());
    }
}

ExciterSpectrum::Powers ExciterSpectrum::Transform::measure (float centre, float sampleRate) const noexcept
{
    const auto size = (float) fft.getSize();
    const auto lastBin = (size_t) fft.getNumBins() - 2;
    // At 1 kHz, 48 kHz and 8192 samples, first is 161 and last is 181. The limits leave out the
    // bin at 0 Hz and keep at least one bin, so the mean never divides by zero.
    const auto first = std::clamp<size_t> ((size_t) (centre / halfBand * size / sampleRate), 1, lastBin);
    const auto last = std::clamp ((size_t) std::ceil (centre * halfBand * size / sampleRate), first, lastBin);
    const float weight = juce::square (4.0f / size) / (float) (last - first + 1); // a full sine makes 1 in its bin
    const auto& [dryLeft, dryRight, wetLeft, wetRight] = spectra;
    Powers powers;

    for (size_t i = first; i <= last; ++i)
    {
        // The power if a and b are the same; for left and right it falls below 0 where they are
        // opposed.
        const auto product = [&] (const auto& a, const auto& b) {
            return weight * (a[i].real() * b[i].real() + a[i].imag() * b[i].imag());
        };
        powers.dry += 0.5f * (product (dryLeft, dryLeft) + product (dryRight, dryRight));
        powers.wetLeft += product (wetLeft, wetLeft);
        powers.wetRight += product (wetRight, wetRight);
        powers.wetShared += product (wetLeft, wetRight);
    }

    return powers;
}

ExciterSpectrum::ExciterSpectrum()
{
    for (auto* levels : { &dry, &wet, &wetPeak })
        levels->fill (startLevel);
}

void ExciterSpectrum::update (const ExciterCore::Display& display)
{
    const float sampleRate = std::max<float> (display.sampleRate, 8000.0f);
    longTransform.run (display);
    shortTransform.run (display);

    for (size_t band = 0; band < numBands; ++band)
    {
        // 0 up to 700 Hz, 0.5 at 990 Hz, 1 from 1400 Hz.
        const float centre = centreOf (band), quickShare = std::clamp (std::log2 (centre / shortFrom), 0.0f, 1.0f);
        const auto fine = longTransform.measure (centre, sampleRate), quick = shortTransform.measure (centre, sampleRate);

        follow (dry[band], std::lerp (fine.dry, quick.dry, quickShare));
        follow (wet[band], 0.5f * std::lerp (fine.wetLeft + fine.wetRight, quick.wetLeft + quick.wetRight, quickShare));
        wetPeak[band] = std::max (wetPeak[band] - peakFall, wet[band]);

        // A band that is silent in either channel counts as alike, which also avoids a division by
        // zero.
        const bool isAudible = std::min (quick.wetLeft, quick.wetRight) > silentPower;
        const float correlation = isAudible ? quick.wetShared / std::sqrt (quick.wetLeft * quick.wetRight) : 1.0f;
        // Opposed channels, with a correlation below 0, stop at a width of 1.
        width[band] += ((std::isfinite (correlation) ? std::clamp (1.0f - correlation, 0.0f, 1.0f) : 0.0f) - width[band]) * widthShare;
    }
}

} // namespace halcyne
