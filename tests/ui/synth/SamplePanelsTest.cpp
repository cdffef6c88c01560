// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleControlPanel.h"

#include "tests/support/AudioFileOnDisk.h"
#include "tests/support/Display.h"
#include "tests/support/Mouse.h"
#include "tests/support/OpenEditor.h"
#include "tests/support/PatchParameters.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/TestSignals.h"
#include "theme/DesignSystem.h"
#include "ui/synth/sampler/SampleWaveformPanel.h"

using namespace halcyne;
using Parameter = SampleParameter;

namespace
{
/** Four plucks of 440 Hz. */
signals::Signal plucks (double seconds)
{
    // Rendered at 48 kHz, so 0.1 s are 4800 samples, a number the reload test counts on.
    auto audio = signals::sine (440.0, 48000.0, (int) (seconds * 48000.0));
    const int length = audio.getNumSamples() / 4;

    // Each quarter falls from full level to a tenth, and the jump back up makes the next attack.
    // With 2.9 s a quarter is 34800 samples.
    for (int i = 0; i < 4; ++i)
        audio.applyGainRamp (i * length, length, 1.0f, 0.1f);

    return audio;
}

// Looks at direct children only and keeps their order, which callers rely on when they pick one by
// index.
template <typename Kind>
std::vector<Kind*> childrenOf (juce::Component& parent)
{
    std::vector<Kind*> found;

    for (auto* child : parent.getChildren())
        if (auto* ofKind = dynamic_cast<Kind*> (child))
            found.push_back (ofKind);

    return found;
}

// A direct child button with this text has to exist, as the found iterator is dereferenced at
// once. Keep the reference if the text may change later.
juce::Button& keyOf (juce::Component& parent, const juce::String& text)
{
    const auto keys = childrenOf<juce::Button> (parent);
    return **std::ranges::find (keys, text, &juce::Button::getButtonText);
}

/** A sample layer with its panel. */
struct Layer
{
    // The source has to be set first: the link refers to its object and binds the slots allocated
    // for it. The panel is made last and shows the same layer.
    explicit Layer (Edition edition) : processor (edition)
    {
        processor->setLayerSource (0, { SourceType::sample });
        const auto& source = processor->getPatch().getLayer (0).source;
        link.emplace (SourceViewContext { theme, *processor, *source.object, makeBindings (source.allocation), {} });
        panel = createSourcePanel (*processor, theme, { 0 });
    }

    void drop (const juce::File& file) { dynamic_cast<FileDropTarget&> (*panel).filesDropped ({ file.getFullPathName() }, 0, 0); }

    // The order matters for destruction, which runs from the bottom up: panel and link go before
    // the theme and the processor they refer to.
    PlayingProcessor processor;
    DesignSystem theme;
    std::optional<SampleLink> link;
    std::unique_ptr<juce::Component> panel;
};

// Asks the patch anew on each call, so it also fits after an undo or a restored state. Throws if
// layer 0 has no sample source.
SamplePlayer& playerOf (TransformerProcessor& processor)
{
    return dynamic_cast<SamplePlayer&> (*processor.getPatch().getLayer (0).source.object);
}
} // namespace

// Loads a loop beside a host at 170 BPM, saves it, and reopens the project at 96 kHz and 120 BPM.
// Pitch must stay at 440 Hz while the length follows the new tempo.
TEST (SampleControlPanel, aDroppedLoopComesBackWithItsPitchAndTempoAtAnotherRate)
{
    juce::MemoryBlock project;

    {
        Layer layer (Edition::instrument);
        layer.processor.position.setBpm (170.0);
        // One block has to run before the drop, so that the processor has seen the host's tempo
        // when the loop's own is estimated.
        layer.processor.play();
        layer.drop (AudioFileOnDisk ("groove.wav", plucks (2.9), 48000.0).file);
        EXPECT_TRUE (layer.processor->isDirty());
        // Eight beats in 2.9 s are 8 * 60 / 2.9 = 165.517 BPM. Four beats would be 82.76, which is
        // nearer to 120 but far from 170.
        EXPECT_NEAR (layer.link->get (Parameter::originalBpm), 165.517f, 0.001f) << "two bars; beside 120 it would be one";

        layer.link->set (Parameter::stretchMode, 3.0f);
        // The end is in percent: a tenth of eight beats leaves the 0.8 beats measured below.
        layer.link->set (Parameter::end, 10.0f);
        layer.processor->getStateInformation (project);
    }

    PlayingProcessor reopened (Edition::instrument, 96000.0, 48000);
    reopened->setStateInformation (project.getData(), (int) project.getSize());
    reopened.position.setBpm (120.0);
    const auto output = reopened.play (std::vector<float> (48000), juce::MidiBuffer (juce::MidiMessage::noteOn (1, 60, 1.0f)));

    // Slowing the loop to 120 by resampling would lower the tone to about 319 Hz, and ignoring the
    // new rate would raise it to 880. The level at 425 Hz serves as the comparison.
    EXPECT_GT (signals::magnitudeAt (output, 440.0, 96000.0), 10.0 * signals::magnitudeAt (output, 425.0, 96000.0));
    // At 120 BPM 0.8 beats last 0.4 s, or 38400 samples at 96 kHz. The two windows lie just before
    // and just after that point.
    EXPECT_GT (output.getMagnitude (0, 37800, 300), 0.1f) << "0.8 beats last 0.4 s";
    EXPECT_LT (output.getMagnitude (0, 39000, 9000), 0.001f);

    // Kept to compare after the undo: the player must still hold this very recording, not an equal
    // one decoded again.
    const auto recording = playerOf (*reopened).getSampleBuffer()->recording;
    reopened->pushUndoState();
    ASSERT_TRUE (reopened->undo());
    EXPECT_EQ (playerOf (*reopened).getSampleBuffer()->recording, recording) << "undo decodes nothing";
}

