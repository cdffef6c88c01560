// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace halcyne
{

/** How a weight falls from the middle of something to its rim: not at all at a shape of 0, as a raised cosine at 1, as a
    Gaussian bell at 2, and by blends of them in between. It never rises on the way. */
class ShapeTable
{
public:
    void setShape (float newShape) noexcept
    {
        if (std::abs (newShape - shape) <= 1.0e-5f)
            return;

        shape = newShape;

        for (size_t i = 0; i < weights.size(); ++i)
            weights[i] = weightAt ((float) i / lastIndex);
    }

    /** The rim lies at a distance of 1, and its weight goes on beyond it. */
    float operator() (float distance) const noexcept { return weights[(size_t) (std::clamp (distance, 0.0f, 1.0f) * lastIndex + 0.5f)]; }

private:
    static constexpr float lastIndex = 255.0f;

    float weightAt (float distance) const noexcept
    {
        const auto raisedCosine = [] (float x) { return 0.5f + 0.5f * std::cos (x * std::numbers::pi_v<float>); };

        if (shape <= 1.0f)
        {
            const float flat = 1.0f - shape;
            return distance <= flat ? 1.0f : raisedCosine ((distance - flat) / (1.0f - flat));
        }

        const float share = shape - 1.0f, deviations = distance / (0.4f + 0.2f * share);
        return std::lerp (raisedCosine (distance), std::exp (-0.5f * deviations * deviations), share);
    }

    std::array<float, (size_t) lastIndex + 1> weights {};
    float shape = -1.0f; // none yet
};

} // namespace halcyne
