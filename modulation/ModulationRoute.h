// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** The kinds of modulation sources, and of what a route's depth can pass through. Saved with the patch. */
enum class ModulationKind
{
    none = -1,
    lfo = 0,
    envelopeFollower = 1,
    macro = 2,
    midi = 3,
    voice = 4,  // a source that every voice of the synthesiser has for itself
    smooth = 5, // via only
    slow = 6    // via only
};

/** Far more than anybody makes by hand, and few enough to take a small part of a block. */
inline constexpr int maxRoutes = 4096;

/** One source's way to one pool slot. A plain value; its index is its place in the engine's list. */
struct ModulationRoute
{
    ModulationKind sourceKind = ModulationKind::lfo;
    int sourceIndex = 0;
    int targetSlot = -1;
    float depth = 0.0f;
    bool bipolar = false;
    bool muted = false;
    ModulationKind viaKind = ModulationKind::none;
    int viaIndex = 0;
    float viaAmount = 0.0f;
    juce::Atomic<float> slewState { 0.0f }; // the audio thread writes it while displays copy the route
    int quantiseSteps = 0;                  // 0: off
    int scale = 0;                          // 0: off; used only while quantise is off
    int scaleOctaves = 1;
    float pitchSpan = 0.0f; // of the target, in semitones; worked out by ModulationEngine::addRoute
};

} // namespace halcyne
