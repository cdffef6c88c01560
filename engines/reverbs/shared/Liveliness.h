// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

// What the pictures of the reverbs share.

namespace halcyne
{

/** Smaller pictures stay empty. */
inline bool isWorthDrawing (juce::Rectangle<float> plot) noexcept
{
    constexpr float smallest = 30.0f;
    return plot.getWidth() >= smallest && plot.getHeight() >= smallest;
}

/** A level one frame later, when it goes these shares of the way up or down to its target. */
inline float followLevel (float level, float target, float rise, float fall) noexcept
{
    constexpr float inaudible = 1.0e-12f;
    level += (target - level) * (target > level ? rise : fall);
    return level > inaudible ? std::min (level, 1.0f) : 0.0f;
}

/** How brightly a level shines, 0..1. The fourth root keeps a fading tail in sight. */
inline float glowOf (float level, float gain = 1.8f) noexcept
{
    return std::min (gain * std::sqrt (std::sqrt (level)), 1.0f);
}

/** A number of 0..1 that looks like chance and is always the same for a seed. */
constexpr float scatter (juce::uint32 seed) noexcept
{
    const juce::uint32 mixed = ((seed >> 16) ^ seed) * 0x45d9f3bu;
    return (float) (((mixed >> 16) ^ mixed) & 0xffff) / 65535.0f;
}

/** Any number will do for the alpha. */
inline juce::Colour fadedTo (juce::Colour colour, float alpha, float highestAlpha = 1.0f) noexcept
{
    return colour.withAlpha (std::clamp (alpha, 0.0f, highestAlpha));
}

inline juce::Rectangle<float> ellipseAround (juce::Point<float> centre, float width, float height) noexcept
{
    return juce::Rectangle (width, height).withCentre (centre);
}

} // namespace halcyne
