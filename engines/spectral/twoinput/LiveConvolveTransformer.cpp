// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/LiveConvolveTransformer.h"

#include "dsp/SampleMath.h"
#include "dsp/SpectrumMath.h"
#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/twoinput/DualSourceSpectralVisualiserPanel.h"
#include "engines/spectral/twoinput/TwoInputPanels.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
using LiveConvolveVisualiserPanel = DualSourceVisualiserIn<0x7a9ed8, 0x98e8c1>;
// Makes the engine known together with its control panel and the two-colour spectrum display.
const RegisteredEngine<LiveConvolveTransformer, LiveConvolvePanel, LiveConvolveVisualiserPanel> registration;

constexpr float leastDepth = 0.001f;
// The correction may lower the level by 60 dB but raise it by no more than 20 dB.
constexpr float lowestCorrection = 0.001f, highestCorrection = 10.0f;
constexpr float correctionSpeed = 0.12f; // share of the way in a frame

std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makePercentage ("depth", "Depth", "Convolution depth  -  0% = carrier, 100% = full convolution", 100.0f),
        makeKnob ("tilt", "Tilt", "Spectral tilt  -  compensate darkening from convolution", { -24.0f, 24.0f, 0.0f }, "dB"),
        makePercentage ("smooth", "Smooth", "Temporal smoothing of modifier spectrum"),
        makePercentage ("side", "Side", "Side channel level  -  0% = pure convolved mono, 100% = full stereo passthrough"),
    };
}

float rmsOf (std::span<const Bin> bins) noexcept
{
    // Sums squared magnitudes in double precision. The span must not be empty, as the sum is
    // divided by its size.
    double sum = 0.0;

    for (const auto& bin : bins)
        sum += std::norm (bin);

    return (float) std::sqrt (sum / (double) bins.size());
}

float peakOf (const float* left, const float* right, int numSamples) noexcept
{
    // Only the left pointer is tested, so both channels have to be present or absent together.
    return left != nullptr ? std::max (samples::peakOf (left, numSamples), samples::peakOf (right, numSamples)) : 0.0f;
}
} // namespace

LiveConvolveTransformer::LiveConvolveTransformer() : TwoInputTransformer (typeId, makeDescriptors()) {}

void LiveConvolveTransformer::forget() noexcept
{
    smoothedModifier = {};
    levelCorrection.reset();
    framesToFill = 0;
    diagnostics.carrierPeak = diagnostics.modifierPeak = diagnostics.outputPeak = 0.0f;
    diagnostics.samplesProcessed = 0;
}

void LiveConvolveTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    diagnostics.hasModifier = context.modifierLeft != nullptr;
    // The base class writes its result into the same buffers, so the carrier's peak has to be
    // taken before the call.
    diagnostics.carrierPeak = peakOf (output.left, output.right, output.numSamples);
    diagnostics.modifierPeak = peakOf (context.modifierLeft, context.modifierRight, output.numSamples);

    TwoInputTransformer::process (context, output);

    diagnostics.outputPeak = peakOf (output.left, output.right, output.numSamples);
    diagnostics.samplesProcessed = diagnostics.samplesProcessed + output.numSamples;
}

float LiveConvolveTransformer::combine (const Spectra& spectra) noexcept
{
    // The carrier's level is measured first, because convolve overwrites its bins.
    const float depth = parameters.getShare (Parameter::depth), carrierRms = rmsOf (spectra.carrier);
    // Counts frames down after a modifier appears. With a size of four hops, it is held at 4
    // without one, then goes 3, 2, 1, 0, so the fourth frame is the first to be shaped.
    framesToFill = spectra.hasModifier ? std::max (0, framesToFill - 1) : frame.getSize() / frame.getHop();
    convolve (spectra, depth);

    // Forgets the gain until the frame is full, so that the first shaped frame starts at its own
    // target and doesn't glide from an older one.
    if (framesToFill > 0)
        levelCorrection.reset();

    const bool needsCorrection = depth > leastDepth && diagnostics.convolvedRms > tinyMagnitude;
    // By now the carrier's bins hold the blended output, so this compares the levels before and
    // after convolve. It comes before the tilt, whose change of level is therefore not undone.
    const float correction = needsCorrection ? correctLevel (carrierRms, rmsOf (spectra.carrier)) : 1.0f;

    // The tilt rises evenly in decibels from the first bin to the last.
    BinValues gains;
    // At a tilt of 12 dB the first bin gets 0 dB, the middle one about 6 and the last one 12.
    const float nepersPerBin = parameters[Parameter::tilt] * nepersPerDecibel / (float) (gains.size() - 1);

    for (size_t k = 0; k < gains.size(); ++k)
        gains[k] = (float) (int) k * nepersPerBin;

    spectrum::exponentials (gains, gains.data());

    for (size_t k = 0; k < gains.size(); ++k)
        spectra.carrier[k] *= correction * gains[k];

    diagnostics.carrierRms = carrierRms;
    diagnostics.framesProcessed = diagnostics.framesProcessed + 1;
    return parameters.getShare (Parameter::side);
}

