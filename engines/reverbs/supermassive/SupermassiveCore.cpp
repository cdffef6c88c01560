// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/supermassive/SupermassiveCore.h"

#include "dsp/Hadamard8.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

namespace
{
/** They keep the lengths from standing in exact ratios. */
constexpr std::array<double, SupermassiveCore::maxLines> warpOffsets { 0.0, 0.0031, 0.0071, 0.0107, 0.0149, 0.0191,
                                                                       0.0233, 0.0277, 0.0311, 0.0353, 0.0397, 0.0439 };

constexpr double shortestLine = 24.0, longestLine = 191901.0;      // samples
constexpr double deepestModSeconds = 0.001, deepestModShare = 0.1; // the share of a short line
constexpr double smoothingCutoff = 17000.0, dcCutoff = 3.98, levelReleaseSeconds = 0.128;
constexpr float shareOfEight = 0.35355339f, shareOfTwelve = 0.28867513f; // one over their roots
constexpr float outputGain = 3.5f;
constexpr size_t numRungs = 4;

double lengthOf (float milliseconds, double sampleRate) noexcept
{
    return std::min (milliseconds * sampleRate / 1000.0, longestLine);
}

/** The coefficient of a one-pole filter by the trapezoidal rule. */
float onePoleShare (double cutoff, double sampleRate) noexcept
{
    const double t = std::tan (juce::MathConstants<double>::pi * std::min (cutoff / sampleRate, 0.49));
    return (float) (t / (1.0 + t));
}

float loopGainOf (float feedback) noexcept
{
    const float rest = 1.0f - feedback;
    return feedback < 0.01f ? 0.0f : 0.985f * (1.0f - rest * rest * rest);
}

/** What GEM keeps of its lines: all at both ends of the density, and less in between, where so many echoes would pile up. */
float gemLevelOf (float density) noexcept
{
    return std::pow (juce::square (density) + juce::square (1.0f - density), 0.35f);
}

/** From half the feedback on, the loop keeps more and more of it. At full feedback tails last as long at every density. */
float gemLoopGainOf (float density, float feedback) noexcept
{
    const float rest = std::min (2.0f * (1.0f - feedback), 1.0f);
    return loopGainOf (feedback) * std::lerp (1.0f, gemLevelOf (density), rest * rest * rest);
}

/** The denser HYD's ladders, the sooner they die away. From two thirds of the feedback on, that wears off. */
float hydLoopGainOf (float density, float feedback) noexcept
{
    constexpr float mostLost = 0.16f;
    const float rest = std::min (3.0f * (1.0f - feedback), 1.0f);
    return loopGainOf (feedback) * (1.0f - mostLost * density * rest * rest * rest);
}

/** The root of 2 times a quarter turn between eight lines: r x g x 1 (Kronecker products) with r = [[0, -1], [1, 0]] and
    g = [[-1, 1], [1, 1]]. It comes to the same before and after Hadamard's matrix. */
forcedinline LineRuns<8> turnAcross (const LineRuns<8>& lines) noexcept
{
    return { lines[4] - lines[6], lines[5] - lines[7], (lines[4] + lines[6]) * -1.0f,
             (lines[5] + lines[7]) * -1.0f, lines[2] - lines[0], lines[3] - lines[1],
             lines[0] + lines[2], lines[1] + lines[3] };
}

/** What each rung of HYD's ladders passes on to the next. */
forcedinline auto climbOf (const auto& density) noexcept
{
    return density * 0.65f;
}

/** What the rungs of either ladder get from the other's. */
forcedinline auto crossingOf (const auto& density) noexcept
{
    return density * 0.45f * density;
}

/** Turns two signals into each other by the angle with this tangent. */
class Turn
{
public:
    explicit Turn (float tangent) noexcept : cosine (1.0f / std::sqrt (1.0f + tangent * tangent)), sine (tangent * cosine) {}

