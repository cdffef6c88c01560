// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/ModalString.h"

#include "dsp/Glide.h"

namespace halcyne
{

using namespace synthMath;

namespace
{
constexpr double offsetCutoff = 1.5; // of the high-pass that keeps the loop from drifting away
// The loop's signal is clipped at 1 / 0.42, about 2.38, instead of 1.
constexpr float headroom = 0.42f;

/** A delay as whole samples and an allpass that makes up the fraction, which is kept away from 0, where it would ring. */
struct SplitDelay
{
    // The fraction lies between 0.1 and 1.1. A total of 10.5 gives 10 samples and a coefficient of
    // 0.333; 10.05 gives 9 samples, a fraction of 1.05 and -0.024.
    explicit SplitDelay (float total) noexcept
        : whole ((int) (total - 0.1f)), coefficient ((1.0f - (total - (float) whole)) / (1.0f + (total - (float) whole)))
    {
    }

    // Must stay declared before the coefficient, whose initialiser reads it.
    int whole;
    float coefficient;
};
} // namespace

void ModalString::prepare (double sampleRate, int modeIndex)
{
    mode = modeIndex;
    const auto growth = (float) std::max (1.0, sampleRate / 48000.0); // so that the same notes fit at every rate
    // At 48 kHz this reaches down to about 12 Hz for mode 0 and 47 Hz for the others.
    longest = (mode == 0 ? 4088.0f : 1016.0f) * growth;

    // The high-pass hurries a cycle of L samples by L^2 times this, which the line makes up for.
    offsetLead = (float) offsetCutoff / (twoPi * (float) sampleRate);
    offsetShare = shareOfWay (1.0 / (twoPi * offsetCutoff), sampleRate);

    // A power of two lets a mask wrap the positions, negative ones included.
    ring.resize ((size_t) juce::nextPowerOfTwo ((int) longest + 8));
    comb.resize (mode == 0 ? ring.size() / 4 : ring.size() / 2);
    clear();
}

void ModalString::clear() noexcept
{
    // Leaves the long lines to render(), so that clearing is cheap and needs no memory.
    needsWiping = true;
    input = {};
    loop = {};
    restartExciter();
}

void ModalString::restartExciter() noexcept
{
    input.phase = 0.0;
    // Mode 0 takes the multipliers 1 and 2, mode 1 takes 3 and 4, and so on: no two noises are
    // alike, yet each repeats after a restart.
    clickNoise.setSeed (0x01234567u + 0x9e3779b9u * (juce::uint32) (2 * mode + 1));
    clockNoise.setSeed (0x01234567u + 0x9e3779b9u * (juce::uint32) (2 * mode + 2));
}

void ModalString::update (const ModalParams& p, const ModalTuning& common, SynthTick tick) noexcept
{
    const float ratio = modalRatio (mode, p.spread);
    tuning = common;
    tuning.exciterStep *= ratio;
    length = std::clamp (common.delay / ratio, 6.0f, longest);
    // A mode at twice the pitch makes twice the trips in a second, so the root lets it ring about
    // as long. Each higher mode then loses another 2% a trip.
    gain = std::pow (common.loopGain, 1.0f / ratio) * (1.0f - 0.02f * (float) mode) * (p.invert ? -1.0f : 1.0f);

    const float damping = 0.5f * p.damping * p.damping;
    // A blend of 0 passes its input; 0.5 averages two neighbouring samples. Each delays low notes
    // by as many samples as its blend.
    lowPasses = { 0.5f * (1.0f - p.fbFilter), damping, damping };
    dispersion = 0.42f * p.spread;

    // The filters in the loop delay it too.
    const float filterDelay = lowPasses[0] + 2.0f * damping + 4.0f * (1.0f + dispersion) / (1.0f - dispersion);
    // With open filters and no spread the four allpasses take 4 samples: a length of 200 at 48 kHz
    // leaves 196, plus 0.2 for the high-pass.
    ringDelay.aim (std::clamp (length - filterDelay + length * length * offsetLead, 4.0f, (float) ring.size() - 1.0f), tick);

    // Striking at one place is a comb. Its gain at the mode's own pitch is made the same for every place.
    pickPlace = length * (0.02f + 0.48f * p.pick);
    const float combDelay = std::clamp (std::floor (pickPlace), 1.0f, (float) comb.size() - 1.0f);
    // The comb's gain at the mode's pitch is 2 sin(pi * delay / length), and the constant is its
    // value at the 2% place. So the gain is about 1 there and 0.063 at the middle. The floor of
    // 0.05 bounds it for very short delays.
    combGain = 0.125581f / std::max (-2.0f * parabolicSine (combDelay / (2.0f * length)), 0.05f);
}

void ModalString::excite (int numSamples, const ModalParams& p, const ModalDrive& drive, float* feed) noexcept
{
    const float smoothing = 0.92f - 0.62f * p.drive, step = tuning.exciterStep, share = tuning.inputShare;
    const int mask = (int) comb.size() - 1, combDelay = std::clamp ((int) pickPlace, 1, mask);
    float* const line = comb.data();
    auto in = input;

    for (size_t i = 0; i < (size_t) numSamples; ++i)
    {
        in.phase += step;
        float x = drive.external[i];

        if (! p.isPlucked && drive.level[i] != 0.0f)
        {
            const auto phase = (float) fractionOf (in.phase + (drive.phaseOffsets != nullptr ? drive.phaseOffsets[i] : 0.0f));
            // The string's own exciter fades out as the external input, already scaled by the same
            // setting, fades in.
            x += mix (modalExciterWave (phase, p.wave, step), drive.noise[i], p.noise) * drive.level[i] * (1.0f - p.scIn);
        }

        if (! p.isPlucked && drive.click[i] != 0.0f)
            x += clickNoise.nextBipolar() * drive.click[i];

        in.smoothed = in.smoothed * smoothing + x * (1.0f - smoothing);
        // Little drive takes mostly the smoothed signal, 92% at 0; full drive takes 30% of a
        // lighter smoothing and sounds brighter.
        in.first = in.first * (1.0f - share) + mix (x, in.smoothed, smoothing) * share;
        in.second = in.second * (1.0f - share) + in.first * share;

        line[in.combPosition] = in.second;
        // A pluck skips the comb, as pluck() already puts the striking place into its shape.
        feed[i] = p.isPlucked ? in.second : (in.second - line[(in.combPosition - combDelay) & mask]) * combGain;
        in.combPosition = (in.combPosition + 1) & mask;
    }

    in.phase = fractionOf (in.phase);
    input = in;
}

void ModalString::pluck (int position) noexcept
{
    // The peak stays at least 2 below the length, so neither slope divides by 0. The length is
    // never under 6.
    const int whole = (int) length, peak = std::clamp ((int) pickPlace, 1, whole - 2), mask = (int) ring.size() - 1;
    const float height = 2.5f * tuning.driveLevel * getWeight();

    // Adds a triangle over the last period written, so what rings already goes on. A length of 100
    // with pick 0.5 rises to sample 26 and falls to 0 at sample 99.
    for (int i = 0; i < whole; ++i)
        ring[(size_t) ((position - whole + i) & mask)] +=
            height * (i < peak ? (float) i / (float) peak : (float) (whole - i - 1) / (float) (whole - peak - 1));
}

forcedinline float ModalString::Loop::damp (float x, const std::array<float, 3>& blends) noexcept
{
    for (size_t k = 0; k < blends.size(); ++k)
        x = mix (x, std::exchange (lowPassInputs[k], x), blends[k]);

    return x;
}

forcedinline float ModalString::Loop::disperse (float x, float fractionCoefficient, float dispersion) noexcept
{
    // An allpass's last output is the next one's last input, so one stored value serves both.
    float lastInput = allpassOutputs[0];
    x = allpassOutputs[0] = (fractionCoefficient * x + std::exchange (fractionInput, x)) - fractionCoefficient * lastInput;

    for (size_t k = 1; k < allpassOutputs.size(); ++k)
    {
        const float lastOutput = allpassOutputs[k];
        x = allpassOutputs[k] = (lastInput + dispersion * lastOutput) - dispersion * x;
        lastInput = lastOutput;
    }

    return x;
}

void ModalString::resonate (TickSpan span, const ModalDrive& drive, const float* feed, float hiss, float* sum) noexcept
{
    // Copies that nothing else can point to stay in registers.
    const float weight = getWeight(), stiffness = dispersion, loopGain = gain, share = offsetShare;
    const int mask = (int) ring.size() - 1;
    const auto glide = ringDelay;
    const auto blends = lowPasses;
    float* const line = ring.data();
    auto state = loop;
    auto noise = clockNoise;
    SplitDelay delay (glide.from);

    for (int i = 0; i < span.length; ++i)
    {
        // Plucks before the tap is read, so the new shape is heard from this very sample.
        if (drive.plucks[(size_t) i])
            pluck (state.position);

        if (glide.from != glide.to)
            delay = SplitDelay (glide.at (span.start + i));

        const float tap = line[(state.position - delay.whole) & mask];
        const float filtered = state.disperse (state.damp (tap, blends) * loopGain, delay.coefficient, stiffness);
        // Only what comes round the loop is clipped; the feed enters at full size. Taking away the
        // running mean is the high-pass.
        const float value = modalClip (headroom * filtered) * (1.0f / headroom) + (feed[i] + hiss * noise.nextBipolar()) - state.offset;
        state.offset += value * share;
        line[state.position] = value;
        state.position = (state.position + 1) & mask;
        state.level += (std::abs (tap) - state.level) * 0.0005f;
        sum[i] += tap * weight;
    }

    // Nothing done above lasts until the copies are stored back.
    loop = state;
    clockNoise = noise;
}

void ModalString::render (TickSpan span, const ModalParams& p, const ModalDrive& drive, float* sum) noexcept
{
    if (std::exchange (needsWiping, false))
        for (auto* line : { &ring, &comb })
            std::ranges::fill (*line, 0.0f);

    // A faint noise shared out among the modes, 26 times stronger at full clock bleed.
    const float hiss = 7.0e-6f / (float) p.modes * (25.0f * p.clockBleed + 1.0f);
    float feed[SynthTick::length];
    excite (span.length, p, drive, feed);
    resonate (span, drive, feed, hiss, sum);

    // The offset sums up the loop's values, so a NaN stays in it and one test for each span finds
    // it. The lines are then wiped at the next render.
    if (! std::isfinite (loop.offset))
        clear();
}

} // namespace halcyne
