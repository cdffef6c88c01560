// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/oscillators/WarpStages.h"
#include "synth/sources/wavetables/MipSet.h"
#include "ui/synth/panel/SynthPanelContext.h"

#include <span>

namespace halcyne
{

/** All that decides how a wavetable oscillator's cycle looks, at whatever position. Equal ones look the same. */
struct WaveShape
{
    /** As the oscillator is set and, while it plays, modulated. */
    static WaveShape read (const SynthPanelContext&, int oscillator);

    /** Adds the cycle at a position to the curve, which spans these phases, after all the stages of warp and grit. */
    void addTo (std::span<float> curve, float position, juce::Range<float> phases, float gain, const OscCycle* foldCycle) const;

    bool operator== (const WaveShape&) const = default;

    int basicShape = 0;                  // -1: a table of the library
    std::shared_ptr<const MipSet> table; // nullptr while it is being built

    float pd = 0.0f, fold = 0.0f, symmetry = 0.0f, harm = 0.0f, pmDepth = 0.0f, pmAsym = 0.0f;
    FoldType foldType = FoldType::sine;
    float drive = 0.0f, character = 0.0f, bits = 16.0f;

    int foldOscillator = -1; // whose cycle is the folder's curve
    juce::int64 foldCycleKey = -1;
};

/** The oscillator that "fold source" 1 or 2 stands for: the other two in rising order. */
constexpr int getFoldOscillator (int oscillator, int source) noexcept
{
    return source <= oscillator ? source - 1 : source;
}

} // namespace halcyne
