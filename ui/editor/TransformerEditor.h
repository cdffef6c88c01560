// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/TransformerProcessor.h"

namespace halcyne
{

/** The window of both editions. */
class TransformerEditor final : public juce::AudioProcessorEditor
{
public:
    explicit TransformerEditor (TransformerProcessor&);

    void paint (juce::Graphics&) override;

private:
    TransformerProcessor& processor;
    juce::Typeface::Ptr typeface;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (TransformerEditor)
};

} // namespace halcyne
