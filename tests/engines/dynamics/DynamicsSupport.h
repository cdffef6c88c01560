// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/TransformerPanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "tests/support/Children.h"
#include "tests/support/EngineRunner.h"
#include "tests/support/PlayingProcessor.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

namespace halcyne
{

// The same level in both channels at every sample, so a gain can be read from any single sample of
// the output.
inline signals::Signal steady (float level, int numSamples)
{
    signals::Signal signal (2, numSamples);

    for (int channel = 0; channel < 2; ++channel)
        std::fill_n (signal.getWritePointer (channel), numSamples, level);

    return signal;
}

// The signal must hold at least one sample, or the index would be -1.
inline float last (const signals::Signal& signal, int channel = 0)
{
    return signal.getSample (channel, signal.getNumSamples() - 1);
}

/** One engine in a whole processor, which is what its views need. */
class EngineOnStage
{
public:
    // Puts the engine into the first place of the first slot; every method below speaks to that
    // same place.
    explicit EngineOnStage (const juce::String& id) { processor.setEngines (0, { id }); }

    AudioTransformer& engine() { return *processor->getEngine (0, 0); }
    auto makePanel() { return processor->createEnginePanel (0, 0, theme); }
    auto makeVisualiser() { return processor->createEngineVisualiser (0, 0, theme); }

    // Goes through the processor, not straight to the engine, so get() plays a block before it
    // reads the value.
    void set (const juce::String& id, float value) { processor.setEngineParameter (0, 0, id, value); }

    /** As the engine has it after the next block. */
    float get (const juce::String& id)
    {
        processor.play();
        return engine().getParameter (id);
    }

    // Open to the tests, which feed it their own sound between frames.
    PlayingProcessor processor;

private:
    DesignSystem theme;
};

} // namespace halcyne
