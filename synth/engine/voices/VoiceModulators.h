// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBlockSnapshot.h"

namespace halcyne
{

/** A voice's envelopes and LFOs, and what its routes make of them and of the note. */
class VoiceModulators
{
public:
    /** What the player does to a note while it sounds. */
    struct Touch
    {
        float random = 0.0f, lift = 0.0f, pressure = 0.0f;
        double startBeat = 0.0;
    };

    /** The sources as they are before a note has sounded. */
    static VoiceSourceValues getStartValues (const SynthBlockSnapshot&, const SynthNote&, float random) noexcept;

    /** A retriggered voice goes on from where it is. */
    void start (const SynthBlockSnapshot&, const SynthNote&, juce::uint32 seed, bool isRetrigger) noexcept;
    void release() noexcept { std::ranges::for_each (envelopes, &SynthEnvelope::release); }

    /** Brings the LFOs and the sums up to date. */
    void update (const SynthBlockSnapshot&, const SynthNote&, const Touch&, SynthTick) noexcept;

    /** Takes the envelopes through the span, and writes the amplitude envelope's levels. */
    void renderEnvelopes (const SynthBlockSnapshot&, bool holdsFilterEnvelope, float* amplitudes) noexcept;

    ControlValues getValues (const SynthBlockSnapshot& block) const noexcept { return ControlValues (block.controls.getKnobs(), sums); }
    const SynthEnvelope& getEnvelope (int index) const noexcept { return envelopes[(size_t) index]; }
    const VoiceSourceValues& getSources() const noexcept { return sources; }
    const VoiceRoutes::Slews& getSlews() const noexcept { return slews; }

    /** The glide's time as the note's first moment had it, or as the knob has it. */
    float getGlideMilliseconds (const SynthBlockSnapshot& block) const noexcept
    {
        return latchedGlide.value_or (block.getKnobs()[block.names.glide]);
    }

private:
    struct Lfo
    {
        SynthLfo own;
        float fade = 1.0f, fadeFactor = 1.0f;
    };

    void updateLfos (const SynthBlockSnapshot&, int elapsed) noexcept;
    void updateLanes (const SynthBlockSnapshot&, double startBeat, SynthTick) noexcept;
    void latch (const SynthBlockSnapshot&, float velocity) noexcept;

    std::array<SynthEnvelope, numSynthEnvelopes> envelopes;
    std::array<SynthEnvelopeSettings, numSynthEnvelopes> settings;
    std::array<bool, numSynthEnvelopes> hasOwnSettings {};
    std::array<Lfo, numSynthLfos> lfos;
    std::optional<float> latchedGlide;
    bool isLatched = false, hasSounded = false;

    VoiceSourceValues sources;
    VoiceRoutes::Slews slews {};
    SynthParameterValues sums {};
    juce::uint32 routesVersion = 0;
    Xorshift chance;
};

} // namespace halcyne
