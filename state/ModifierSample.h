// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/AudioSource.h"
#include "state/EngineSettings.h"

namespace halcyne
{

/** An engine's own sample says the same of itself as a layer's; in an engine's object it goes by shorter names. */
void writeModifierSample (juce::DynamicObject& engine, const AudioSource& sample);
void readModifierSample (EngineSettings&, AudioSource& sample);

} // namespace halcyne
