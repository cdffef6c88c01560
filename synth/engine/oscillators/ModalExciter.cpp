// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/ModalExciter.h"

namespace halcyne
{

using namespace synthMath;

namespace
{
/** What rounds a rising edge of height 2 at phase 0 (Välimäki's polynomial band-limited step). */
float polyBlep (float phase, float step) noexcept
{
    // At the edge both sides meet halfway: just after phase 0 this adds -1 to a wave at 1, and
    // just before it the other branch adds 1 to a wave at -1. With a step of 0.01, phase 0.005
    // gives -0.25, and from phase 0.01 on nothing is added.
    if (phase < step)
        return -juce::square (phase / step - 1.0f);

    return phase > 1.0f - step ? juce::square ((phase - 1.0f) / step + 1.0f) : 0.0f;
}

float pulse (float phase, float width, float step) noexcept
{
    // The falling edge at the width needs the same rounding with its sign turned. Its phase is
    // counted from that edge and wrapped into 0..1: for a width of 0.5, phase 0.6 becomes 0.1 and
    // phase 0.2 becomes 0.7.
    return polyBlep (phase, step) + (phase < width ? 1.0f : -1.0f) - polyBlep (phase + (phase < width ? 1.0f - width : -width), step);
}

forcedinline float plainWave (int index, float phase, float step) noexcept
{
    switch (index)
    {
        case 0:
            return parabolicSine (phase);
        case 1:
            return 4.0f * std::abs (phase - 0.5f) - 1.0f;
        case 2:
            // The ramp drops from 1 to -1 as the phase wraps, so the rounding of a rising edge is
            // subtracted.
            return 2.0f * phase - 1.0f - polyBlep (phase, step);
        case 3:
            return pulse (phase, 0.05f, step);
        default:
            return pulse (phase, 0.5f, step);
    }
}
} // namespace

ModalParams ModalParams::read (const ControlValues& values, const SynthParameters::Modal& p) noexcept
{
    // The choice must be 0, 1 or 2, as nothing checks the index. It sets the longest attack, decay
    // and release.
    const float range = std::array { 0.25f, 3.0f, 25.0f }[(size_t) values.whole (p.range)];
    const auto seconds = [&] (const SynthParameter& time) {
        // Squaring gives short times more of the knob: 50 in the range of 3 s makes 0.75 s.
        // Modulation is added after the squaring, and the clamp keeps the sum between 0 and the
        // range.
        return range * clamp01 (juce::square (0.01f * values.knob (time)) + values.modulation (time));
    };

    return { .wave = values.share (p.wave),
             .noise = values.share (p.noise),
             .shRate = values.share (p.holdRate),
             .track = values.share (p.track),
             .excFreq = values.share (p.exciterPitch),
             .excFine = values.share (p.exciterFine),
             .scIn = values.share (p.externalInput),
             .drive = values.share (p.drive),
             .loop = values.isOn (p.loop),
             .isPlucked = values.isOn (p.exciterType),
             .onset = values[p.onset] * 0.001f,
             .attack = seconds (p.attack),
             .decay = seconds (p.decay),
             .sustain = values.share (p.sustain),
             .release = seconds (p.release),
             .pluckDecay = values[p.pluckDecay],
             .inFilter = values.share (p.inputFilter),
             .feedback = values.share (p.feedback),
             .fbFilter = values.share (p.feedbackFilter),
             .damping = values.share (p.damping),
             .dryWet = values.share (p.dryWet),
             .invert = values.isOn (p.invert),
             .modes = values.whole (p.modes),
             .spread = values.share (p.spread),
             .resTrack = values.share (p.resonatorTrack),
             .semitones = (float) values.whole (p.offset) + values.share (p.fine),
             .glide = values[p.glide] * 0.001f,
             .pick = values.share (p.pick),
             .clockBleed = values.share (p.clockBleed),
             .drift = values.share (p.drift) };
}

float modalExciterWave (float phase, float shape, float step) noexcept
{
    const float place = 4.0f * shape;
    // The limit of 3 leaves a next wave to blend with at shape 1, which is then wholly wave 4.
    // Shape 0.6 gives place 2.4: 60% ramp and 40% narrow pulse.
    const int index = std::min ((int) place, 3);
    return mix (plainWave (index, phase, step), plainWave (index + 1, phase, step), place - (float) index);
}

//==============================================================================
void ModalEnvelope::start (bool isLegato) noexcept
{
    // The level has to be set before enter(), which keeps it as the start of the coming stage.
    level = isLegato ? level : 0.0f;
    enter (Stage::onset);
}

void ModalEnvelope::release() noexcept
{
    // A second release is ignored, as entering the stage again would start its time afresh from
    // the present level.
    if (stage != Stage::idle && stage != Stage::release)
        enter (Stage::release);
}

void ModalEnvelope::enter (Stage next) noexcept
{
    stage = next;
    time = 0.0;
    startLevel = level;
}

bool ModalEnvelope::step (const ModalParams& p, double seconds) noexcept
{
    time += seconds;

    // Follows a curve over 0..1 for so long, then ends at a level.
    const auto follow = [this] (float length, auto&& curve, float endLevel, Stage next) {
        // A length of 0 is over at once, so the division by it is never reached. The end level is
        // stored before enter() copies it.
        const bool isOver = time >= length;
        level = isOver ? endLevel : curve ((float) time / length);

        if (isOver)
            enter (next);

        return isOver;
    };

    switch (stage)
    {
        case Stage::onset:
            // Holds the level it came with: 0 for a new note, the old level for a legato one, the
            // sustain level after a loop.
            follow (
                p.onset, [&] (float) { return startLevel; }, startLevel, Stage::attack);
            break;

        case Stage::attack:
            // Dividing by 1 - exp(-4) makes the curve arrive at exactly 1. Halfway through the
            // time it has gone 88% of the way.
            follow (
                p.attack,
                [&] (float x) { return mix (startLevel, 1.0f, (1.0f - std::exp (-4.0f * x)) / (1.0f - std::exp (-4.0f))); },
                1.0f,
                Stage::decay);
            break;

        case Stage::decay:
            // follow() stands first so that it runs whether or not the envelope loops.
            return follow (
                       p.decay,
                       [&] (float x) { return mix (p.sustain, 1.0f, std::exp (-4.0f * x)); },
                       p.sustain,
                       p.loop ? Stage::onset : Stage::sustain)
                   && p.loop;

        case Stage::sustain:
            level = p.sustain;
            break;

        case Stage::release:
            // The curve still has 0.7% of its start level at the end, then goes to exactly 0,
            // which lets the exciter skip its wave.
            follow (
                p.release, [&] (float x) { return startLevel * std::exp (-5.0f * x); }, 0.0f, Stage::idle);
            break;

        case Stage::idle:
            break;
    }

    return false;
}

} // namespace halcyne
