// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthDisplay.h"
#include "synth/engine/voices/VoiceAllocator.h"

namespace halcyne
{

/** Writes the SynthDisplay: the rings with every span, what modulates with every run, and the rest a hundred times a second. */
class SynthDisplayFeed
{
public:
    SynthDisplayFeed (SynthDisplay& displayToWrite, const SynthBlockSnapshot& snapshot, SynthVoices& voicesToShow)
        : display (displayToWrite), block (snapshot), voices (voicesToShow)
    {
    }

    void addSpan (const VoiceMix&, float outputGain, const float* left, const float* right) noexcept;
    void endRun (int numSamples) noexcept;

private:
    void showSources (const SynthVoice* newest) noexcept;
    void showControls (const SynthVoice* newest) noexcept;
    void showVoices() noexcept;
    void showGrains (size_t osc, std::span<const SynthVoice*> newestFirst) noexcept;
    void showModal (size_t osc, std::span<const SynthVoice*> newestFirst) noexcept;

    SynthDisplay& display;
    const SynthBlockSnapshot& block;
    SynthVoices& voices;

    std::array<float, numSynthOscillators + 1> peaks {};
    int samplesUntilShown = 0;
    Xorshift chance;
};

} // namespace halcyne
