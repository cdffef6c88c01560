// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ModulationEngine.h"

#include "modulation/EnvelopeFollower.h"
#include "modulation/LFOModulator.h"
#include "modulation/MacroModulator.h"
#include "modulation/RouteMath.h"

namespace halcyne
{

namespace
{
constexpr double midiGlideSeconds = 0.005;
constexpr float restingModWheel = -1.0f;
} // namespace

ModulationEngine::ModulationEngine()
{
    for (int i = 0; i < numModulatorsOfAKind; ++i)
    {
        lfos[(size_t) i] = std::make_unique<LFOModulator>();
        envelopeFollowers[(size_t) i] = std::make_unique<EnvelopeFollower>();
        macros[(size_t) i] = std::make_unique<MacroModulator>();
    }

    for (auto& value : externalRaw)
        value.store (0.0f);

    externalRaw[(size_t) MidiSource::modWheel] = restingModWheel;
    externalSmoothed[(size_t) MidiSource::modWheel] = restingModWheel;
}

ModulationEngine::~ModulationEngine() = default;

AudioModulator& ModulationEngine::getModulator (int index) const noexcept
{
    const auto place = (size_t) (index % numModulatorsOfAKind);

    switch (index / numModulatorsOfAKind)
    {
        case 0:  return *lfos[place];
        case 1:  return *envelopeFollowers[place];
        default: return *macros[place];
    }
}

void ModulationEngine::prepare (double sampleRate, int maxBlockSize)
{
    blockSeconds = sampleRate > 0.0 ? (float) (maxBlockSize / sampleRate) : 0.0f;

    for (int i = 0; i < numModulators; ++i)
        getModulator (i).prepare (sampleRate, maxBlockSize);
}

void ModulationEngine::layersChanged (int numLayers, bool sidechainActive) noexcept
{
    for (auto& follower : envelopeFollowers)
        follower->setLayers (numLayers, sidechainActive);
}

void ModulationEngine::retriggerLfos()
{
    for (auto& lfo : lfos)
        if (lfo->isRetriggered())
            lfo->reset();
}

//==============================================================================
void ModulationEngine::process (const ModulatorBlockContext& context, const HostParameters& parameters)
{
    pushParameters (parameters);

    if (context.numSamples == 0)
        return;

    if (context.sampleRate > 0.0)
        blockSeconds = (float) (context.numSamples / context.sampleRate);

    for (int i = 0; i < numModulators; ++i)
        getModulator (i).advance (context);

    smoothExternalSources (context);
    walkRoutes();
}

void ModulationEngine::pushParameters (const HostParameters& parameters)
{
    for (int i = 0; i < numModulators; ++i)
    {
        auto& modulator = getModulator (i);
        const auto& run = bindings[(size_t) i].run;

        for (size_t p = 0; p < run.descriptors.size(); ++p)
            modulator.setParameter (run.descriptors[p].id,
                                    run.descriptors[p].fromNormalised (parameters.poolValue (run.start + (int) p)));
    }
}

void ModulationEngine::smoothExternalSources (const ModulatorBlockContext& context) noexcept
{
    const auto keep = (float) std::exp (-context.numSamples / juce::jmax (1.0, context.sampleRate * midiGlideSeconds));

    for (size_t i = 0; i < externalRaw.size(); ++i)
    {
        const float raw = externalRaw[i].load (std::memory_order_relaxed);
        const bool snaps = externalSnap[i].exchange (false);
        const float smoothed = externalSmoothed[i].load (std::memory_order_relaxed);
        externalSmoothed[i].store (snaps ? raw : raw + (smoothed - raw) * keep, std::memory_order_relaxed);
    }
}

void ModulationEngine::walkRoutes() noexcept
{
    accumulator.fill (0.0f);

    if (! routeLock.tryLock())
        return; // someone edits the routes: this block plays unmodulated

    for (auto& route : routes)
        if (juce::isPositiveAndBelow (route.targetSlot, numPoolSlots) && ! route.muted
            && route.sourceKind != ModulationKind::voice)
            accumulator[(size_t) route.targetSlot] += computeContribution (route);

    routeLock.unlock();
}

float ModulationEngine::computeContribution (ModulationRoute& route) noexcept
{
    float value = getSourceValue (route.sourceKind, route.sourceIndex);

    if (! route.bipolar)
        value = routeMath::toUnipolar (value, route.sourceKind);

    value = routeMath::snap (value, route);

    if (routeMath::isSlew (route.viaKind))
        value = route.slewState = routeMath::slew (value, route.slewState, route.viaKind, route.viaAmount, blockSeconds);

    const float contribution = value * effectiveDepth (route);

    if (std::isfinite (contribution))
        return contribution;

    route.slewState = 0.0f;
    return 0.0f;
}

float ModulationEngine::effectiveDepth (const ModulationRoute& route) const noexcept
{
    if (! routeMath::isViaSource (route.viaKind))
        return route.depth;

    return route.depth * routeMath::viaFactor (getSourceValue (route.viaKind, route.viaIndex), route.viaKind, route.viaAmount);
}

//==============================================================================
void ModulationEngine::setExternalSource (MidiSource source, float value) noexcept
{
    externalRaw[(size_t) source].store (value, std::memory_order_relaxed);
}

void ModulationEngine::snapExternalSource (MidiSource source) noexcept
{
    externalSnap[(size_t) source].store (true);
}

float ModulationEngine::getSourceValue (ModulationKind kind, int index) const noexcept
{
    switch (kind)
    {
        case ModulationKind::lfo:
        case ModulationKind::envelopeFollower:
        case ModulationKind::macro:
            return juce::isPositiveAndBelow (index, numModulatorsOfAKind)
                       ? getModulator ((int) kind * numModulatorsOfAKind + index).getValue()
                       : 0.0f;

        case ModulationKind::midi:
            return juce::isPositiveAndBelow (index, numMidiSources)
                       ? externalSmoothed[(size_t) index].load (std::memory_order_relaxed)
                       : 0.0f;

        case ModulationKind::voice:
            return juce::isPositiveAndBelow (index, numVoiceSources)
                       ? voiceSourceValues[(size_t) index].load (std::memory_order_relaxed)
                       : 0.0f;

        case ModulationKind::none:
        case ModulationKind::smooth:
        case ModulationKind::slow:
            break;
    }

    return 0.0f;
}

float ModulationEngine::getDisplayValue (ModulationKind kind, int index) const noexcept
{
    const bool isModulator = kind >= ModulationKind::lfo && kind <= ModulationKind::macro;

    return isModulator && juce::isPositiveAndBelow (index, numModulatorsOfAKind)
               ? getModulator ((int) kind * numModulatorsOfAKind + index).getDisplayValue()
               : getSourceValue (kind, index);
}

bool ModulationEngine::isTargetModulated (int slot) const noexcept
{
    constexpr float smallestOffset = 1.0e-7f;
    return std::abs (getOffset (slot)) > smallestOffset;
}

float ModulationEngine::getModulatedValue (int slot, float base) const noexcept
{
    float sum = 0.0f;

    if (! routeLock.tryLock())
    {
        sum = getOffset (slot);
    }
    else
    {
        for (const auto& route : routes)
        {
            if (route.targetSlot != slot || route.muted || route.sourceKind == ModulationKind::voice)
                continue;

            float value = route.depth >= 0.0f ? getDisplayValue (route.sourceKind, route.sourceIndex)
                                              : getSourceValue (route.sourceKind, route.sourceIndex);

            if (! route.bipolar)
                value = routeMath::toUnipolar (value, route.sourceKind);

            if (routeMath::isSlew (route.viaKind))
                value = route.slewState;

            sum += value * effectiveDepth (route);
        }

        routeLock.unlock();
    }

    return std::isfinite (sum) ? juce::jlimit (0.0f, 1.0f, base + sum) : base;
}

std::array<float, numGlobalModulationSources> ModulationEngine::getUnipolarValues() const noexcept
{
    std::array<float, numGlobalModulationSources> values {};

    for (int i = 0; i < numGlobalModulationSources; ++i)
    {
        const auto kind = i < numModulators ? (ModulationKind) (i / numModulatorsOfAKind) : ModulationKind::midi;
        const int index = i < numModulators ? i % numModulatorsOfAKind : i - numModulators;
        values[(size_t) i] = juce::jlimit (0.0f, 1.0f, routeMath::toUnipolar (getSourceValue (kind, index), kind));
    }

    return values;
}

//==============================================================================
void ModulationEngine::clearVoiceValues() noexcept
{
    for (auto& value : voiceSourceValues)
        value.store (0.0f, std::memory_order_relaxed);

    for (auto& value : voiceRouteSlews)
        value.store (0.0f, std::memory_order_relaxed);
}

void ModulationEngine::copyVoiceValues (const AudioSource& source) noexcept
{
    std::array<float, numVoiceSources> values;
    std::array<float, numVoiceRouteSlews> slews;
    const int numValues = source.copyVoiceModulation (values.data(), numVoiceSources);
    const int numSlews = source.copyVoiceRouteSlews (slews.data(), numVoiceRouteSlews);

    for (int i = 0; i < numValues; ++i)
        voiceSourceValues[(size_t) i].store (values[(size_t) i], std::memory_order_relaxed);

    for (int i = 0; i < numSlews; ++i)
        voiceRouteSlews[(size_t) i].store (slews[(size_t) i], std::memory_order_relaxed);
}

float ModulationEngine::getVoiceRouteSlew (int routeIndex) const noexcept
{
    return juce::isPositiveAndBelow (routeIndex, numVoiceRouteSlews)
               ? voiceRouteSlews[(size_t) routeIndex].load (std::memory_order_relaxed)
               : 0.0f;
}

//==============================================================================
int ModulationEngine::addRoute (const ModulationRoute& route)
{
    if (isModulatorParameterSlot (route.targetSlot))
        return -1;

    auto copy = route;
    copy.slewState = 0.0f;
    copy.pitchSpan = slotParameterId != nullptr && route.targetSlot >= 0
                         ? pitchRangeForParameterId (slotParameterId (route.targetSlot))
                         : 0.0f;

    return changeRoutes (
        [&]
        {
            routes.push_back (copy);
            return (int) routes.size() - 1;
        });
}

void ModulationEngine::clearRoutes()
{
    std::vector<ModulationRoute> old; // freed without the lock
    changeRoutes ([&] { routes.swap (old); });
}

void ModulationEngine::removeRoute (int index)
{
    changeRoutes (
        [&]
        {
            if (juce::isPositiveAndBelow (index, (int) routes.size()))
                routes.erase (routes.begin() + index);
        });
}

void ModulationEngine::removeRoutesInSlotRange (int firstSlot, int count)
{
    if (count < 1)
        return;

    changeRoutes (
        [&]
        {
            std::erase_if (routes,
                           [=] (const ModulationRoute& route)
                           { return route.targetSlot >= firstSlot && route.targetSlot < firstSlot + count; });
        });
}

bool ModulationEngine::editRoute (int index, const std::function<void (ModulationRoute&)>& edit)
{
    return changeRoutes (
        [&]
        {
            if (! juce::isPositiveAndBelow (index, (int) routes.size()))
                return false;

            edit (routes[(size_t) index]);
            return true;
        });
}

std::vector<ModulationRoute> ModulationEngine::copyRoutes() const
{
    const std::lock_guard lock (editLock);
    return routes;
}

std::vector<int> ModulationEngine::getRoutesForTarget (int slot) const
{
    const std::lock_guard lock (editLock);
    std::vector<int> indices;

    for (size_t i = 0; i < routes.size(); ++i)
        if (routes[i].targetSlot == slot)
            indices.push_back ((int) i);

    return indices;
}

bool ModulationEngine::isModulatorParameterSlot (int slot) const noexcept
{
    return std::any_of (bindings.begin(), bindings.end(), [=] (const PoolBinding& b) { return b.run.contains (slot); });
}

} // namespace halcyne
