// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/VoltageControlledFilter.h"

namespace halcyne
{

namespace
{
constexpr float lowestFrequency = 20.0f, highestFrequency = 20000.0f;
constexpr float highestInRate = 0.49f; // as a share of the sample rate
constexpr double frequencyGlideSeconds = 1.0 / 32.0, resonanceGlideSeconds = 0.005;

constexpr float strongestCombFeedback = 0.98f;
constexpr double combOpeningSeconds = 0.01;

float cubed (float x) noexcept
{
    return x * x * x;
}

// Runs from 0.707 at no resonance over about 25.6 at one half to about 200 at full. The cube
// leaves most of the control's way to the gentle values.
float resonanceToQ (float resonance) noexcept
{
    return 199.3f * cubed (resonance) + 0.707f;
}

/** Sends both channels through a circuit sample by sample. */
template <typename Circuit>
void processCircuit (Circuit& circuit, float* left, float* right, int numSamples) noexcept
{
    processStereo (left, right, numSamples, [&] (StereoSample input) { return circuit.process (input); });
}
} // namespace

//==============================================================================
void VoltageControlledFilter::prepare (double newSampleRate)
{
    sampleRate = (float) newSampleRate;
    // Holds until the first startRun(). reset() leaves it alone, because setStructure() still
    // reads it after calling reset().
    isStarting = true;
    octaves.prepare (frequencyGlideSeconds, newSampleRate, ControlClock::interval);
    resonanceGlide.prepare (resonanceGlideSeconds, newSampleRate, ControlClock::interval);

    for (auto& filter : comb.filters)
        filter.prepare (newSampleRate);

    reset();
}

// Clears what the circuits remember, but not the two glides, so after a change of circuit the
// cutoff and resonance go on from where they had got to.
void VoltageControlledFilter::reset() noexcept
{
    clock.reset();
    onePole = {};
    twoPole = {};
    ladder.reset();
    // The ramps are cleared one by one, since a whole new Comb would also lose what prepare() has
    // set up in its filters.
    comb.delay = comb.feedback = comb.gain = comb.input = {};
    comb.opening = 1.0f;

    for (auto& filter : comb.filters)
        filter.reset();
}

VoltageControlledFilter::Circuit VoltageControlledFilter::findCircuit() const noexcept
{
    // The order of these checks matters: a comb ignores the slope, and the ladder serves every
    // other mode at 24 decibels, the notch included.
    if (structure.mode == Mode::comb)
        return Circuit::comb;

    if (structure.slope == Slope::decibels24)
        return Circuit::ladder;

    // One pole can't make a notch.
    return structure.slope == Slope::decibels6 && structure.mode != Mode::notch ? Circuit::onePole : Circuit::twoPole;
}

void VoltageControlledFilter::setStructure (const Structure& newStructure) noexcept
{
    const auto formerCircuit = findCircuit();
    structure = newStructure;

    // From a low-pass to a high-pass of 12 decibels the circuit stays the same, so its memory is
    // kept and the next startRun() just aims at other shares.
    if (findCircuit() == formerCircuit)
        return;

    reset(); // what the new circuit remembers is old
    // Has to come after reset(), which sets the opening to 1. Once something has been played, a
    // new comb lets its input in from silence.
    comb.opening = isStarting ? 1.0f : 0.0f;
}

void VoltageControlledFilter::moveTo (float frequency, float newResonance) noexcept
{
    // In octaves equal distances are equal ratios: 100 to 200 Hz is as far as 1000 to 2000 Hz. The
    // limits also keep the logarithm finite.
    targetOctaves = std::log2 (juce::jlimit (lowestFrequency, highestFrequency, frequency));
    targetResonance = juce::jlimit (0.0f, 1.0f, newResonance);
}

void VoltageControlledFilter::process (float* left, float* right, int numSamples) noexcept
{
    clock.run (
        numSamples,
        [this] { startRun(); },
        [&] (int start, int count) {
            // Asks the same question as startRun(), so the circuit that runs is the one whose
            // ramps were aimed.
            switch (findCircuit())
            {
                case Circuit::onePole:
                    return processCircuit (onePole, left + start, right + start, count);

                case Circuit::twoPole:
                    return processCircuit (twoPole, left + start, right + start, count);

                case Circuit::ladder:
                    return ladder.process (left + start, right + start, count, ladderGain, ladderTaps);

                case Circuit::comb:
                    return processCircuit (comb, left + start, right + start, count);
            }
        });
}

void VoltageControlledFilter::startRun() noexcept
{
    isStarting = false;
    const float resonance = resonanceGlide.next (targetResonance);
    const float frequency = std::exp2 (octaves.next (targetOctaves));
    // At a rate of 32 kHz this stops at 15680 Hz. The tangent below grows without bound towards
    // half the rate; at this limit it is about 32. The frequency shown to other threads is the one
    // before this limit.
    const float cutoff = std::min (frequency, highestInRate * sampleRate);
    const float g = std::tan (juce::MathConstants<float>::pi * cutoff / sampleRate);
    shownFrequency = frequency;

    switch (findCircuit())
    {
        case Circuit::onePole:
            return onePole.aim (structure.mode, g);

        case Circuit::twoPole:
            shownQ = resonanceToQ (resonance);
            return twoPole.aim (structure.mode, g, resonance);

        case Circuit::ladder:
            return aimLadder (cutoff, resonance);

        case Circuit::comb:
            // The delay is one period of the cutoff, so 48 samples for 1 kHz at 48 kHz. At that
            // rate the opening takes 480 samples, and each run adds its part of them.
            return comb.aim (sampleRate / cutoff, resonance, (float) (ControlClock::interval / (combOpeningSeconds * sampleRate)));
    }
}

//==============================================================================
void VoltageControlledFilter::OnePole::aim (Mode mode, float g) noexcept
{
    const bool isHighPass = mode == Mode::highPass;
    // Dividing by 1 + g solves the integrator's equation for an output that depends on itself
    // within the same sample.
    step.aim (g / (1.0f + g));
    inputShare.aim (isHighPass ? 1.0f : 0.0f);
    lowShare.aim (isHighPass ? -1.0f : 1.0f);
}

inline StereoSample VoltageControlledFilter::OnePole::process (StereoSample input) noexcept
{
    const auto change = (input - low) * step.next();
    const auto lowOutput = low + change;
    // The change counts once for the output and once more for the state. With a step of 0.5, a
    // state of 0 and an input of 1, the output is 0.5 and the state becomes 1.
    low = lowOutput + change;
    return input * inputShare.next() + lowOutput * lowShare.next();
}

//==============================================================================
void VoltageControlledFilter::TwoPole::aim (Mode mode, float g, float resonance) noexcept
{
    const float damping = 1.0f / resonanceToQ (resonance);
    // Falls from 1 without resonance to 1/4 at full.
    const float level = 1.0f / (3.0f * cubed (resonance) + 1.0f); // makes room for the peak
    const float a = 1.0f / (1.0f + g * (g + damping));
    a1.aim (a);
    a2.aim (g * a);
    a3.aim (g * g * a);

    // The high-pass is what band and low leave of the input; the notch is high-pass and low-pass together.
    const bool hasInput = mode == Mode::highPass || mode == Mode::notch;
    inputShare.aim (hasInput ? level : 0.0f);
    bandShare.aim (mode == Mode::bandPass ? level
                   : hasInput             ? -damping * level
                                          : 0.0f);
    // In the notch, the low-pass that is added cancels the one the high-pass subtracts, so nothing
    // of it remains.
    lowShare.aim (mode == Mode::lowPass    ? level
                  : mode == Mode::highPass ? -level
                                           : 0.0f);
}

inline StereoSample VoltageControlledFilter::TwoPole::process (StereoSample input) noexcept
{
    // Used twice below but fetched once, because each next() moves the ramp on by a sample.
    const float c2 = a2.next();
    const auto difference = input - low;
    const auto bandOutput = band * a1.next() + difference * c2;
    const auto lowOutput = low + band * c2 + difference * a3.next();
    // Both outputs need the states of the sample before, so these change only after both are
    // known.
    band = bandOutput * 2.0f - band;
    low = lowOutput * 2.0f - low;
    return input * inputShare.next() + bandOutput * bandShare.next() + lowOutput * lowShare.next();
}

//==============================================================================
void VoltageControlledFilter::aimLadder (float cutoff, float resonance) noexcept
{
    // The feedback is five times the resonance, so it reaches 4 at a resonance of 0.8.
    ladder.setCoefficients (cutoff, getLadderFeedback (resonance), sampleRate);
    ladderGain = 1.0f + 0.5f * resonance; // makes up for what the feedback takes

    // Each pole is P = 1 / (1 + s) of the one before, where s runs from 0 over i at the cutoff. So sums of their powers make
    // any other filter of the fourth order.
    switch (structure.mode)
    {
        // Far below the cutoff P is 1 and the sum 1 - 4 + 6 - 4 + 1 is 0; far above it P is 0 and
        // the entrance alone remains.
        case Mode::highPass: // (1 - P)^4
            ladderTaps = { .entrance = 1.0f, .poles = { -4.0f, 6.0f, -4.0f, 1.0f } };
            return;

        // At the cutoff P (1 - P) is 1/2, its square 1/4, and the factor of 4 brings the peak of
        // this sum to 1.
        case Mode::bandPass: // 4 P^2 (1 - P)^2
            ladderTaps = { .poles = { 0.0f, 4.0f, -8.0f, 4.0f } };
            return;

        // With the same 1/2 at the cutoff, 1 - 2 * 1/2 leaves nothing there, while both ends stay
        // at 1.
        case Mode::notch: // 1 - 2 P (1 - P)
            ladderTaps = { .entrance = 1.0f, .poles = { -2.0f, 2.0f, 0.0f, 0.0f } };
            return;

        case Mode::lowPass:
        // findCircuit() sends this mode to the comb, so it is listed just to complete the switch.
        case Mode::comb:
            ladderTaps = { .lowPass = 1.0f };
    }
}

//==============================================================================
void VoltageControlledFilter::Comb::aim (float newDelay, float resonance, float openingShare) noexcept
{
    // Aims before the opening grows. With a share of 0.1 after a change, the runs aim at 0, 0.1,
    // 0.2 and so on up to 1.
    input.aim (opening);
    opening = std::min (1.0f, opening + openingShare);

    // A resonance of 0 gives -0.98, one half gives no feedback and 1 gives 0.98. Below 1 in size,
    // each echo is weaker than the last. The gain falls to about 0.41 at either end.
    const float strength = juce::jlimit (-strongestCombFeedback, strongestCombFeedback, 2.0f * resonance - 1.0f);
    delay.aim (newDelay);
    feedback.aim (strength);
    gain.aim (1.0f - 0.6f * std::abs (strength)); // makes room for the echoes
}

inline StereoSample VoltageControlledFilter::Comb::process (StereoSample sample) noexcept
{
    // Fetched once for both channels; a next() for each would move the ramps twice as fast and set
    // the channels apart.
    const float d = delay.next(), f = feedback.next();
    sample = sample * input.next();
    return makeStereo (filters[0].process (leftOf (sample), d, f), filters[1].process (rightOf (sample), d, f)) * gain.next();
}

} // namespace halcyne
