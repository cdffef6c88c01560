// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/NoiseColours.h"
#include "synth/engine/voices/FilterPath.h"
#include "synth/engine/voices/SynthOscillator.h"
#include "synth/engine/voices/VoiceAmplifier.h"
#include "synth/engine/voices/VoiceModulators.h"

namespace halcyne
{

/** The sum of some voices over one span. */
struct VoiceMix
{
    void add (const VoiceMix&) noexcept;

    std::array<TickSamples, VoiceAmplifier::numOutputs> outputs {}; // left and right, then each oscillator's
    TickSamples preFilter {};
    std::array<TickSamples, numSynthOscillators + 1> channels {}; // of the mixer, for its meters
};

/** One sounding note: three oscillators and noise, mixed into two buses, filtered and amplified.

    A span is rendered in four steps, so that the filters of many voices can run side by side between them.
*/
class SynthVoice
{
public:
    /** What the allocator decides about a note. */
    struct Start
    {
        SynthNote note;
        NoteOrigin origin = NoteOrigin::played;
        juce::int64 order = 0; // smaller is older
        float random = 0.0f;
        double beat = 0.0;
        bool isOnGrid = false;
        int unisonCount = 1, unisonIndex = 0;
        float glideFrom = 0.0f; // Hz
    };

    enum class State
    {
        idle,
        held,
        sustained, // by the pedal
        released,
        stolen // it fades out and no longer counts
    };

    void prepare (double sampleRate, int voiceIndex);
    void reset() noexcept;

    /** A voice that still sounds fades out under its new note. */
    void start (const SynthBlockSnapshot&, const Start&) noexcept;
    void retrigger (const SynthBlockSnapshot&, const Start&) noexcept;
    void sustain() noexcept { state = State::sustained; }
    void release (const SynthBlockSnapshot&) noexcept;
    void fadeOut (double seconds) noexcept { amplifier.fadeOut (seconds); }
    void steal() noexcept;

    State getState() const noexcept { return state; }
    bool isActive() const noexcept { return state != State::idle; }
    bool hasBegun() const noexcept { return isActive() && ! isNew; } // its controls are those of its note
    bool isFadingOut() const noexcept { return amplifier.isFadingOut(); }
    const Start& getStart() const noexcept { return started; }

    VoiceModulators::Touch touch;

    //==============================================================================
    /** At the start of each tick. A voice that has died away becomes idle here. */
    void update (const SynthBlockSnapshot&, int elapsed) noexcept;

    void renderUpToFilters (const SynthBlockSnapshot&, RumbleFilterBank&, VoiceMix&) noexcept;
    void renderFilters (const SynthBlockSnapshot&, LadderBank&, VoiceMix&) noexcept;
    void renderSeriesFilters (const SynthBlockSnapshot&, LadderBank&) noexcept;
    void renderOutput (const SynthBlockSnapshot&, VoiceMix&) noexcept;

    /** Roughly how much work it is; 1 for plain waves. */
    int getCost() const noexcept { return cost; }

    const VoiceModulators& getModulators() const noexcept { return modulators; }
    const SynthOscillator& getOscillator (size_t osc) const noexcept { return oscillators[osc]; }
    const SynthFilterSettings& getFilterSettings (size_t filter) const noexcept { return filters[filter].settings; }
    float takeDrivePeak (size_t filter) noexcept;

private:
    enum class FilterOrder
    {
        series,
        stereo,
        parallel
    };

    struct Drift
    {
        float advance (int samples, double sampleRate) noexcept;

        double phase = 0.0, rate = 0.0;
    };

    /** One of the mixer's four. */
    struct Channel
    {
        /** True when it changes to the other bus while it is heard. */
        bool update (float level, float pan, int bus, bool steps, SynthTick) noexcept;

        TickRamp level, left, right;
        size_t bus = 0;
    };

    float updatePitch (const SynthBlockSnapshot&, const ControlValues&, float cents, SynthTick) noexcept;
    bool updateMixer (const SynthBlockSnapshot&, const ControlValues&, SynthTick) noexcept;
    bool updateOscillators (const SynthBlockSnapshot&, const ControlValues&, float frequency, float detune, SynthTick) noexcept;
    bool updateFilters (const SynthBlockSnapshot&, const ControlValues&, float driftOctaves, SynthTick) noexcept;
    void updateSpread (float detune, SynthTick) noexcept;

    void renderOscillators (const SynthBlockSnapshot&, int quietSamples, VoiceMix&) noexcept;
    void renderNoise (const SynthBlockSnapshot&, VoiceMix&) noexcept;
    void sendToMixer (size_t channel, const OscillatorSignal&, TickSpan, VoiceMix&) noexcept;
    void renderExports (const SynthBlockSnapshot&, VoiceMix&) noexcept;

    int index = 0, cost = 1;
    State state = State::idle;
    Start started;
    bool isNew = true;

    VoiceModulators modulators;
    VoiceAmplifier amplifier;
    TickSamples gains {};

    float glidingFrequency = 440.0f, driftCents = 0.0f;
    Drift pitchDrift, filterDrift;

    PerOscillator<SynthOscillator> oscillators;
    PerOscillator<float> lastOutputs {};
    PerOscillator<bool> listensToThird {};
    TickRamp fm, overload;
    bool hardSync = false;

    Xorshift white;
    NoiseColours noise;
    float noiseColour = 0.5f;

    std::array<Channel, numSynthOscillators + 1> channels;
    std::array<SynthFilterGlide, numSynthFilters> filters;
    FilterOrder order = FilterOrder::parallel;
    std::array<FilterPath, numSynthFilters> buses;
    PerOscillator<FilterPath> exports; // each oscillator alone, for other layers

    /** How a unison's voice goes into the mix. */
    float unisonGain = 1.0f;
    TickRamp ownSide;
    std::array<TickRamp, 2> middle;
};

} // namespace halcyne
