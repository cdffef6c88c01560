// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/FilterCascade.h"

namespace halcyne
{

namespace
{
constexpr float lowestCutoff = 20.0f;
constexpr float highestCutoff = 20000.0f;
constexpr float openInRate = 0.49f;       // the cutoff of an open low-pass, as a share of the sample rate
constexpr float highestResonance = 0.99f; // just before the filter would sing by itself
// The damping at which a two-pole section has no peak; also the value for no resonance.
constexpr float criticalDamping = 2.0f;
constexpr double glideSeconds = 0.005;
} // namespace

void FilterCascade::prepare (double newSampleRate) noexcept
{
    sampleRate = (float) newSampleRate;
    // The glides move once in a run of the clock, not once a sample, and so need its interval to
    // keep their time.
    octaves.prepare (glideSeconds, newSampleRate, ControlClock::interval);
    damping.prepare (glideSeconds, newSampleRate, ControlClock::interval);
    reset();
}

void FilterCascade::reset() noexcept
{
    clock.reset();
    sections = {};
    octaves.reset();
    damping.reset();
    gainRamp = dampingRamp = {};
}

void FilterCascade::setStructure (const Structure& newStructure) noexcept
{
    const int numUsed = std::exchange (structure, newStructure).numSections;

    // Going from two sections to four clears the third and fourth, which have not run lately.
    // Those in use keep their state, also when only the mode changes.
    for (int s = numUsed; s < structure.numSections; ++s)
        sections[(size_t) s].reset(); // what they remember is old
}

void FilterCascade::moveTo (float cutoff, float resonance) noexcept
{
    // A low-pass at the end of its knob is open. It still turns the highs, so mixed with the track it would dull them.
    const bool isOpen = structure.mode == Mode::lowPass && cutoff >= highestCutoff;
    // Gliding in octaves makes equal steps sound equal. At 48 kHz an open low-pass goes to 23520
    // Hz.
    targetOctaves = std::log2 (isOpen ? std::max (highestCutoff, openInRate * sampleRate)
                                      : juce::jlimit (lowestCutoff, highestCutoff, cutoff));
    // A resonance of 0 gives 2, 0.5 gives 1, and 1 is held at 0.99 and gives 0.02.
    targetDamping = criticalDamping * (1.0f - juce::jlimit (0.0f, highestResonance, resonance));
}

//==============================================================================
void FilterCascade::process (float* left, float* right, int numSamples) noexcept
{
    // Mode and movement are picked once for each stretch, so the loop over the samples has no such
    // branches. This reads isGliding, which startRun() has set by then.
    const auto render = [&] (int start, int count) {
        const auto process =
            structure.mode == Mode::lowPass
                ? (isGliding ? &FilterCascade::processAs<Mode::lowPass, true> : &FilterCascade::processAs<Mode::lowPass, false>)
                : (isGliding ? &FilterCascade::processAs<Mode::highPass, true>
                             : &FilterCascade::processAs<Mode::highPass, false>);
        (this->*process) (left + start, right + start, count);
    };

    clock.run (
        numSamples, [this] { startRun(); }, render);
}

void FilterCascade::startRun() noexcept
{
    // After a reset neither glide rests, so the first run works out the coefficients in any case.
    isGliding = ! octaves.restsAt (targetOctaves) || ! damping.restsAt (targetDamping);

    if (isGliding)
    {
        // The costly way back to Hz and on to a gain is taken once in a run; the ramp fills in the
        // samples between.
        gainRamp.aim (StateVariableCoefficients::gainFor (std::exp2 (octaves.next (targetOctaves)), sampleRate));
        dampingRamp.aim (damping.next (targetDamping));
    }
}

template <FilterCascade::Mode mode, bool isMoving>
void FilterCascade::processAs (float* left, float* right, int numSamples) noexcept
{
    // Needs at least one section; with none this would wrap around to a huge index.
    const auto last = (size_t) structure.numSections - 1;

    const auto through = [this] (size_t section, StereoSample input, const StateVariableCoefficients& coefficients) {
        const auto outputs = sections[section].process (input, coefficients);
        return mode == Mode::lowPass ? outputs.low : outputs.high;
    };

    const auto throughAll = [&] (StereoSample sample) {
        if constexpr (isMoving)
        {
            const float gain = gainRamp.next();
            // These are members, so once the glides rest, the unmoving variant goes on with the
            // last values set here.
            plain = { gain, criticalDamping };
            resonant = { gain, dampingRamp.next() };
        }

        for (size_t s = 0; s < last; ++s)
            sample = through (s, sample, plain);

        return through (last, sample, resonant);
    };

    processStereo (left, right, numSamples, throughAll);
}

} // namespace halcyne