/** The modifier's phases would add to the carrier's, and each note would turn at the sum of both speeds: out of tune. */
void LiveConvolveTransformer::convolve (const Spectra& spectra, float depth) noexcept
{
    // With a share of 1 a new frame would count for nothing, so the share is capped.
    const float kept = std::min (parameters.getShare (Parameter::smooth), mostSmoothing);
    const bool isShaped = framesToFill == 0; // until a new modifier fills the frame, it has the spectrum of a click
    auto products = spectra.modifier;        // which has served by then
    BinValues gains;
    spectrum::magnitudes (spectra.modifier, gains.data());

    for (size_t k = 0; k < products.size(); ++k)
    {
        // Runs even while the frame is filling, so the smoothed spectrum is under way by the time
        // it is first used.
        smoothedModifier[k] = kept * smoothedModifier[k] + (1.0f - kept) * gains[k];
        products[k] = spectra.carrier[k] * (isShaped ? smoothedModifier[k] : 1.0f);
        // The product is taken first, as this overwrites the carrier. At a depth of 0.25, a bin of
        // 0.5 and a gain of 4 give 0.25 * 2 + 0.75 * 0.5 = 0.875. While the frame fills, the
        // product is the carrier, so depth changes nothing.
        spectra.carrier[k] = depth * products[k] + (1.0f - depth) * spectra.carrier[k];
    }

    diagnostics.convolvedRms = rmsOf (products);
}

float LiveConvolveTransformer::correctLevel (float carrierRms, float outputRms) noexcept
{
    if (outputRms <= tinyMagnitude)
        return 1.0f;

    // A carrier at 0.1 and an output at 2 ask for 0.05. The early return above keeps the divisor
    // from zero.
    const float target = std::clamp (carrierRms / outputRms, lowestCorrection, highestCorrection);
    const float last = levelCorrection.value_or (target);
    // From 1 with a target of 2 the gain goes to 1.12; with a target of 0.5 it is 0.5 in the same
    // frame.
    levelCorrection = std::min (last + (target - last) * correctionSpeed, target); // falls at once, or an attack would be too loud
    diagnostics.gainCorrection = *levelCorrection;
    return *levelCorrection;
}

void LiveConvolveTransformer::writeDiagnostics (juce::StringArray& lines) const
{
    using juce::String;
    const String indent ("      ");
    const auto add = [&] (const char* name, const String& value) {
        lines.add (indent + (String (name) + ":").paddedRight (' ', 18) + value);
    };

    const int size = frame.getSize(), hop = frame.getHop();
    // The positions below are worked out from the sample count. With a size of 2048, a hop of 512
    // and 5000 samples, this is 904 and the hop counter 392.
    const int position = (int) (diagnostics.samplesProcessed % size);

    lines.add (indent + "--- Live Convolve Diagnostics ---");
    add ("Sample rate", String (getSampleRate(), 1) + " Hz");
    add ("FFT size", String (size) + " (" + String (frame.getOrder()) + " order)");
    add ("Hop size", String (hop));
    add ("Latency", String (size) + " samples (" + String (size / getSampleRate() * 1000.0, 1) + " ms)");
    add ("depth", String (parameters.getShare (Parameter::depth), 3));
    add ("tiltDb", String (parameters[Parameter::tilt], 1));
    add ("smooth", String (parameters.getShare (Parameter::smooth), 3));
    add ("sideLevel", String (parameters.getShare (Parameter::side), 3));
    add ("carrierPeak", String ((float) diagnostics.carrierPeak, 6));
    add ("modPeak", String ((float) diagnostics.modifierPeak, 6));
    add ("outPeak", String ((float) diagnostics.outputPeak, 6));
    add ("hasModifier", diagnostics.hasModifier ? "YES" : "NO");
    add ("framesProcessed", String ((juce::int64) diagnostics.framesProcessed));
    add ("carrierRMS (FFT)", String ((float) diagnostics.carrierRms, 6));
    add ("convolvedRMS", String ((float) diagnostics.convolvedRms, 6));
    add ("gainCorrection", String ((float) diagnostics.gainCorrection, 4));
    add ("ringWritePos", String (position));
    add ("hopCounter", String (position % hop));
    add ("olaReadPos", String (position));
    // The start of the next hop, wrapped at the frame's end: 904 gives 1024, while 1600 gives 0.
    add ("olaWritePos", String ((position / hop + 1) * hop % size));
    lines.add (indent + "--- End Live Convolve ---");
}

} // namespace halcyne
