// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"

namespace juce
{
class AudioProcessor;
}

namespace halcyne
{

/** Makes the processor for a module. Kept apart from the processor's own header,
    which the framework's module wrapper cannot include. */
juce::AudioProcessor* createProcessor (Edition);

} // namespace halcyne