    forcedinline void apply (WideRun& first, WideRun& second) const noexcept
    {
        const auto turned = first * cosine - second * sine;
        second = first * sine + second * cosine;
        first = turned;
    }

private:
    const float cosine, sine;
};

/** Takes what goes back up and across HYD's ladders. Sums, as they are heard, would raise some tones until one drowned the music;
    turns keep the energy of each. */
forcedinline void climbByTurns (LineRuns<2 * numRungs>& lines, float density) noexcept
{
    const Turn up (climbOf (density)), across (crossingOf (density));

    for (size_t ladder : { (size_t) 0, numRungs })
        for (size_t rung = ladder + 1; rung < ladder + numRungs; ++rung)
            up.apply (lines[rung - 1], lines[rung]);

    for (size_t rung = 0; rung < numRungs; ++rung)
        across.apply (lines[numRungs + rung], lines[rung]);
}

/** Into which of eight lines each damped tap goes, and how the input goes with it. */
struct Entries
{
    std::array<size_t, 8> lines { 0, 1, 2, 3, 4, 5, 6, 7 };
    std::array<float, 8> inputSigns {};
};

const Entries& entriesOf (SupermassiveCore::Mode mode) noexcept
{
    static constexpr Entries usual { .inputSigns = { 1, -1, 1, -1, 1, -1, 1, -1 } };
    static constexpr Entries oneRungUp { .lines = { 1, 2, 3, 0, 5, 6, 7, 4 }, .inputSigns = { 1, -1, 1, -1, -1, 1, -1, 1 } };
    static constexpr Entries ring {}; // it is fed at its start alone

    return mode == SupermassiveCore::Mode::hyd   ? oneRungUp
           : mode == SupermassiveCore::Mode::sag ? ring
                                                 : usual;
}
} // namespace

template <typename Sample>
forcedinline Sample SupermassiveCore::BandFilter<Sample>::process (const Sample& input, float lowCutShare, float highCutShare) noexcept
{
    withoutHighs += (input - withoutHighs) * highCutShare;
    const auto change = (withoutHighs - lows) * lowCutShare;
    const auto output = withoutHighs - (lows + change);
    lows += change * 2.0f;
    return output;
}

void SupermassiveCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    tank.setMaximumDelay ((int) (lengthOf (longestMilliseconds, sampleRate) + deepestModSeconds * sampleRate) + 1);
    smoothingShare = shareAtCutoff (smoothingCutoff, sampleRate);
    modDepth.prepare (depthGlideSeconds, sampleRate, ControlClock::interval);
    prepareGlides (sampleRate, loopGain, density, detour, gemLevel, dampShare, lowShare, highShare, width);
    dcBlocker.prepare (sampleRate, dcCutoff);
    outputLevel.prepare (sampleRate, levelReleaseSeconds);
    modPhase = 0.0f;
    reset();
}

void SupermassiveCore::reset() noexcept
{
    resetAll (runs, tunedTo, tank, modDepth, loopGain, density, detour, gemLevel, dampShare, lowShare, highShare, width, dcBlocker, outputLevel);
    damped = {};
    bands = {};
    smoothed = {};
    outputBand = {};
}

void SupermassiveCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    runs.process (
        left, right, numSamples, [&] { return listen (settings); }, [this] (const WideRun& input) { feed (input); });
    outputLevel.add (left, right, numSamples);
}

