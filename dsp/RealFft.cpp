// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/RealFft.h"

#include <algorithm>

namespace halcyne
{

// Fetches one shared plan per order up to the largest and sizes the work space for that one, so a
// later change of order just picks another plan.
RealFft::RealFft (int maxOrderToUse)
    : maxOrder (std::clamp (maxOrderToUse, lowestOrder, highestOrder)), order (maxOrder), space (FftPlan::spaceFor (maxOrder))
{
    for (int each = lowestOrder; each <= maxOrder; ++each)
        plans[(size_t) each] = FftPlan::forOrder (each);
}

void RealFft::setOrder (int newOrder) noexcept
{
    order = std::clamp (newOrder, lowestOrder, maxOrder);
}

} // namespace halcyne