// Puts the sample into the modifier of engine 0 in layer 0 instead of the layer's source, then
// checks its panel, its saving and its start by a note.
TEST (SampleControlPanel, anEnginesSampleIsStartedByNotesAndSavedWithIt)
{
    PlayingProcessor processor (Edition::instrument), reopened (Edition::instrument);
    DesignSystem theme;
    processor->setLayerSource (0, { SourceType::sample });
    processor.setEngines (0, { "test_modifier_engine" });
    ASSERT_TRUE (processor->setEngineModifierSource (0, 0, ModifierType::sample));

    const auto panel = createSourcePanel (*processor, theme, { 0, 0 });
    PictureSheet ("sampler_modifier").add (*panel, panel->getWidth(), panel->getHeight());
    EXPECT_EQ (panel->getWidth(), 326);
    dynamic_cast<FileDropTarget&> (*panel).filesDropped ({ AudioFileOnDisk ("a.wav", plucks (0.5), 48000.0).file.getFullPathName() }, 0, 0);

    ASSERT_TRUE (reopened->restoreStateTree (processor->buildStateTree()));
    // Solo lets the modifier's sample itself be heard. Before a note comes it has to be exactly
    // silent.
    dynamic_cast<SamplePlayer&> (*reopened->getPatch().findSlot (0, 0)->modifier.sample).setSoloed (true);
    EXPECT_EQ (signals::peak (reopened.play()), 0.0f);

    // Note 72 is an octave above the 60 used for the layer, yet 440 Hz is expected and not 880:
    // the note starts this sample without transposing it.
    reopened.play (std::vector<float> (512), juce::MidiBuffer (juce::MidiMessage::noteOn (1, 72, 1.0f)));
    const auto output = reopened.play (std::vector<float> (4096));
    // The added 1.0 demands a real level, since next to nothing in both bands could also satisfy
    // the ratio.
    EXPECT_GT (signals::magnitudeAt (output, 440.0, 48000.0), 10.0 * signals::magnitudeAt (output, 880.0, 48000.0) + 1.0);
}

// Three ways of loading treat the edited values differently. A new file resets start and offset
// and takes the tempo 100 from its name; a failed one changes nothing; a reload resets start and
// tempo but keeps the offset.
TEST (SampleControlPanel, aLoadResetsWhatBelongedToTheOldSampleAndAFailureNothing)
{
    HALCYNE_REQUIRE_DISPLAY();

    Layer layer (Edition::effect);
    const auto& link = *layer.link;
    const AudioFileOnDisk good ("beat 100.wav", plucks (0.1), 48000.0);
    const auto bad = good.folder.getChildFile ("bad.m4a");
    bad.replaceWithText ("no audio");

    // Sets values that none of the loads would produce, so what was reset and what was kept can be
    // told apart.
    const auto edit = [&] {
        for (const auto parameter : { Parameter::start, Parameter::offset, Parameter::originalBpm })
            link.set (parameter, 50.0f);
    };
    const auto values = [&] {
        return std::array { link.getInt (Parameter::start),
                            link.getInt (Parameter::offset),
                            link.getInt (Parameter::originalBpm) };
    };

    edit();
    layer.drop (good.file);
    EXPECT_EQ (values(), (std::array { 0, 0, 100 }));

    edit();
    layer.drop (bad);
    EXPECT_EQ (values(), (std::array { 50, 50, 50 }));
    EXPECT_NE (juce::Component::getCurrentlyModalComponent(), nullptr) << "the user reads why";

    // The same file now has twice the length, 9600 samples instead of 4800, which shows that
    // RELOAD really reads it again.
    good.write (plucks (0.2), 48000.0);
    keyOf (*layer.panel, "RELOAD").onClick();
    EXPECT_EQ (values(), (std::array { 0, 50, 100 }));
    EXPECT_EQ (link.player.getSampleBuffer()->getNumSamples(), 9600);

    // The disk still holds the longer file, so the 4800 samples can't come from there: undo has to
    // bring back the old audio itself.
    ASSERT_TRUE (layer.processor->undo());
    EXPECT_EQ (playerOf (*layer.processor).getSampleBuffer()->getNumSamples(), 4800);
}

