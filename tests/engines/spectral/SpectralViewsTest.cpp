// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/TransformerPanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "tests/engines/spectral/SpectralSignals.h"
#include "tests/support/Children.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

using namespace halcyne;
using namespace spectralTests;

namespace
{
// Compares the whole text, case included, and returns null if no label has it; of two labels with
// the same text the first found is returned. A test that dereferences the result at once, as for
// GLIDE, needs that label to exist.
juce::Label* findLabel (const juce::Component& panel, const juce::String& text)
{
    for (auto* label : findChildren<juce::Label> (panel))
        if (label->getText() == text)
            return label;

    return nullptr;
}

signals::Signal sawtooth (double frequency, int numSamples, float level)
{
    auto signal = signals::silence (numSamples);

    for (int channel : { 0, 1 })
        for (int i = 0; i < numSamples; ++i)
            signal.setSample (channel, i, level * (float) (2.0 * std::fmod (i * frequency / rate, 1.0) - 1.0));

    return signal;
}
} // namespace

TEST (SpectralViews, crossSynthesisNamesItsAmountAndStepsThroughItsSizes)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "crosssynthesis" });
    // The mode is set before the panel is made, so the label is checked as the panel first builds
    // it.
    processor.setEngineParameter (0, 0, "mode", 3.0f);
    DesignSystem theme;
    const auto panel = processor->createEnginePanel (0, 0, theme);
    EXPECT_NE (findLabel (*panel, "DEPTH"), nullptr);

    // The button is found by the size it shows. The pointer has to be kept, because after the
    // click that text is gone.
    auto* size = findButton (*panel, "4096");
    ASSERT_NE (size, nullptr);
    size->onClick();
    processor.play();
    // One step on from 4096 wraps round to 512. The latency follows the new size once a block has
    // been played: 512 + 240 = 752 samples.
    EXPECT_EQ (size->getButtonText(), "512");
    EXPECT_EQ (processor->getEngine (0, 0)->getLatencySamples(), 512 + 240);
}

TEST (SpectralViews, theResonanceFieldOffersNotesOnlyWhereSomeCome)
{
    for (const auto edition : { Edition::effect, Edition::instrument })
    {
        PlayingProcessor processor (edition);
        processor.setEngines (0, { "resonance_field" });
        DesignSystem theme;
        const auto panel = processor->createEnginePanel (0, 0, theme);
        const auto& mode = *findChildren<juce::ComboBox> (*panel).front();
        EXPECT_EQ (mode.getItemText (1), "MIDI");
        // getItemText and getItemId take a position in the list, isItemEnabled takes an id, hence
        // the detour through getItemId.
        EXPECT_EQ (mode.isItemEnabled (mode.getItemId (1)), edition == Edition::instrument);
    }
}

TEST (SpectralViews, theResonanceFieldsPanelFollowsItsMode)
{
    PlayingProcessor processor (Edition::instrument);
    processor.setEngines (0, { "resonance_field" });
    DesignSystem theme;
    const auto panel = processor->createEnginePanel (0, 0, theme);
    auto& mode = *findChildren<juce::ComboBox> (*panel).front();
    auto& note = *findChildren<juce::Slider> (*panel).front();
    EXPECT_NE (findButton (*panel, "PLAY SYNTH"), nullptr);
    EXPECT_EQ (getSliderValueText (note), "C3");
    EXPECT_FALSE (findButton (*panel, "LATCH")->isVisible());

    // The one choice that counts from 1.
    const auto knobs = findChildren<juce::Slider> (*panel);
    // The knob is found by the name in its properties. The list needs a variable of its own, since
    // an iterator into a temporary vector would dangle.
    const auto unison = std::ranges::find_if (knobs, [] (auto* knob) { return knob->getProperties()["paramDisplayName"] == "Unison"; });
    ASSERT_NE (unison, knobs.end());
    EXPECT_EQ (getSliderValueText (**unison), "1");

    // The synchronous notification runs the listeners inside this call. An asynchronous one would
    // wait for the message loop, and the checks below would still see the old mode.
    mode.setSelectedId (2, juce::sendNotificationSync);
    EXPECT_FALSE (note.isVisible());
    EXPECT_TRUE (findLabel (*panel, "GLIDE")->isVisible());
    PictureSheet ("resonance_field_midi").add (*panel, 1046, 226);

    mode.setSelectedId (3, juce::sendNotificationSync);
    // The same knob that showed a note name now shows a distance from note 60: 67 - 60 = +7
    // semitones.
    note.setValue (67.0, juce::sendNotificationSync);
    EXPECT_TRUE (note.isVisible());
    EXPECT_EQ (getSliderValueText (note), "+7 st");
}