void SupermassiveCore::tune (const Settings& settings) noexcept
{
    tunedTo = settings;
    const double longest = lengthOf (settings.delay, sampleRate);
    const double lastLine = (double) (settings.mode == Mode::ple ? maxLines : usualLines) - 1.0;

    // Full warp spreads the lines from a twentieth of the delay to all of it.
    for (size_t i = 0; i < maxLines; ++i)
    {
        const double warped = 0.05 + 0.95 * (double) i / lastLine + warpOffsets[i];
        lengths[i] = std::max (longest * std::min (std::lerp (1.0, warped, (double) settings.warp), 1.0), shortestLine);
        reaches[i] = std::min (deepestModSeconds * sampleRate, deepestModShare * lengths[i]);
    }

    detourTarget = std::sqrt (0.5f * settings.density * (1.0f - settings.density));
    gemLevelTarget = gemLevelOf (settings.density);
    loopTarget = settings.mode == Mode::gem   ? gemLoopGainOf (settings.density, settings.feedback)
                 : settings.mode == Mode::hyd ? hydLoopGainOf (settings.density, settings.feedback)
                                              : loopGainOf (settings.feedback);
    dampTarget = onePoleShare (1.5 * settings.high, sampleRate);
    lowTarget = onePoleShare (settings.low, sampleRate);
    highTarget = std::min (2.0f * onePoleShare (settings.high, sampleRate), 1.0f); // beyond 1 it boosts, and a loop runs away
}

void SupermassiveCore::aim (const Settings& settings) noexcept
{
    if (tunedTo != settings)
        tune (settings);

    loopGain.aim (loopTarget);
    density.aim (settings.density);
    detour.aim (detourTarget);
    gemLevel.aim (gemLevelTarget);
    dampShare.aim (dampTarget);
    lowShare.aim (lowTarget);
    highShare.aim (highTarget);
    width.aim (settings.width);
}

template <size_t numLines>
forcedinline void SupermassiveCore::readTank (const Settings& settings, LineRuns<numLines>& into) noexcept
{
    modPhase = ControlClock::movePhase (modPhase, modRateInHz (settings.modRate), (float) sampleRate);
    const float depth = modDepth.next (settings.modDepth);
    const auto sines = spreadSines<numLines> (modPhase, goldenTurn);

    for (size_t i = 0; i < numLines; ++i)
        into[i] = tank.read (i, lengths[i], reaches[i] * depth * sines[i]);
}

forcedinline WideRun SupermassiveCore::listen (const Settings& settings) noexcept
{
    aim (settings);
    settings.mode == Mode::ple ? readTank (settings, twelveTaps) : readTank (settings, taps);

    const auto heard = wire (settings.mode);
    const auto wide = makeRun ([&] (size_t i) { return outputBand.process (heard.at (i), lowShare.valueAt (i), highShare.valueAt (i)); });
    const auto mid = (wide + wide.withSidesSwapped()) * 0.5f;
    const auto narrowed = mid + (wide - mid) * width.get();
    return makeRun ([&] (size_t i) { return dcBlocker.process (narrowed.at (i)) * outputGain; });
}

forcedinline WideRun SupermassiveCore::wire (Mode mode) noexcept
{
    switch (mode)
    {
        case Mode::gem:
            return wireGem();
        case Mode::hyd:
            return wireHyd();
        case Mode::sag:
            return wireSag();
        case Mode::aqu:
            return wireAqu();
        case Mode::ple:
            break;
    }

    return wirePle();
}

/** The density turns the lines from themselves to Hadamard's matrix. On the straight way there half of what rings would
    cancel, and the rest drone. */
forcedinline WideRun SupermassiveCore::wireGem() noexcept
{
    auto mixed = taps;
    Hadamard8::mix (mixed);

    LineRuns<usualLines> ways;

    for (size_t i = 0; i < taps.size(); ++i)
        ways[i] = mixed[i] - taps[i];

    const auto across = turnAcross (ways);

    for (size_t i = 0; i < taps.size(); ++i)
    {
        mixed[i] = taps[i] + ways[i] * density.get() - across[i] * detour.get();
        taps[i] = mixed[i] * loopGain.get();
    }

    return toLoudspeakers (sumOf<0, 2> (mixed), sumOf<1, 2> (mixed)) * (gemLevel.get() * 0.25f);
}

