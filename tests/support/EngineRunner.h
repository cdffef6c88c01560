// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"
#include "plugin/transformer/AudioTransformer.h"
#include "tests/support/TestSignals.h"

namespace halcyne
{

/** Values for some parameters of an engine, by id. */
using EngineValues = std::vector<std::pair<const char*, float>>;

/** Runs one engine the way a layer does, without the rest of the plug-in. A test fails when the engine allocates or locks
    meanwhile.

    @code
    EngineRunner runner ("lpf");
    runner.set ("cutoff", 1000.0f);
    const auto response = runner.process (signals::impulse (48000));
    @endcode
*/
class EngineRunner
{
public:
    explicit EngineRunner (const juce::String& engineId, double sampleRate = 48000.0, int blockSize = 512, Edition = Edition::effect);

    void set (const juce::String& parameter, float value) { engine->setParameter (parameter, value); }

    template <typename Values = EngineValues>
    void set (const Values& values)
    {
        for (const auto& [parameter, value] : values)
            set (parameter, (float) value);
    }

    /** Returns what the engine makes of the input, block by block. An engine that takes a modifier gets the input backwards. */
    signals::Signal process (signals::Signal input);

    /** With a modifier of the same length, or with an empty signal for none. */
    signals::Signal process (signals::Signal input, const signals::Signal& modifier);

    /** The engine as its own class. */
    template <typename Engine>
    Engine& as()
    {
        return dynamic_cast<Engine&> (*engine);
    }

    const std::unique_ptr<AudioTransformer> engine;
    ProcessContext context; // change the tempo and the rest here

private:
    void processBlock (float* left, float* right, int numSamples);

    const int blockSize;
    signals::Signal input;
};

} // namespace halcyne
