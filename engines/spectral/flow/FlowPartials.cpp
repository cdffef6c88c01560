// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/flow/FlowPartials.h"

#include "dsp/SpectrumMath.h"
#include "engines/spectral/shared/BinValues.h"

namespace halcyne
{

namespace
{
// Follows the peaks of a held spectrum as partials and plays them as sines. Once per hop, track
// finds the peaks, lets the running tracks claim theirs, and starts new tracks from what is left.
// This only sets targets: addTo renders short runs in which each track moves from now to its
// target, reaching it as the hop ends. removeFrom clears the bins around the active tracks from a
// spectrum. The tracks and the position in the run live on between calls, so blocks may have any
// length.
constexpr float fiftyCents = 1.02930224f, fourCents = 1.00231316f; // as ratios
constexpr float glidePerHop = 0.35f, risePerHop = 0.5f;
constexpr float quietestPeak = 0.001f; // of the highest one
constexpr float lowestFrequency = 10.0f;
constexpr float amplitudePerMagnitude = 4.0f / flow::frameSize;

/** The larger over the smaller. */
float intervalOf (float frequency, float other) noexcept
{
    // At least 1 whichever way round the two are, so one limit serves for both directions. Both
    // have to be above zero.
    return std::max (frequency, other) / std::min (frequency, other);
}
} // namespace

bool FlowPartials::Tone::isAudible() const noexcept
{
    return std::max (amplitudes[0], amplitudes[1]) > 1.0e-7f;
}

void FlowPartials::prepare (double newSampleRate) noexcept
{
    constexpr double switchSeconds = 0.005;
    sampleRate = (float) newSampleRate;
    // Fades the partials in and out over 5 ms, so that switching them doesn't click.
    level.prepare (switchSeconds, newSampleRate);
}

void FlowPartials::reset() noexcept
{
    tracks = {};
    numPending = 0;
    positionInRun = 0;
    level.reset();
}

//==============================================================================
void FlowPartials::track (const flow::StereoMagnitudes& held, float decay, float width, flow::PhaseDice& dice) noexcept
{
    const auto strongest = findPeaks (held);

    // The running tracks choose first, as startTracks takes every peak that is still unclaimed for
    // a new one.
    for (auto& each : tracks)
        continueTrack (each, strongest, decay);

    startTracks (strongest, width, dice);
    // The new targets are to be reached over one whole hop, counted in runs.
    runsUntilTarget = flow::hopSize / runLength;
}

/** The strongest first. A parabola through the logarithms around a peak says where it lies between the bins, and how high. */
std::span<FlowPartials::Peak> FlowPartials::findPeaks (const flow::StereoMagnitudes& held) noexcept
{
    flow::Magnitudes sums, levels;
    // Peaks are looked for in the sum of both channels, so a partial has one frequency for left
    // and right.
    juce::FloatVectorOperations::add (sums.data(), held[0].data(), held[1].data(), flow::numBins);
    spectrum::logarithms (sums, 1.0e-20f, levels.data());

    const float highest = juce::FloatVectorOperations::findMaximum (sums.data() + 1, flow::numBins - 2);
    size_t count = 0;

    // A spectrum without anything above the floor gives no peaks at all. The search goes upwards
    // from the low bins and ends when the array is full.
    for (size_t k = 2; k < flow::numBins - 2 && count < maxPeaks && highest > 2.0e-9f; ++k)
    {
        if (! (sums[k] > sums[k - 1] && sums[k] > sums[k + 1] && sums[k] >= quietestPeak * highest))
            continue;

        const float offset = vertexOffset (levels[k - 1], levels[k], levels[k + 1]);
        // The exponent is how far the parabola's top lies above the middle bin. Logarithms of -1,
        // 0 and -0.5 put it 1/6 of a bin up, 0.021 higher, for a gain of 1.021. Both channels get
        // the same gain, which keeps their balance.
        const float gain = amplitudePerMagnitude * std::clamp (std::exp (-0.25f * (levels[k - 1] - levels[k + 1]) * offset), 1.0f, 2.0f);
        const float frequency = ((float) k + offset) * sampleRate / flow::frameSize;

        if (frequency > lowestFrequency)
            peaks[count++] = { { frequency, { gain * held[0][k], gain * held[1][k] } } };
    }

    // Only the loudest are kept and sorted. The returned span looks into peaks, so the next search
    // overwrites it.
    const size_t numKept = std::min (count, maxPartials);
    std::partial_sort (peaks.data(), peaks.data() + numKept, peaks.data() + count, [] (const Peak& a, const Peak& b) {
        return a.getSum() > b.getSum();
    });
    return { peaks.data(), numKept };
}

void FlowPartials::continueTrack (FlowPartialTrack& track, std::span<Peak> candidates, float decay) noexcept
{
    track.isActive = track.now.isAudible();
    track.hasPeak = false;

    if (! track.isActive)
        return;

    Peak* nearest = nullptr;
    float nearestInterval = fiftyCents;

    for (auto& peak : candidates)
    {
        // Of the peaks less than fifty cents away, the nearest one that no earlier track has
        // claimed.
        if (const float interval = intervalOf (peak.frequency, track.now.frequency); ! peak.isClaimed && interval < nearestInterval)
        {
            nearest = &peak;
            nearestInterval = interval;
        }
    }

    if (nearest == nullptr)
    {
        // Without a peak the tone holds its frequency and fades by decay in each hop, until it
        // can't be heard and the track goes inactive.
        track.target = { track.now.frequency, { track.now.amplitudes[0] * decay, track.now.amplitudes[1] * decay } };
        return;
    }

    nearest->isClaimed = track.hasPeak = true;

    // Smaller differences are ignored, so the wavering of the measurement doesn't reach the pitch.
    // Larger ones are followed by 35% per hop: from 100 towards 102 Hz, the target becomes 100.7.
    if (intervalOf (nearest->frequency, track.target.frequency) >= fourCents)
        track.target.frequency += (nearest->frequency - track.target.frequency) * glidePerHop;

    for (size_t channel = 0; channel < 2; ++channel)
    {
        // The held tone falls no faster than decay lets it, even if the peak has dropped further.
        const float wanted = std::max (decay * track.now.amplitudes[channel], nearest->amplitudes[channel]);
        auto& target = track.target.amplitudes[channel];
        // Rises go half the way per hop, from 0.2 to 0.4 if 0.6 is wanted; a fall is taken over at
        // once.
        target = wanted > target ? juce::jmap (risePerHop, target, wanted) : wanted;
    }
}

void FlowPartials::startTracks (std::span<const Peak> candidates, float width, flow::PhaseDice& dice) noexcept
{
    // A copy, because pendingFrequencies is filled anew below while the earlier ones are still
    // being compared.
    const auto earlier = pendingFrequencies;
    const auto seenBefore = std::span (earlier).first (std::exchange (numPending, 0));

    for (const auto& peak : candidates)
    {
        if (peak.isClaimed)
            continue;

        // A peak has to turn up in two hops running before it gets a track, which keeps out
        // passing noise.
        const bool wasSeen = std::ranges::any_of (
            seenBefore, [&] (float frequency) { return intervalOf (frequency, peak.frequency) < fiftyCents; });

        if (auto* track = wasSeen ? findFreeTrack (peak) : nullptr)
        {
            // now gets no amplitudes and target gets the peak's, so the rendering ramps up to it.
            // The right channel's offset is stored as a unit phasor for renderTrack to turn by.
            const auto phases = dice.next (width);
            *track = { .now = { peak.frequency },
                       .target = peak,
                       .phase = phases.left,
                       .rightTurn = std::polar (1.0f, phases.rightOffset),
                       .isActive = true,
                       .hasPeak = true };
        }
        else
        {
            // Also reached by a peak that was seen before but found no free track, so it can try
            // again in the next hop.
            pendingFrequencies[numPending++] = peak.frequency;
        }
    }
}

/** The quietest of those that can't be heard any more, unless even that is louder than the peak. */
FlowPartials::FlowPartialTrack* FlowPartials::findFreeTrack (const Peak& peak) noexcept
{
    constexpr float freeBelow = 1.0e-4f;
    FlowPartialTrack* quietest = nullptr;

    // hasPeak also protects the tracks started in this same hop, which are still quiet in now.
    for (auto& each : tracks)
        if (! each.hasPeak && each.now.getSum() <= freeBelow && (quietest == nullptr || each.target.getSum() < quietest->target.getSum()))
            quietest = &each;

    return quietest != nullptr && quietest->target.getSum() <= peak.getSum() ? quietest : nullptr;
}

void FlowPartials::removeFrom (flow::Magnitudes& magnitudes) const noexcept
{
    constexpr int reach = 2; // the main lobe of a Hann window

    for (const auto& each : tracks)
    {
        if (each.isActive)
        {
            // The reverse of the conversion in findPeaks. A tone at bin 100 clears 98 to 102; at
            // the ends the range is cut to the array.
            const int bin = (int) std::lround (each.now.frequency * flow::frameSize / sampleRate);
            std::fill (magnitudes.data() + std::max (0, bin - reach), magnitudes.data() + std::min (flow::numBins, bin + reach + 1), 0.0f);
        }
    }
}

//==============================================================================
void FlowPartials::addTo (float* left, float* right, int numSamples, bool areWanted) noexcept
{
    constexpr float silentBelow = 1.0e-5f;

    for (int i = 0; i < numSamples; ++i)
    {
        const float gain = level.next (areWanted ? 1.0f : 0.0f);

        // Runs follow one another across calls. While the gain is silent none are rendered, so the
        // phases and ramps stand still, and after switching on, sound begins with the next run.
        if (positionInRun == 0)
        {
            run = {};

            if (gain > silentBelow)
                renderRun();
        }

        left[i] += gain * run[0][(size_t) positionInRun];
        right[i] += gain * run[1][(size_t) positionInRun];
        positionInRun = (positionInRun + 1) % runLength;
    }
}

void FlowPartials::renderRun() noexcept
{
    // Dividing by the runs that are left makes a straight line: with four, the shares are 1/4,
    // 1/3, 1/2 and 1, and the last one lands on the target.
    for (auto& each : tracks)
        if (each.isActive)
            renderTrack (each, 1.0f / (float) runsUntilTarget);

    // Stays at 1 if the next track call is late, so the tones then hold their targets.
    runsUntilTarget = std::max (1, runsUntilTarget - 1);
}

/** Amplitudes and frequency go in straight lines, so the phase follows a parabola. */
void FlowPartials::renderTrack (FlowPartialTrack& track, float shareOfRamp) noexcept
{
    constexpr double twoPi = juce::MathConstants<double>::twoPi;
    static constexpr auto ones = [] {
        std::array<float, runLength> values {};
        values.fill (1.0f);
        return values;
    }();

    // Copied, as now is moved to the end of the run before the ramps are made from its start.
    const Tone from = track.now;
    const auto towardsTarget = [shareOfRamp] (float now, float target) { return (1.0f - shareOfRamp) * now + shareOfRamp * target; };
    track.now = { towardsTarget (from.frequency, track.target.frequency),
                  { towardsTarget (from.amplitudes[0], track.target.amplitudes[0]), towardsTarget (from.amplitudes[1], track.target.amplitudes[1]) } };

    const double speed = twoPi * from.frequency / sampleRate;
    // Over a run this adds half the change in speed, so a glide from 400 to 480 Hz advances the
    // phase as far as a steady 440 Hz would.
    const double halfAcceleration = 0.5 * twoPi * (track.now.frequency - from.frequency) / (sampleRate * runLength);
    std::array<float, runLength> phases;
    std::array<Bin, runLength> phasors;

    for (int i = 0; i < runLength; ++i)
        phases[(size_t) i] = (float) track.phase + (float) i * ((float) speed + (float) i * (float) halfAcceleration);

    spectrum::fromPolar (ones.data(), phases.data(), phasors);
    track.phase += runLength * (speed + runLength * halfAcceleration);
    // Takes off the whole turns, so the phase stays small enough to keep its precision as a float.
    track.phase -= twoPi * (int) (track.phase / twoPi);

    // The ramp ends one step short of the new amplitude, with which the next run begins, so there
    // is no jump between runs.
    const float leftStep = (track.now.amplitudes[0] - from.amplitudes[0]) / runLength;
    const float rightStep = (track.now.amplitudes[1] - from.amplitudes[1]) / runLength;
    const Bin turn = track.rightTurn;

    for (int i = 0; i < runLength; ++i)
    {
        const float cosine = phasors[(size_t) i].real(), sine = phasors[(size_t) i].imag();
        run[0][(size_t) i] += (from.amplitudes[0] + (float) i * leftStep) * sine;
        // sin (a + b) = sin a cos b + cos a sin b, so the right channel's phase offset needs no
        // second set of sines.
        run[1][(size_t) i] += (from.amplitudes[1] + (float) i * rightStep) * (sine * turn.real() + cosine * turn.imag());
    }
}

} // namespace halcyne