forcedinline WideRun SupermassiveCore::wireHyd() noexcept
{
    const auto climb = climbOf (density.get()), across = crossingOf (density.get()), scale = 1.0f / (across + 1.0f);
    LineRuns<numRungs> left, right;
    WideRun leftLadder (0.0f), rightLadder (0.0f);

    for (size_t rung = 0; rung < numRungs; ++rung)
    {
        leftLadder = taps[rung] + leftLadder * climb;
        rightLadder = taps[numRungs + rung] + rightLadder * climb;
        left[rung] = (leftLadder + rightLadder * across) * scale;
        right[rung] = (rightLadder + leftLadder * across) * scale;
    }

    climbByTurns (taps, density.getLast());

    for (auto& tap : taps)
        tap = tap * loopGain.get();

    return toLoudspeakers (sumOf (left), sumOf (right)) * 0.25f;
}

forcedinline WideRun SupermassiveCore::wireSag() noexcept
{
    const auto carry = density.get() * 0.5f + 0.3f;
    LineRuns<usualLines> heard;
    WideRun running (0.0f), passedOn = taps.back();

    for (size_t i = 0; i < taps.size(); ++i)
    {
        running = running * carry + taps[i];
        heard[i] = running * juce::square ((float) (i + 1) / 8.0f); // it swells on its way round
        passedOn = std::exchange (taps[i], passedOn * loopGain.get());
    }

    return toLoudspeakers (sumOf<0, 2> (heard), sumOf<1, 2> (heard)) * 0.25f;
}

forcedinline WideRun SupermassiveCore::wireAqu() noexcept
{
    const auto heard = toLoudspeakers (taps[0], taps[1]) * (1.0f - density.get() * 0.4f)
                       + toLoudspeakers (sumOf<2, 2> (taps), sumOf<3, 2> (taps)) * (density.get() / 3.0f);
    Hadamard8::mix (taps);

    for (size_t i = 0; i < taps.size(); ++i)
        taps[i] = taps[i] * (i < 2 ? loopGain.get() : loopGain.get() * density.get());

    return heard;
}

forcedinline WideRun SupermassiveCore::wirePle() noexcept
{
    // Behind the reflection there is less that the sides have in common, and nothing at half the density.
    const auto centre = sumOf<2, 3> (twelveTaps) * 0.5f;
    const auto heard = toLoudspeakers (sumOf<0, 3> (twelveTaps) + centre, sumOf<1, 3> (twelveTaps) + centre) * (1.0f / 6.0f);
    const auto reflection = sumOf (twelveTaps) * (density.get() * 2.0f / (float) maxLines);

    for (auto& tap : twelveTaps)
        tap = (tap - reflection) * loopGain.get();

    return heard;
}

forcedinline void SupermassiveCore::feed (const WideRun& input) noexcept
{
    tunedTo->mode == Mode::ple ? feedTwelve (input) : feedEight (input);
}

forcedinline void SupermassiveCore::feedEight (const WideRun& input) noexcept
{
    const auto& entries = entriesOf (tunedTo->mode);

    if (tunedTo->mode == Mode::sag)
        taps[0] += input;

    filterLines (taps, [&] (size_t i, const auto& samples) { return damped += (samples - damped) * dampShare.valueAt (i); });

    for (size_t i = 0; i < taps.size(); ++i)
        tank.write (entries.lines[i], taps[i] + input * (shareOfEight * entries.inputSigns[i]));
}

forcedinline void SupermassiveCore::feedTwelve (const WideRun& input) noexcept
{
    filterLines (twelveTaps, [&] (size_t i, const auto& samples) {
        return smoothed += (bands.process (samples, lowShare.valueAt (i), highShare.valueAt (i)) - smoothed) * smoothingShare;
    });

    for (size_t i = 0; i < maxLines; ++i)
        tank.write (i, twelveTaps[i] + input * (i % 3 == 0 ? -shareOfTwelve : shareOfTwelve));
}

} // namespace halcyne
