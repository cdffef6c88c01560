// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/neural/NeuralModel.h"
#include "tests/support/NeuralModels.h"
#include "tests/support/RealtimeGuard.h"

#include <gmock/gmock.h>

using namespace halcyne;
using namespace neuralModels;

namespace
{
// Builds small neural models as JSON text with repeatable random weights, then checks how they
// play and how bad ones are refused. makeCases() pairs each text with known outputs; play() resets
// a parsed model and runs the same noise through it, in place, in blocks of chosen sizes. Two runs
// on one model show both that block sizes do not matter and that a reset clears what the first run
// left. The broken texts mostly come from editing a good one, and each must raise an error that
// says why.
std::string smallWaveNet (const std::string& activation, const std::string& more = R"("gated": false)", int numWeights = 98)
{
    // The count must fit the shape: 3 for the input, 30 + 3 + 12 = 45 in each of the two layers, 4
    // for the head and the closing 1 make 98. Gating doubles the outputs of a layer's convolution,
    // which takes it from 45 to 78, hence 164 in all.
    return make ("WaveNet",
                 R"("head": null, "head_scale": 1, "layers": [{"input_size": 1, "condition_size": 1, "channels": 3, "head_size": 1, )"
                 R"("head_bias": true, "kernel_size": 3, "dilations": [1, 70], "activation": )"
                     + activation + ", " + more + "}]",
                 randomWeights (numWeights - 1, -1.0f, 1.0f) + ",1");
}

/** With a bottleneck, kernels of several sizes, a head that looks back, and leave to play fewer channels. */
std::string newerWaveNet()
{
    // 441 weights: 5 for the input, 79 and 323 in the layers, 33 for the head and the closing 1.
    // The inactive film takes none.
    return make ("WaveNet",
                 R"("head": null, "head_scale": 1, "layers": [{"input_size": 1, "condition_size": 1, "channels": 5, "bottleneck": 2, )"
                 R"("head": {"out_channels": 1, "kernel_size": 16, "bias": true}, "kernel_sizes": [6, 15], "dilations": [3, 1], )"
                 R"("activation": [{"type": "LeakyReLU", "negative_slope": 0.2}, "Tanh"], "gating_mode": ["none", "gated"], )"
                 R"("secondary_activation": [null, "Softsign"], "slimmable": {"method": "slice_channels_uniform"}, "layer1x1": {"active": true, "groups": 1}, )"
                 R"("conv_pre_film": {"active": false, "shift": true, "groups": 1}}])",
                 randomWeights (440, -0.5f, 0.5f) + ",1");
}

std::string convNet (bool hasBatchNorm)
{
    const std::string config = R"("channels": 5, "dilations": [1, 9], "activation": "Tanh", "batchnorm": )";
    // A norm takes 4 * 5 + 1 = 21 numbers. They are drawn above 0 because variances are among
    // them. With norms the convolutions have no biases and take 10 and 50 weights, without them 15
    // and 55; the head takes 6.
    const auto norm = randomWeights (21, 0.1f, 1.0f);
    return hasBatchNorm ? make ("ConvNet",
                                config + "true",
                                randomWeights (10, -1.0f, 1.0f) + "," + norm + "," + randomWeights (50, -1.0f, 1.0f) + "," + norm
                                    + "," + randomWeights (6, -1.0f, 1.0f))
                        : make ("ConvNet", config + "false", randomWeights (76, -1.0f, 1.0f));
}

std::string container()
{
    return make ("SlimmableContainer",
                 R"("submodels": [{"max_value": 0.5, "model": )" + gain (1.0f) + R"(}, {"max_value": 1.0, "model": )"
                     + lstm (1, 3) + "}]",
                 "");
}

struct Case
{
    const char* name;
    std::string text;
    std::array<float, 2> answer; // at the samples 3 and 4499, from a run that agreed with another player of the format
};

// The answers belong to exactly these weights: another count, range or shape needs new ones.
std::vector<Case> makeCases()
{
    return {
        { "usual", usualWaveNet(), { -0.15867f, 0.09410f } },
        { "gated", smallWaveNet (R"("Tanh")", R"("gated": true)", 164), { -0.78685f, -0.53329f } },
        { "newer", newerWaveNet(), { -0.40388f, -0.07048f } },
        { "relu", smallWaveNet (R"("ReLU")"), { 0.53824f, 1.95233f } },
        { "leaky", smallWaveNet (R"("LeakyReLU")"), { 0.53901f, 1.95350f } },
        { "hardTanh", smallWaveNet (R"("Hardtanh")"), { 0.01586f, 1.01093f } },
        { "fastTanh", smallWaveNet (R"("Fasttanh")"), { -0.01269f, 0.75834f } },
        { "sigmoid", smallWaveNet (R"("Sigmoid")"), { 0.85958f, 1.17684f } },
        { "silu", smallWaveNet (R"("SiLU")"), { 0.00543f, 1.37665f } },
        { "hardSwish", smallWaveNet (R"("Hardswish")"), { -0.07944f, 1.25758f } },
        { "lstm", lstm (2, 7), { 0.31011f, 0.30751f } },
        { "lstm16", lstm (1, 16), { -0.00597f, -0.32460f } },
        { "convNet", convNet (false), { 2.36757f, 1.24770f } },
        { "batchNorm", convNet (true), { 0.97286f, 1.02945f } },
        { "linear", make ("Linear", R"("receptive_field": 11, "bias": true)", randomWeights (12, -1.0f, 1.0f)), { 1.34745f, 0.56058f } },
        { "container", container(), { -0.53426f, -0.52750f } },
    };
}

std::vector<float> play (nam::DSP& model, const std::vector<int>& blockSizes)
{
    std::vector<float> signal (4500);
    std::ranges::generate (signal, [random = SeededRandom()]() mutable { return random.nextBipolar(); });
    // Starts only after the signal is allocated and filled, so that it watches the model's reset()
    // and process() and not the setup.
    const RealtimeGuard guard;
    model.reset();

    // A block of 0 samples advances block but not start, so the list needs at least one size above
    // 0 for the loop to end.
    for (size_t start = 0, block = 0; start < signal.size(); ++block)
    {
        const int count = std::min (blockSizes[block % blockSizes.size()], (int) (signal.size() - start));
        model.process (&signal[start], &signal[start], count);
        start += (size_t) count;
    }

    EXPECT_EQ (guard.violations(), "");
    return signal;
}

// A text that lacks the searched words comes back unchanged. After a change to the models above, a
// case could thus be left with nothing wrong in it, and would then fail for want of an exception.
std::string replaced (const std::string& text, const char* what, const char* with)
{
    return juce::String (text).replaceFirstOccurrenceOf (what, with).toStdString();
}
} // namespace

