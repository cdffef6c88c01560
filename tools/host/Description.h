// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

/** What a module tells a host of itself: identity, buses, latency and parameters. */
juce::var describe (juce::AudioPluginInstance&, const juce::File& bundle, bool withUnusedSlots);
