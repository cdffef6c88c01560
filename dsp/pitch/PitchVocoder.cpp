// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/PitchVocoder.h"

#include "dsp/pitch/Pitches.h"
#include "dsp/SpectrumMath.h"

#include <cmath>

namespace halcyne
{

namespace
{
constexpr float quietest = 5.0e-11f;
constexpr int envelopeDetail = 30; // coefficients of the cepstrum: enough for formants, too few for single partials

/** What to add to a bin's new place, in bins. Next to unison and to whole octaves, where a place is nearly a whole number,
    bins would keep falling into the one below: a cent down costs 4 dB, and a note that is in tune with its scale is rough.
    Other shifts gain nothing by it. */
float marginAt (float ratio) noexcept
{
    const float octaves = std::log2 (ratio);
    return std::abs (octaves - std::round (octaves)) < 1.0f / 24.0f ? 0.2f : 0.0f;
}
} // namespace

PitchVocoder::PitchVocoder (int qualityLimit)
    : frame (orderAt (qualityLimit)), bins (frame.getNumBins()), envelope ((size_t) frame.getNumBins()), cepstrum ((size_t) frame.getSize())
{
}

void PitchVocoder::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    reset();
}

void PitchVocoder::reset() noexcept
{
    frame.reset();
    bins.reset();
}

void PitchVocoder::setFftSize (int quality) noexcept
{
    frame.setOrder (orderAt (quality));
    bins.reset();
}

void PitchVocoder::shift (const Settings& settings) noexcept
{
    if (juce::exactlyEqual (settings.ratio, 1.0f) && settings.scale == nullptr)
        return bins.pass (frame.spectrum());

    const bool shapesFormants = std::abs (settings.formant) > 1.0e-6f; // the middle of a knob may be a rounding away from 0
    bins.analyse (frame.spectrum());

    if (shapesFormants)
        takeOffEnvelope();

    if (settings.scale != nullptr)
        moveToScale (settings.ratio, *settings.scale);
    else
        moveAll (settings.ratio);

    if (shapesFormants)
        putOnEnvelope (std::pow (settings.ratio, 1.0f - settings.formant));

    bins.advance();
    lockNeighbours (settings.ratio);

    if (leader != nullptr)
        lockToLeader();

    bins.synthesise (frame.spectrum());
}

/** Adds a bin to the one at a place, if there is one, and lets that turn at a frequency; both count in bins. Of several
    that meet, the last sets the frequency: the loudest is another one at each beat of a chord, which would turn to noise.
    Those in the skirts of a note's peak don't count, as they are too far from it to tell its frequency. */
inline void PitchVocoder::move (size_t from, float place, double frequency) noexcept
{
    if (! (place < (float) frame.getNumBins()))
        return;

    constexpr float skirts = 0.056f; // -25 dB beside all that has met there before, which is where the window's peak ends
    const auto to = (size_t) place;
    const float level = bins.found.magnitudes[from];

    if (level >= skirts * bins.moved.magnitudes[to])
    {
        bins.moved.sources[to] = (int) from;
        bins.moved.steps[to] = VocoderSpectrum::wrapped (frequency * VocoderSpectrum::quarterTurn);
    }

    bins.moved.magnitudes[to] += level;
}

void PitchVocoder::moveAll (float ratio) noexcept
{
    const float margin = marginAt (ratio);

    for (size_t k = 0; k < (size_t) frame.getNumBins(); ++k)
        move (k, (float) k * ratio + margin, bins.found.frequencies[k] * ratio);
}

void PitchVocoder::moveToScale (float ratio, const PitchScale& scale) noexcept
{
    constexpr float lean = 0.05f; // semitones; a note in tune halfway between two of the scale would keep changing its mind
    const float margin = marginAt (ratio), concertBin = concertPitch * (float) (frame.getSize() / sampleRate);

    for (size_t k = 0; k < (size_t) frame.getNumBins(); ++k)
    {
        const auto frequency = (float) bins.found.frequencies[k];

        if (bins.found.magnitudes[k] < quietest || frequency <= 0.0f)
            continue;

        const float note = concertNote + lean + 12.0f * std::log2 (frequency * ratio / concertBin);
        const float target = concertBin * ratioOfSemitones (snapNoteToScale (note, scale, OnATie::up) - concertNote);
        move (k, target / frequency * (float) k + margin, target);
    }
}

