// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/CreateProcessor.h"

#include "plugin/TransformerProcessor.h"

namespace halcyne
{

// Gives the caller ownership of a new processor, set up for the given edition.
juce::AudioProcessor* createProcessor (Edition edition)
{
    return new TransformerProcessor (edition);
}

} // namespace halcyne
