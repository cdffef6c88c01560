// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationSources.h"
#include "plugin/patch/AudioSource.h"
#include "synth/engine/control/SynthControls.h"

#include <span>

namespace halcyne
{

class ModulationEngine;

/** What every voice has for itself to modulate with. Saved with the routes. */
enum class PerVoiceModSource
{
    lfo1,
    lfo2,
    filterEnv,
    vcaEnv,
    pressure,
    slide,
    lfo3,
    lfo4,
    env3,
    env4,
    velocity,
    random,
    keyTrack,
    lift,
    lane1, // and three more, of the first step sequencer
    polyPressure = lane1 + 4,
    starNote, // and the velocity, shape and gate of Ziduraze
};

inline constexpr std::array lfoModSources {
    PerVoiceModSource::lfo1, PerVoiceModSource::lfo2, PerVoiceModSource::lfo3, PerVoiceModSource::lfo4
};
inline constexpr std::array envelopeModSources {
    PerVoiceModSource::filterEnv, PerVoiceModSource::vcaEnv, PerVoiceModSource::env3, PerVoiceModSource::env4
};

/** One voice's source values at one moment. */
struct VoiceSourceValues
{
    float& operator[] (PerVoiceModSource source) noexcept { return values[(size_t) source]; }
    std::span<float, 4> fourFrom (PerVoiceModSource first) noexcept { return std::span<float, 4> (&(*this)[first], 4); }

    std::array<float, numVoiceSources> values {};
    std::array<float, numSynthLfos> lfoFades { 1.0f, 1.0f, 1.0f, 1.0f };
};

/** A route of the patch that starts at a voice's own source and ends at this synthesiser. */
struct SynthModRoute : ModulationRoute
{
    /** Nothing for any other route. */
    static std::optional<SynthModRoute> from (const ModulationRoute&, int routeIndex, int firstSlot) noexcept;

    int routeIndex = 0;  // in the modulation engine
    int destination = 0; // the parameter's index
    float smoothedDepth = 0.0f;
};

/** The audio thread's copy of those routes, and the walk over them that each voice takes in each tick. */
class VoiceRoutes
{
public:
    static constexpr size_t maxRoutes = 256, maxSlews = 64;
    using Slews = std::array<float, maxSlews>;
    using GlobalValues = std::array<float, numGlobalModulationSources>;

    /** Follows the patch. While someone edits the routes, the last copy serves. True if it has taken a new one. */
    bool refresh (ModulationEngine&, int firstSlot) noexcept;

    /** Lets the depths glide. */
    void advance (float seconds) noexcept;

    std::span<const SynthModRoute> getRoutes() const noexcept { return std::span (routes).first (count); }

    /** Changes when sums may be left over at parameters that have no route any more. */
    juce::uint32 getVersion() const noexcept { return version; }

    bool uses (PerVoiceModSource source) const noexcept { return usedSources[(size_t) source]; }
    bool isRouted (const SynthParameter& p) const noexcept { return routed[p.index]; }

    /** True when a route makes the parameter step, be it a voice's or, in the second set, any other. */
    bool isQuantised (const SynthParameter& p) const noexcept { return quantised[p.index]; }
    const SynthControls::Set& getExternallyQuantised() const noexcept { return externallyQuantised; }

    /** Writes the sum for every parameter that has a route. */
    void evaluate (const VoiceSourceValues&, const GlobalValues&, Slews&, float seconds, SynthParameterValues& sums) const noexcept;

    /** One parameter's sum, with no slews. */
    float evaluateOnce (const SynthParameter&, const VoiceSourceValues&, const GlobalValues&) const noexcept;

private:
    void add (const ModulationRoute&, int routeIndex) noexcept;

    std::array<SynthModRoute, maxRoutes> routes;
    size_t count = 0;
    SynthControls::Set routed, quantised, externallyQuantised;
    std::bitset<numVoiceSources> usedSources;
    juce::uint32 version = 0, seenChanges = 0;
    int seenFirstSlot = -1;
};

} // namespace halcyne
