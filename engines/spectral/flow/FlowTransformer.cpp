// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/flow/FlowTransformer.h"

#include "dsp/SpectrumMath.h"
#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/flow/FlowPanel.h"
#include "engines/spectral/flow/FlowVisualiser.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Keeps the magnitudes of the incoming sound and throws its phases away. In a frame, changeSpectra
// reads both channels into live, merges them into held if the latch lets it, and has synthesise
// overwrite the same spectra with held and new random phases. In Melodic mode the partials take
// their bins out of that spectrum and come back as sine waves through addPartials. They have to be
// tracked before synthesise, which asks them what to remove.
const RegisteredEngine<FlowTransformer, FlowPanel, FlowVisualiser> registration;

/** Four frames with random phases add up by their power only. */
constexpr float incoherenceGain = 2.0f;

std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        withModulation (makeChoice ("mode",
                                    "MELODIC",
                                    "PHASING rebuilds everything with random phase (airy, no pitch). MELODIC tracks the partials as real sinusoids and randomises only the residual (holds a pitched chord)",
                                    { "Phasing", "Melodic" })),
        withModulation (makeSwitch ("freeze", "FREEZE", "Latch the spectrum - it holds until released")),
        makePercentage ("decay", "DECAY", "How long the spectrum holds - 0 follows your playing, 100 is a ~30s hold"),
        makePercentage ("width", "WIDTH", "Stereo decorrelation - 0 is mono, 100 is fully independent", 50.0f),
        makePercentage ("mix", "MIX", "Dry/wet blend - the dry is delay-matched to the wet", 100.0f),
    };
}
} // namespace

FlowTransformer::FlowTransformer() : CatalogueTransformer (typeId, makeDescriptors()) {}

void FlowTransformer::prepare (double newSampleRate, int)
{
    sampleRate = (float) newSampleRate;
    frame.prepare (newSampleRate);
    partials.prepare (newSampleRate);
    // The dice start over here but not in reset, so the same phases come again after a prepare.
    dice = {};
    reset();
}

void FlowTransformer::reset()
{
    frame.reset();
    partials.reset();
    held = {};
}

void FlowTransformer::process (const ProcessContext&, EngineOutput& output)
{
    const auto addPartials = [this] (float* left, float* right, int numSamples) {
        partials.addTo (left, right, numSamples, parameters.isOn (Parameter::melodic));
    };

    frame.process (
        output, parameters.getShare (Parameter::mix), [this] { changeSpectra(); }, addPartials);
}

/** What is left of a held magnitude after one hop. */
float FlowTransformer::decayCoefficient() const noexcept
{
    // Up to this setting the factor is 0 and holdPeaks passes the live spectrum on; the formula
    // alone would still hold it for 0.02 s. Above, the time grows geometrically: halfway it is
    // 0.02 * 1500^0.5, about 0.77 s.
    constexpr float followsUpTo = 0.001f;
    const float decay = parameters.getShare (Parameter::decay);
    const float seconds = shortestHoldSeconds * std::pow (longestHoldSeconds / shortestHoldSeconds, decay);
    return decay > followsUpTo ? 1.0f - shareOfWay (seconds, sampleRate, flow::hopSize) : 0.0f;
}

void FlowTransformer::changeSpectra() noexcept
{
    const bool isMelodic = parameters.isOn (Parameter::melodic);

    for (size_t channel = 0; channel < 2; ++channel)
        spectrum::magnitudes (frame.spectrum (channel), live[channel].data());

    // A refusal leaves held and the tracks as they were, but synthesise still runs, so a held
    // spectrum goes on sounding with new phases.
    if (latch.takes (parameters.isOn (Parameter::freeze), { held[0], held[1] }, { live[0], live[1] }, flow::hopSize / sampleRate))
    {
        const float decay = decayCoefficient();
        holdPeaks (decay);

        if (isMelodic)
            partials.track (held, decay, parameters.getShare (Parameter::width), dice);
    }

    synthesise (isMelodic);

    if (isWatched())
    {
        juce::FloatVectorOperations::add (work.data(), held[0].data(), held[1].data(), flow::numBins);
        heldSpectrum.publish (work, 2.0f / flow::frameSize);
    }
}

// A louder bin is taken at once and a quieter one fades: from 1.0, with a factor of 0.9 and a live
// 0.5, it goes 0.9, 0.81 and on, and meets the input at the seventh hop.
void FlowTransformer::holdPeaks (float decay) noexcept
{
    for (size_t channel = 0; channel < 2; ++channel)
        for (size_t k = 0; k < flow::numBins; ++k)
            held[channel][k] = std::max (live[channel][k], held[channel][k] * decay);
}

void FlowTransformer::synthesise (bool withoutPartials) noexcept
{
    const float width = parameters.getShare (Parameter::width);

    for (size_t k = 0; k < flow::numBins; ++k)
    {
        const auto [left, rightOffset] = dice.next (width);
        phases[0][k] = left;
        phases[1][k] = left + rightOffset;
    }

    for (size_t channel = 0; channel < 2; ++channel)
    {
        // Four equal frames would add up to 4, four with random phases to the root of 4; a gain of
        // 2 makes up for that.
        juce::FloatVectorOperations::multiply (work.data(), held[channel].data(), incoherenceGain, flow::numBins);
        // A real signal has no imaginary part at 0 Hz and at half the sample rate, so a random
        // phase can't be kept there.
        work.front() = work.back() = 0.0f;

        if (withoutPartials)
            partials.removeFrom (work);

        spectrum::fromPolar (work.data(), phases[channel].data(), frame.spectrum (channel));
    }
}

} // namespace halcyne
