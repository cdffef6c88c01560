// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <array>
#include <utility>

namespace halcyne
{

/** Turns white noise into brown, pink, white, blue or violet, or into what lies between two neighbours. */
class NoiseColours
{
public:
    static constexpr int numColours = 5;

    struct Mix
    {
        /** From 0, brown, to 1, violet. */
        static Mix at (float colour) noexcept
        {
            const float place = colour * (numColours - 1);
            const int first = std::min ((int) place, numColours - 2);
            return { (size_t) first, place - (float) first };
        }

        size_t first;
        float share; // of the next colour
    };

    float process (float white, Mix mix) noexcept
    {
        // Paul Kellet's filter for pink noise.
        constexpr std::array poles { 0.99886f, 0.99332f, 0.969f, 0.8665f, 0.55f, -0.7616f };
        constexpr std::array gains { 0.0555179f, 0.0750759f, 0.153852f, 0.3104856f, 0.5329522f, -0.016898f };
        float pink = 0.5362f * white + 0.115926f * lastWhite;

        for (size_t i = 0; i < poles.size(); ++i)
            pink += pinkPoles[i] = poles[i] * pinkPoles[i] + gains[i] * white;

        brown = 0.9992f * brown + 0.0008f * white;
        const float blue = 0.7f * (white - std::exchange (lastWhite, white));
        const float violet = 0.6f * (blue - std::exchange (lastBlue, blue));
        const float colours[numColours] { 8.0f * brown, 0.11f * pink, white, blue, violet };
        return (1.0f - mix.share) * colours[mix.first] + mix.share * colours[mix.first + 1];
    }

private:
    std::array<float, 6> pinkPoles {};
    float brown = 0.0f, lastWhite = 0.0f, lastBlue = 0.0f;
};

} // namespace halcyne
