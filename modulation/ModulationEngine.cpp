// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ModulationEngine.h"

#include "modulation/RouteMath.h"

namespace halcyne
{

namespace
{
// Adds up what the patch's sources contribute to the pool slots. process() pushes the host's
// parameter values into the modulators, advances LFOs, macros and MIDI sources, then walks the
// route list and sums into offsets and peakOffsets. listen() runs the envelope followers apart
// from that, guided by the marks the last walk left in isFollowerRead. Routes from voice sources
// are left out of the sums, though copies of voice values can still feed the vias of other routes.
template <size_t size>
void storeAll (std::array<std::atomic<float>, size>& targets, const std::array<float, size>& values) noexcept
{
    for (size_t i = 0; i < size; ++i)
        targets[i].store (values[i], std::memory_order_relaxed);
}
} // namespace

ModulationEngine::ModulationEngine (Edition e) : edition (e)
{
    // The order must follow the values of ModulationKind, since findModulator() computes a place
    // in this array from them. Bindings use the same index.
    auto next = modulators.begin();

    for (auto& lfo : lfos)
        *next++ = &lfo;

    for (auto& follower : envelopeFollowers)
        *next++ = &follower;

    for (auto& macro : macros)
        *next++ = &macro;
}

// True when one of the modulators' own allocations holds the slot; addRoute() uses this to keep
// modulators from modulating each other or themselves.
bool ModulationEngine::isModulatorParameterSlot (int slot) const noexcept
{
    return std::any_of (bindings.begin(), bindings.end(), [=] (const auto& binding) { return binding.allocation.contains (slot); });
}

void ModulationEngine::prepare (double sampleRate, int maxBlockSize)
{
    for (auto* modulator : modulators)
        modulator->prepare (sampleRate, maxBlockSize);

    // A bounce begins with nothing of what was played before it.
    for (auto& follower : envelopeFollowers)
        follower.reset();

    routes.useIfFree (
        [] (std::span<ModulationRoute> all) {
            for (auto& route : all)
                route.slewState = 0.0f;
        });
}

void ModulationEngine::layersChanged (int numLayers, bool sidechainActive) noexcept
{
    for (auto& follower : envelopeFollowers)
        follower.setLayers (numLayers, sidechainActive);
}

// Restarted LFOs get a step of zero samples, so they show their starting value without moving on.
// The walk then brings the offsets up to date at once instead of at the next process().
void ModulationEngine::retriggerLfos()
{
    bool anyHasRestarted = false;

    for (auto& lfo : lfos)
    {
        if (lfo.isRetriggered())
        {
            lfo.reset();
            lfo.advance (lastStep);
            anyHasRestarted = true;
        }
    }

    if (anyHasRestarted)
        walkRoutes (0.0f);
}

//==============================================================================
void ModulationEngine::process (const ModulatorBlockContext& context, const HostParameters& parameters)
{
    // Comes before the early return, so that a call with zero samples still delivers the
    // parameters.
    pushParameters (parameters);

    if (context.numSamples == 0)
        return;

    for (auto& lfo : lfos)
        lfo.advance (context);

    for (auto& macro : macros)
        macro.advance (context);

    midiSources.advance (context.numSamples, context.sampleRate);
    // The walk needs the step in seconds for the slews: 480 samples at 48 kHz are 0.01. It must
    // come after the sources have advanced, or the offsets would lag one step behind them.
    walkRoutes ((float) (context.numSamples / context.sampleRate));

    lastStep = context;
    lastStep.numSamples = 0; // a restart happens at this moment
}

void ModulationEngine::listen (const ModulatorBlockContext& context)
{
    for (size_t i = 0; i < envelopeFollowers.size(); ++i)
    {
        // The marks come from the last walk, so a follower with a new route starts after the next
        // one. Resting followers are reset, and so begin afresh when they are needed again.
        if (auto& follower = envelopeFollowers[i]; isFollowerRead[i] || follower.isWatched())
            follower.advance (context);
        else
            follower.reset();
    }
}

void ModulationEngine::pushParameters (const HostParameters& parameters)
{
    for (size_t i = 0; i < modulators.size(); ++i)
        pushed.push (bindings[i].allocation, *modulators[i], [&] (int slot) { return parameters.poolValue (slot); });
}

/** While someone edits the routes, the last offsets hold. */
void ModulationEngine::walkRoutes (float seconds) noexcept
{
    const auto noteReader = [this] (ModulationKind kind, int index) {
        if (kind == ModulationKind::envelopeFollower && juce::isPositiveAndBelow (index, numModulatorsOfAKind))
            isFollowerRead[(size_t) index] = true;
    };

    routes.useIfFree (
        [&] (std::span<ModulationRoute> all) {
            isFollowerRead = {};

            // Clears the sums only if the last walk had routes; otherwise they are still zero. The
            // walk after the last route has gone clears them once more, and later ones leave the
            // arrays alone.
            if (std::exchange (hasOffsets, ! all.empty()))
                offsets = peakOffsets = {};

            for (auto& route : all)
            {
                // Noted before the checks below, so a follower keeps listening when its route is
                // muted or when it is the via of a voice route.
                noteReader (route.sourceKind, route.sourceIndex);
                noteReader (route.viaKind, route.viaIndex);
                const bool belongsToVoices = route.sourceKind == ModulationKind::voice;

                if (route.muted || belongsToVoices || ! juce::isPositiveAndBelow (route.targetSlot, numPoolSlots))
                    continue;

                const auto contribution = computeContribution (route, seconds);
                // Routes to the same slot add up without a limit here: 0.3 and -0.1 give 0.2.
                // getModulatedValue() limits the sum with the base.
                offsets[(size_t) route.targetSlot] += contribution.offset;
                peakOffsets[(size_t) route.targetSlot] += contribution.peak;
            }
        });
}

// Works out one route's share of its target's offset, and a second share built on the source's
// peak. It also moves the route's slew on, so it must run once per route and step.
ModulationEngine::Contribution ModulationEngine::computeContribution (ModulationRoute& route, float seconds) noexcept
{
    using namespace routeMath;

    const float source = getSourceValue (route.sourceKind, route.sourceIndex);
    float value = snap (route, applyPolarity (route, source));
    // With a negative depth a high peak would push the target down, so the current value is used.
    // The peak skips snap(), as steps and scales have no part in it.
    float peak = applyPolarity (route, route.depth < 0.0f ? source : getPeakValue (route.sourceKind, route.sourceIndex));
    float depth = route.depth;

    // Smooth and slow take the place of a via source, so a route has either a slew or a scaled
    // depth. A slewed route uses the slewed value as its peak too, or the peak would run ahead of
    // the smoothing.
    if (hasSlew (route))
        peak = value = slew (route, value, route.slewState.get(), seconds);
    else if (hasViaSource (route))
        depth *= depthFactor (route, viaLevel (route, getSourceValue (route.viaKind, route.viaIndex)));

    const Contribution result { value * depth, peak * depth };
    // A NaN or infinity kept in the slew would spoil the steps that follow, and one in the sum
    // would spoil the whole slot. Such a route adds nothing, and its slew starts again from zero.
    const bool isFinite = std::isfinite (result.offset) && std::isfinite (result.peak);

    if (hasSlew (route))
        route.slewState = isFinite ? value : 0.0f;

    return isFinite ? result : Contribution {};
}

//==============================================================================
bool ModulationEngine::copyVoiceValues (const AudioSource& source) noexcept
{
    std::array<float, numVoiceSources> values {};
    std::array<float, numVoiceRouteSlews> slews {};

    // A source that delivers no values leaves the earlier copies as they are; clearVoiceValues()
    // is what empties them.
    if (source.copyVoiceModulation (values.data(), numVoiceSources) == 0)
        return false;

    source.copyVoiceRouteSlews (slews.data(), numVoiceRouteSlews);

    storeAll (voiceValues, values);
    storeAll (voiceRouteSlews, slews);
    return true;
}

void ModulationEngine::clearVoiceValues() noexcept
{
    storeAll (voiceValues, {});
    storeAll (voiceRouteSlews, {});
}

float ModulationEngine::getVoiceRouteSlew (int routeIndex) const noexcept
{
    // Slews are kept for the first 128 routes, fewer than the list can hold, so a later route
    // reads 0.
    return juce::isPositiveAndBelow (routeIndex, numVoiceRouteSlews) ? voiceRouteSlews[(size_t) routeIndex].load() : 0.0f;
}

//==============================================================================
bool ModulationEngine::isTargetModulated (int slot) const noexcept
{
    // Judged by the sum, so routes of 0.3 and -0.3 that cancel out count as no modulation.
    constexpr float smallestOffset = 1.0e-7f;
    return std::abs (getOffset (slot)) > smallestOffset;
}

float ModulationEngine::getModulatedValue (int slot, float base) const noexcept
{
    const float offset = juce::isPositiveAndBelow (slot, numPoolSlots) ? peakOffsets[(size_t) slot] : 0.0f;
    return juce::jlimit (0.0f, 1.0f, base + offset);
}

const AudioModulator* ModulationEngine::findModulator (ModulationKind kind, int index) const noexcept
{
    // The range check relies on lfo, envelopeFollower and macro being neighbours in the enum, and
    // shuts out none, which is -1. Envelope follower index 2 is found at 1 * 4 + 2 = 6.
    const bool exists = kind >= ModulationKind::lfo && kind <= ModulationKind::macro
                        && juce::isPositiveAndBelow (index, numModulatorsOfAKind);

    return exists ? modulators[(size_t) ((int) kind * numModulatorsOfAKind + index)] : nullptr;
}

// Tries the modulators, then MIDI, then the voice copies. A MIDI route in the effect falls through
// to 0.
float ModulationEngine::getSourceValue (ModulationKind kind, int index) const noexcept
{
    if (const auto* modulator = findModulator (kind, index))
        return modulator->getValue();

    if (kind == ModulationKind::midi && edition == Edition::instrument)
        return midiSources.get (index);

    if (kind == ModulationKind::voice && juce::isPositiveAndBelow (index, numVoiceSources))
        return voiceValues[(size_t) index].load (std::memory_order_relaxed);

    return 0.0f;
}

float ModulationEngine::getPeakValue (ModulationKind kind, int index) const noexcept
{
    const auto* modulator = findModulator (kind, index);
    // MIDI and voice sources have no display value, so their current value serves as the peak.
    return modulator != nullptr ? modulator->getDisplayValue() : getSourceValue (kind, index);
}

std::array<float, numGlobalModulationSources> ModulationEngine::getUnipolarValues() const noexcept
{
    std::array<float, numGlobalModulationSources> values {};

    for (int i = 0; i < numGlobalModulationSources; ++i)
    {
        // Four places belong to each modulator kind, but seven to MIDI, so the kind is held at
        // midi. Place 17 would give kind 4; held at 3, it becomes MIDI index 5.
        const int kind = juce::jmin (i / numModulatorsOfAKind, (int) ModulationKind::midi);
        // A stand-alone route, filled in just far enough for viaLevel() to map the value as it
        // does for a real via.
        const ModulationRoute via { .viaKind = (ModulationKind) kind, .viaIndex = i - kind * numModulatorsOfAKind };
        values[(size_t) i] = routeMath::viaLevel (via, getSourceValue (via.viaKind, via.viaIndex));
    }

    return values;
}

//==============================================================================
int ModulationEngine::addRoute (const ModulationRoute& route)
{
    if (isModulatorParameterSlot (route.targetSlot))
        return -1;

    auto copy = route;
    // Worked out here, once, so that the audio thread has no parameter id to look up. Without a
    // lookup function the span is 0.
    copy.pitchSpan = slotParameterId != nullptr ? pitchRangeForParameterId (slotParameterId (route.targetSlot)) : 0.0f;
    return routes.add (copy);
}

void ModulationEngine::setRouteDepth (int index, float depth)
{
    routes.edit (index, [=] (ModulationRoute& route) { route.depth = depth; });
}

void ModulationEngine::setRouteVia (int index, ModulationKind kind, int viaIndex, float amount)
{
    routes.edit (index,
                 [=] (ModulationRoute& route) {
                     // What the old kind left in the slew would be a false start for the new one.
                     // A change of index or amount alone keeps it, so the glide goes on.
                     if (route.viaKind != kind)
                         route.slewState = 0.0f;

                     route.viaKind = kind;
                     route.viaIndex = viaIndex;
                     route.viaAmount = juce::jlimit (0.0f, 1.0f, amount);
                 });
}

// The indices fit the list as it was when copied; removing a route moves the later ones down.
std::vector<int> ModulationEngine::getRoutesForTarget (int slot) const
{
    const auto all = routes.copy();
    std::vector<int> indices;

    for (size_t i = 0; i < all.size(); ++i)
        if (all[i].targetSlot == slot)
            indices.push_back ((int) i);

    return indices;
}

int ModulationEngine::findRoute (ModulationKind kind, int sourceIndex, int targetSlot) const
{
    const auto all = routes.copy();
    const auto found = std::find_if (all.begin(),
                                     all.end(),
                                     [=] (const auto& route) {
                                         return route.sourceKind == kind && route.sourceIndex == sourceIndex
                                                && route.targetSlot == targetSlot;
                                     });

    return found != all.end() ? (int) std::distance (all.begin(), found) : -1;
}

} // namespace halcyne
