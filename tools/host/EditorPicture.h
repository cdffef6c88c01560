// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "Options.h"

#include <juce_audio_processors/juce_audio_processors.h>

/** Opens the editor in a window, leaves it open for a while and writes what the screen shows of it. */
void photographEditor (juce::AudioPluginInstance&, const Options&);
