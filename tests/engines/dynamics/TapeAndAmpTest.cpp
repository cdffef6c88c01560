// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/neural/NeuralAmpTransformer.h"
#include "engines/dynamics/tape/TapeSimTransformer.h"
#include "tests/engines/dynamics/DynamicsSupport.h"
#include "tests/support/NeuralModels.h"

using namespace halcyne;

namespace
{
// The base class deletes the file in its destructor, so the path is good only while this object
// lives.
struct ModelFile : juce::TemporaryFile
{
    explicit ModelFile (const std::string& text, const char* extension = ".nam") : TemporaryFile (extension)
    {
        getFile().replaceWithText (text);
    }

    juce::String getPath() const { return getFile().getFullPathName(); }
};

// Notes whether the processor has reported a change outside its parameters, which a host takes as
// a reason to save. The flag stays set once raised.
struct ProjectWatcher : juce::AudioProcessorListener
{
    void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override {}
    void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails& details) override
    {
        needsSaving |= details.nonParameterStateChanged;
    }

    bool needsSaving = false;
};

template <typename Engine = NeuralAmpTransformer>
juce::Result load (EngineRunner& runner, const std::string& text)
{
    // The temporary file lives until the end of this expression, so the slot must have read the
    // model before loadModel returns.
    return runner.as<Engine>().getModelSlot().loadModel (ModelFile (text).getFile());
}

/** The model as the textbook has it, in double precision. */
struct PlainHysteresis
{
    // The change of magnetisation per change of field. With h and m at zero nothing lags, and the
    // slope is 0.17 / 0.063 / 3 = 0.8995, divided by 1 - 0.0016 * 0.8995, or about 0.9008 for any
    // ms.
    double slope (double h, double m, double direction) const
    {
        const double a = 0.063 * ms, x = (h + 0.0016 * m) / a;
        // Near zero both formulas subtract huge numbers that are almost equal, and at zero they
        // divide by it. Their limits, x / 3 and 1 / 3, take over there.
        const bool isTiny = std::abs (x) < 1.0e-4;
        const double lag = ms * (isTiny ? x / 3.0 : 1.0 / std::tanh (x) - 1.0 / x) - m;
        const double reversible = 0.17 * ms / a * (isTiny ? 1.0 / 3.0 : 1.0 / (x * x) - std::pow (std::sinh (x), -2.0));
        // The lagging part counts only while it pulls the way the field moves. Otherwise it is
        // dropped, or the magnetisation would run against the field.
        return (reversible + (lag * direction < 0.0 ? 0.0 : 0.83 * lag / (0.83 * direction * k - 0.0016 * lag)))
               / (1.0 - 0.0016 * reversible);
    }

    // One fourth-order Runge-Kutta step from the last field to the new one, with the field rather
    // than time as the variable. An equal input makes the step zero and leaves the magnetisation
    // as it was.
    double process (double input)
    {
        const double step = gain * input - field, direction = step < 0.0 ? -1.0 : 1.0;
        const double k1 = slope (field, magnetisation, direction), k2 = slope (field + step / 2, magnetisation + k1 * step / 2, direction);
        const double k3 = slope (field + step / 2, magnetisation + k2 * step / 2, direction),
                     k4 = slope (field + step, magnetisation + k3 * step, direction);
        field += step;
        magnetisation += step / 6.0 * (k1 + 2.0 * k2 + 2.0 * k3 + k4);
        // This takes back part of the drive: a gain of 1 divides by 1, a gain of 10 by 3.7.
        return magnetisation / (0.3 * gain + 0.7);
    }

    // The first three are given as an aggregate in this order. The field and the magnetisation are
    // the state between samples and start at zero.
    double gain, ms, k, field = 0.0, magnetisation = 0.0;
};

// clang-format off
const ParameterValues cleanTape { { "drive", 0.0f }, { "sat", 0.0f },     { "bias", 0.0f }, { "speed", 0.0f },
                                  { "wow", 0.0f },   { "flutter", 0.0f }, { "bump", 0.0f } };
