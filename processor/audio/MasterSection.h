// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Fader.h"
#include "plugin/parameters/HostParameters.h"

namespace halcyne
{

/** What the whole plug-in does to its signal around the layers: input gain, compressor, output level, the fade
    around a restored patch, and the limiter that protects ears and speakers.
*/
class MasterSection
{
public:
    explicit MasterSection (const HostParameters&);

    void prepare (double sampleRate) noexcept;

    void applyInputGain (float* left, float* right, int numSamples) noexcept;

    /** limiterTripped is set to 1 when the limiter had to act. */
    void processOutput (float* left, float* right, int numSamples, std::atomic<float>& limiterTripped) noexcept;

    void setRestoring (bool shouldFadeOut) noexcept { restoring.store (shouldFadeOut); }

    /** True when the last block was on its way to silence. */
    bool isFadingOut() const noexcept { return fadingOut.load(); }

    /** Starts the gains at their values and the restore fade from silence. */
    void patchWasReplaced() noexcept;

private:
    void compress (float* left, float* right, int numSamples) noexcept;
    void fadeAroundRestore (float* left, float* right, int numSamples) noexcept;
    void limit (float* left, float* right, int numSamples, std::atomic<float>& tripped) noexcept;

    const HostParameters& parameters;
    double sampleRate = 48000.0;

    Fader inputGain, outputGain;
    float compressorEnvelope = 0.0f; // dB of gain reduction

    std::atomic<bool> restoring { false };
    std::atomic<bool> fadingOut { false };
    float restoreGain = 1.0f;
    float restoreStep = 1.0f;

    float limiterGain = 1.0f;
    float limiterTarget = 1.0f;
    int limiterHold = 0;
    int limiterHoldLength = 12000;
    float limiterDownStep = 0.25f;
    float limiterUpStep = 1.0f / 2400.0f;
};

} // namespace halcyne
