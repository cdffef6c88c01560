// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/echo/StereoEchoVisualiser.h"
#include "engines/delays/pitch/PitchShifterVisualiser.h"
#include "plugin/panels/TransformerPanel.h"
#include "tests/engines/delays/EchoMeasures.h"
#include "tests/support/Children.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"

using namespace halcyne;
using namespace signals;
using namespace echoes;

// Checks what the delay engines show on screen: moving visualisers, the texts for intervals and
// beats, and panel controls that change places when a time is synced. The first test plays an
// engine block by block and asks its visualiser for a frame after each block, so sound has to come
// before drawing. The panel test goes through a processor instead and reads the result from the
// visibility of labels and boxes.
TEST (DelayVisualisers, moveWhileEchoesSoundAndComeToRestAfterThem)
{
    const juce::ScopedJuceInitialiser_GUI framework;
    // At 48 kHz, 1600 samples make one of 30 frames a second. They also hold exactly 11 periods of
    // the 330 Hz tone, so the block repeats without a break in the wave.
    constexpr int samplesInFrame = 1600;
    PictureSheet sheet ("delays-playing");
    DesignSystem theme;

    for (const auto& [id, values, comesToRest] : std::vector<std::tuple<const char*, Values, bool>> {
             { "delay", { { "taps", 3.0f }, { "time", 200.0f }, { "feedback", 20.0f } }, true },
             { "granular", { { "size", 3.0f }, { "density", 90.0f }, { "rev", 50.0f }, { "pitchrand", 80.0f }, { "attack", 0.1f }, { "release", 0.2f } }, false },
             { "stereoecho", { { "syncL", 1.0f }, { "fbackL", 85.0f }, { "fbackR", 70.0f }, { "xfeed", 50.0f } }, false },
             { "nimbraldelay", { { "lshift", -12.0f }, { "rshift", 7.0f }, { "wow", 20.0f }, { "feedback", 0.0f } }, true },
             { "pitchshifter", { { "shift", 7.0f }, { "scale", 1.0f } }, true },
         })
    {
        EngineRunner runner (id);
        runner.set (values);
        const auto visualiser = runner.engine->createVisualiser (theme);
        bool hasMoved = false;

        const auto playFrames = [&] (const Signal& frame, int count, bool swells) {
            for (int i = 0; i < count; ++i)
            {
                auto input = frame;
                // The level falls from 1.0 to 0.2 over 17 frames and then jumps back, so the sound
                // keeps changing for the visualiser.
                input.applyGain (swells ? 1.0f - (float) (i % 17) / 20.0f : 1.0f);
                runner.process (input);
                // Overwritten on purpose: the checks below ask about the last frame of a run, not
                // about a moment within it.
                hasMoved = visualiser->showNextFrame();
            }
        };

        playFrames (sine (330.0, 48000.0, samplesInFrame, 0.25f), 100, true);
        EXPECT_TRUE (hasMoved) << id;
        sheet.add (*visualiser, 600, 220);

        if (comesToRest)
        {
            playFrames (silence (samplesInFrame), 200, false);
            EXPECT_FALSE (hasMoved) << id;
        }
    }
}

TEST (DelayVisualisers, nameIntervalsAndBeats)
{
    // 19 is an octave and a fifth (12 + 7), and -5 a fifth taken down an octave (7 - 12).
    for (const auto& [semitones, text] : { std::pair { 0, "Unison" },
                                           { 12, "1 Octave" },
                                           { -24, "2 Octaves" },
                                           { 19, "Perfect 5th +1oct" },
                                           { -5, "Perfect 5th -1oct" } })
        EXPECT_EQ (PitchShifterVisualiser::describeInterval (semitones), text);

    for (const auto& [beats, text] :
         { std::pair { 0.5, "1/2" }, { 1.0, "1 beat" }, { 2.0, "2 beats" }, { 4.0, "1 bar" }, { 6.0, "1+2" }, { 8.0, "2 bars" } })
        EXPECT_EQ (StereoEchoVisualiser::describeBeats (beats), text);
}

TEST (DelayPanels, aDivisionBoxTakesThePlaceOfItsOwnTimeKnob)
{
    for (const auto& [id, sync, division, label] : { std::tuple { "delay", "sync", "beatdiv", "TIME" },
                                                     { "stereoecho", "syncL", "beatdivL", "TIME L" },
                                                     { "stereoecho", "syncR", "beatdivR", "TIME R" } })
    {
        PlayingProcessor processor;
        processor.setEngines (0, { id });
        processor.setEngineParameter (0, 0, sync, 1.0f);
        processor.setEngineParameter (0, 0, division, 14.0f);
        DesignSystem theme;
        const auto panel = processor->createEnginePanel (0, 0, theme);
        juce::StringArray hiddenLabels, shownBoxes;

        // isVisible gives a component's own flag, so this works on a panel that is not on a
        // screen.
        for (const auto* caption : findChildren<juce::Label> (*panel))
            if (! caption->isVisible())
                hiddenLabels.add (caption->getText());

        for (const auto* box : findChildren<juce::ComboBox> (*panel))
            if (box->isVisible())
                shownBoxes.add (box->getText());

        // The joined text also fails if a second label is hidden, such as TIME R when only the
        // left side is synced.
        EXPECT_EQ (hiddenLabels.joinIntoString (","), label);
        EXPECT_EQ (shownBoxes.joinIntoString (","), "1/8");
    }
}