// clang-format on
} // namespace

TEST (NeuralAmp, playsTheMonoMixThroughItsModelGainsAndTone)
{
    EngineRunner runner ("neuralamp");
    const auto input = signals::noise (1000);
    // Without a model the engine must hand its input through bit for bit, in stereo.
    EXPECT_EQ (signals::difference (runner.process (input), input), 0.0f);

    ASSERT_TRUE (load (runner, neuralModels::gain (0.5f, 0.1f)));
    runner.set ({ { "inputgain", 20.0f }, { "outputgain", -20.0f }, { "tone", 100.0f } });
    // The reset comes after the settings, so the run starts from them and not from a change
    // between no model and this one.
    runner.engine->reset();
    const auto output = runner.process (input);

    // The mono mix is half the sum of the channels. Ten times that through the model is 5 * mix +
    // 0.1, and a tenth of it is 0.5 * mix + 0.01, or 0.25 * (left + right) + 0.01.
    for (const int channel : { 0, 1 })
        EXPECT_NEAR (last (output, channel), 0.25f * (last (input, 0) + last (input, 1)) + 0.01f, 1.0e-5f);

    ASSERT_TRUE (load (runner, neuralModels::gain (1.0f)));
    runner.set ("tone", 0.0f);
    runner.engine->reset();
    EXPECT_NEAR (signals::magnitudeInDecibels (runner.process (signals::impulse (2000)), 800.0, 48000.0), -3.0, 0.05);
}

TEST (NeuralAmp, changesModelsWithoutAClickAndKeepsOneWhenALoadFails)
{
    EngineRunner runner ("neuralamp");
    runner.set ("tone", 100.0f);
    // With no model yet this is the input, 0.5, from which the first change has to start.
    float level = last (runner.process (steady (0.5f, 100)));

    // The models turn 0.5 into -0.5 and then 1. The last text fails to load, so the level must
    // stay at 1.
    for (const auto& [text, expected] :
         { std::pair { neuralModels::gain (-1.0f), -0.5f }, { neuralModels::gain (2.0f), 1.0f }, { "{", 1.0f } })
    {
        EXPECT_EQ (load (runner, text).getErrorMessage(), text == "{" ? "The file is not valid JSON." : "");
        const auto output = runner.process (steady (0.5f, 2000));

        // The level is carried over from the block before, so the seam between two calls is tested
        // too. At 0.005 a sample, going from 0.5 to -0.5 takes at least 200 samples.
        for (int i = 0; i < output.getNumSamples(); ++i)
            ASSERT_NEAR (std::exchange (level, output.getSample (0, i)), output.getSample (0, i), 0.005f) << i;

        // Equality is exact here, so the fade must be over within the 2000 samples.
        EXPECT_EQ (level, expected);
    }
}

TEST (NeuralAmp, restoresItsModelAndKeepsThePathOfOneThatIsAwayButPlaysNoOther)
{
    const ModelFile file (neuralModels::gain (2.0f));
    EngineRunner saved ("neuralamp"), restored ("neuralamp"), away ("neuralamp");
    saved.as<NeuralAmpTransformer>().getModelSlot().loadModel (file.getFile());
    // The state is taken while the file exists. It is used once before the file is deleted and
    // once after.
    const auto state = saved.engine->getCustomState();

    restored.engine->setCustomState (state);
    EXPECT_NEAR (last (restored.process (steady (0.25f, 2000))), 0.5f, 1.0e-5f);

    file.getFile().deleteFile();
    // This engine first plays another model, which would give 0.75. After the state names a file
    // that is gone, it must play the dry 0.25 and not keep the old model.
    ASSERT_TRUE (load (away, neuralModels::gain (3.0f)));
    away.process (steady (0.25f, 2000));
    away.engine->setCustomState (state);
    EXPECT_EQ (last (away.process (steady (0.25f, 2000))), 0.25f);
    // The path of the lost file stays in the state, so saving again does not forget which model
    // belongs here.
    EXPECT_EQ (away.engine->getCustomState()["namModelPath"].toString(), file.getPath());
    EXPECT_EQ (away.engine->getCustomState()["lastNamDir"].toString(), file.getFile().getParentDirectory().getFullPathName());
}

