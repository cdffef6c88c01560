// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/TestEngine.h"

using namespace halcyne;

// Implements the test engine and registers its plain and its modifier variant through two static
// objects. prepare() gives both delay lines their length and must come before process(), which
// indexes them without a check. Both variants run the same code and differ in takesModifier alone.
static const RegisteredTransformer<TestEngineFactory<false>> plainEngine;
static const RegisteredTransformer<TestEngineFactory<true>> modifierEngine;

// The descriptors must stand in the order of the enum Parameter, whose values index `parameters`.
TestEngine::TestEngine (bool takesModifierToUse)
    : AudioTransformer ({ { .id = "gain", .name = "Gain", .maxValue = 2.0f, .defaultValue = 1.0f },
                          { .id = "latency", .name = "Latency", .maxValue = 1000.0f, .interval = 1.0f },
                          { .id = "bad", .name = "Bad" } }),
      takesModifier (takesModifierToUse)
{
    // Up to 64 note events are then kept without allocating while audio runs.
    notes.reserve (64);
    ++numAlive;
}

void TestEngine::prepare (double rate, int)
{
    sampleRate = rate;

    // 1024 is also the modulus in process(), so the two must change together. It exceeds the
    // longest latency of 1000.
    for (auto& channel : line)
        channel.assign (1024, 0.0f);

    // The hook is emptied before it is called, so an action that leads to another prepare() does
    // not run again.
    if (const auto action = std::exchange (whilePreparing, {}))
        action();
}

void TestEngine::process (const ProcessContext& context, EngineOutput& output)
{
    const bool usesModifier = takesModifier && context.modifierLeft != nullptr;
    const float* inputs[] { usesModifier ? context.modifierLeft : context.inputLeft,
                            usesModifier ? context.modifierRight : context.inputRight };
    float* outputs[] { output.left, output.right };
    const auto delay = (size_t) getLatencySamples();
    const float factor = parameters.isOn (badSamples) ? std::numeric_limits<float>::quiet_NaN() : parameters[gain];

    for (int i = 0; i < context.numSamples; ++i)
    {
        for (size_t channel = 0; channel < 2; ++channel)
        {
            line[channel][position] = inputs[channel][i];
            // The current sample is written before this read, so a delay of 0 returns it at once.
            // At position 5 with a delay of 3 it reads (5 + 1024 - 3) % 1024 = 2; adding 1024
            // keeps the unsigned difference from wrapping.
            outputs[channel][i] = line[channel][(position + 1024 - delay) % 1024] * factor;
        }

        position = (position + 1) % 1024;
    }
}
