// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/StftShifter.h"
#include "synth/engine/SynthBasics.h"

namespace halcyne
{

/** The pitch shifters behind one oscillator's grains, one for each voice. They are large, so they exist only while the
    oscillator shifts its pitch. */
class GrainPitchShifters
{
public:
    /** 0 shifts with two moving taps of a delay line, which keeps attacks; 1 with a phase vocoder, which keeps tones. */
    explicit GrainPitchShifters (int algorithmToUse);

    void reset (int voice) noexcept;
    void process (int voice, float* left, float* right, int numSamples, float ratio) noexcept;

    const int algorithm;

private:
    struct DelayShifter
    {
        static constexpr int size = 4096, sweep = 3072;

        void process (float* samples, int numSamples, float ratio) noexcept;

        std::array<float, size> line {};
        int position = 0;
        double phase = 0.0; // of the first tap's way through the sweep
    };

    std::vector<std::array<DelayShifter, 2>> delays;
    std::vector<std::array<StftShifter, 2>> vocoders;
};

} // namespace halcyne