TEST (SpectralViews, showBothSourcesInTheirColoursAndFlamesForWhatIsNew)
{
    const juce::ScopedJuceInitialiser_GUI framework;
    DesignSystem theme;
    EngineRunner runner ("crosssynthesis");
    // A formant of 12 semitones doubles frequencies, so the carrier's 1000 Hz should give
    // something new near 2000 Hz, where neither source has a tone.
    runner.set ({ { "mode", 2.0f }, { "morph", 0.0f }, { "formant", 12.0f } });
    const auto view = runner.engine->createVisualiser (theme);
    view->setSize (1500, 292);
    runner.process (tones ({ 1000.0 }, 12000, 0.001f), tones ({ 200.0 }, 12000, 0.005f));

    for (int frame = 0; frame < 8; ++frame)
        view->showNextFrame();

    const auto picture = view->createComponentSnapshot (view->getLocalBounds());
    // Turns a frequency into a column of the picture, on a logarithmic axis with 20 Hz at x = 0
    // and 20 kHz at x = 1499. 200 Hz is a third of the way along, at x = 500, and 1000 Hz is at x
    // = 849.
    const auto at = [&] (float frequency, int y) {
        return picture.getPixelAt (juce::roundToInt (1499.0f * std::log (frequency / 20.0f) / std::log (1000.0f)), y);
    };

    EXPECT_GT (at (1000.0f, 144).getBlue(), at (1000.0f, 144).getRed() + 100);
    EXPECT_GT (at (200.0f, 144).getRed(), at (200.0f, 144).getBlue() + 100);
    EXPECT_EQ (at (200.0f, 144), at (200.0f, 147));
    EXPECT_EQ (at (5000.0f, 144), juce::Colours::black);

    int whitest = 0;

    // Near 2000 Hz a column is about 9 Hz wide, so steps of 5 Hz skip none. The brightest one
    // counts, as the flame needn't stand exactly at 2000 Hz.
    for (float frequency = 1900.0f; frequency < 2100.0f; frequency += 5.0f)
        whitest = std::max (whitest, (int) at (frequency, 144).getRed());

    EXPECT_GT (whitest, 100);
}

TEST (SpectralViews, moveWithTheSoundAndRestInSilence)
{
    const juce::ScopedJuceInitialiser_GUI framework;
    DesignSystem theme;
    PictureSheet sheet ("spectral_views");
    // At 48 kHz, 2048 samples hold exactly 8 cycles of 187.5 Hz and 14 of 328.125 Hz, so the same
    // buffers can be repeated without a jump at the seam.
    const auto carrier = sawtooth (187.5, 2048, 0.05f), modifier = sawtooth (328.125, 2048, 0.05f), silence = signals::silence (2048);

    for (const auto* id : { "ringmod", "spectralmorph", "aperture", "flow", "filament", "resonance_field" })
    {
        EngineRunner runner (id);
        runner.set ({ { "stretch", 60.0f }, { "tilt", 3.0f }, { "filter_bw", 80.0f } });
        const auto view = runner.engine->createVisualiser (theme);
        view->setSize (700, 220);
        int numPictures = 0;

        for (int frame = 0; frame < 16; ++frame)
        {
            runner.process (carrier, modifier);
            // Adds 1 for a frame that reports a new picture. More than 4 of the 16 frames must do
            // so.
            numPictures += view->showNextFrame();
        }

        EXPECT_GT (numPictures, 4) << id;
        sheet.add (*view, 700, 220);
        runner.engine->reset();

        for (int frame = 0; frame < 4; ++frame)
            runner.process (silence, silence);

        // Gives the view up to 200 frames to fade out and stops at the first one that reports no
        // change.
        for (int frame = 0; frame < 200 && view->showNextFrame();)
            ++frame;

        // One late picture is allowed. A view still moving after its 200 frames would report two
        // here and fail.
        EXPECT_LE (view->showNextFrame() + view->showNextFrame(), 1) << id;
    }
}