/** Keeps the bins of one partial together, or what has sounded before would decide whether they cancel. Those of two partials
    may lie as close, but turn at different speeds, and keep phases of their own. */
void PitchVocoder::lockNeighbours (float ratio) noexcept
{
    constexpr size_t reach = 2;
    constexpr double farApart = 0.05 * VocoderSpectrum::quarterTurn; // in speed; up to there, the lock loosens
    const auto numBins = (size_t) frame.getNumBins();
    const float* levels = bins.moved.magnitudes.data();

    for (size_t k = 0; k < numBins; ++k)
    {
        if (bins.moved.sources[k] == VocoderSpectrum::noSource)
            continue;

        const size_t first = std::max (k, reach) - reach, end = std::min (k + reach + 1, numBins);
        const auto loudest = (size_t) (std::max_element (levels + first, levels + end) - levels);

        if (! (levels[loudest] > levels[k]))
            continue;

        const double apart = std::abs ((double) (std::int32_t) (bins.moved.steps[k] - bins.moved.steps[loudest]));
        auto& phase = bins.moved.phases[k];

        if (apart < farApart)
            phase += VocoderSpectrum::wrapped ((1.0 - apart / farApart) * (std::int32_t) (bins.phaseBeside (loudest, k, ratio) - phase));
    }
}

/** Turns a bin like the left side's where both have the same partial, at the distance in phase that they have in the input.
    Each by itself, the sides would drift apart, and what is in the middle would cancel in mono. */
void PitchVocoder::lockToLeader() noexcept
{
    constexpr double farApart = 0.1;                         // in bins; up to there, the lock loosens
    constexpr float faintest = 0.1f * VocoderSpectrum::gain; // of the right side's level; the left one's has its gain already
    const auto& left = leader->bins;
    const auto apartAt = [&] (size_t k) { return std::abs (bins.found.frequencies[k] - left.found.frequencies[k]); };

    for (size_t k = 0; k < (size_t) frame.getNumBins(); ++k)
    {
        const int source = bins.moved.sources[k];

        if (source < 1 || source > frame.getNumBins() - 2 || source != left.moved.sources[k]
            || left.moved.magnitudes[k] < faintest * bins.moved.magnitudes[k])
            continue;

        // A partial turns the bins beside its own, too. One bin alone often agrees with quite another sound by chance.
        const auto from = (size_t) source;
        const double apart = std::max ({ apartAt (from - 1), apartAt (from), apartAt (from + 1) });
        const auto wanted = left.moved.phases[k] + bins.found.phases[from] - left.found.phases[from];
        auto& phase = bins.moved.phases[k];

        if (apart < farApart)
            phase += VocoderSpectrum::wrapped ((1.0 - apart / farApart) * (std::int32_t) (wanted - phase));
    }
}

/** Finds the envelope as the slow part of the spectrum's logarithm (cepstral smoothing), and divides the bins by it. */
void PitchVocoder::takeOffEnvelope() noexcept
{
    const auto work = frame.spectrum(); // free between analysis and synthesis
    auto& magnitudes = bins.found.magnitudes;
    auto& transform = frame.getTransform();

    spectrum::logarithms ({ magnitudes.data(), work.size() }, quietest, envelope.data());
    std::copy_n (envelope.begin(), work.size(), work.begin());
    transform.inverse (work.data(), cepstrum.data());
    std::fill (cepstrum.begin() + envelopeDetail + 1, cepstrum.begin() + frame.getSize() - envelopeDetail, 0.0f);
    transform.forward (cepstrum.data(), work.data());
    std::ranges::transform (work, envelope.begin(), [] (Bin bin) { return bin.real(); });
    spectrum::exponentials ({ envelope.data(), work.size() }, envelope.data());

    for (size_t k = 0; k < work.size(); ++k)
        magnitudes[k] /= std::max (envelope[k], quietest);
}

void PitchVocoder::putOnEnvelope (float stretch) noexcept
{
    const int last = frame.getNumBins() - 1;
    const float step = 1.0f / stretch;

    for (int k = 0; k <= last; ++k)
        bins.moved.magnitudes[(size_t) k] *= envelope[(size_t) std::min ((float) k * step + 0.5f, (float) last)];
}

} // namespace halcyne
