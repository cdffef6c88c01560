// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"

namespace halcyne
{

/** A voice's gain, and all that keeps it from clicking.

    The envelope's level is slewed; a note fades in, a stolen one out. Where the sound has to jump, because the voice is
    taken over or its circuit is switched, the last sample is held and fades out under the new sound.
*/
class VoiceAmplifier
{
public:
    static constexpr double fadeSeconds = 0.005;
    static constexpr size_t numOutputs = 2 * (1 + numSynthOscillators); // the voice's two, and each oscillator's

    void prepare (double newSampleRate) noexcept;

    /** Forgets what has sounded. */
    void reset() noexcept;

    void start() noexcept;
    void bridge() noexcept;
    void startTick (bool isInAttack) noexcept { isQuiet = isInAttack && level < quietLevel; }

    /** A fade that is under way goes on, at the faster of the two speeds. */
    void fadeOut (double seconds) noexcept;
    bool isFadingOut() const noexcept { return fadeOutStep > 0.0f; }

    /** Turns the envelope's levels into gains. Returns for how many samples an attack has hardly begun. */
    int computeGains (float* levels, int numSamples, float noteGain) noexcept;

    /** Adds the held sample to one of the outputs, and remembers its last one. */
    void finish (size_t output, float* samples, int numSamples) noexcept;
    void endSpan (int numSamples) noexcept { hold = std::max (0.0f, hold - fadeStep * (float) numSamples); }

    /** What rounding leaves of a fade does not count. */
    bool hasEnded (bool isEnvelopeIdle) const noexcept
    {
        return hold < 0.5f * fadeStep && (fade < 0.5f * fadeOutStep || (isEnvelopeIdle && level <= 0.0f));
    }

private:
    static constexpr float quietLevel = 0.02f;

    double sampleRate = 44100.0;
    float largestStep = 1.0f, fadeStep = 1.0f;
    float level = 0.0f, onset = 1.0f, hold = 0.0f;
    float fade = 1.0f, fadeOutStep = 0.0f;
    bool isQuiet = false;
    std::array<float, numOutputs> last {}, held {};
};

} // namespace halcyne