TEST (NeuralAmp, loadsTheFirstModelAmongDroppedFilesAsTheTapeDoes)
{
    // The text file comes first and must be passed over. The capital extension must count as a
    // model, and of the two models the first must win.
    const ModelFile other (neuralModels::gain (1.0f), ".txt"), first (neuralModels::gain (1.0f), ".NAM"),
        second (neuralModels::gain (1.0f));

    for (const auto* id : { "neuralamp", "tapesim" })
    {
        EngineOnStage stage (id);
        const auto panel = stage.makePanel();
        ProjectWatcher host;
        stage.processor->addListener (&host);
        // The cast is to a reference, so a panel that takes no files throws here instead of
        // passing unnoticed.
        dynamic_cast<juce::FileDragAndDropTarget&> (*panel).filesDropped ({ other.getPath(), first.getPath(), second.getPath() }, 0, 0);
        // The listener goes out of scope before the stage does, so it has to be taken off the
        // processor first.
        stage.processor->removeListener (&host);
        // The model is no parameter, so the host learns only from this report that the project has
        // changed.
        EXPECT_TRUE (host.needsSaving);
        EXPECT_EQ (stage.engine().getCustomState()["namModelPath"].toString(), first.getPath());
    }
}

TEST (TapeSim, followsTheHysteresisEquationFromFullLevelDownToAWhisper)
{
    for (const float amount : { 0.0f, 0.3f, 0.8f })
        for (const float level : { 1.0f, 0.1f, 1.0e-3f, 1.0e-5f })
        {
            JilesAthertonRK4 model;
            model.setDrive (amount);
            model.setSaturation (amount);
            model.setBias (amount);
            // These are the mappings that the setters must follow. An amount of 0.8 gives a gain
            // of 8.2, an ms of 2.4 and a k of 0.03388.
            PlainHysteresis plain { 1.0 + 9.0 * amount, 10.0 - 9.5 * amount, 0.077 * (1.0 - 0.7 * amount) };

            for (int i = 0; i < 6000; ++i)
            {
                const float input = level * std::sin (0.003f * (float) i);
                // The tolerance shrinks with the level, so a whisper must be as exact in
                // proportion as full level. Only the right channel carries the signal.
                ASSERT_NEAR (rightOf (model.processSample (makeStereo (0.0f, input))), plain.process (input), 2.0e-4 * level)
                    << amount << " " << level;
            }
        }
}

TEST (TapeSim, doesNotStickAtItsLimitAfterALoudEdge)
{
    EngineRunner calm ("tapesim"), struck ("tapesim");
    const auto tone = signals::sine (440.0, 48000.0, 9600, 0.05f);

    // One engine has run 4800 samples longer than the other when they are compared. Wow and
    // flutter are off so that this difference in time cannot show.
    for (auto* runner : { &calm, &struck })
        runner->set ({ { "sat", 0.0f }, { "bias", 100.0f }, { "wow", 0.0f }, { "flutter", 0.0f } });

    // The noise drives the magnetisation hard. Half of the quiet tone that follows is time to
    // recover, and only the second half is compared.
    struck.process (signals::noise (4800));
    EXPECT_NEAR (signals::rms (signals::from (struck.process (tone), 4800)),
                 signals::rms (signals::from (calm.process (tone), 4800)),
                 0.05f);
}

TEST (TapeSim, doesNotDipWhereSamplesRepeat)
{
    JilesAthertonRK4 model;
    model.setDrive (0.5f);

    for (int i = 0; i < 100; ++i)
        model.processSample (0.001f * (float) i);

    const float arrived = leftOf (model.processSample (0.1f));
    // A repeated sample moves the field by nothing, so there is no direction to take and the
    // output must stay exactly where it arrived.
    EXPECT_EQ (leftOf (model.processSample (0.1f)), arrived);
}

