// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

/** The folder of both editions within the user's or the machine's application data. */
inline juce::File getProductFolder (juce::File::SpecialLocationType applicationData)
{
    return juce::File::getSpecialLocation (applicationData).getChildFile (manufacturerName).getChildFile ("Halcyne");
}

} // namespace halcyne
