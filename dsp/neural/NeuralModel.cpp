// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/neural/NeuralModel.h"

#include "dsp/neural/ConvNet.h"
#include "dsp/neural/Linear.h"
#include "dsp/neural/LSTM.h"
#include "dsp/neural/WaveNet.h"

#include <nlohmann/json.hpp>

namespace halcyne::nam
{

namespace
{
// Far beyond what any computer plays in real time, and well short of what would exhaust one.
constexpr juce::int64 largestFile = 64 << 20;
// Each of these bounds a single setting or list as it is read, before anything is allocated from
// it.
constexpr int mostWeights = 1 << 20, mostChannels = 512, mostLayers = 256, mostTaps = 256, longestReach = 1 << 16;
// The limits above are not enough together: 512 channels, 256 taps and a dilation of 65536 would
// ask for 2^33 values. These 2^24 floats are 64 MiB.
constexpr juce::int64 mostRememberedValues = 1 << 24;

/** A value of the file that knows its name, so that a complaint can say what it is about. */
class Value
{
public:
    // Only a pointer to the JSON is kept, so the parsed document has to outlive every Value made
    // from it.
    Value (const nlohmann::json& newJson, juce::String newName) : json (&newJson), name (std::move (newName)) {}

    /** A member that is null counts as missing. */
    std::optional<Value> find (const char* key) const
    {
        // On anything but an object, the library's find() returns end(), so a value of the wrong
        // kind looks like one without the key.
        if (const auto member = json->find (key); member != json->end() && ! member->is_null())
            return Value (*member, key);

        return std::nullopt;
    }

    Value operator[] (const char* key) const
    {
        if (const auto member = find (key))
            return *member;

        throw ModelError ("The key " + juce::String (key).quoted() + " is missing.");
    }

    bool isText() const noexcept { return json->is_string(); }

    juce::String asText() const
    {
        // Checked before the conversion, so that a wrong type ends in a ModelError that names the
        // key, not in an exception of the JSON library.
        expect (isText(), "a text");
        return json->get<std::string>();
    }

    bool asFlag() const
    {
        expect (json->is_boolean(), "true or false");
        return json->get<bool>();
    }

    float asNumber() const
    {
        // A number such as 1e39 is fine as a double but would become infinite as a float, so the
        // limit is tested before narrowing.
        expect (json->is_number() && std::abs (json->get<double>()) <= std::numeric_limits<float>::max(), "made of finite numbers");
        return json->get<float>();
    }

    int asSize (int largest) const
    {
        // What isn't a number counts as 0, which fails the check below and gets its message. So
        // 3.0 passes as 3, while 2.5, 0 and a text are refused. The range is known before the cast
        // to int, which therefore can't overflow.
        const float size = json->is_number() ? asNumber() : 0.0f;
        expect (size >= 1.0f && size <= (float) largest && size == std::floor (size), "a whole number from 1 to " + juce::String (largest));
        return (int) size;
    }

    std::vector<Value> asList (int longest) const
    {
        expect (json->is_array() && ! json->empty() && std::ssize (*json) <= longest,
                "a list of 1 to " + juce::String (longest) + " entries");
        std::vector<Value> entries;

        // The entries bear the name of their list, so a bad one is reported under a key that the
        // file really has.
        for (const auto& entry : *json)
            entries.emplace_back (entry, name);

        return entries;
    }

    /** Some settings are one for all layers, or a list with one for each. */
    Value forLayer (size_t layer, size_t numLayers) const
    {
        // A list has to match the number of layers exactly, which also keeps the index within it.
        // A single value is returned as it is for every layer.
        expect (! json->is_array() || json->size() == numLayers, "as long as the list of dilations");
        return json->is_array() ? Value ((*json)[layer], name) : *this;
    }

    /** For what the format allows and this program can't play. */
    void refuseUnless (bool isSupported) const
    {
        if (! isSupported)
            throw ModelError ("This use of " + name.quoted() + " is not supported.");
    }

    void refuseIfPresent (const char* key) const
    {
        if (const auto member = find (key))
            member->refuseUnless (false);
    }

