// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/GrainSample.h"

#include "dsp/SampleMath.h"
#include "dsp/StftPhaseVocoderStretcher.h"

namespace halcyne
{

namespace
{
std::vector<float> stretchGrainChannel (const std::vector<float>& channel, double sampleRate, double ratio)
{
    constexpr int fftOf2048 = 2;
    const auto stretcher = std::make_unique<StftPhaseVocoderStretcher>();
    stretcher->setFftSize (fftOf2048, sampleRate);
    stretcher->reset();

    // Silence at both ends lets the stretcher's frames settle.
    const auto margin = (size_t) stretcher->getFftSize();
    std::vector<float> input (channel.size() + 2 * margin);
    std::ranges::copy (channel, input.begin() + (std::ptrdiff_t) margin);

    const auto skipped = std::lround (ratio * (double) margin);
    std::vector<float> output ((size_t) (skipped + std::max (2L, std::lround (ratio * (double) channel.size()))));

    stretcher->process (input, output, { .ratio = ratio });
    return { output.begin() + skipped, output.end() };
}
} // namespace

GrainSample::Pointer GrainSample::make (
    std::vector<float> left, std::vector<float> right, double sampleRate, double rootFrequency, const juce::String& name)
{
    if (right.empty())
        right = left;

    const auto frames = (int) std::min (left.size(), right.size());
    float peak = 0.0f;

    for (auto* channel : { &left, &right })
    {
        channel->resize ((size_t) frames);
        samples::clearNonFinite (channel->data(), frames);
        peak = std::max (peak, samples::peakOf (channel->data(), frames));
    }

    if (peak > 1.0e-6f)
        for (auto* channel : { &left, &right })
            for (auto& sample : *channel)
                sample /= peak;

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

    const auto bake = [&] (const std::vector<float>& channel) {
        std::vector<float> trimmed (channel.begin() + kept.getStart(), channel.begin() + kept.getEnd());
        return std::abs (ratio - 1.0) < 0.0001 ? trimmed : stretchGrainChannel (trimmed, sampleRate, ratio);
    };

    auto result = std::make_shared<GrainSample> (GrainSample { bake (left), {}, 0, sampleRate, rootFrequency, name, isMono });
    result->right = isMono ? result->left : bake (right);
    result->frames = (int) result->left.size();
    return result;
}

} // namespace halcyne
