// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/TransformerPanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/TransformerRegistry.h"

/** An engine for tests: it multiplies its input, or its modifier, by a gain and delays the result.

    Registered as "test_engine"; "test_modifier_engine" is the same with a modifier. */
class TestEngine : public halcyne::AudioTransformer
{
public:
    // Indices into `parameters`, in the order of the descriptors that the constructor passes on.
    enum Parameter
    {
        gain,
        latency,
        badSamples, // above 0.5 the output is not a number
        numParameters
    };

    explicit TestEngine (bool takesModifier = false);
    ~TestEngine() override { --numAlive; }

    // Shared by both variants: the constructor raises it and the destructor lowers it, so a test
    // can tell whether engines have been destroyed. Atomic, as engines may come and go on
    // different threads.
    static inline std::atomic<int> numAlive { 0 };

    juce::String getId() const override { return takesModifier ? "test_modifier_engine" : "test_engine"; }
    juce::String getName() const override { return "Test"; }
    juce::String getDescription() const override { return {}; }
    bool requiresModifierSource() const override { return false; }
    bool acceptsModifierSource() const override { return takesModifier; }
    juce::Colour getColour() const override { return juce::Colours::grey; }
    juce::Colour getSecondaryColour() const override { return juce::Colours::grey; }
    juce::Colour getTertiaryColour() const override { return juce::Colours::grey; }
    int getPanelWidth() const override { return 86; }

    void prepare (double, int) override;
    void process (const halcyne::ProcessContext&, halcyne::EngineOutput&) override;
    void releaseResources() override {}
    void reset() override { ++numResets; }

    // Read from the parameter at each call. process() takes its delay from here, so the reported
    // latency and the real one move together.
    int getLatencySamples() const override { return (int) parameters[latency]; }
    double getTailLengthSeconds() const override { return 0.0; }

    juce::var getCustomState() const override { return customState; }
    void setCustomState (const juce::var& state) override { customState = state; }

    // On and off events go into one list in the order of their arrival: note 60 pressed and
    // released leaves 60, -60.
    void noteOn (int note, float, int) override { notes.push_back (note); }
    void noteOff (int note, int) override { notes.push_back (-note); }

    std::unique_ptr<halcyne::TransformerPanel> createPanel (halcyne::DesignSystem&,
                                                            juce::AudioProcessorValueTreeState&,
                                                            const halcyne::ParameterBindings&) override
    {
        return {};
    }
    std::unique_ptr<halcyne::TransformerVisualiserPanel> createVisualiser (halcyne::DesignSystem&) override { return {}; }

    juce::var customState;
    double sampleRate = 0.0;
    // Static, so a test can set it before the engine exists. The next prepare() of whichever
    // instance comes first takes it.
    static inline std::function<void()> whilePreparing; // called once

    // Counts the calls of reset(), which leaves the delay lines and the position as they are.
    int numResets = 0;
    std::vector<int> notes; // switched off ones are negative

private:
    // Fixed for the engine's life: it decides the id, whether a modifier is accepted and which
    // input process() reads.
    const bool takesModifier;
    // One ring buffer for each channel, empty until prepare() has run.
    std::array<std::vector<float>, 2> line;
    // The index that is written next in both lines. It stays below 1024, and prepare() does not
    // set it back.
    size_t position = 0;
};

// The variant is a template argument, so each one has a factory type of its own that needs no
// constructor arguments.
template <bool takesModifier>
class TestEngineFactory : public halcyne::TransformerFactory
{
public:
    halcyne::TransformerInfo getInfo() const override
    {
        // The id is asked of a temporary engine, so it is written in one place, getId(). That
        // engine counts in numAlive until the statement ends.
        return { TestEngine (takesModifier).getId(), "Test", {}, false, takesModifier, {} };
    }
    std::unique_ptr<halcyne::AudioTransformer> create() const override { return std::make_unique<TestEngine> (takesModifier); }
};
