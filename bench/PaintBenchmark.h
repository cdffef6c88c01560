// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <benchmark/benchmark.h>
#include <juce_gui_basics/juce_gui_basics.h>

/** Paints a component again and again, at twice the size, as on a sharp screen. */
inline void benchmarkPaint (benchmark::State& state, juce::Component& component, const std::function<void()>& change)
{
    constexpr int scale = 2;
    juce::Image image (juce::Image::ARGB, component.getWidth() * scale, component.getHeight() * scale, true);

    for (auto _ : state)
    {
        change();
        juce::Graphics g (image);
        g.addTransform (juce::AffineTransform::scale ((float) scale));
        component.paintEntireComponent (g, false);
    }
}
