// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

namespace halcyne
{

/** Remembers the numbers that a picture was last painted from, to tell whether it is worth painting again.

    @code bool advanceFrame() override { return shown.update ({ display.level, display.phase }); } @endcode
*/
class ShownValues
{
public:
    /** Smaller differences are taken to be invisible, until they have added up. */
    explicit ShownValues (float toleranceToUse = 0.001f) : tolerance (toleranceToUse) {}

    /** True when any of them differs from what was remembered; then they are remembered instead. */
    bool update (std::span<const float> values)
    {
        const auto looksAlike = [this] (float a, float b) { return std::abs (a - b) <= tolerance; };

        if (std::ranges::equal (values, shown, looksAlike))
            return false;

        shown.assign (values.begin(), values.end());
        return true;
    }

    bool update (std::initializer_list<float> values) { return update (std::span (values.begin(), values.size())); }

private:
    const float tolerance;
    std::vector<float> shown;
};

} // namespace halcyne