TEST (SampleControlPanel, theStretchKeyAndTheTempoFieldWriteTheirParameters)
{
    Layer layer (Edition::instrument);
    // Found once by its first text and then kept, because every click changes the text.
    auto& key = keyOf (*layer.panel, "PITCH");

    // Clicks run through the modes 1, 2, 3, 0 and back to 1. stretchOn is 0 in OFF and 1 in the
    // others.
    for (const auto& [text, mode, isOn] : { std::tuple { "BPM", 2, 1 }, { "BOTH", 3, 1 }, { "OFF", 0, 0 }, { "PITCH", 1, 1 } })
    {
        key.onClick();
        EXPECT_EQ (key.getButtonText(), text);
        EXPECT_EQ (std::pair (layer.link->getInt (Parameter::stretchMode), layer.link->getInt (Parameter::stretchOn)),
                   std::pair (mode, isOn));
    }

    auto& field = *childrenOf<juce::TextEditor> (*layer.panel).front();
    layer.link->set (Parameter::originalBpm, 97.3f);

    // The field shows whole numbers, so leaving it with the displayed 97 must not round 97.3 away.
    // 14, 241 and an empty text are refused; 240 is still accepted.
    for (const auto& [typed, bpm] : { std::pair { "97", 97.3f }, { "14", 97.3f }, { "", 97.3f }, { "240", 240.0f }, { "241", 240.0f } })
    {
        field.setText (typed, false);
        // setText sends no message here, so the value is committed by the focus handler alone.
        // After a refusal the field shows the old tempo again.
        field.onFocusLost();
        EXPECT_NEAR (layer.link->get (Parameter::originalBpm), bpm, 0.001f) << typed;
        EXPECT_EQ (field.getText().getIntValue(), (int) bpm);
    }
}

TEST (SampleWaveformPanel, markersSnapToTheStretchedGridInOneGesture)
{
    Layer layer (Edition::effect);
    const auto& link = *layer.link;
    // Half a bar at 240 BPM is two beats of 0.25 s, which are eight sixteenths of 12.5 percent
    // each. The view's 808 pixels leave 800 for the sample, beginning at 4.
    layer.drop (AudioFileOnDisk ("half a bar 240.wav", plucks (0.5), 48000.0).file);
    layer.processor.play();

    const auto view = createSourceVisualiser (*layer.processor, layer.theme, { 0 });
    view->setSize (808, 200); // a sixteenth is 100 pixels wide
    // Takes positions in pixels of the sample. The 4 is the margin and the 20 the place where the
    // mouse starts. Two drags per press show whether several changes stay in one gesture.
    const auto dragAlong = [&] (float from, float to, int keys = 0) {
        Mouse mouse (*view);
        mouse.move (from + 4.0f - 20.0f, 0.0f);
        mouse.press();
        mouse.drag ((to - from) / 2.0f, 0.0f, keys);
        mouse.drag ((to - from) / 2.0f, 0.0f, keys);
        mouse.release();
        layer.processor.play();
    };

    {
        const HostRecord host (link.getHostParameter (Parameter::start));
        // The first half ends at 145 and snaps to 100, or 0.125; the second ends at 290 and snaps
        // to 300, or 0.375. The brackets in the record are the start and end of the gesture.
        dragAlong (0.0f, 290.0f);
        EXPECT_EQ (host.text, "[0.1250.375]");
    }

    // The end can't pass the start at 37.5 percent and stops 0.1 above it.
    dragAlong (800.0f, 0.0f);
    EXPECT_NEAR (link.get (Parameter::end), 37.6f, 0.001f);

    link.set (Parameter::mode, 1.0f);
    layer.processor.play();
    // The command key turns snapping off: 160 of 800 pixels are 20 percent, where the grid would
    // have given 25.
    dragAlong (800.0f, 160.0f, juce::ModifierKeys::commandModifier);
    EXPECT_NEAR (link.get (Parameter::loopEnd), 20.0f, 0.001f);
    // Pixel 80 lies between the loop's ends, so both move together. The loop keeps its 20 percent
    // and stops at the end of the sample.
    dragAlong (80.0f, 900.0f);
    EXPECT_NEAR (link.get (Parameter::loopStart), 80.0f, 0.001f);
    EXPECT_NEAR (link.get (Parameter::loopEnd), 100.0f, 0.001f);
}

