// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"
#include "engines/dynamics/exciter/ExciterCore.h"

namespace halcyne
{

/** The exciter's dry and wet signals in bands that are spaced as the ear spaces them.

    Low bands come from a long transform, which tells their frequencies apart, and high ones from a short one, which is quick.
*/
class ExciterSpectrum
{
public:
    static constexpr size_t numBands = 240;
    using Bands = std::array<float, numBands>;

    /** From 0 at 20 Hz to 1 at 20 kHz, evenly in ERB rate (Glasberg and Moore, 1990); the bands lie evenly on it. */
    static float placeOf (float frequency) noexcept;
    static float centreOf (size_t band) noexcept;

    ExciterSpectrum();

    /** Moves on by one frame. */
    void update (const ExciterCore::Display&);

    Bands dry, wet, wetPeak; // dB
    Bands width {};          // 0 where both wet channels are alike, 1 where they have nothing in common

private:
    /** Means of the bins of one band. */
    struct Powers
    {
        float dry = 0.0f, wetLeft = 0.0f, wetRight = 0.0f, wetShared = 0.0f;
    };

    class Transform
    {
    public:
        explicit Transform (int order);

        void run (const ExciterCore::Display&);
        Powers measure (float centre, float sampleRate) const noexcept;

    private:
        RealFft fft;
        std::vector<float> samples;
        std::array<std::vector<Bin>, 4> spectra; // dry and wet, left and right
    };

    Transform longTransform { 13 }, shortTransform { 11 };
};

} // namespace halcyne
