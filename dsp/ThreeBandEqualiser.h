// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Biquad.h"
#include "dsp/Glide.h"

#include <array>

namespace halcyne
{

/** A stereo equaliser with a low shelf, a peak and a high shelf.

    Each shelf runs twice with half the gain, which makes it steeper. All settings glide.
*/
class ThreeBandEqualiser
{
public:
    static constexpr int numBands = 3;

    struct Band
    {
        float frequency = 1000.0f; // Hz
        float q = 1.0f;
        float gain = 0.0f; // dB
    };

    /** The low shelf, the peak and the high shelf. */
    using Settings = std::array<Band, numBands>;

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    /** Moves on towards the settings and filters both channels in place. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** What these settings do to one frequency. */
    static double gainAt (double frequency, const Settings&, double sampleRate) noexcept;

private:
    static constexpr int numSections = 5;
    static constexpr std::array<size_t, numSections> bandOfSection { 0, 0, 1, 2, 2 };

    struct BandState
    {
        Glide octaves, q, gain; // the frequency as its binary logarithm
        BiquadCoefficients coefficients, target;
    };

    static BiquadCoefficients makeCoefficients (size_t index, const Band&, double sampleRate) noexcept;
    void startRun (const Settings&) noexcept;
    void approachTargets() noexcept;

    double sampleRate = 48000.0;
    ControlClock clock;
    bool isStarting = true;    // nothing has been heard that a change could break
    int numGlidingSamples = 0; // left in this run
    std::array<BandState, numBands> bands;
    std::array<Biquad<PreciseStereoSample>, numSections> sections; // deep filters at high rates need the precision
};

} // namespace halcyne
