// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/CreateProcessor.h"

#include "plugin/TransformerProcessor.h"

juce::AudioProcessor* createProcessor (Edition edition)
{
    return new TransformerProcessor (edition);
}
