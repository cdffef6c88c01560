// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterDescriptor.h"

namespace halcyne
{

/** The synthesiser's 430 parameters, in the order of their pool slots. */
std::vector<ParameterDescriptor> buildSynthParameterDescriptors();

} // namespace halcyne
