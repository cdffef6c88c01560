// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/engines/dynamics/DynamicsSupport.h"
#include "tests/support/NeuralModels.h"
#include "tests/support/Pictures.h"

using namespace halcyne;

namespace
{
// What one run of the test below needs: an engine and the knobs that differ from its defaults.
struct Scene
{
    const char* id;
    ParameterValues values;
};

/** Notes that die away, with a little noise on them. */
std::vector<float> makeMusic (int start, int numSamples)
{
    std::vector<float> block;
    // Seeded from the block's start, so the noise differs from block to block but is the same in
    // every run of the tests.
    SeededRandom random ((std::uint32_t) start);

    // Counts from the start of the piece, not of the block, so the tone and its decay go on across
    // blocks. A note begins every 30000 samples and falls to 0.368 of its strength every 4000.
    for (int i = start; i < start + numSamples; ++i)
        block.push_back (std::exp ((float) (i % 30000) / -4000.0f) * (0.7f * std::sin (0.021f * (float) i) + 0.02f * random.nextBipolar()));

    return block;
}

class DynamicsViews : public testing::TestWithParam<Scene>
{
};
} // namespace

// Bitfold comes three times, once for each of its modes, since each is a separate scene.
INSTANTIATE_TEST_SUITE_P (Engines,
                          DynamicsViews,
                          testing::Values (Scene { "neuralamp", {} },
                                           Scene { "tapesim", {} },
                                           Scene { "compressor", {} },
                                           Scene { "noisegate", { { "threshold", -24.0f } } },
                                           Scene { "exciter", { { "demud", 70.0f }, { "clarity", 60.0f }, { "low_amount", 70.0f } } },
                                           Scene { "bitfold", { { "amount", 60.0f }, { "shape", 30.0f } } },
                                           Scene { "bitfold", { { "mode", 1.0f }, { "amount", 60.0f } } },
                                           Scene { "bitfold", { { "mode", 2.0f }, { "amount", 50.0f } } },
                                           Scene { "stereowidener", {} }));

TEST_P (DynamicsViews, followTheSoundAtEverySize)
{
    const auto& [id, values] = GetParam();
    EngineOnStage stage (id);

    for (const auto& [parameter, value] : values)
        stage.set (parameter, value);

    const juce::TemporaryFile model (".nam");
    // The file is deleted when the temporary object goes, at the end of the test, so the model
    // stays readable while blocks are played.
    model.getFile().replaceWithText (neuralModels::gain (1.5f));
    // Given to every engine in the list, not just to the one that loads models.
    stage.engine().setCustomState (juce::JSONUtils::makeObject ({ { "namModelPath", model.getFile().getFullPathName() } }));

    const auto visualiser = stage.makeVisualiser();
    visualiser->setSize (560, 220);
    bool hasMoved = false;

    for (int block = 0; block < 182; ++block)
    {
        stage.processor.play (makeMusic (block * stage.processor.blockSize, stage.processor.blockSize));

        // One frame for every three blocks. The last block is number 181, and 181 % 3 is 1, so the
        // loop ends with a frame. Each answer replaces the one before, so the view must still be
        // moving at the very end.
        if (block % 3 == 1)
            hasMoved = visualiser->showNextFrame();
    }

    EXPECT_TRUE (hasMoved);
    // The mode goes into the name, or the pictures of Bitfold's modes would share one. The scene
    // that sets no mode gets no number.
    PictureSheet sheet (juce::String (id) + "_playing" + (values.contains ("mode") ? juce::String (values.at ("mode")) : ""));

    // The last two sizes are too small for any layout. Drawing must still get through when margins
    // and text have no room.
    for (const auto& [width, height] : { std::pair { 560, 220 }, { 30, 20 }, { 1, 1 } })
        sheet.add (*visualiser, width, height);
}

TEST (DynamicsViews, theExcitersColoursKeepToWhatItHasChanged)
{
    EngineOnStage stage ("exciter");
    stage.set ("low_amount", 100.0f);
    stage.set ("low_shape", 0.0f);
    const auto visualiser = stage.makeVisualiser();
    visualiser->setSize (560, 220);

    for (int block = 0; block < 120; ++block)
    {
        std::vector<float> bass;

        // The phase counts on across blocks. Starting each block at zero would put a step at every
        // edge, and its wide spectrum would bring other frequencies into a picture meant for one
        // bass tone.
        for (int i = 0; i < stage.processor.blockSize; ++i)
            bass.push_back (0.4f * std::sin (0.0072f * (float) (block * stage.processor.blockSize + i)));

        stage.processor.play (bass);

        visualiser->showNextFrame();
    }

    // One pixel wide and 100 high, a column through the part of the picture under the bass peak.
    const auto belowPeak = visualiser->createComponentSnapshot ({ 50, 80, 1, 100 });

    for (int y = 0; y < belowPeak.getHeight(); ++y)
        EXPECT_LT (belowPeak.getPixelAt (0, y).getSaturation(), 0.1f) << y;
}

TEST (DynamicsEngines, changeWithoutAClick)
{
    const std::pair<const char*, std::vector<const char*>> knobs[] {
        { "tapesim", { "speed", "bump", "bias" } },
        { "compressor", { "makeup", "thresh", "ratio" } },
        { "exciter", { "low_amount", "low_shape", "low_tune", "demud", "output", "listen_added", "amount" } },
        { "bitfold", { "amount", "shape", "extra", "tone" } },
        { "levelpan", { "level", "pan" } },
        { "binaural", { "azimuth", "elevation", "width" } },
        { "stereowidener", { "width", "xover", "side" } },
        { "autopan", { "depth", "rate" } },
    };

    // A period of 100 Hz is 480 samples and 4900 is no multiple of it. The knobs therefore jump
    // while the tone is away from zero, where a step in gain would be heard.
    constexpr int stretch = 4900;
    const auto tone = signals::sine (100.0, 48000.0, 3 * stretch, 0.1f);

    for (const auto& [id, parameters] : knobs)
        for (const auto* parameter : parameters)
        {
            EngineRunner runner (id);
            auto output = tone;

            for (int part = 0; part < 3; ++part)
            {
                // Far beyond the range of every knob here, so one pair of numbers serves for all
                // of them, as long as values are limited to the range.
                runner.set (parameter, part == 1 ? 1.0e6f : -1.0e6f); // from one end to the other and back
                auto input = signals::from (tone, part * stretch);
                // Cuts the rest of the tone down to one stretch and keeps what it holds.
                input.setSize (2, stretch, true);
                const auto played = runner.process (input);

                for (const int channel : { 0, 1 })
                    output.copyFrom (channel, part * stretch, played, channel, 0, stretch);
            }

            // Starts 100 samples before the first change, which leaves out the settling at the
            // start but includes both jumps. The limit follows the peak, because some knobs change
            // how loud the output is.
            EXPECT_LT (signals::sharpestBend (signals::from (output, stretch - 100)), 0.01f * signals::peak (output))
                << id << " " << parameter;
        }
}
