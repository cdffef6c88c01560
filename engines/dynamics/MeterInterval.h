// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <cmath>

namespace halcyne
{

/** Tells when a meter is due for its next reading. Meters count samples, so they look alike at every block size. */
class MeterInterval
{
public:
    void prepare (double seconds, double sampleRate) noexcept
    {
        length = std::max (1, (int) std::lround (seconds * sampleRate));
        reset();
    }

    void reset() noexcept { elapsed = 0; }

    int getLength() const noexcept { return length; }

    /** Counts one sample. True when it was the last of an interval. */
    bool endsNow() noexcept
    {
        elapsed = elapsed + 1 == length ? 0 : elapsed + 1;
        return elapsed == 0;
    }

private:
    int length = 1, elapsed = 0;
};

} // namespace halcyne
