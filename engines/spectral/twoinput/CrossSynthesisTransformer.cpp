// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/CrossSynthesisTransformer.h"

#include "dsp/pitch/Pitches.h"
#include "dsp/SpectrumMath.h"
#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/twoinput/CrossSynthesisPanel.h"
#include "engines/spectral/twoinput/CrossSynthesisVisualiserPanel.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Registers the engine with its two panels, and turns pairs of spectra into one by the chosen
// algorithm. For each frame, combine measures both magnitudes, lets one of four methods fill
// result, tilts and smooths that, and writes it back onto the carrier's bins. The methods share
// the member arrays, so order matters: blendPhases overwrites the carrier's magnitudes and has to
// come last. Spectra held from frame to frame give FREEZE and DENSITY their effect, and forget
// clears them when the frame size changes. The finished samples pass through a limiter.
const RegisteredEngine<CrossSynthesisTransformer, CrossSynthesisPanel, CrossSynthesisVisualiserPanel> registration;

constexpr int smallestOrder = 9;
// Each frame is 80% new and 20% the last output, so after three frames 0.2 * 0.2 * 0.2 = 0.8% of
// an old spectrum is left.
constexpr float keptOfLastFrame = 0.2f;

std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        withModulation (makeChoice ("mode",
                                    "Mode",
                                    "Cross-synthesis algorithm  -  Morph blends spectra; Swap takes magnitude from B with phase from A; iSwap is the mirror; Multiply intersects spectra",
                                    { "Morph", "Swap", "iSwap", "Multiply" })),
        makePercentage ("morph", "Morph", "Morph amount  -  0% pure carrier, 100% pure modifier", 50.0f),
        makeKnob ("tilt", "Tilt", "Spectral tilt  -  -12 to +12 dB/octave", { -12.0f, 12.0f, 0.0f }, "dB"),
        makeKnob ("formant", "Formant", "Modifier formant shift in semitones", { -12.0f, 12.0f, 0.0f }, "st"),
        makeSteps ("freeze", "Freeze", "Freeze modifier envelope", { 0.0f, 1.0f }),
        makePercentage ("density", "Density", "Modifier envelope refresh rate  -  100% updates every frame, 0% updates rarely", 100.0f),
        makeKnob ("modgain", "Mod Gain", "Modifier input gain", { 0.0f, 200.0f, 100.0f }, "%"),
        makeSteps ("fftsize", "Quality", "FFT window size  -  larger = better frequency resolution but more latency", { 0.0f, 3.0f, 3.0f }),
    };
}
} // namespace

CrossSynthesisTransformer::CrossSynthesisTransformer() : TwoInputTransformer (typeId, makeDescriptors()) {}

int CrossSynthesisTransformer::getWantedOrder() const noexcept
{
    // Choice 0 gives order 9, a frame of 512 samples; choice 3 gives order 12, or 4096.
    return smallestOrder + parameters.getInt (Parameter::fftSize);
}

void CrossSynthesisTransformer::prepare (double newSampleRate, int maxBlockSize)
{
    // The attack length depends on the sample rate. The limiter's delay counts towards the latency
    // that getLatencySamples reports, on top of the frame.
    limiter.prepare (newSampleRate, CeilingLimiter::findAttackLength (newSampleRate));
    sizeFade.prepare (newSampleRate);
    TwoInputTransformer::prepare (newSampleRate, maxBlockSize);
}

void CrossSynthesisTransformer::reset()
{
    sizeFade.reset();
    TwoInputTransformer::reset();
}

void CrossSynthesisTransformer::forget() noexcept
{
    // Held values belong to bins, and a bin stands for another frequency in another frame size: at
    // 48 kHz, bin 10 is 937.5 Hz with 512 samples but about 117 Hz with 4096. They can't be
    // carried over.
    heldEnvelope = heldModifier = heldCarrier = smoothed = {};
    productGain = 1.0f;
    limiter.reset();
}

void CrossSynthesisTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    const int order = getWantedOrder();

    // The held spectra are dropped together with the old size, so no frame of the new size is
    // blended with bins of the old one.
    const auto changeSize = [&] {
        frame.setOrder (order);
        forget();
    };

    // The limiter works in place on just the range that was rendered, so each range has to be
    // rendered before it is limited.
    const auto render = [&] (int start, int length) {
        processRange (context, output, start, length);
        limiter.process (output.left + start, output.right + start, length);
    };

    // The wanted order comes from the parameter, the frame's order is the one in use; a difference
    // between them asks for a change of size.
    sizeFade.process (output, order != frame.getOrder(), changeSize, render);
}

float CrossSynthesisTransformer::combine (const Spectra& spectra) noexcept
{
    using Self = CrossSynthesisTransformer;
    // Indexed by the mode parameter, so the order has to match Mode, the choices in
    // makeDescriptors and the lists of names in both panels.
    static constexpr std::array modes { &Self::morphEnvelopes, &Self::swapMagnitudes, &Self::swapPhases, &Self::multiply };

    spectrum::magnitudes (spectra.carrier, carrier.data());
    spectrum::magnitudes (spectra.modifier, modifier.data());
    (this->*modes[(size_t) parameters.getInt (Parameter::mode)]) (spectra);
    // The tilt changes result before the smoothing, so a turn of TILT is smoothed like any other
    // change of the spectrum.
    applyTilt();

    for (size_t k = 0; k < spectra.carrier.size(); ++k)
        smoothed[k] = juce::jmap (keptOfLastFrame, result[k], smoothed[k]);

    // Needs the magnitudes the bins have now as well as the wanted ones, which is why a method
    // that turns phases must leave carrier up to date.
    spectrum::setMagnitudes (spectra.carrier, carrier.data(), smoothed.data());
    return 1.0f;
}

//==============================================================================
/** Envelopes and what is left without them, the detail, are blended apart: the modifier's detail is always live. */
void CrossSynthesisTransformer::morphEnvelopes (const Spectra& spectra) noexcept
{
    // The envelope starts as the held one, so that there is still something to blend with when no
    // modifier is present.
    BinValues carrierEnvelope, liveEnvelope {}, envelope = heldEnvelope, carrierDetail, detail;
    extractEnvelope (carrier, carrierEnvelope);

    if (spectra.hasModifier)
    {
        extractEnvelope (modifier, liveEnvelope);
        follow (heldEnvelope, liveEnvelope);
        shiftFormants (heldEnvelope, envelope);
    }

    for (size_t k = 0; k < spectra.carrier.size(); ++k)
    {
        // Dividing by the envelope leaves the fine structure: a magnitude of 0.6 over an envelope
        // of 0.2 has a detail of 3. The tiny addend avoids a division by zero.
        carrierDetail[k] = carrier[k] / (carrierEnvelope[k] + tinyMagnitude);
        detail[k] = modifier[k] / (liveEnvelope[k] + tinyMagnitude);
    }

    const float amount = parameters.getShare (Parameter::morph);
    // Halfway between 0.1 and 0.4 a geometric blend gives 0.2, an even step in decibels. The
    // output is also the second input here.
    blendGeometrically (binsOf (carrierEnvelope), envelope.data(), amount, envelope.data());
    blendGeometrically (binsOf (carrierDetail), detail.data(), amount, detail.data());
    juce::FloatVectorOperations::multiply (result.data(), envelope.data(), detail.data(), frame.getNumBins());
}

void CrossSynthesisTransformer::swapMagnitudes (const Spectra& spectra) noexcept
{
    // Only magnitudes are replaced; the carrier's bins keep their phases, as blendPhases isn't
    // called.
    holdAndShiftModifier (spectra.hasModifier, result);
    blendGeometrically (binsOf (carrier), result.data(), parameters.getShare (Parameter::morph), result.data());
}

void CrossSynthesisTransformer::swapPhases (const Spectra& spectra) noexcept
{
    // In this mode it is the carrier's magnitudes that are held, frozen and shifted, as they are
    // what the output keeps. They have to be read before blendPhases overwrites them.
    follow (heldCarrier, carrier);
    shiftFormants (heldCarrier, result);

    BinValues shares;
    shares.fill (parameters.getShare (Parameter::morph));
    blendPhases (spectra, shares);
}

