// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/bitfold/BitfoldShaper.h"

#include <juce_graphics/juce_graphics.h>

#include <span>

namespace halcyne
{

/** What the pictures of the Bitfold's three modes are painted from. */
struct BitfoldScene
{
    juce::Rectangle<float> area;
    BitfoldShaper::Settings settings;
    std::span<const float> input, output; // oldest first
    float zoom = 1.0f;
};

/** The folder's curve, and a trail of the latest samples on it. */
void paintFoldView (juce::Graphics&, const BitfoldScene&);

/** Both signals on the crusher's steps. */
void paintCrushView (juce::Graphics&, const BitfoldScene&);

/** Both signals, two samples to a pixel, with the reduced one aglow. */
void paintReduceView (juce::Graphics&, const BitfoldScene&);

/** The part of a signal that the reducer's picture shows. */
std::span<const float> findReduceWindow (std::span<const float> signal, float width) noexcept;

} // namespace halcyne
