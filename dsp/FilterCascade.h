// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/StateVariableFilter.h"

#include <array>

namespace halcyne
{

/** A stereo low-pass or high-pass made of one to four two-pole sections in a row, each adding 12 dB per octave.

    Only the last section resonates; the others are critically damped, so the peak looks the same at every slope.
*/
class FilterCascade
{
public:
    static constexpr int maxSections = 4;

    enum class Mode
    {
        lowPass,
        highPass
    };

    struct Structure
    {
        Mode mode = Mode::lowPass;
        int numSections = 2;

        bool operator== (const Structure&) const = default;
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    const Structure& getStructure() const noexcept { return structure; }

    /** This clicks; see SwitchFade. */
    void setStructure (const Structure&) noexcept;

    /** Glides to a cutoff in Hz and a resonance of 0..1. Values outside the filter's range count as the nearest one
        inside. */
    void moveTo (float cutoff, float resonance) noexcept;

    /** Filters both channels in place. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    void startRun() noexcept;

    template <Mode mode, bool isMoving>
    void processAs (float* left, float* right, int numSamples) noexcept;

    float sampleRate = 48000.0f;
    ControlClock clock;
    Structure structure;
    std::array<StateVariableFilter<StereoSample>, maxSections> sections;

    float targetOctaves = 0.0f, targetDamping = 2.0f; // the cutoff as its binary logarithm
    Glide octaves, damping;
    bool isGliding = true;
    Ramp gainRamp, dampingRamp; // the integrators' gain, and the last section's damping
    StateVariableCoefficients plain, resonant;
};

} // namespace halcyne
