// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

/** Gives the plug-in the layers that a text like "synth,lpf; noise,chorus" names, by way of its saved state. */
void applyPatchText (juce::AudioPluginInstance&, const juce::String& text);
