// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/EnvelopeFollower.h"
#include "modulation/LFOModulator.h"
#include "modulation/MacroModulator.h"
#include "modulation/MidiSources.h"
#include "modulation/RouteList.h"
#include "plugin/Edition.h"
#include "plugin/parameters/HostParameters.h"
#include "plugin/parameters/PushedValues.h"
#include "plugin/patch/AudioSource.h"

namespace halcyne
{

inline constexpr int numModulators = 12;
inline constexpr int numVoiceRouteSlews = 128;

/** Turns the patch's modulation sources into one offset for each pool slot, at each step of the modulation.

    The audio thread calls process(); after it the layers read the offsets. Routes are edited on the message
    thread. Readers there copy them, since a host may restore a state on a thread of its own.
*/
class ModulationEngine
{
public:
    /** Only the instrument has MIDI sources; in the effect they stay at 0. */
    explicit ModulationEngine (Edition);

    Edition getEdition() const noexcept { return edition; }

    /** In the order LFO 1..4, envelope follower 1..4, macro 1..4. */
    AudioModulator& getModulator (int index) const noexcept { return *modulators[(size_t) index]; }
    PoolBinding& getBinding (int index) noexcept { return bindings[(size_t) index]; }
    const PoolBinding& getBinding (int index) const noexcept { return bindings[(size_t) index]; }

    bool isModulatorParameterSlot (int slot) const noexcept;

    //==============================================================================
    void prepare (double sampleRate, int maxBlockSize);

    /** Moves the LFOs, macros and MIDI sources on by the samples that have passed, and works out the offsets anew.
        Zero samples only bring the modulators' parameters up to date. */
    void process (const ModulatorBlockContext&, const HostParameters&);

    /** Lets the envelope followers hear a run. Those that nobody reads rest. */
    void listen (const ModulatorBlockContext&);

    /** A note has begun, or the host's transport has started. */
    void retriggerLfos();

    /** What the envelope followers can listen to has changed. Callback lock held. */
    void layersChanged (int numLayers, bool sidechainActive) noexcept;

    void setExternalSource (MidiSource source, float value) noexcept { midiSources.set (source, value); }

    /** A new patch starts with the wheel at rest, wherever the last one left it. */
    void restModWheel() noexcept { midiSources.restModWheel(); }

    /** Keeps copies of a synthesiser's per-voice values, which vias and displays read. False for a source without. */
    bool copyVoiceValues (const AudioSource&) noexcept;
    void clearVoiceValues() noexcept;

    //==============================================================================
    /** What the slots' owners add to their own normalised values. */
    float getOffset (int slot) const noexcept
    {
        return juce::isPositiveAndBelow (slot, numPoolSlots) ? offsets[(size_t) slot] : 0.0f;
    }

    bool isTargetModulated (int slot) const noexcept;

    /** The modulated value for a target that acts when it crosses a level: LFOs count with their peak in the block,
        so that no crossing is lost, and steps and scales don't count. */
    float getModulatedValue (int slot, float base) const noexcept;

    /** The raw value of a source; 0 for one that does not exist. */
    float getSourceValue (ModulationKind, int index) const noexcept;

    /** LFO 1..4, follower 1..4, macro 1..4, MIDI source 1..7, each as 0..1, for the synthesiser's voices. */
    std::array<float, numGlobalModulationSources> getUnipolarValues() const noexcept;

    /** What a voice route's slew last gave; 0 for a route that has none. */
    float getVoiceRouteSlew (int routeIndex) const noexcept;

    //==============================================================================
    /** Finds the id of the parameter in a slot, so that pitch targets get their span. */
    std::function<juce::String (int slot)> slotParameterId;

    /** The route's index, or -1 for a target that is a modulator's own parameter, and for one route too many. */
    int addRoute (const ModulationRoute&);
    void clearRoutes() { routes.clear(); }
    void removeRoute (int index) { routes.remove (index); }
    void removeRoutesInSlotRange (int firstSlot, int count) { routes.removeTargets (firstSlot, count); }

    void setRouteDepth (int index, float depth);
    void setRouteVia (int index, ModulationKind, int viaIndex, float amount);

    /** Calls the function with the route; false when the index has none. */
    template <typename Edit>
    bool editRoute (int index, Edit&& function)
    {
        return routes.edit (index, std::forward<Edit> (function));
    }

    /** For the audio thread, where sources read the routes of their voices: calls the function with each route and its
        index. False, and no call, while someone edits the routes. */
    template <typename Read>
    bool readRoutes (Read&& function) noexcept
    {
        return routes.useIfFree (
            [&] (std::span<const ModulationRoute> all) {
                for (size_t i = 0; i < all.size(); ++i)
                    function (all[i], (int) i);
            });
    }

    std::vector<ModulationRoute> copyRoutes() const { return routes.copy(); }
    std::vector<int> getRoutesForTarget (int slot) const;

    /** The first route from this source to this slot, or -1. */
    int findRoute (ModulationKind, int sourceIndex, int targetSlot) const;

    juce::uint32 getRouteChangeCounter() const noexcept { return routes.getChangeCounter(); }

private:
    struct Contribution
    {
        float offset = 0.0f;
        float peak = 0.0f;
    };

    const AudioModulator* findModulator (ModulationKind, int index) const noexcept;
    float getPeakValue (ModulationKind, int index) const noexcept;

    void pushParameters (const HostParameters&);
    void walkRoutes (float seconds) noexcept;
    Contribution computeContribution (ModulationRoute&, float seconds) noexcept;

    const Edition edition;
    std::array<LFOModulator, numModulatorsOfAKind> lfos;
    std::array<EnvelopeFollower, numModulatorsOfAKind> envelopeFollowers;
    std::array<MacroModulator, numModulatorsOfAKind> macros;
    std::array<AudioModulator*, numModulators> modulators;
    std::array<PoolBinding, numModulators> bindings;
    MidiSources midiSources;
    std::array<std::atomic<float>, numVoiceSources> voiceValues {};
    std::array<std::atomic<float>, numVoiceRouteSlews> voiceRouteSlews {};

    RouteList routes;
    ModulatorBlockContext lastStep;
    std::array<bool, numModulatorsOfAKind> isFollowerRead {};
    bool hasOffsets = false;
    PushedValues pushed;
    std::array<float, numPoolSlots> offsets {}, peakOffsets {};
};

} // namespace halcyne
