// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/EngineRunner.h"

#include "dsp/SampleMath.h"
#include "plugin/transformer/TransformerRegistry.h"
#include "tests/support/RealtimeGuard.h"

#include <gtest/gtest.h>

namespace halcyne
{

// Feeds a signal through a single engine in blocks and returns the result in the same buffer. The
// constructor creates and prepares the engine, both process methods end in processBlock, and the
// context carries the input, the modifier and the block length to the engine. Engine state lasts
// from one call to the next, so a second signal meets the tails of the first.
EngineRunner::EngineRunner (const juce::String& engineId, double sampleRate, int blockSizeToUse, Edition edition)
    : engine (TransformerRegistry::instance().createTransformer (engineId, edition)), blockSize (blockSizeToUse), input (2, blockSize)
{
    context.sampleRate = sampleRate;
    engine->prepare (sampleRate, blockSize);
}

signals::Signal EngineRunner::process (signals::Signal signal)
{
    signals::Signal modifier;

    if (engine->acceptsModifierSource())
    {
        modifier = signal;
        modifier.reverse (0, modifier.getNumSamples());

        // A test may send values that are not finite through the input. The modifier made from it
        // stays finite.
        for (int channel : { 0, 1 })
            samples::clearNonFinite (modifier.getWritePointer (channel), modifier.getNumSamples());
    }

    return process (std::move (signal), modifier);
}

signals::Signal EngineRunner::process (signals::Signal signal, const signals::Signal& modifier)
{
    // Without a modifier the engine gets null pointers, not silence.
    const bool hasModifier = modifier.getNumSamples() > 0;
    const juce::ScopedNoDenormals noDenormals;

    for (int start = 0; start < signal.getNumSamples(); start += blockSize)
    {
        context.modifierLeft = hasModifier ? modifier.getReadPointer (0, start) : nullptr;
        context.modifierRight = hasModifier ? modifier.getReadPointer (1, start) : nullptr;
        // The last block may be shorter: 1000 samples in blocks of 512 give 512 and 488.
        processBlock (signal.getWritePointer (0, start),
                      signal.getWritePointer (1, start),
                      std::min (blockSize, signal.getNumSamples() - start));
    }

    return signal;
}

void EngineRunner::processBlock (float* left, float* right, int numSamples)
{
    // The engine writes over the signal itself, so it reads its input from a copy.
    input.copyFrom (0, 0, left, numSamples);
    input.copyFrom (1, 0, right, numSamples);
    context.inputLeft = input.getReadPointer (0);
    context.inputRight = input.getReadPointer (1);
    context.numSamples = numSamples;

    EngineOutput output { left, right, numSamples };

    {
        // Covers only the engine's own work. The result is read while the guard still exists.
        const RealtimeGuard guard;
        engine->process (context, output);
        EXPECT_EQ (guard.violations(), "") << engine->getId();
    }

    // One bad block becomes silence and the engine starts afresh, so the fault does not spread
    // into the blocks that follow.
    if (! samples::areFinite (left, numSamples) || ! samples::areFinite (right, numSamples))
    {
        std::fill_n (left, numSamples, 0.0f);
        std::fill_n (right, numSamples, 0.0f);
        engine->reset();
    }
}

} // namespace halcyne
