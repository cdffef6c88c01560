// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/convolver/ResponseShaping.h"

#include <optional>

namespace halcyne
{

/** Nothing for a file that can't be read, or that claims to last more than ten minutes. */
std::optional<ImpulseResponse> readImpulseResponse (const juce::File&);

/** As a WAV file of 24 bits, scaled down where it would clip. What the file held stays when that fails. */
bool writeImpulseResponse (ImpulseResponse, const juce::File&);

} // namespace halcyne
