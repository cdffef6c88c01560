// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/filters/SynthFilterCoefficients.h"

namespace halcyne
{

/** The formants of seven vowels in five singing voices, and everything between them. */
namespace vowels
{
/** Fills the five resonators and the low-pass before them. */
void fillFormants (SynthFilterCoefficients&, const SynthFilterSettings&, float sampleRate) noexcept;

/** The gain that makes this vowel as loud as the others. The first call works out a table: not on the audio thread. */
float findGain (const SynthFilterSettings&) noexcept;
} // namespace vowels

} // namespace halcyne