TEST (NeuralModel, givesTheKnownAnswersInBlocksOfAnySizeAndAgainAfterAReset)
{
    for (const auto& [name, text, answer] : makeCases())
    {
        const auto model = nam::parseModel (text);
        const auto whole = play (*model, { 4096 });
        EXPECT_NEAR (whole[3], answer[0], 1.0e-4f) << name;
        EXPECT_NEAR (whole.back(), answer[1], 1.0e-4f) << name;
        // The two runs have to match exactly, not just within a tolerance.
        EXPECT_TRUE (play (*model, { 1, 0, 63, 2, 257, 7 }) == whole) << name;
    }
}

TEST (NeuralModel, startsSettled)
{
    for (const auto& text : { usualWaveNet(), convNet (true), lstm (2, 7) })
    {
        std::vector<float> silence (4096);
        // There is no reset() before this: parsing alone must leave the model as if silence had
        // been running for long, so that its biases cause no drift at the start.
        nam::parseModel (text)->process (silence.data(), silence.data(), (int) silence.size());
        EXPECT_THAT (silence, testing::Each (testing::FloatNear (silence.back(), 1.0e-6f)));
    }
}

TEST (NeuralModel, saysWhyItRefusesAFile)
{
    const auto good = smallWaveNet (R"("Tanh")");
    // 97 and 99 weights miss the 98 needed by one, and 1e39 is beyond the largest float, about
    // 3.4e38. A kernel of 256 with a dilation of 65536 would look back 255 * 65536, over 16
    // million samples. The deep nesting is valid JSON, so the parser has to get through it and
    // only then find no architecture.
    const std::pair<std::string, const char*> cases[] {
        { good.substr (0, 200), "not valid JSON" },
        { std::string (100000, '[') + std::string (100000, ']'), R"("architecture" is missing)" },
        { replaced (good, "WaveNet", "Transformer"), R"(Unknown architecture "Transformer")" },
        { replaced (good, "head_size", "hat_size"), R"("head_size" is missing)" },
        { smallWaveNet (R"("Cosine")"), R"(Unknown activation "Cosine")" },
        { smallWaveNet (R"("Tanh")", R"("gated": false)", 97), "too few weights" },
        { smallWaveNet (R"("Tanh")", R"("gated": false)", 99), "too many weights" },
        { replaced (good, ",1]}", ",1e39]}"), "finite" },
        { replaced (good, ",1]}", ",null]}"), "finite" },
        { replaced (good, R"("channels": 3)", R"("channels": 2000000000)"), R"("channels" must be)" },
        { replaced (good, "[1, 70]", "[1, -70]"), R"("dilations" must be)" },
        { replaced (replaced (good, "[1, 70]", "[65536]"), R"("kernel_size": 3)", R"("kernel_size": 256)"), "too large" },
        { replaced (good, R"("head_size": 1)", R"("head_size": 2)"), "one output channel" },
        { replaced (good, R"("head": null)", R"("head": {})"), R"("head" is not supported)" },
        { replaced (newerWaveNet(), R"("active": false)", R"("active": true)"), R"("conv_pre_film" is not supported)" },
        { replaced (newerWaveNet(), R"("gated")", R"("blended")"), R"("gating_mode" is not supported)" },
        { replaced (newerWaveNet(), "[6, 15]", "[6]"), "as long as" },
    };

    for (const auto& [text, reason] : cases)
        EXPECT_THAT ([&text = text] { nam::parseModel (text); }, testing::ThrowsMessage<nam::ModelError> (testing::HasSubstr (reason)));

    // /dev/zero never ends, so reading has to stop at a limit instead of waiting for the end of
    // the file.
    for (const auto* path : { "/no/such/model.nam", "/dev/zero" })
        EXPECT_THAT ([&] { nam::get_dsp (juce::File (path)); },
                     testing::ThrowsMessage<nam::ModelError> (testing::HasSubstr ("could not be read")));
}
