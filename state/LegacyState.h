// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/SourceRegistry.h"
#include "state/EngineSettings.h"

namespace halcyne
{

/** A state of these older versions keeps five of the synthesiser's mix levels on a linear scale. */
bool needsLegacyMixLevelConversion (const juce::String& savedWithVersion);

/** Brings the values of such a synthesiser to the scale of today. */
void convertLegacyMixLevels (ParameterValues&);

/** True when a state without modulators of its own has them among the pool's parameters. */
bool hasModulatorsInPool (const juce::String& savedWithVersion);

/** A saved layer's source. Particles once went by the number that is now an oscillator of another layer. */
SourceType readSourceType (const juce::var& layer);

} // namespace halcyne
