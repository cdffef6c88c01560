// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/aperture/ApertureTransformer.h"

#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/aperture/AperturePanel.h"
#include "engines/spectral/aperture/ApertureVisualiser.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Registers the engine with its panel and visualiser, and filters stereo sound by scaling its
// spectrum. Each block goes through the frame, whose callback multiplies the bins by a table of
// gains. That table comes from getBand, which gathers the parameters into one value that can be
// compared and that the visualiser asks for too.
const RegisteredEngine<ApertureTransformer, AperturePanel, ApertureVisualiser> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The order must match the Parameter enum, whose values index this list in getSweptEdge.
    return {
        makeFrequency ("lo", "LO", "Low edge of the pass band", { 20.0f, 20000.0f, 500.0f, 0.3f }),
        makeFrequency ("hi", "HI", "High edge of the pass band", { 20.0f, 20000.0f, 2000.0f, 0.3f }),
        makePercentage ("slope", "SLOPE", "Edge taper - 0 is brickwall, 100 is gentle", 18.0f),
        makeKnob ("tilt", "TILT", "Spectral tilt across the pass band", { -6.0f, 6.0f, 0.0f }, "dB"),
        withModulation (makeSwitch ("invert", "INVERT", "Flip the band - pass becomes notch")),
        makeKnob ("sweep",
                  "SWEEP",
                  "Slide LO and HI together along the spectrum, keeping the band's width",
                  { -100.0f, 100.0f, 0.0f },
                  "%"),
    };
}
} // namespace

ApertureTransformer::ApertureTransformer() : CatalogueTransformer (typeId, makeDescriptors()) {}

void ApertureTransformer::prepare (double newSampleRate, int)
{
    // The rate is part of the band, so a change of it also makes applyBand find new gains.
    sampleRate = (float) newSampleRate;
    reset();
}

/** SWEEP turns both edges' knobs by the same angle. */
float ApertureTransformer::getSweptEdge (Parameter edge) const noexcept
{
    const auto& knob = getParameterDescriptors()[(size_t) edge];
    // Added to the knob's position, not to the hertz: with a sweep of 0.5, an edge at 0.4 moves to
    // 0.9, while one at 0.7 stops at 1 and the band narrows.
    const float position = knob.toNormalised (parameters[edge]) + parameters.getShare (Parameter::sweep);
    return knob.fromNormalised (std::clamp (position, 0.0f, 1.0f));
}

ApertureBand ApertureTransformer::getBand() const noexcept
{
    return { .low = getSweptEdge (Parameter::low),
             .high = getSweptEdge (Parameter::high),
             .slope = parameters.getShare (Parameter::slope),
             .tilt = parameters[Parameter::tilt],
             .isInverted = parameters.isOn (Parameter::invert),
             .sampleRate = sampleRate };
}

void ApertureTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // The same channels are source and destination, so the block is worked on in place.
    float* const channels[] { output.left, output.right };
    frame.process (channels, channels, output.numSamples, [this] { applyBand(); });

    if (isWatched())
        displayRing.write (output.left, output.right, output.numSamples);
}

void ApertureTransformer::applyBand() noexcept
{
    // The optional is empty at first and differs from any band, so the first call fills the table.
    if (const auto band = getBand(); band != bandOfGains)
    {
        band.findGains (gains);
        bandOfGains = band;
    }

    // Both channels get the same real gains, none below zero, which leaves the phases and the
    // balance between left and right alone.
    for (const auto bins : { frame.spectrum (0), frame.spectrum (1) })
        for (size_t k = 0; k < bins.size(); ++k)
            bins[k] *= gains[k];
}

} // namespace halcyne
