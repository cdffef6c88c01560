// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** Makes two of one signal, a quarter of a cycle apart at every pitch, as a frequency shifter needs them.

    They are the two branches of an elliptic half-band filter (Valenzuela and Constantinides, "Digital signal processing
    schemes for efficient interpolation and decimation"), turned by a quarter of the sample rate. From 0.0002 of that on,
    which is 10 Hz at 48 kHz, they are right within -49 dB.
*/
class QuadratureSplitter
{
public:
    /** The left one is a quarter of a cycle ahead. */
    forcedinline StereoSample process (float input) noexcept
    {
        StereoSample x = makeStereo (input, std::exchange (lastInput, input));

        for (size_t i = 0; i < sections.size(); ++i)
        {
            // An all-pass with a delay of two samples: (a - z^-2) / (1 - a z^-2).
            const StereoSample a = loadStereo (coefficients[i]);
            const StereoSample y = x * a + std::exchange (sections[i].older, sections[i].newer);
            sections[i].newer = y * a - x;
            x = y;
        }

        return x;
    }

private:
    static constexpr float coefficients[][2] {
        { 0.1341329f, 0.4171265f },
        { 0.6699287f, 0.8308333f },
        { 0.9176818f, 0.9609695f },
        { 0.9817679f, 0.9916443f },
        { 0.9964257f, 0.9990111f },
    };

    struct Section
    {
        StereoSample newer = 0.0f, older = 0.0f;
    };

    std::array<Section, std::size (coefficients)> sections;
    float lastInput = 0.0f;
};

} // namespace halcyne