void CrossSynthesisTransformer::multiply (const Spectra& spectra) noexcept
{
    constexpr double silentEnergy = 1.0e-18;
    constexpr float highestGain = 64.0f, gainSpeed = 0.3f;
    constexpr float highestOvershoot = 2.0f; // a gain left over from silence would let the next sound in some 40 dB too loud

    BinValues shifted, shares;
    holdAndShiftModifier (spectra.hasModifier, shifted);
    double carrierEnergy = 0.0, productEnergy = 0.0;

    for (size_t k = 0; k < spectra.carrier.size(); ++k)
    {
        result[k] = carrier[k] * shifted[k];
        // The louder source has more say in the phase: a carrier of 0.3 against 0.1 gives the
        // modifier a share of about 0.25.
        shares[k] = 1.0f - carrier[k] / (carrier[k] + shifted[k] + tinyMagnitude);
        carrierEnergy += juce::square ((double) carrier[k]);
        productEnergy += juce::square ((double) result[k]);
    }

    // Brings the product to the carrier's energy: energies of 4 and 0.01 ask for sqrt (400) = 20.
    // A silent product gets 1 rather than a huge quotient.
    const float wantedGain = productEnergy > silentEnergy ? (float) std::sqrt (carrierEnergy / productEnergy) : 1.0f;
    // Goes 30% of the way in each frame, but never beyond twice the wanted gain. From 64 with 2
    // wanted, the step alone would leave 45.4; the cap makes it 4.
    productGain = std::min (productGain + (std::min (wantedGain, highestGain) - productGain) * gainSpeed, wantedGain * highestOvershoot);

    juce::FloatVectorOperations::multiply (result.data(), productGain, frame.getNumBins());
    // Reads the carrier's own magnitudes, so it has to come before blendPhases, which replaces
    // them.
    blendGeometrically (binsOf (carrier), result.data(), parameters.getShare (Parameter::morph), result.data());
    blendPhases (spectra, shares);
}

//==============================================================================
/** Cepstral smoothing: the logarithm of the magnitudes, without what changes quickly from bin to bin. */
void CrossSynthesisTransformer::extractEnvelope (BinValues& magnitudes, BinValues& envelope) noexcept
{
    constexpr size_t numKept = 30;
    const auto size = (size_t) frame.getSize();
    const auto levels = binsOf (envelope);
    std::array<Bin, std::tuple_size_v<BinValues>> bins;
    // Room for 1 << usualOrder samples, so the frame's order must not exceed usualOrder.
    std::array<float, 1 << usualOrder> cepstrum;

    // The floor keeps the logarithm of an empty bin finite.
    spectrum::logarithms (binsOf (magnitudes), tinyMagnitude, levels.data());
    std::ranges::copy (levels, bins.begin());
    frame.getTransform().inverse (bins.data(), cepstrum.data());

    // Slow changes across the bins lie at both ends of the cepstrum, fast ones in the middle. With
    // 512 samples, indices 30 to 481 are cleared.
    std::fill (cepstrum.data() + numKept, cepstrum.data() + size - numKept, 0.0f);
    cepstrum[numKept - 1] *= 0.5f;
    cepstrum[size - numKept] *= 0.5f;

    frame.getTransform().forward (cepstrum.data(), bins.data());
    std::transform (bins.data(), bins.data() + levels.size(), levels.data(), [] (Bin bin) { return bin.real(); });
    spectrum::exponentials (levels, levels.data());
}

/** As fast as DENSITY says, and not at all under FREEZE, but that catches at once what it is to hold. */
void CrossSynthesisTransformer::follow (BinValues& held, BinValues& live) noexcept
{
    constexpr float longestSeconds = 6.0f, atOnceFrom = 0.999f;

    // Once the latch refuses, the held spectrum stays as it is. While it still accepts under
    // FREEZE, the share below is 1, which copies the live values at once.
    const bool isFrozen = parameters.isOn (Parameter::freeze);

    if (! latch.takes (isFrozen, { binsOf (held) }, { binsOf (live) }, 1.0f / getFrameRate()))
        return;

    const float density = parameters.getShare (Parameter::density);
    // The square gives finer control near 100%: a density of 50% means 0.25 * 6 = 1.5 seconds, or
    // 150 frames at 100 frames per second. It is at least one frame.
    const float frames = std::max (1.0f, juce::square (1.0f - density) * longestSeconds * getFrameRate());
    const float share = isFrozen || density >= atOnceFrom ? 1.0f : shareOfWay (frames, 1.0);

    for (size_t k = 0; k < (size_t) frame.getNumBins(); ++k)
        held[k] = (1.0f - share) * held[k] + share * live[k];
}