TEST (KeyZonePopupComponent, onlyTheUserPushesTheOtherEnd)
{
    Layer layer (Edition::instrument);
    const auto& link = *layer.link;
    KeyZonePopupComponent popup (link.tree, link.bindings, layer.theme, "key_", &link.player);
    const auto zone = [&] { return std::pair (link.getInt (Parameter::keyLow), link.getInt (Parameter::keyHigh)); };
    // The drag notification makes the change look like one by the user's hand. Row 0 is the low
    // key, row 1 the high one.
    const auto move = [&] (size_t row, int note) {
        auto& slider = *childrenOf<juce::Slider> (popup)[row];
        const juce::Slider::ScopedDragNotification hand (slider);
        slider.setValue (note, juce::sendNotificationSync);
    };

    // Written from outside, the ends may cross and stay crossed at 50 and 40; the popup must not
    // correct them.
    link.set (Parameter::keyHigh, 40.0f);
    link.set (Parameter::keyLow, 50.0f);
    EXPECT_EQ (zone(), std::pair (50, 40));
    // Moved by hand, an end pushes the other to keep one note between them: low 60 makes high 61,
    // high 30 makes low 29. Low 127 has no room above, so it becomes 126.
    move (0, 60);
    EXPECT_EQ (zone(), std::pair (60, 61));
    move (1, 30);
    EXPECT_EQ (zone(), std::pair (29, 30));
    move (0, 127);
    EXPECT_EQ (zone(), std::pair (126, 127));

    keyOf (popup, "M").onClick();

    // Each played note becomes the low key while the high one stays at 127. The second note shows
    // that the first didn't end the learning.
    for (const int note : { 36, 48 })
    {
        link.player.noteOn (note, 1.0f, 1, 0);
        runMessagesFor (80);
        EXPECT_EQ (zone(), std::pair (note, 127)) << "it stays armed";
    }
}

TEST (SampleControlPanel, inTheEditor)
{
    HALCYNE_REQUIRE_DISPLAY();

    for (const auto edition : { Edition::instrument, Edition::effect })
    {
        PictureSheet sheet (edition == Edition::instrument ? "sampler_instrument" : "sampler_effect");
        OpenEditor open (edition);
        open.processor.setLayerSource (0, { SourceType::sample });
        runMessagesFor (100);

        auto* panel = open.find<SampleControlPanel>();
        ASSERT_NE (panel, nullptr);
        panel->filesDropped ({ AudioFileOnDisk ("Bass A#1 minor 96.wav", plucks (1.25), 48000.0).file.getFullPathName() }, 0, 0);
        open.click ("ONE SHOT");
        Mouse (*panel, *panel->findParentComponentOfClass<EngineStripContainer>()).press();

        {
            // The player is driven from the message thread here, so the lock keeps the audio
            // callback out meanwhile.
            const juce::ScopedLock noAudio (open.processor.getCallbackLock());
            playerOf (open.processor).noteOn (46, 1.0f, 1, 0);
            playerOf (open.processor).transportStarted();
        }

        runMessagesFor (100);
        EXPECT_NE (open.find<SampleWaveformPanel>(), nullptr);
        sheet.add (open.editor->createComponentSnapshot (open.editor->getLocalBounds()));

        // The key zone popup below is tried in the instrument alone.
        if (edition == Edition::effect)
            continue;

        auto& opener = *open.find<SynthKeyIconButton>();
        opener.onClick();
        auto* popup = open.find<KeyZonePopupComponent>();
        ASSERT_NE (popup, nullptr);
        EXPECT_TRUE (open.editor->getLocalBounds().contains (popup->getBounds()));
        Mouse (opener, *popup).press();
        open.click ("Loud Low");
        sheet.add (open.editor->createComponentSnapshot (open.editor->getLocalBounds()));

        // A press on the editor outside the popup closes it; messages run before it is looked for.
        Mouse (*open.editor, *popup).press();
        runMessagesFor (10);
        EXPECT_EQ (open.find<KeyZonePopupComponent>(), nullptr);
    }
}
