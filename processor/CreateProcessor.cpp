// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/CreateProcessor.h"

#include "processor/TransformerProcessor.h"

namespace halcyne
{

// Makes a processor of the given edition; the caller owns the returned object.
juce::AudioProcessor* createProcessor (Edition edition)
{
    return new TransformerProcessor (edition);
}

} // namespace halcyne
