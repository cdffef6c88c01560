// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/voices/SynthVoice.h"

#include "dsp/pitch/Pitches.h"

namespace halcyne
{

// A voice's life and its controls. What it does with samples is in SynthVoiceRendering.cpp.

using namespace synthMath;

namespace
{
/** Constant power, with a gain of 1 on both sides in the middle. */
std::array<float, 2> panGains (float pan) noexcept
{
    // The middle gets exactly 1, free of the rounding that the sines below would bring.
    if (pan == 0.0f)
        return { 1.0f, 1.0f };

    // The squares of the two gains add up to 2 wherever the voice stands. At pan 1 the left sine
    // is taken at 0 and gives 0, the right one at a quarter cycle and gives 1.414.
    return { std::sqrt (2.0f) * sineOfCycles (0.125f * (1.0f - pan)), std::sqrt (2.0f) * sineOfCycles (0.125f * (1.0f + pan)) };
}

// Where a voice stands in its unison, from -1 to 1. Four voices get -1, -1/3, 1/3 and 1. A lone
// voice gets 0, which also avoids dividing by a count less one.
float unisonPosition (const SynthVoice::Start& start) noexcept
{
    return start.unisonCount > 1 ? 2.0f * (float) start.unisonIndex / (float) (start.unisonCount - 1) - 1.0f : 0.0f;
}

/** How many cycles of its note a voice is ahead when it starts.

    The voices of a detuned unison lie evenly apart. If they started together, they would meet again and again, with near
    silence in between; with phases on a parabola they keep their level (Schroeder, "Synthesis of Low-Peak-Factor Signals").
    The slightest detune bends it less: a note would end before they have moved, and lack the harmonics that they cancel.

    No bend lies near 0.5: of 4, 8, 12 or 16 voices, those half the unison apart would start half a cycle apart in the second
    harmonic, and the note without its octave.
*/
float unisonLead (const SynthVoice::Start& start, float detune) noexcept
{
    constexpr float slightBend = 0.4f, fullBend = 0.57f, fullyBentFrom = 0.05f;
    // The bend leaps from just under 0.4 to 0.57 at a detune of 0.05, and so passes over the
    // values near 0.5. Without detune it is 0 and all voices start together.
    const float bend = detune < fullyBentFrom ? slightBend * detune / fullyBentFrom : fullBend;
    const auto count = (float) start.unisonCount;
    // The parabola is lowest in the middle of the unison. With four voices and the full bend, the
    // outer two lead by 0.57 * 2.25 / 4 = 0.32 cycles and the inner two by 0.04. A lone voice gets
    // 0.
    return bend * juce::square ((float) start.unisonIndex - 0.5f * (count - 1.0f)) / count;
}

SynthFilterSettings
readFilter (const ControlValues& values, const SynthParameters::Filter& p, int note, float envelope, float driftOctaves) noexcept
{
    const auto model = (SynthFilterModel) values.whole (p.model);
    // Each step of key tracking adds half an octave per octave of the keyboard, counted from note
    // 60. Note 72 raises the cutoff by half an octave at 1 and by a whole one at 2.
    const float keyOctaves = (float) (note - 60) / 12.0f * 0.5f * (float) values.whole (p.keyTracking);
    // One unit of movement is five octaves of cutoff below, so 0.2 doubles it. The vowel model
    // also gets it as a shift of the knob's position, while the frequency shift follows the key
    // alone.
    const float movement = values.share (p.envelopeAmount) * envelope + values.modulation (p.cutoff);

    return { .structure = { model,
                            (SynthFilterType) values.whole (p.type),
                            values.whole (p.lowPassPoles),
                            values.whole (p.highPassPoles),
                            values.whole (p.formantDepth) + 1 },
             .cutoff = values[p.cutoff] * std::exp2 (keyOctaves + 5.0f * movement + driftOctaves),
             .resonance = values.share (p.resonance),
             .drive = values.share (p.drive),
             .trimDecibels = values[p.trim],
             .bassCompensation = values.isOn (p.bassCompensation),
             .lpgFall = values[p.gateFall],
             .shiftHz = model == SynthFilterModel::shift ? values[p.shift] * std::exp2 (keyOctaves) : 0.0f,
             .shiftMix = values.share (p.shiftMix),
             .vowel = model == SynthFilterModel::vowel ? cutoffKnobPosition (values[p.cutoff], movement) : 0.0f,
             .voice = values[p.voice],
             .formantShift = values[p.formantShift] };
}
} // namespace

void SynthVoice::prepare (double sampleRate, int voiceIndex)
{
    index = voiceIndex;
    amplifier.prepare (sampleRate);
    // The first bus needs room for two filters, because in series order it goes through both. The
    // second meets one at most.
    buses[0].prepare (sampleRate, 2);
    buses[1].prepare (sampleRate, 1);

    for (size_t osc = 0; osc < oscillators.size(); ++osc)
    {
        oscillators[osc].prepare (sampleRate, index, osc);
        // An exported oscillator takes the same way as its bus, so it may need both filters too.
        exports[osc].prepare (sampleRate, 2);
    }

    reset();
}

// Filters, noise and drift are left as they are, since start() sets them anew before they are
// heard.
void SynthVoice::reset() noexcept
{
    state = State::idle;
    amplifier.reset();
    std::ranges::for_each (oscillators, &SynthOscillator::reset);
}

void SynthVoice::start (const SynthBlockSnapshot& block, const Start& wanted) noexcept
{
    started = wanted;
    state = State::held;
    // Makes the next update() the first of this note, with no time elapsed, so that a glide begins
    // exactly at its origin.
    isNew = true;
    touch = { .random = started.random, .startBeat = started.beat };
    glidingFrequency = started.glideFrom;

    // The seed comes from the order and the voice's index alone, so the same two give the same
    // note again, while voices that share an order still differ. The numbers are drawn in a fixed
    // sequence: a draw put in between changes all those after it.
    const auto count = (juce::uint32) started.order, scattered = (juce::uint32) index * 0x9e3779b9u;
    Xorshift drift ((count << 5) ^ scattered ^ 0x51ed2701u);
    // A fixed offset of up to 20 cents either way; a draw of 0.75 gives +10. The analog amount
    // scales it in update().
    driftCents = 20.0f * (2.0f * drift.nextUnit() - 1.0f);
    // A random starting phase and a rate of 0.05 to 0.3 cycles per second, so one swing of the
    // pitch takes between about 3 and 20 seconds.
    pitchDrift = { drift.nextUnit(), 0.05 + 0.25 * drift.nextUnit() };
    filterDrift = { drift.nextUnit(), 0.03 + 0.2 * drift.nextUnit() };

    // With the analog amount at 0 the start phase is 0. The number is drawn all the same, so the
    // amount does not alter the sequence.
    for (auto& oscillator : oscillators)
        oscillator.start (block, drift.nextUnit() * block.getKnobs().share (block.names.analog), started.isOnGrid);

    white = (count << 8) ^ (juce::uint32) index ^ 0xcafebabeu;
    noise = {};
    lastOutputs = {};
    std::ranges::for_each (buses, &FilterPath::reset);
    std::ranges::for_each (exports, &FilterPath::reset);
    modulators.start (block, started.note, (count << 4) ^ scattered, false);
    amplifier.start();
}

// Takes over a new note without a fresh start: the drift, the unison place, the filters' state and
// the current frequency stay, so a glide goes on from where the pitch is now. The new start's
// glide origin is not used.
void SynthVoice::retrigger (const SynthBlockSnapshot& block, const Start& wanted) noexcept
{
    started.note = wanted.note;
    started.order = wanted.order;
    state = State::held;
    touch = { .random = wanted.random, .startBeat = wanted.beat };

    // This has to be read before the modulators start again below, while it is still the level of
    // the old note.
    bool jumps = modulators.getEnvelope (amplitudeEnvelope).getLevel() < 0.0001f;

    // Every gate has to be opened, so the results are gathered with |=, which does not stop at the
    // first true one as || would.
    for (auto& bus : buses)
        jumps |= bus.openGates();

    for (auto& path : exports)
        jumps |= path.openGates();

    if (jumps)
        amplifier.bridge();

    for (auto& oscillator : oscillators)
        oscillator.retrigger (block, wanted.isOnGrid);

    // The same seed as in start(), but the last argument says that the voice was already in use.
    modulators.start (block, started.note, ((juce::uint32) started.order << 4) ^ ((juce::uint32) index * 0x9e3779b9u), true);
}

void SynthVoice::release (const SynthBlockSnapshot& block) noexcept
{
    // The voice stays active through its release; update() makes it idle once the amplifier has
    // ended.
    state = State::released;
    modulators.release();

    for (auto& oscillator : oscillators)
        oscillator.release (block);
}

void SynthVoice::steal() noexcept
{
    // The envelopes are not released here. The fade ends the voice, and renderUpToFilters() passes
    // the stolen state on to them.
    state = State::stolen;
    fadeOut (VoiceAmplifier::fadeSeconds);
}

//==============================================================================
void SynthVoice::update (const SynthBlockSnapshot& block, int elapsed) noexcept
{
    using Stage = SynthEnvelope::Stage;
    // This is the stage that the last tick led to, as the modulators move on only further down. A
    // voice that has ended thus does no more work.
    const auto stage = modulators.getEnvelope (amplitudeEnvelope).getStage();

    // Only here, and not where a run happens to end: grains and resonators carry their state into the next note.
    if (amplifier.hasEnded (stage == Stage::idle))
    {
        state = State::idle;
        return amplifier.reset();
    }

    amplifier.startTick (stage == Stage::attack || stage == Stage::delay);
    const bool isFirst = std::exchange (isNew, false);
    const SynthTick tick { isFirst ? 0 : elapsed, isFirst };
    modulators.update (block, started.note, touch, tick);

    const auto values = modulators.getValues (block);
    const float detune = started.unisonCount > 1 ? values[block.names.detune] : 0.0f;
    // At full detune the outer voices lie 50 cents below and above the note.
    float cents = 50.0f * unisonPosition (started) * detune, filterOctaves = 0.0f;

    if (const float analog = values.share (block.names.analog); analog > 0.0f)
    {
        // At full analog amount the fixed offset and the slow swing add up to 30 cents at most,
        // and the cutoff wanders by up to about 1.5 octaves either way.
        cents += analog * (driftCents + 10.0f * pitchDrift.advance (tick.elapsed, block.sampleRate));
        filterOctaves = 1.4948701f * analog * filterDrift.advance (tick.elapsed, block.sampleRate);
    }

    // The order matters: the mixer sets the levels and the overload that the oscillators' update
    // reads to tell who is needed and what it costs. All of them have to run, hence |= and not ||.
    bool breaks = updateMixer (block, values, tick);
    breaks |= updateOscillators (block, values, updatePitch (block, values, cents, tick), detune, tick);
    breaks |= updateFilters (block, values, filterOctaves, tick);
    updateSpread (detune, tick);

    // On its first tick the note has no earlier sound of its own that a change could break.
    if (breaks && ! isFirst)
        amplifier.bridge();
}

float SynthVoice::Drift::advance (int samples, double sampleRate) noexcept
{
    phase = fractionOf (phase + rate * samples / sampleRate);
    // Half a cycle minus the phase has the same sine as the phase itself, and keeps the argument
    // between -0.5 and 0.5. A phase of 0.25 gives 1, and 0.75 gives -1.
    return sineOfCycles (0.5f - (float) phase);
}

float SynthVoice::updatePitch (const SynthBlockSnapshot& block, const ControlValues& values, float cents, SynthTick tick) noexcept
{
    const float target = frequencyOfNote ((float) started.note.note);
    const auto glideSamples = (float) (modulators.getGlideMilliseconds (block) * 0.001 * block.sampleRate);
    // Each tick covers a share of the distance that is left, so the glide slows down as it nears
    // its target. With 4800 glide samples and 48 elapsed, 220 Hz on the way to 440 becomes 222.2.
    // Less than one sample means no glide, and no division by zero.
    const float next = glideSamples >= 1.0f ? mix (glidingFrequency, target, std::min ((float) tick.elapsed / glideSamples, 1.0f)) : target;

    // A long glide to a high note ends in steps too small for a float.
    const bool hasStalled = next == glidingFrequency && tick.elapsed == SynthTick::length;
    // Within 0.01 Hz the glide lands on its target. The stall counts only after a full tick,
    // because the first tick of a note has no time elapsed and also leaves the frequency where it
    // was.
    glidingFrequency = hasStalled || std::abs (target - next) < 0.01f ? target : next;

    // Channel 1 bends every note; the others only their own.
    const int channel = started.note.channel;
    const float semitones = values[block.names.bendRange] * block.expressionOf (1).bend
                            + (channel > 1 ? values[block.names.mpeBendRange] * block.expressionOf (channel).bend : 0.0f);

    // Bend and cents are applied to the result and not stored, or they would pile up from tick to
    // tick. A bend of 2 semitones and 50 cents make a factor of 2^(2.5 / 12) = 1.155.
    return glidingFrequency * std::exp2 (semitones / 12.0f + cents / 1200.0f);
}

bool SynthVoice::Channel::update (float wantedLevel, float pan, int wantedBus, bool steps, SynthTick tick) noexcept
{
    // With the gains held to 1, panning turns the far side down and leaves the near one alone. At
    // pan 0.5 the left gets 0.54 and the right 1 instead of 1.31.
    const auto [leftGain, rightGain] = panGains (pan);
    level.aim (wantedLevel, tick, steps);
    left.aim (wantedLevel * std::min (leftGain, 1.0f), tick, steps);
    right.aim (wantedLevel * std::min (rightGain, 1.0f), tick, steps);
    // The exchange stands first, so that the new bus is stored even when the channel is silent and
    // the answer is false.
    return std::exchange (bus, (size_t) wantedBus) != (size_t) wantedBus && level.isAboveZero();
}

bool SynthVoice::updateMixer (const SynthBlockSnapshot& block, const ControlValues& values, SynthTick tick) noexcept
{
    const auto& names = block.names;
    bool breaks = false;

    for (size_t osc = 0; osc < oscillators.size(); ++osc)
    {
        const auto& p = names.oscillators[osc];
        // One bit per oscillator tells which of them a note of this origin plays: 5, or binary
        // 101, stands for the first and the third.
        const bool isHeard = ! block.oscillators[osc].isSilenced && (block.oscillatorsOf[(size_t) started.origin] >> osc & 1) != 0;

        breaks |= channels[osc].update (isHeard ? juce::square (values.share (p.channel.level)) : 0.0f,
                                        values.share (p.channel.pan),
                                        values.whole (p.filterRoute),
                                        block.routes.isQuantised (p.channel.level),
                                        tick);
    }

    // The knob is squared before the modulation is added, unlike with the oscillators, whose whole
    // share is squared. A knob at 50 and a modulation of 0.3 give 0.25 + 0.3 = 0.55.
    const float noiseLevel = clamp01 (juce::square (0.01f * values.knob (names.noise.level)) + values.modulation (names.noise.level));

    breaks |= channels.back().update (block.isNoiseSilenced ? 0.0f : noiseLevel,
                                      values.share (names.noise.pan),
                                      values.whole (names.noiseRoute),
                                      block.routes.isQuantised (names.noise.level),
                                      tick);

    noiseColour = values.share (names.noiseColour);
    overload.aim (values.share (names.overload), tick, block.routes.isQuantised (names.overload));
    return breaks;
}

bool SynthVoice::updateOscillators (
    const SynthBlockSnapshot& block, const ControlValues& values, float frequency, float detune, SynthTick tick) noexcept
{
    fm.aim (values.share (block.names.fmAmount), tick);
    hardSync = values.isOn (block.names.hardSync);
    cost = overload.isAboveZero() ? 3 : 1;
    listensToThird = {};
    bool breaks = false;

    // Each may need the ones after it.
    for (size_t osc = 0; osc < oscillators.size(); ++osc)
    {
        const auto& p = block.names.oscillators[osc];
        auto& oscillator = oscillators[osc];
        // The second also runs unheard when it modulates a running first, and the third when one
        // of the others takes it as its exciter. Both questions are about earlier oscillators,
        // which this loop has already updated.
        const bool isNeeded = channels[osc].level.isAboveZero() || (osc == 1 && fm.isAboveZero() && oscillators[0].isRunning())
                              || (osc == 2 && (listensToThird[0] || listensToThird[1]));

        // Only the first is modulated by FM. At full detune the outer voices of a unison read 0.06
        // before and behind the position.
        breaks |= oscillator.update (
            block,
            values,
            { frequency, unisonLead (started, detune), 0.06f * detune * unisonPosition (started), osc == 0 ? fm.to : 0.0f, isNeeded },
            tick);
        listensToThird[osc] = oscillator.isRunningAs (OscMode::modal) && values.isOn (p.modal.exciterSource);

        if (isNeeded)
            cost += ! oscillator.isRunningAs (OscMode::wavetable) ? 4 + oscillator.getNumGrains() / 10
                                                                  : (values[p.warp.drive] + values[p.warp.fold] > 0.0f ? 2 : 0);
    }

    return breaks;
}

bool SynthVoice::updateFilters (const SynthBlockSnapshot& block, const ControlValues& values, float driftOctaves, SynthTick tick) noexcept
{
    const auto wantedOrder = (FilterOrder) values.whole (block.names.filterOrder);
    const float envelope = modulators.getEnvelope (filterEnvelope).getLevel();
    bool breaks = std::exchange (order, wantedOrder) != wantedOrder;

    for (size_t i = 0; i < filters.size(); ++i)
    {
        const auto settings = readFilter (values, block.names.filters[i], started.note.note, envelope, driftOctaves);
        // In series the second filter works on the first bus, so its changes can be heard even if
        // nothing is routed to the second.
        const bool isAfterFirst = i == 1 && order == FilterOrder::series;
        breaks |= filters[i].aim (settings, block.sampleRate, tick) && (buses[i].isUsed() || isAfterFirst);

        // A gate closes from the note's start on, also while nothing goes through it.
        if (settings.structure.model == SynthFilterModel::lpg)
        {
            buses[i].use();
            // In series the second gate also sits in the first bus, which has to be kept going for
            // it. Otherwise this is the same bus as above.
            buses[isAfterFirst ? 0 : i].use();
        }
    }

    return breaks;
}

void SynthVoice::updateSpread (float detune, SynthTick tick) noexcept
{
    // The more a unison is detuned, the more of each voice is made mono and given a place of its own.
    const auto pan = panGains (detune * unisonPosition (started));
    // Voices at different phases add up in power, so four of them get 0.5 each.
    unisonGain = 1.0f / std::sqrt ((float) started.unisonCount);
    // Without detune a voice keeps its own two sides; at full detune it is wholly mono. In
    // between, renderOutput() adds both parts. The 0.5 below turns the sum of the sides into their
    // mean.
    ownSide.aim ((1.0f - detune) * unisonGain, tick);

    for (size_t side = 0; side < 2; ++side)
        middle[side].aim (0.5f * detune * pan[side] * unisonGain, tick);
}

float SynthVoice::takeDrivePeak (size_t filter) noexcept
{
    // The second filter may run as the later stage of the first bus, in series, or as the only one
    // of the second, so the larger peak counts.
    return filter == 0 ? buses[0].takeDrivePeak (0) : std::max (buses[0].takeDrivePeak (1), buses[1].takeDrivePeak (0));
}

} // namespace halcyne
