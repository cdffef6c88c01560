// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/EngineParameters.h"

namespace halcyne::delays
{

// The kinds of parameters that the delays share.

inline ParameterDescriptor makeSupCom()
{
    auto descriptor = makePercentage ("supcom", "Sup/Com", "Sidechain duck (-) or compress (+)");
    descriptor.minValue = -100.0f;
    descriptor.bipolar = true;
    return descriptor;
}

} // namespace halcyne::delays
