// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/TransformerProcessor.h"

#include "tests/support/RealtimeGuard.h"

#include <gtest/gtest.h>

using namespace halcyne;

TEST (TransformerProcessor, processesWithoutAllocatingOrLocking)
{
    for (auto edition : { Edition::instrument, Edition::effect })
    {
        TransformerProcessor processor (edition);
        processor.setRateAndBufferSizeDetails (48000.0, 512);
        processor.prepareToPlay (48000.0, 512);
        // The buffer has two channels even if the edition has fewer inputs, so there is room for a
        // stereo output.
        juce::AudioBuffer<float> buffer (std::max (processor.getTotalNumInputChannels(), 2), 512);
        buffer.clear();
        juce::MidiBuffer midi;

        // Everything that may allocate, such as the buffer and the preparation, comes before the
        // guard, so it watches only the processing.
        const RealtimeGuard guard (RealtimeGuard::withWorkers);
        processor.processBlock (buffer, midi);
        EXPECT_EQ (guard.violations(), "") << identityOf (edition).name;
    }
}

TEST (HostsView, ofASlotHasTheDefaultOfWhatItHolds)
{
    halcyne::TransformerProcessor processor (halcyne::Edition::effect);
    processor.addEngine (0, "phaser");
    // The effect starts with one engine in the layer, so the phaser is at index 1.
    const auto allocation = processor.getEngineParamRun (0, 1);

    // Nothing has been changed yet, so each value must equal the default that the host is told,
    // also in the phaser's slots.
    for (const auto* parameter : processor.getParameters())
        EXPECT_EQ (parameter->getDefaultValue(), parameter->getValue()) << parameter->getName (100);

    processor.removeEngine (0, 1);

    // Freed slots must forget the phaser's defaults and report zero again.
    for (int slot = allocation.start; slot < allocation.start + allocation.count; ++slot)
        EXPECT_EQ (static_cast<juce::AudioProcessorParameter&> (processor.getHostParameters().pool (slot)).getDefaultValue(), 0.0f);

    EXPECT_TRUE (processor.getProgramName (0).isNotEmpty());
}
