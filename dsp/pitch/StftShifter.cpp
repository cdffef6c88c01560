// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/StftShifter.h"

namespace halcyne
{

void StftShifter::reset() noexcept
{
    frame.reset();
    bins.reset();
}

void StftShifter::shift (float ratio) noexcept
{
    bins.analyse (frame.spectrum());
    bins.moveAll (ratio);
    bins.synthesise (frame.spectrum());
}

} // namespace halcyne
