// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/bitfold/BitfoldShaper.h"

namespace halcyne
{

namespace
{
// Runs a stereo signal through the stage of the current mode and the tone filter, in place. What
// would click if it glided is held in the structure, and the rest is aimed in startRun and
// advanced by one step a sample. Folding has memory of its own, so it is settled when sound starts
// and when the mode changes.
constexpr double glideSeconds = 0.005;
constexpr double darkestCutoff = 200.0, cutoffSpan = 100.0; // up to 20 kHz
constexpr float fullRateFrom = 0.999f;
} // namespace

BitfoldShaper::Structure BitfoldShaper::Structure::of (const Settings& settings) noexcept
{
    // What a mode doesn't use keeps one fixed value, so that turning the shape knob while
    // crushing, say, leaves the structure equal to the last.
    return { .mode = settings.mode,
             .numStages = settings.mode == Mode::fold ? settings.getNumStages() : 1,
             .keepsEverySample = settings.mode == Mode::reduce && settings.amount >= fullRateFrom,
             .hasJitter = settings.mode == Mode::reduce && settings.extra > 0.0f };
}

void BitfoldShaper::setStructure (const Structure& newStructure) noexcept
{
    // The exchange hands back the old mode for the comparison, and has already stored the new
    // structure, which settleFold reads.
    if (std::exchange (structure, newStructure).mode != newStructure.mode)
        settleFold();

    if (! structure.hasJitter) // which has driven the clocks apart
        channels[1].reducer.alignWith (channels[0].reducer);
}

void BitfoldShaper::prepare (double newSampleRate) noexcept
{
    sampleRate = (float) newSampleRate;
    ditherRandom = TwisterRandom (0xcafebabe);
    jitterRandom = TwisterRandom (0xfeedface);
    toneFilter.prepare (sampleRate);

    for (auto* glide : { &amount, &shape, &extra })
        glide->prepare (glideSeconds, sampleRate);

    reset();
}

void BitfoldShaper::reset() noexcept
{
    for (auto* glide : { &amount, &shape, &extra })
        glide->reset();

    clock.reset();
    crushStep = clockSpeed = {};
    channels = {};
    toneFilter.reset();
    // Settling waits for the first run, because it needs the glides to have been aimed.
    isStarting = true;
}

void BitfoldShaper::setSettings (const Settings& newSettings) noexcept
{
    settings = newSettings;
    shapingOrder = settings.getShapingOrder();
    // Even in octaves: a tone of 0 gives 200 Hz, 0.5 gives 2 kHz and 1 gives 20 kHz.
    toneFilter.setCutoff (darkestCutoff * std::pow (cutoffSpan, settings.tone));
}

void BitfoldShaper::startRun() noexcept
{
    amount.aim (settings.amount);
    shape.aim (settings.shape);
    extra.aim (settings.extra);
    // The step is 2 to the power of minus the bits: an amount of 0.5 makes 4 bits, so 1/16. Amount
    // is aimed before this, as both ramps are derived from it.
    crushStep.aim (std::exp2 (-BitfoldCrusher::bitsFor (amount.get())));
    clockSpeed.aim (BitfoldRateReducer::speedFor (amount.get(), sampleRate));

    if (std::exchange (isStarting, false))
        settleFold();
}

/** With symmetry, the folder makes an offset of silence. It starts as if that had been there for long, or each start would
    thump. */
void BitfoldShaper::settleFold() noexcept
{
    if (structure.mode != Mode::fold)
        return;

    // Each stage remembers its last input, so a constant level settles one stage further with each
    // call, and the fourth is steady at the fifth.
    constexpr int samplesToSettle = BitfoldFolder::maxStages + 1;
    float offset = 0.0f;

    for (auto& channel : channels)
    {
        for (int i = 0; i < samplesToSettle; ++i)
            offset = channel.folder.process (0.0f, amount.get(), extra.get(), structure.numStages);

        channel.foldOffsetBlocker.settleAt (offset);
    }

    // When folding, the filter sits ahead of the offset blockers, so it has to start at the offset
    // too. Once settled, both channels have the same one.
    toneFilter.settleAt (makeStereo (offset, offset));
}

inline StereoSample BitfoldShaper::processSample (StereoSample input) noexcept
{
    // All five advance in each mode, used or not, so none lags behind when the mode changes.
    const float a = amount.next(), s = shape.next(), e = extra.next(), step = crushStep.next(), speed = clockSpeed.next();

    const auto onBoth = [this] (StereoSample sample, auto&& process) {
        const float left = process (channels[0], leftOf (sample)); // first, for the order of the random draws
        return makeStereo (left, process (channels[1], rightOf (sample)));
    };

    switch (structure.mode)
    {
        case Mode::fold:
            input = toneFilter.process (
                onBoth (input, [&] (Channel& c, float x) { return c.folder.process (x, a, e, structure.numStages); }));
            return onBoth (input, [] (Channel& c, float x) { return c.foldOffsetBlocker.process (x); });

        case Mode::crush:
            input = onBoth (input, [&] (Channel& c, float x) { return c.crusher.process (x, step, s, shapingOrder, ditherRandom); });
            break;

        case Mode::reduce:
            if (! structure.keepsEverySample)
            {
                // The structure drops jitter at once while its glide may still be falling. Without
                // this zero, the clocks just aligned would drift apart again.
                const float jitter = structure.hasJitter ? e : 0.0f;
                input = onBoth (input, [&] (Channel& c, float x) { return c.reducer.processSample (x, speed, s, jitter, jitterRandom); });
            }
    }

    return toneFilter.process (input);
}

void BitfoldShaper::process (float* left, float* right, int numSamples) noexcept
{
    const auto render = [&] (int start, int count) {
        for (int i = start; i < start + count; ++i)
        {
            const auto output = processSample (makeStereo (left[i], right[i]));
            left[i] = leftOf (output);
            right[i] = rightOf (output);
        }
    };

    clock.run (
        numSamples, [this] { startRun(); }, render);
}

} // namespace halcyne
