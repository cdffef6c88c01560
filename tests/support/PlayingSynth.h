// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthDriver.h"
#include "synth/engine/SynthSource.h"

/** A synthesiser by itself, with the services of a plug-in that does not play. */
class PlayingSynth
{
public:
    using Values = std::vector<std::pair<juce::String, float>>;
    // Slots are parameter indices moved up by firstSlot: index 7 is slot 507. longestRun is what
    // the synthesiser is prepared for, so no single run may be longer.
    static constexpr int firstSlot = 500, longestRun = 256;

    /** It starts as one sine through a wide open linear filter, with a short envelope. Ids come without "synth_". */
    explicit PlayingSynth (const Values& values = {}, double rate = 48000.0)
    {
        // Rate and first slot stay in the block for good. run() updates only its length and
        // position.
        block.sampleRate = rate;
        block.firstSlot = firstSlot;
        synth.prepare (rate, longestRun);
        set ({ { "mix_osc1_level", 50 },
               { "mix_osc2_level", 0 },
               { "mix_output_level", 100 },
               { "f1_model", 1 },
               { "f1_kb_track", 0 },
               { "venv_sustain", 100 },
               { "venv_release", 20 },
               { "voice_cap", 9 } });
        // Applied after the defaults, so that the caller's values win.
        set (values);
    }

    halcyne::SynthSource* operator->() noexcept { return &synth; }

    // Goes straight to the synthesiser and past the processor's host parameters. Pairs are applied
    // in order, so the last of two with the same id counts.
    void set (const Values& values)
    {
        for (const auto& [id, value] : values)
            synth.setParameter (indexOf (id), value);
    }

    // Kind, source, target and depth are overwritten here; whatever else the given route holds is
    // kept. The result is that of the modulation's own addRoute().
    int addRoute (halcyne::PerVoiceModSource source, const juce::String& id, float depth, halcyne::ModulationRoute route = {})
    {
        route.sourceKind = halcyne::ModulationKind::voice;
        route.sourceIndex = (int) source;
        route.targetSlot = firstSlot + indexOf (id);
        route.depth = depth;
        return processor.getModulation().addRoute (route);
    }

    /** A second of a bright tone at middle C, a little different on each side. */
    void loadTone (int osc)
    {
        std::vector<float> left (48000), right (left.size());
        juce::Random noise (1);

        for (size_t i = 0; i < left.size(); ++i)
        {
            // A fundamental at middle C with its second and third harmonics at 0.3 and 0.1.
            const double phase = juce::MathConstants<double>::twoPi * 261.6256 * (double) i / 48000.0;
            left[i] = (float) (std::sin (phase) + 0.3 * std::sin (2.0 * phase) + 0.1 * std::sin (3.0 * phase));
            // The right side is quieter and has a trace of noise, so that a mix-up of the sides
            // shows. The seed is fixed, so the tone is the same each time.
            right[i] = 0.8f * left[i] + 0.0001f * noise.nextFloat();
        }

        // The oscillator gets the tone both as a grain sample and as a table of partials, so a
        // test can use either without loading again.
        synth.setOscGrainSample (osc, left, right, 48000.0, 261.6256, "Tone C3.wav");
        synth.setOscPartialTable (
            osc, halcyne::analysePartials (left, 48000.0, 261.6256), halcyne::analysePartials (right, 48000.0, 261.6256));
    }

    /** Allocates nothing. */
    void run (float* left, float* right, int numSamples)
    {
        // The block has to be started with its length before it is rendered.
        block.numSamples = numSamples;
        synth.startBlock (block);
        synth.render (left, right, numSamples);
        // Moves on after rendering, so that the synthesiser sees the position at the start of the
        // run. At 120 beats per minute and 48000 Hz, 256 samples are 256 * 120 / 2880000, about
        // 0.0107 quarter notes. While stopped, the position stands still.
        block.ppqPosition += block.isPlaying ? numSamples * block.tempo / (60.0 * block.sampleRate) : 0.0;
    }

    /** What was played so far, and so many samples more. */
    const juce::AudioBuffer<float>& record (int numSamples, int runLength = longestRun)
    {
        // The buffer grows and keeps what it has, so the new samples continue the old. The
        // reference that is returned shows the same buffer after later calls too.
        const int start = recording.getNumSamples(), end = start + numSamples;
        recording.setSize (2, end, true);

        // The last run takes what is left: 600 samples are played as 256, 256 and 88.
        for (int i = start; i < end; i += runLength)
            run (recording.getWritePointer (0, i), recording.getWritePointer (1, i), std::min (runLength, end - i));

        return recording;
    }

    /** Only the new samples. */
    juce::AudioBuffer<float> play (int numSamples, int runLength = longestRun)
    {
        // Only the recording is emptied. The synthesiser keeps its state, so notes that sound go
        // on.
        recording.setSize (2, 0);
        return record (numSamples, runLength);
    }

    int count (halcyne::SynthVoice::State state)
    {
        return (int) std::ranges::count (synth.getDriver().voices.voices, state, &halcyne::SynthVoice::getState);
    }

    // The order matters: the processor needs the framework, and the synthesiser takes its services
    // from the processor. They are destroyed in reverse.
    juce::ScopedJuceInitialiser_GUI framework;
    halcyne::TransformerProcessor processor { halcyne::Edition::instrument };
    halcyne::SynthSource synth { processor.getSourceServices() };
    halcyne::SourceBlock block;

private:
    // Adds the prefix that callers leave out. An unknown id throws, so a misspelt one ends the
    // test instead of setting nothing.
    int indexOf (const juce::String& id) const
    {
        const int index = synth.getParameters().indexOf ("synth_" + id);
        return index >= 0 ? index : throw std::invalid_argument (id.toStdString());
    }

    juce::AudioBuffer<float> recording;
};
