// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Geometry.h"

#include <string_view>

namespace halcyne::paint
{

inline constexpr int panelHeight = 226;

/** What an engine's picture shows: a relief that tells what the engine does. */
struct Motif
{
    std::string_view engine;
    /** The level at a place of the panel, 0..1. */
    float (*height) (Vec2 place, Vec2 panel);
    /** How high level 1 stands out, in the panel's pixels. */
    float depth = 16.0f;
    /** How much of the engine's colour the panel's white card has. */
    float cardTint = 0.15f;
    /** How light the picture is behind a title in the engine's colour, 0..1. Other titles get what suits them. */
    float titleGround = 0.0f;
};

/** The engine's motif, or nullptr for an engine without a picture. */
const Motif* findMotif (std::string_view engine);

} // namespace halcyne::paint
