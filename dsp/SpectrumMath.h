// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"

#include <span>

/** What is done to every bin of every frame, many times faster than the standard library does it and nearly as exactly as
    a float can tell. The spans give the number of bins; results may overwrite their arguments. */
namespace halcyne::spectrum
{

void magnitudes (std::span<const Bin> bins, float* result) noexcept;

/** -pi to pi; 0 for an empty bin. */
void phases (std::span<const Bin> bins, float* result) noexcept;

/** Phases may be some thousand turns large, but lose precision by it. */
void fromPolar (const float* magnitudes, const float* phases, std::span<Bin> result) noexcept;

/** The same with magnitudes of 1. */
void rotations (const float* phases, std::span<Bin> result) noexcept;

/** Each bin by its own factor. */
void multiply (std::span<Bin> bins, const Bin* factors) noexcept;

/** Gives bins new magnitudes and leaves their phases. An empty bin has the phase 0. */
void setMagnitudes (std::span<Bin> bins, const float* present, const float* wanted) noexcept;

/** Takes whole turns away, which leaves -pi to pi. */
void wrapPhases (std::span<float> phases) noexcept;

/** The frequency in each bin, counted in bins, from how far its phase has turned within a hop (Flanagan and Golden's phase
    vocoder). Copies the phases to lastPhases for the next frame. */
void trueBins (std::span<const float> phases, float* lastPhases, int size, int hop, float* result) noexcept;

/** Natural logarithms of value + offset, which must be above 0. */
void logarithms (std::span<const float> values, float offset, float* result) noexcept;

/** Arguments beyond +-80 count as +-80. */
void exponentials (std::span<const float> values, float* result) noexcept;

} // namespace halcyne::spectrum
