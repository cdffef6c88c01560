// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/AudioModulator.h"
#include "modulation/ModulationRoute.h"
#include "plugin/parameters/HostParameters.h"
#include "plugin/patch/AudioSource.h"

#include <mutex>
#include "plugin/audio/SpinLock.h"

namespace halcyne
{

class EnvelopeFollower;
class LFOModulator;
class MacroModulator;

inline constexpr int numModulatorsOfAKind = 4;
inline constexpr int numModulators = 12;
inline constexpr int numMidiSources = 7;
inline constexpr int numVoiceSources = 23;
inline constexpr int numVoiceRouteSlews = 128;

/** The MIDI sources, in the order of their indices. */
enum class MidiSource
{
    pitchBend,
    modWheel,
    aftertouch,
    slide,
    expression,
    volume,
    velocity
};

/** Turns the patch's modulation sources into one offset for each pool slot, once per block.

    The audio thread calls process(); after it the layers read the offsets. Routes are edited on the message
    thread. Readers there copy them, since a host may restore a state on a thread of its own.
*/
class ModulationEngine
{
public:
    ModulationEngine();
    ~ModulationEngine();

    /** In the order LFO 1..4, envelope follower 1..4, macro 1..4. */
    AudioModulator& getModulator (int index) const noexcept;
    PoolBinding& getBinding (int index) noexcept { return bindings[(size_t) index]; }
    const PoolBinding& getBinding (int index) const noexcept { return bindings[(size_t) index]; }

    LFOModulator& getLfo (int index) const noexcept { return *lfos[(size_t) index]; }
    EnvelopeFollower& getEnvelopeFollower (int index) const noexcept { return *envelopeFollowers[(size_t) index]; }
    MacroModulator& getMacro (int index) const noexcept { return *macros[(size_t) index]; }

    void prepare (double sampleRate, int maxBlockSize);

    /** One block. Zero samples only bring the modulators' parameters up to date. */
    void process (const ModulatorBlockContext&, const HostParameters&);

    void retriggerLfos();

    /** What the envelope followers can listen to has changed. Callback lock held. */
    void layersChanged (int numLayers, bool sidechainActive) noexcept;

    void setExternalSource (MidiSource, float value) noexcept;

    /** The next block takes the source's raw value without gliding to it. */
    void snapExternalSource (MidiSource) noexcept;

    /** The raw value of a source; 0 for one that does not exist. */
    float getSourceValue (ModulationKind, int index) const noexcept;

    /** What the slots' owners add to their own normalised values. */
    float getOffset (int slot) const noexcept
    {
        return juce::isPositiveAndBelow (slot, numPoolSlots) ? accumulator[(size_t) slot] : 0.0f;
    }

    bool isTargetModulated (int slot) const noexcept;
    float getModulatedValue (int slot, float base) const noexcept;

    /** LFO 1..4, follower 1..4, macro 1..4, MIDI source 1..7, each as 0..1, for the synthesiser's voices. */
    std::array<float, numGlobalModulationSources> getUnipolarValues() const noexcept;

    /** Keeps copies of a synthesiser's per-voice values, which vias and displays read. With several synthesisers
        the last one wins; without one they are 0. */
    void clearVoiceValues() noexcept;
    void copyVoiceValues (const AudioSource&) noexcept;

    /** What a voice route's slew last gave; 0 for a route that has none. */
    float getVoiceRouteSlew (int routeIndex) const noexcept;

    /** Finds the id of the parameter in a slot, so that pitch targets get their span. */
    std::function<juce::String (int slot)> slotParameterId;

    /** The route's index, or -1 for a target that is a modulator's own parameter. */
    int addRoute (const ModulationRoute&);
    void clearRoutes();
    void removeRoute (int index);
    void removeRoutesInSlotRange (int firstSlot, int count);

    /** Calls the function with the route under the lock; false when the index has none. */
    bool editRoute (int index, const std::function<void (ModulationRoute&)>&);

    std::vector<ModulationRoute> copyRoutes() const;
    std::vector<int> getRoutesForTarget (int slot) const;
    juce::uint32 getRouteChangeCounter() const noexcept { return routeChangeCounter.load (std::memory_order_acquire); }

    bool isModulatorParameterSlot (int slot) const noexcept;

private:
    void pushParameters (const HostParameters&);
    void smoothExternalSources (const ModulatorBlockContext&) noexcept;
    void walkRoutes() noexcept;
    float computeContribution (ModulationRoute&) noexcept;
    float effectiveDepth (const ModulationRoute&) const noexcept;
    float getDisplayValue (ModulationKind, int index) const noexcept;

    /** Everything that changes the routes does so in here. */
    template <typename Change>
    auto changeRoutes (Change&& change)
    {
        const std::lock_guard others (editLock);
        const std::lock_guard audio (routeLock);
        routeChangeCounter.fetch_add (1, std::memory_order_acq_rel);
        return change();
    }

    std::array<std::unique_ptr<LFOModulator>, numModulatorsOfAKind> lfos;
    std::array<std::unique_ptr<EnvelopeFollower>, numModulatorsOfAKind> envelopeFollowers;
    std::array<std::unique_ptr<MacroModulator>, numModulatorsOfAKind> macros;
    std::array<PoolBinding, numModulators> bindings;

    /** Whoever changes the routes holds both locks. Displays, which read them all the time, hold only the first, so
        that the audio thread, which only tries the second, hardly ever finds it taken. */
    mutable std::mutex editLock;
    mutable SpinLock routeLock;
    std::vector<ModulationRoute> routes;
    std::atomic<juce::uint32> routeChangeCounter { 0 };

    float blockSeconds = 512.0f / 44100.0f;
    std::array<std::atomic<float>, numMidiSources> externalRaw;
    std::array<std::atomic<float>, numMidiSources> externalSmoothed {};
    std::array<std::atomic<bool>, numMidiSources> externalSnap {};
    std::array<float, numPoolSlots> accumulator {};

    std::array<std::atomic<float>, numVoiceSources> voiceSourceValues {};
    std::array<std::atomic<float>, numVoiceRouteSlews> voiceRouteSlews {};
};

} // namespace halcyne
