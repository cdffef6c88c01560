// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/sections/LayoutControls.h"

namespace halcyne
{

/** The meters beside the mixer's faders and the overload lamps of the filters. They rise at once and fall with every tick. */
class LevelLamps
{
public:
    LevelLamps (const LayoutControls&, juce::Component& panel);

    /** The peaks of the three oscillators and the noise, and how hard each filter was driven since the last tick. */
    void tick (const std::array<float, 4>& channelPeaks, const std::array<float, 2>& filterOverloads);

    void paint (juce::Graphics&) const;

    /** How bright a lamp is for how hard its filter is driven. */
    static float getBrightness (float overload) noexcept;

private:
    struct Meter
    {
        const juce::Component* fader = nullptr;
        float level = 0.0f;
        juce::Rectangle<int> area {}; // empty while it is hidden
    };

    struct Lamp
    {
        const juce::Component *trim = nullptr, *resonance = nullptr;
        float level = 0.0f;
        juce::Rectangle<int> area {};
    };

    juce::Rectangle<int> findBar (const Meter&) const;
    juce::Rectangle<float> findOrb (const Lamp&) const;
    void show (juce::Rectangle<int>& shownArea, juce::Rectangle<int> area, bool looksDifferent);

    juce::Component& panel;
    std::array<Meter, 4> meters;
    std::array<Lamp, 2> lamps;
};

} // namespace halcyne