void CrossSynthesisTransformer::shiftFormants (BinValues& held, BinValues& shifted) const noexcept
{
    // The held spectrum itself stays unshifted, so shifts don't pile up from frame to frame and
    // FORMANT still works on a frozen spectrum.
    stretchBins (binsOf (held), ratioOfSemitones (parameters[Parameter::formant]), shifted.data());
}

void CrossSynthesisTransformer::holdAndShiftModifier (bool hasModifier, BinValues& shifted) noexcept
{
    // Without a modifier even a frozen spectrum is dropped, so that a later one starts from zero.
    if (hasModifier)
        follow (heldModifier, modifier);
    else
        heldModifier = {};

    shiftFormants (heldModifier, shifted);
}

/** Points each bin of the carrier between its own phase and the modifier's. */
void CrossSynthesisTransformer::blendPhases (const Spectra& spectra, const BinValues& modifierShares) noexcept
{
    BinValues carrierShares;

    for (size_t k = 0; k < spectra.carrier.size(); ++k)
        carrierShares[k] = 1.0f - modifierShares[k];

    // Both bins get their shares as lengths, so that their sum points between the two phases. This
    // overwrites the modifier's spectrum.
    spectrum::setMagnitudes (spectra.carrier, carrier.data(), carrierShares.data());
    spectrum::setMagnitudes (spectra.modifier, modifier.data(), modifierShares.data());

    for (size_t k = 0; k < spectra.carrier.size(); ++k)
        spectra.carrier[k] += spectra.modifier[k];

    // The sum is shorter than 1 where the phases differ: shares of 0.75 and 0.25 at a right angle
    // give about 0.79. Measured anew, it lets combine set the right magnitudes.
    spectrum::magnitudes (spectra.carrier, carrier.data());
}

/** So many decibels in each octave: a power of the frequency. The frame keeps its energy, as TILT is for colour, not for level. */
void CrossSynthesisTransformer::applyTilt() noexcept
{
    constexpr float lowestFrequency = 20.0f, leastTilt = 0.01f;
    constexpr float pivot = 1000.0f; // only keeps the gains at a size that can be calculated with
    const float tilt = parameters[Parameter::tilt], binWidth = getBinWidth();

    if (std::abs (tilt) <= leastTilt)
        return;

    BinValues values;
    const auto gains = binsOf (values);

    // The lower limit also keeps bin 0 above zero, so its logarithm is finite without a floor.
    for (int k = 0; k < (int) gains.size(); ++k)
        gains[(size_t) k] = std::max (lowestFrequency, (float) k * binWidth) / pivot;

    spectrum::logarithms (gains, 0.0f, gains.data());
    // Makes the exponent: at 6 dB per octave, 2000 Hz is one octave above the pivot and gets a
    // factor of about 2, 500 Hz about 0.5.
    juce::FloatVectorOperations::multiply (gains.data(), tilt * nepersPerDecibel / std::log (2.0f), gains.size());
    spectrum::exponentials (gains, gains.data());
    double before = 0.0, after = 0.0;

    for (size_t k = 0; k < gains.size(); ++k)
    {
        before += juce::square ((double) result[k]);
        result[k] *= gains[k];
        after += juce::square ((double) result[k]);
    }

    // If the tilt made the energy four times as large, all bins are halved. A silent frame is left
    // alone, as it would divide by zero.
    if (after > 0.0)
        juce::FloatVectorOperations::multiply (result.data(), (float) std::sqrt (before / after), gains.size());
}

} // namespace halcyne