TEST (TapeSim, isAsLateAsItSaysAndShapesBothEndsOfTheSpectrum)
{
    EngineRunner runner ("tapesim");
    runner.set (cleanTape);
    const auto clean = runner.process (signals::impulse (1000));
    // 240 samples are 5 ms. The left channel peaks five samples before that and the right one five
    // after, so the reported latency lies in the middle.
    EXPECT_EQ (runner.engine->getLatencySamples(), 240);
    EXPECT_GT (clean.getSample (0, 235), 0.7f);
    EXPECT_GT (clean.getSample (1, 245), 0.7f);

    runner.set ({ { "speed", 0.2f }, { "bump", 100.0f } });
    runner.engine->reset();
    const auto shaped = runner.process (signals::impulse (24000));
    EXPECT_NEAR (signals::magnitudeInDecibels (shaped, 60.0, 48000.0), 12.0, 0.1);
    EXPECT_NEAR (signals::magnitudeInDecibels (shaped, 5000.0, 48000.0), -2.9, 0.2);
}

TEST (TapeSim, wandersByThreeMillisecondsAtFullWow)
{
    constexpr int length = 48000;
    EngineRunner runner ("tapesim");
    runner.set (cleanTape);
    runner.set ("wow", 100.0f);
    // On a ramp that rises by about 1 / 48000 a sample, being late by one sample lowers the output
    // by that much. Output minus input therefore shows the delay.
    auto slope = steady (1.0f, length);
    slope.applyGainRamp (0, length, 0.0f, 1.0f);

    auto lateness = runner.process (slope);
    lateness.addFrom (0, 0, slope, 0, 0, length, -1.0f);
    // The first 1000 samples are skipped, since at up to 240 + 144 samples of delay the output
    // starts with silence and not with the ramp.
    const auto range = lateness.findMinMax (0, 1000, length - 1000);
    // Multiplied by the length, the range is in samples again: 3 ms are 144, up and down 288.
    EXPECT_NEAR (range.getLength() * length, 2 * 144, 2.0);
}

TEST (TapeSim, hissesHalfAsLoudUnderLoudSound)
{
    const auto hissUnder = [] (float level) {
        EngineRunner runner ("tapesim");
        runner.set (cleanTape);
        runner.set ("noise", 100.0f);
        auto output = signals::from (runner.process (steady (level, 48000)), 24000);
        // Taking the steady level away leaves only the hiss. This works because the clean settings
        // pass that level unchanged.
        output.addFrom (0, 0, steady (-level, 24000), 0, 0, 24000);
        return signals::rms (output);
    };

    EXPECT_NEAR (hissUnder (0.0f), 0.197f, 0.01f);
    EXPECT_NEAR (hissUnder (0.8f) / hissUnder (0.0f), 0.5f, 0.001f);
}

TEST (TapeSim, saturatesByItsModelOnlyWhenItHasOneAndIsToldTo)
{
    EngineRunner runner ("tapesim"), plain ("tapesim");
    const auto tone = signals::sine (1000.0, 48000.0, 9600, 0.25f);
    runner.set ("neural", 1.0f);
    const auto magnetised = plain.process (tone);
    // The switch alone must change nothing while no model is loaded.
    EXPECT_EQ (signals::difference (runner.process (tone), magnetised), 0.0f);
    EXPECT_NEAR (juce::Decibels::gainToDecibels (signals::rms (signals::from (magnetised, 4800)) / signals::rms (tone)), 18.0f, 1.5f);

    ASSERT_TRUE (load<TapeSimTransformer> (runner, neuralModels::gain (0.5f)));
    // The model takes the place of the magnetisation, so its roughly 18 dB of gain are gone: 0.25
    // * 0.5 * 1.1 = 0.1375.
    EXPECT_NEAR (last (runner.process (steady (0.25f, 24000))), 0.25f * 0.5f * 1.1f, 0.001f);

    // The custom state must bring the switch with it, even though the model's file has been
    // deleted by now.
    plain.engine->setCustomState (runner.engine->getCustomState());
    EXPECT_EQ (plain.engine->getParameter ("neural"), 1.0f);
}