    // Accepts these keys when they are missing, null or 1, the one value that asks for nothing
    // beyond what is played here.
    void refuseUnlessOne (std::initializer_list<const char*> keys) const
    {
        for (const auto* key : keys)
            if (const auto member = find (key))
                member->refuseUnless (member->asNumber() == 1.0f);
    }

    /** An optional part is switched by a flag, or by the "active" of an object. */
    bool isActive() const { return json->is_object() ? ! find ("active") || (*this)["active"].asFlag() : asFlag(); }

private:
    void expect (bool isRight, juce::StringRef what) const
    {
        if (! isRight)
            throw ModelError (name.quoted() + " must be " + what + ".");
    }

    const nlohmann::json* json;
    juce::String name;
};

/** Sums up what a model's convolutions remember: a few weights can ask for any amount of it. */
class MemoryBudget
{
public:
    // Counts whole strides and all taps, a little more than the ring of a convolution, which spans
    // one dilation less. With 5 channels, 3 taps and a dilation of 512 that is 8 * 3 * 512 = 12288
    // values, against 8192 in the ring.
    void spend (int numChannels, int numTaps, int dilation)
    {
        // The cast makes the whole product 64 bits wide, as it can exceed an int. Testing after
        // each addition keeps the sum from growing far past the limit.
        if ((numValues += (juce::int64) strideFor (numChannels) * numTaps * dilation) > mostRememberedValues)
            throw ModelError ("The model is too large.");
    }

private:
    juce::int64 numValues = 0;
};

// Takes either a bare name or an object with a "type" and perhaps settings of its own.
Activation readActivation (const Value& value)
{
    using enum Activation::Shape;
    constexpr std::pair<const char*, Activation> known[] { { "Tanh", { tanh } },
                                                           { "Fasttanh", { tanh } },
                                                           { "Hardtanh", { hardTanh } },
                                                           { "Sigmoid", { sigmoid } },
                                                           { "ReLU", { rectifier } },
                                                           { "LeakyReLU", { rectifier, 0.01f } },
                                                           { "SiLU", { swish } },
                                                           { "Hardswish", { hardSwish } },
                                                           { "Softsign", { softSign } } };
    const auto type = (value.isText() ? value : value["type"]).asText();

    // Each entry is copied, so that the slope can be changed without touching the table.
    for (auto [name, activation] : known)
    {
        if (type != name)
            continue;

        // Other types ignore a slope, and a leaky rectifier without one keeps the 0.01 of the
        // table. A bare name has no members, so nothing is found in it.
        if (const auto slope = value.find ("negative_slope"); slope && type == "LeakyReLU")
            activation.negativeSlope = slope->asNumber();

        return activation;
    }

    // The name comes from the file and can have any length, so the message quotes only its first
    // 60 characters.
    throw ModelError ("Unknown activation " + type.substring (0, 60).quoted() + ".");
}

//==============================================================================
std::optional<Activation> readGate (const Value& array, size_t layer, size_t numLayers)
{
    const Activation usualGate { Activation::Shape::sigmoid };

    // Where both are present, this key wins and "gated" is not looked at. No value means that the
    // layer has no gate.
    if (const auto modes = array.find ("gating_mode"))
    {
        const auto mode = modes->forLayer (layer, numLayers).asText();
        modes->refuseUnless (mode == "none" || mode == "gated");

        if (mode == "none")
            return std::nullopt;

        // A gated layer may choose the activation of its gate, for all layers or by list;
        // otherwise it gets the sigmoid.
        const auto gates = array.find ("secondary_activation");
        return gates ? readActivation (gates->forLayer (layer, numLayers)) : usualGate;
    }

    const auto isGated = array.find ("gated");
    return isGated && isGated->asFlag() ? std::optional (usualGate) : std::nullopt;
}

void refuseArrayExtras (const Value& array)
{
    array.refuseUnlessOne ({ "condition_size", "groups_input", "groups_input_mixin", "groups_1x1" });

    constexpr const char* optionalParts[] {
        "head1x1",
        "conv_pre_film",
        "conv_post_film",
        "input_mixin_pre_film",
        "input_mixin_post_film",
        "activation_pre_film",
        "activation_post_film",
        "layer1x1_post_film",
        "head1x1_post_film",
    };

    // A part may be present as long as it is switched off. An object without "active" counts as
    // switched on and is refused.
    for (const auto* key : optionalParts)
        if (const auto part = array.find (key))
            part->refuseUnless (! part->isActive());

    // The other way round from the parts above: this one may be missing, but not switched off.
    if (const auto residual = array.find ("layer1x1"))
    {
        residual->refuseUnless (residual->isActive());
        residual->refuseUnlessOne ({ "groups" });
    }
}

WaveNet::ArrayShape readArray (const Value& array, MemoryBudget& memory)
{
    // Comes first, so that an array with unsupported parts is refused for them and not for some
    // key that it lacks.
    refuseArrayExtras (array);
    // With the object, the head's size, taps and bias come from "out_channels", "kernel_size" and
    // "bias" in it; without it, from "head_size" and "head_bias" of the array, with a single tap.
    const auto head = array.find ("head"); // newer files have an object for it

    if (head)
        head->refuseUnlessOne ({ "head_dilation", "dilation" });

    WaveNet::ArrayShape shape { .numInputs = array["input_size"].asSize (mostChannels),
                                .numChannels = array["channels"].asSize (mostChannels),
                                .bottleneck = array.find ("bottleneck").value_or (array["channels"]).asSize (mostChannels),
                                .headSize = (head ? (*head)["out_channels"] : array["head_size"]).asSize (mostChannels),
                                .headTaps = head ? (*head)["kernel_size"].asSize (mostTaps) : 1,
                                .headHasBias = (head ? (*head)["bias"] : array["head_bias"]).asFlag(),
                                .layers = {} };

    // This list sets the number of layers, which the settings for each layer are measured against.
    const auto dilations = array["dilations"].asList (mostLayers);
    // "kernel_sizes" is preferred where it exists. Either key may hold one number or a list.
    const auto taps = array[array.find ("kernel_sizes") ? "kernel_sizes" : "kernel_size"];

    for (size_t i = 0; i < dilations.size(); ++i)
    {
        shape.layers.push_back ({ .numTaps = taps.forLayer (i, dilations.size()).asSize (mostTaps),
                                  .dilation = dilations[i].asSize (longestReach),
                                  .activation = readActivation (array["activation"].forLayer (i, dilations.size())),
                                  .gate = readGate (array, i, dilations.size()) });
        // Spent layer by layer, so a model that is too large is refused before its network is
        // built.
        memory.spend (shape.numChannels, shape.layers.back().numTaps, shape.layers.back().dilation);
    }

    return shape;
}

std::unique_ptr<DSP> makeWaveNet (const Value& config, WeightReader& weights)
{
    config.refuseIfPresent ("head");
    config.refuseIfPresent ("condition_dsp");
    // One budget for all arrays together, since they are in memory at the same time.
    MemoryBudget memory;
    std::vector<WaveNet::ArrayShape> arrays;

    for (const auto& array : config["layers"].asList (mostLayers))
        arrays.push_back (readArray (array, memory));

    return std::make_unique<WaveNet> (arrays, weights);
}

std::unique_ptr<DSP> makeLSTM (const Value& config, WeightReader& weights)
{
    // The first layer of the LSTM is always built for a single input. No budget is needed here,
    // because its convolutions have one tap and remember nothing.
    config.refuseUnlessOne ({ "input_size" });
    const int numLayers = config["num_layers"].asSize (mostLayers);
    return std::make_unique<LSTM> (numLayers, config["hidden_size"].asSize (mostChannels), weights);
}

std::unique_ptr<DSP> makeConvNet (const Value& config, WeightReader& weights)
{
    config.refuseUnlessOne ({ "groups" });
    MemoryBudget memory;
    ConvNet::Shape shape {
        config["channels"].asSize (mostChannels), {}, config["batchnorm"].asFlag(), readActivation (config["activation"])
    };

    // emplace_back() returns the dilation it has just stored, so each is checked, kept and counted
    // in one go.
    for (const auto& dilation : config["dilations"].asList (mostLayers))
        memory.spend (shape.numChannels, ConvNet::numTaps, shape.dilations.emplace_back (dilation.asSize (longestReach)));

    return std::make_unique<ConvNet> (shape, weights);
}

std::unique_ptr<DSP> makeLinear (const Value& config, WeightReader& weights)
{
    const int numTaps = config["receptive_field"].asSize (longestReach);
    return std::make_unique<Linear> (numTaps, config["bias"].asFlag(), weights);
}

//==============================================================================
WeightReader readWeights (const Value& model)
{
    std::vector<float> weights;

    // asList() checks the number of weights before any is converted.
    for (const auto& weight : model["weights"].asList (mostWeights))
        weights.push_back (weight.asNumber());

    return WeightReader (std::move (weights));
}

/** A container holds one model in several sizes, for players that want to save time. The largest is the truest. */
Value unwrap (Value model)
{
    // A loop, since the chosen model may be a container again. Each turn goes deeper into the
    // document, so it ends.
    while (model["architecture"].asText() == "SlimmableContainer")
    {
        const auto children = model["config"]["submodels"].asList (mostLayers);
        // Of children with a max_value of 0.25, 0.5 and 1, the last is taken; among equals it is
        // the first. The result points into the same document as its container.
        model = std::ranges::max (children, {}, [] (const Value& child) { return child["max_value"].asNumber(); })["model"];
    }

    return model;
}

std::unique_ptr<DSP> makeModel (const Value& model)
{
    using Maker = std::unique_ptr<DSP> (*) (const Value&, WeightReader&);
    constexpr std::pair<const char*, Maker> makers[] {
        { "WaveNet", makeWaveNet }, { "LSTM", makeLSTM }, { "ConvNet", makeConvNet }, { "Linear", makeLinear }
    };
    const auto architecture = model["architecture"].asText();

    for (const auto& [name, make] : makers)
    {
        if (architecture != name)
            continue;

        // DSP::process() takes one signal in and gives one out, so a model may only have one
        // channel of each.
        model["config"].refuseUnlessOne ({ "in_channels", "out_channels" });
        auto weights = readWeights (model);
        auto made = make (model["config"], weights);
        // The maker moves the same reader on while it builds the network, so only now can its end
        // be checked.
        weights.expectEnd();
        return made;
    }

    throw ModelError ("Unknown architecture " + architecture.substring (0, 60).quoted() + ".");
}

// Prepares a new model for playing and tries it out. Prewarming has to come first: it is the first
// thing a convolution hears and sets its settled frame.
void settle (DSP& model)
{
    // An LSTM runs through thousands of silent frames here, and values that decay towards zero
    // could become denormal and very slow.
    const juce::ScopedNoDenormals noDenormals;
    model.prewarm();

    // prewarm() doesn't hand out what it computes, so one more silent frame is played to look at
    // the output. The reset then takes the model back to its settled state.
    float silence = 0.0f;
    model.process (&silence, &silence, 1);
    model.reset();

    if (! std::isfinite (silence))
        throw ModelError ("The model's weights are so large that its output isn't finite.");
}
} // namespace

std::unique_ptr<DSP> parseModel (std::string_view text)
{
    // Without exceptions, the parser reports bad text by returning a discarded value.
    const auto json = nlohmann::json::parse (text, nullptr, false);

    if (json.is_discarded())
        throw ModelError ("The file is not valid JSON.");

    // The document stays in this scope while Values point into it. The network is built from
    // numbers and activations copied out of it, so it can be returned alone.
    auto model = makeModel (unwrap ({ json, "model" }));
    settle (*model);
    return model;
}

std::unique_ptr<DSP> get_dsp (const juce::File& file)
{
    // Looked at before loading, so that a huge file is never read into memory.
    if (file.getSize() > largestFile)
        throw ModelError ("The file is too large for a model.");

    juce::MemoryBlock text;

    if (file.getSize() == 0 || ! file.loadFileAsData (text)) // a device or a pipe has no size, and may have no end
        throw ModelError ("The file could not be read.");

    // The parser only gets a view of the block, which lives until it has returned.
    return parseModel ({ text.begin(), text.getSize() });
}

} // namespace halcyne::nam
