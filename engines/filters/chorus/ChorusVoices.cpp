// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusVoices.h"

#include "dsp/Avx2.h"

namespace halcyne
{

namespace
{
// Writes the darkened input into one stereo delay line and replaces it by the sum of two to four
// voices that read the line at moving delays. startRun() settles the number of voices, the LFO,
// the gains and the tone, then computes the voices' sum for the whole run in advance. process()
// hands that sum out piece by piece while it writes the input for later runs. So each run needs
// its startRun() first, and its pieces together may not be longer than the control interval.
constexpr float pi = juce::MathConstants<float>::pi;

// The delays stay between 10 and 30 ms.
constexpr float centreDelay = 0.02f, deepestSwing = 0.01f; // seconds
constexpr double changeSeconds = 2048.0 / 48000.0;

/** Where the voices stand in the LFO's cycle when they are fully wide; otherwise they are spread evenly. */
constexpr std::array<std::array<float, ChorusVoices::maxVoices>, ChorusVoices::maxVoices + 1> widePhases { {
    {},
    {},
    { 0.0f, 0.5f },
    { 0.0f, 0.5f, 0.25f },
    { 0.0f, 0.5f, 0.25f, 0.75f },
} };

/** A sine that the wide amount bends towards a rounded square. */
float lfoShape (float phase, float wide) noexcept
{
    const float sine = std::sin (2.0f * pi * phase);
    // Dividing by tanh (3) keeps the peaks at 1, so the bend doesn't deepen the swing. With wide
    // at 1, a sine of 0.5 becomes about 0.79.
    return wide <= 0.0f ? sine : sine + (std::tanh (3.0f * sine) / std::tanh (3.0f) - sine) * 0.7f * wide;
}

/** Leaves quiet samples alone and holds back what is louder than the knee. */
forcedinline WideRun saturated (const WideRun& run) noexcept
{
    constexpr float knee = 0.6f;
    const auto within = clampSides (run, knee), excess = run - within;
    // The excess alone is bent, so the curve has no step at the knee: 1.6 has an excess of 1,
    // which becomes 0.67, and gives 1.27. The result stays below 2.6.
    return within + excess / (WideRun::max (excess, -excess) * 0.5f + 1.0f);
}

/** What a ramp goes through in a run. */
forcedinline WideRun valuesOf (auto ramp) noexcept
{
    return makeRun ([&] (size_t) { return StereoSample (ramp.next()); });
}
} // namespace

void ChorusVoices::prepare (double newSampleRate)
{
    sampleRate = (float) newSampleRate;
    // Room for the longest delay and one run more, because the voices are read a whole run at a
    // time.
    line.setMaximumDelay (ControlClock::interval + (int) std::ceil ((centreDelay + deepestSwing) * sampleRate));
    reset();
}

void ChorusVoices::reset() noexcept
{
    line.reset();
    toneFilter.reset();
    // No tone is negative, so the next run has to compute the coefficients anew.
    lastTone = -1.0f;
    phase = wrapPhase (phase + restart.finish());
}

float ChorusVoices::getPhase (int voice, float wide) const noexcept
{
    // With three voices and wide at 0.5, voice 1 stands between 0.333 and 0.5, at 0.417 of a cycle
    // from the first.
    const float even = (float) voice / (float) numVoices;
    return wrapPhase (phase + even + (widePhases[(size_t) numVoices][(size_t) voice] - even) * wide);
}

void ChorusVoices::startRun (const Settings& settings) noexcept
{
    // Comes first, because it can change numVoices and void lastWidth, on which the phases and
    // places below depend.
    changeNumVoices (settings.numVoices);
    phase = wrapPhase (ControlClock::movePhase (phase, settings.rate, sampleRate) + restart.next());

    for (int i = 0; i < numVoices; ++i)
    {
        const float swing = deepestSwing * settings.depth * lfoShape (getPhase (i, settings.wide), settings.wide);
        auto& voice = voices[(size_t) i];
        voice.lastDelay = (centreDelay + swing) * sampleRate;
        voice.delay.aim (voice.lastDelay);
    }

    if (! juce::exactlyEqual (std::exchange (lastWidth, settings.width), settings.width))
        placeVoices (settings.width);

    // Falls from 1 at the start of a change to 0 at its middle and rises to 1 again.
    const float fade = change < 1.0f ? juce::square (std::cos (pi * change)) : 1.0f;

    // Takes the unused voices too: their places are 0, so their gains are aimed at silence.
    for (size_t i = 0; i < voices.size(); ++i)
        voices[i].gains.aim (places[i] * fade);

    aimTone (settings.tone);
    alsoForAvx2 ([&] { sumVoices (settings.wide); });
}

void ChorusVoices::changeNumVoices (int wanted) noexcept
{
    // The fade is symmetrical about 0.5, so a change at 0.7 goes on from 0.3 at the same level.
    // One that is still fading out just takes the new number.
    if (std::exchange (nextNumVoices, wanted) != wanted && change > 0.5f)
        change = 1.0f - change; // back to where the level was the same

    change = std::min (1.0f, change + (float) (ControlClock::interval / (changeSeconds * sampleRate)));

    if (change >= 0.5f && std::exchange (numVoices, nextNumVoices) != nextNumVoices)
        lastWidth = -1.0f; // they need new places
}

/** Places the voices by equal power and keeps their sum at the level of one. */
void ChorusVoices::placeVoices (float width) noexcept
{
    places = {};
    StereoSample power;

    for (int i = 0; i < numVoices; ++i)
    {
        // Runs from -0.5 to 0.5. Two voices at full width get the angles 0 and a quarter turn,
        // hard left and hard right; at a width of 0 all get an eighth turn, the centre.
        const float place = (float) i / (float) (numVoices - 1) - 0.5f;
        const float angle = (place * width + 0.5f) * 0.5f * pi;
        places[(size_t) i] = makeStereo (std::cos (angle), std::sin (angle));
        power += places[(size_t) i] * places[(size_t) i];
    }

    // The louder side decides, so neither exceeds a power of 1. Three centred voices have 1.5 on
    // each side and are scaled by 0.816.
    for (auto& place : places)
        place *= 1.0f / std::sqrt (std::max (leftOf (power), rightOf (power)));
}

void ChorusVoices::aimTone (float tone) noexcept
{
    // The cutoff rises by equal ratios: 1 kHz at a tone of 0, about 4.2 kHz at 0.5 and 18 kHz at
    // 1. The limit keeps it below half of a low sample rate.
    constexpr float darkest = 1000.0f, span = 18.0f, q = 0.707f, highestInRate = 0.45f;

    if (! juce::exactlyEqual (std::exchange (lastTone, tone), tone))
        toneCoefficients = StateVariableCoefficients::tuned (
            std::min (darkest * std::pow (span, tone), highestInRate * sampleRate), q, sampleRate);
}

forcedinline void ChorusVoices::sumVoices (float wide) noexcept
{
    // Subtracting a delay from this mirrors it about the centre: 25 ms becomes 15 ms.
    const double mirror = 2.0f * centreDelay * sampleRate;
    crossed.aim (0.5f * wide);
    sum = 0.0f;
    numDone = 0;

    for (auto& voice : std::span (voices).first ((size_t) numVoices))
    {
        const double first = voice.delay.next(), last = voice.lastDelay;
        auto signal = readComingRun (line, first, last);

        // The second read is needed only for the wide sound. At most half of each side is crossed
        // over.
        if (wide > 0.0f)
            signal += (readComingRun (line, mirror - first, mirror - last).withSidesSwapped() - signal) * valuesOf (crossed);

        sum += saturated (signal) * valuesOf (voice.gains);
    }
}

void ChorusVoices::process (std::span<StereoSample> samples) noexcept
{
    std::array<LongStereoDelayLine::Stored, ControlClock::interval> darkened;
    auto filter = toneFilter; // a copy stays in the processor's registers

    for (size_t i = 0; i < samples.size(); ++i)
    {
        // The input goes to the filter before the next line overwrites it with the voices.
        darkened[i] = LongStereoDelayLine::pack (filter.process (samples[i], toneCoefficients).low);
        samples[i] = sum.at (numDone++);
    }

    toneFilter = filter;
    line.write (std::span (darkened).first (samples.size()));
}

} // namespace halcyne
