// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/GrainSample.h"

#include "dsp/SampleMath.h"
#include "dsp/StftPhaseVocoderStretcher.h"

namespace halcyne
{

namespace
{
// Prepares the audio that oscillators play: GrainSample::make cleans and levels what comes in, and
// baked cuts out the trimmed part and has stretch change its length. Both build a new object and
// hand it out as const, so stretch works only on a sample that nobody else has yet. The margins
// that stretch adds are stretched as well: at ratio 2 a front margin of m frames becomes 2m
// frames, which are skipped, and the end margin is left unrendered.
void stretch (GrainSample& sample, double ratio)
{
    constexpr int fftOf2048 = 2;
    const auto stretcher = std::make_unique<StftPhaseVocoderStretcher>();
    stretcher->setFftSize (fftOf2048, sample.sampleRate);
    stretcher->reset ({}, sample.isMono);

    // Silence at both ends lets the stretcher's frames settle.
    const auto margin = (size_t) std::lround (2 * stretcher->getFftSize() / std::min (ratio, 1.0));

    for (auto* channel : { &sample.left, &sample.right })
    {
        channel->insert (channel->begin(), margin, 0.0f);
        channel->resize (channel->size() + margin);
    }

    const auto skipped = std::lround (ratio * (double) margin);
    sample.frames = (int) std::max (2L, std::lround (ratio * sample.frames));
    std::vector<float> left ((size_t) (skipped + sample.frames)), right (left.size());
    stretcher->process ({ sample.left, sample.right }, { left.data(), right.data() }, (int) left.size(), { .ratio = ratio });
    sample.left.assign (left.begin() + skipped, left.end());
    sample.right.assign (right.begin() + skipped, right.end());
}
} // namespace

GrainSample::Pointer GrainSample::make (
    std::vector<float> left, std::vector<float> right, double sampleRate, double rootFrequency, const juce::String& name)
{
    if (right.empty())
        right = left;

    // The longer channel loses its end, as both share one frame count.
    const auto frames = (int) std::min (left.size(), right.size());
    float peak = 0.0f;

    for (auto* channel : { &left, &right })
    {
        channel->resize ((size_t) frames);
        // This comes before the peak is taken, as one infinite value would scale everything else
        // to nothing.
        samples::clearNonFinite (channel->data(), frames);
        peak = std::max (peak, samples::peakOf (channel->data(), frames));
    }

    // One peak for both channels keeps the balance between them. Near silence is left alone rather
    // than blown up or divided by zero.
    if (peak > 1.0e-6f)
        for (auto* channel : { &left, &right })
            for (auto& sample : *channel)
                sample /= peak;

    // Two equal channels count as mono even when both were given.
    const bool isMono = left == right;
    const auto positiveOr = [] (double value, double otherwise) { return std::isfinite (value) && value > 0.0 ? value : otherwise; };

    return std::make_shared<GrainSample> (GrainSample { std::move (left),
                                                        std::move (right),
                                                        frames,
                                                        positiveOr (sampleRate, 44100.0),
                                                        positiveOr (rootFrequency, 0.0),
                                                        name,
                                                        isMono });
}

GrainSample::Pointer GrainSample::baked (SampleTrim trim, double lengthRatio) const
{
    const auto kept = trim.framesOf (frames);
    const double ratio = std::clamp (lengthRatio, 0.25, 4.0);

    const auto trimmed = [&] (const std::vector<float>& channel) {
        return std::vector<float> (channel.begin() + kept.getStart(), channel.begin() + kept.getEnd());
    };

    auto result = std::make_shared<GrainSample> (
        GrainSample { trimmed (left), trimmed (right), kept.getLength(), sampleRate, rootFrequency, name, isMono });

    // This close to 1 the stretcher is spared and the trimmed frames stay exact.
    if (std::abs (ratio - 1.0) >= 0.0001)
        stretch (*result, ratio);

    return result;
}

} // namespace halcyne
