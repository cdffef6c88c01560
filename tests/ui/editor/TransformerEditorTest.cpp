// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/OpenEditor.h"

#include "plugin/GlobalSettings.h"
#include "plugin/panels/PanelFiles.h"
#include "tests/support/AudioFileOnDisk.h"
#include "tests/support/Display.h"
#include "tests/support/Pictures.h"
#include "tests/support/TestEngine.h"
#include "tests/support/TestSignals.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Opens the whole editor around a processor with audio running, and checks its sizes, layout,
// keyboard use, dialogs and pictures. OpenEditor holds the processor apart from the editor, so a
// test can close the editor, change the processor and open another to see what carries over.
// Changes to the patch reach the editor through the message loop, which is why tests run messages
// or wait with comesTrue() before they look. Tests with this fixture run once for each edition,
// and those that put windows on the desktop ask for a display first.
class TransformerEditorTest : public testing::TestWithParam<Edition>
{
protected:
    bool isInstrument() const { return GetParam() == Edition::instrument; }
    // Goes into the names of the picture sheets, which keeps those of the two editions apart.
    juce::String name() const { return identityOf (GetParam()).modeWord; }
};

INSTANTIATE_TEST_SUITE_P (Editions, TransformerEditorTest, testing::Values (Edition::instrument, Edition::effect));
} // namespace

TEST_P (TransformerEditorTest, opensInTheLastSizeWithinItsLimits)
{
    const int minimumWidth = isInstrument() ? 1000 : 718;
    // A saved width of 0 stands for no saved size: its height of 800 is ignored and the size from
    // the global settings is used. The others are kept, raised to the minimum or lowered to the
    // maximum.
    const struct
    {
        juce::Point<int> saved, opened;
    } cases[] { { { 0, 800 }, { isInstrument() ? 1300 : 900, 964 } },
                { { 1200, 700 }, { 1200, 700 } },
                { { 10, 10 }, { minimumWidth, 500 } },
                { { 5000, 5000 }, { 3840, 4096 } } };

    OpenEditor open (GetParam());

    // The modulation panel must make no difference to the size, so each case runs with and without
    // it.
    for (const bool hasModPanel : { false, true })
        for (const auto& [saved, opened] : cases)
        {
            open.close();
            GlobalSettings::instance (GetParam()).setModPanel (hasModPanel);
            // Set again for each case, so that the first one doesn't depend on a size left by an
            // earlier window.
            GlobalSettings::instance (GetParam()).setWindowSize (cases[0].opened);
            // Written between closing and opening, as the new editor takes its size from here.
            open.processor.getEditorView().width = saved.x;
            open.processor.getEditorView().height = saved.y;
            open.open();
            EXPECT_EQ (juce::Point (open.editor->getWidth(), open.editor->getHeight()), opened);
        }
}

TEST_P (TransformerEditorTest, staysUsableInTheSmallestWindow)
{
    OpenEditor open (GetParam());
    // Far too small on purpose; the constrainer turns it into the smallest size allowed.
    open.editor->setBoundsConstrained ({ 1, 1 });
    EXPECT_GE (open.find<VScrollViewport>()->getHeight(), 90);
    const auto& header = *open.find<EditorHeader>();

    // Compares each child with each other one, hidden ones included, and skips the child itself.
    for (auto* a : header.getChildren())
        for (auto* b : header.getChildren())
            EXPECT_TRUE (a == b || ! a->getBounds().intersects (b->getBounds())) << a->getName() << " and " << b->getName();
}

TEST_P (TransformerEditorTest, showsAKnobsValueInEveryWindow)
{
    OpenEditor open (GetParam());
    auto& header = *open.find<EditorHeader>();
    const auto takePicture = [&] { return header.createComponentSnapshot (header.getLocalBounds(), true, 1.0f); };

    // Where the keys leave no gap it covers the preset's name, whose own pixels then go.
    const auto countNewBrightPixels = [&] (const juce::Image& before) {
        const auto picture = takePicture();
        int count = 0;

        // Counts pixels that rise above a brightness of 0.6 from at or below it. Those that go
        // dark are not subtracted, so covering the preset's name doesn't hide the new text.
        for (int x = 0; x < picture.getWidth(); ++x)
            for (int y = 0; y < picture.getHeight(); ++y)
                count += picture.getPixelAt (x, y).getBrightness() > 0.6f && before.getPixelAt (x, y).getBrightness() <= 0.6f ? 1 : 0;

        return count;
    };

    // A width of 1 gives the narrowest window that the edition allows.
    for (const int width : { 1, 900, 1300 })
    {
        open.editor->setBoundsConstrained ({ width, 900 });
        // Clears the readout of the last round, so that the two pictures differ by the new text.
        // Both are taken at the same size, as they are compared pixel by pixel.
        header.showReadout ({});
        const auto without = takePicture();
        header.showReadout ("CUTOFF  1.25 kHz");
        EXPECT_GT (countNewBrightPixels (without), 50) << width;
    }
}

TEST_P (TransformerEditorTest, givesItsHeightToWhatIsShown)
{
    OpenEditor open (GetParam());
    const auto& header = *open.find<EditorHeader>();
    EXPECT_EQ (header.getY(), 320);

    // A click flips a key, so those that are off are left alone, and a key that isn't found is
    // skipped.
    for (const char* toggle : { "IN", "OUT", "XFM" })
        if (const auto* key = open.findKey (toggle); key != nullptr && key->getToggleState())
            open.click (toggle);

    // With the panels gone the header moves up from 320 to 28, which leaves 292 more pixels to
    // what lies below.
    EXPECT_EQ (header.getY(), 28);

    auto& visualiser = *open.find<VisualiserArea>();
    visualiser.toggleFullscreen();
    EXPECT_EQ (visualiser.getBounds(), open.editor->getLocalBounds());
    EXPECT_FALSE (header.isVisible());

    open.close();
    open.open();
    // Full screen outlasts the editor. The references from above belong to the closed one, so
    // everything is looked up anew from here on.
    EXPECT_EQ (open.find<EditorHeader>(), nullptr) << "another editor goes on where this one ended";
    open.find<VisualiserArea>()->toggleFullscreen();
    open.click ("XFM");
    // XFM alone brings the header back to where it was at the start.
    EXPECT_EQ (open.find<EditorHeader>()->getY(), 320);
}

TEST_P (TransformerEditorTest, showsAndSetsTheBypass)
{
    OpenEditor open (GetParam());
    // Gives the audio time to play, so that the meter has something to show.
    runMessagesFor (200);
    // Belongs to the processor, so the reference stays good while the editor closes and opens.
    const auto& layerPeak = open.processor.getMeters().layerInputPeaks[0];
    // A level is demanded of the effect edition alone.
    EXPECT_TRUE (isInstrument() || layerPeak.load() > 0.0f);
    open.processor.setBypassed (true);
    // The new editor has to read the bypass from the processor, as it wasn't there when it was
    // set.
    open.close();
    open.open();
    EXPECT_TRUE (open.findKey ("BYPASS")->getToggleState());

    runMessagesFor (800);
    EXPECT_EQ (layerPeak.load(), 0.0f) << "a layer that isn't rendered has no level";
    open.click ("BYPASS");
    EXPECT_FALSE (open.processor.isBypassed());
}

TEST_P (TransformerEditorTest, followsThePatchAndLetsGoOfWhatHasLeftIt)
{
    OpenEditor open (GetParam());
    auto& processor = open.processor;
    processor.addEngine (0, "test_engine");
    // Clears the mark that adding the engine left, so a dirty patch further down could only come
    // from showing it.
    processor.markClean();
    runMessagesFor (100);

    const auto countRows = [&] { return open.find<LayerContentComponent>()->getRows()[0]->getStrip().getEntries().size(); };
    const auto numEngines = (size_t) processor.getNumEngines (0);
    // The editor follows the patch through messages, so the number of entries is awaited.
    EXPECT_TRUE (comesTrue ([&] { return countRows() == numEngines; }));
    EXPECT_FALSE (processor.isDirty()) << "showing a patch doesn't change it";

    const int numAlive = TestEngine::numAlive;
    // With n engines, the new one goes in at n and the one at n - 1, which the editor shows, is
    // taken out. The number is n again, so comparing numbers alone would miss the change.
    processor.addEngine (0, "test_engine");
    processor.removeEngine (0, (int) numEngines - 1);
    // One more than before: the new engine lives in the patch, and the removed one is kept by the
    // editor until it catches up.
    EXPECT_EQ (TestEngine::numAlive, numAlive + 1) << "the editor still shows it";
    EXPECT_TRUE (comesTrue ([&] { return TestEngine::numAlive == numAlive; }));
}

//==============================================================================
TEST_P (TransformerEditorTest, drawsItselfAtAllSizes)
{
    OpenEditor open (GetParam());
    // Makes layer 1, to which two of the engines below are added.
    open.processor.addLayer();

    for (const auto& [layer, engine] :
         { std::pair { 0, "lpf" }, { 0, "phaser" }, { 0, "chorus" }, { 1, "parametriceq" }, { 1, "flanger" } })
        open.processor.addEngine (layer, engine);

    runMessagesFor (100);

    // The first and last sizes lie outside the limits, so the constrainer turns them into the
    // smallest and the largest window.
    for (const auto& [size, dimensions] :
         { std::pair { "smallest", juce::Point (1, 1) }, { "default", juce::Point (1300, 964) }, { "largest", juce::Point (9999, 9999) } })
    {
        PictureSheet sheet ("editor_" + name() + "_" + size);
        open.editor->setBoundsConstrained ({ dimensions.x, dimensions.y });

        // Waits after setting the level, so that the meters have followed it when the picture is
        // taken.
        const auto draw = [&] (float level) {
            open.audio.setLevel (level);
            runMessagesFor (400);
            sheet.add (*open.editor, open.editor->getWidth(), open.editor->getHeight());
        };

        draw (0.5f);

        if (open.editor->getWidth() < 2000) // large pictures take long to save
            draw (0.0f);
    }
}

TEST_P (TransformerEditorTest, drawsWhatLiesOverIt)
{
    HALCYNE_REQUIRE_DISPLAY()

    OpenEditor open (GetParam());
    PictureSheet sheet ("editor_" + name() + "_overlays");
    open.editor->addToDesktop (juce::ComponentPeer::windowHasTitleBar);
    open.editor->setVisible (true);
    open.editor->toFront (true); // else menus close at once
    runMessagesFor (300);

    /** The editor with all windows that are open, each in its place. */
    const auto photograph = [&] {
        // Menus and dialogs need some messages before they are there to be drawn.
        runMessagesFor (300);
        auto picture = open.editor->createComponentSnapshot (open.editor->getLocalBounds(), false);
        juce::Graphics g (picture);

        // The other windows aren't children of the editor, so each is drawn at its distance from
        // the editor on the screen: one at x = 340 over an editor at 100 goes to 240.
        for (int i = 0; i < juce::Desktop::getInstance().getNumComponents(); ++i)
            if (auto* window = juce::Desktop::getInstance().getComponent (i); window != open.editor.get() && window->isVisible())
                g.drawImageAt (window->createComponentSnapshot (window->getLocalBounds(), false),
                               window->getScreenX() - open.editor->getScreenX(),
                               window->getScreenY() - open.editor->getScreenY());

        sheet.add (picture);
    };

    open.click ("+");
    photograph();
    // Closes the menu, which would otherwise be in the next picture as well.
    juce::PopupMenu::dismissAllActiveMenus();

    open.find<CogButton>()->triggerClick();
    photograph();
    open.click ("SAVE");

    // Without unsaved changes INIT would ask nothing, and there would be no question to
    // photograph.
    open.processor.markDirty();
    open.click ("INIT");
    photograph();
    open.click ("CANCEL");

    open.click ("SAVE");
    photograph();
    open.click ("CANCEL");

    // The key is found by its text, which would read "Init *" with unsaved changes.
    open.processor.markClean();
    open.click ("Init");
    photograph();
}

TEST_P (TransformerEditorTest, leavesTheKeyboardToTheHost)
{
    OpenEditor open (GetParam());
    open.processor.addEngine (0, "phaser");
    runMessagesFor (100);

    // Looks for a component that would accept the keyboard while the editor is merely open; there
    // should be none.
    const auto* taker = open.find<juce::Component> ([] (juce::Component& c) { return c.getWantsKeyboardFocus(); });
    // GoogleTest evaluates the message on failure alone, so the null pointer of a passing test is
    // never followed.
    EXPECT_EQ (taker, nullptr) << typeid (*taker).name() << " " << taker->getName();
}

TEST (TransformerEditor, givesAFieldTheKeyboardOnlyFromAClickOnItToTheNextClick)
{
    HALCYNE_REQUIRE_DISPLAY()

    OpenEditor open (Edition::effect);
    // With a sample as its source the layer offers the text field that this test is about.
    open.processor.setLayerSourceWithDefaults (0, { .type = SourceType::sample });
    open.editor->addToDesktop (0);
    open.editor->setVisible (true);

    const auto findField = [&] { return open.find<juce::TextEditor>(); };

    // Waits up to 10 seconds for two things: the field has to be built and the window has to get
    // the keyboard, which is asked for again in each round.
    for (int i = 0; i < 200 && ! (findField() != nullptr && open.editor->hasKeyboardFocus (true)); ++i)
    {
        runMessagesFor (50);
        open.editor->grabKeyboardFocus();
    }

    auto* field = findField();
    ASSERT_NE (field, nullptr);

    const auto clickGivesFieldTheKeyboard = [&] (juce::Component& target) {
        // The event goes to the editor's window, so the middle of the target is converted to the
        // editor's coordinates.
        const auto place = open.editor->getLocalPoint (&target, target.getLocalBounds().getCentre()).toFloat();

        // First the press, then the release with no button down.
        for (const int buttons : { (int) juce::ModifierKeys::leftButtonModifier, 0 })
            open.editor->getPeer()->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse, place, buttons, 0.0f, 0.0f, 0);

        return field->hasKeyboardFocus (true);
    };

    auto& key = *open.findKey ("HP");
    // The same key is clicked before and after the field: it must neither hand the keyboard to the
    // field nor leave it there.
    EXPECT_FALSE (clickGivesFieldTheKeyboard (key));
    EXPECT_TRUE (clickGivesFieldTheKeyboard (*field));
    EXPECT_FALSE (clickGivesFieldTheKeyboard (key));

    // A click brings the keyboard from the host or from another instance, and the window hears of it later.
    juce::Component otherWindow;
    otherWindow.setWantsKeyboardFocus (true);
    otherWindow.setBounds (0, 0, 50, 50);
    otherWindow.addToDesktop (0);
    otherWindow.setVisible (true);
    // Another window of this process really takes the keyboard, whereas the host's case below
    // merely reports a loss to the editor.
    const auto otherTakesKeyboard = [&] {
        otherWindow.grabKeyboardFocus();
        return otherWindow.hasKeyboardFocus (false);
    };

    open.editor->grabKeyboardFocus();
    runMessagesFor (100);

    // Four cases: the keyboard is with the host or the other window, and the click goes to the
    // field or the key.
    for (const bool hostHasIt : { true, false })
        for (juce::Component* target : std::initializer_list<juce::Component*> { field, &key })
        {
            if (hostHasIt)
                open.editor->getPeer()->handleFocusLoss();
            else
                ASSERT_TRUE (comesTrue (otherTakesKeyboard));

            runMessagesFor (20);
            // The result is ignored here, because the window learns only on the next line that it
            // has the keyboard.
            clickGivesFieldTheKeyboard (*target);
            open.editor->getPeer()->handleFocusGain();
            runMessagesFor (20);
            // The field had the keyboard in some earlier rounds, and the window's gain must not
            // give it back when the key was clicked.
            EXPECT_EQ (field->hasKeyboardFocus (true), target == field) << hostHasIt;
        }
}

TEST (TransformerEditor, countsAFileThatAnEngineLoadsAsAChangeThatCanBeUndone)
{
    OpenEditor open (Edition::effect);
    open.processor.addEngine (0, "convolve");
    runMessagesFor (100);
    // From here on, an unsaved change can come from the dropped file alone.
    open.processor.markClean();

    const AudioFileOnDisk room ("Room.wav", signals::noise (2000), 48000.0);
    auto* panel = open.find<FileDropTarget>();
    ASSERT_NE (panel, nullptr);
    // Calls the drop handler directly with the file's path, as no real drag takes place.
    panel->filesDropped ({ room.file.getFullPathName() }, 0, 0);
    EXPECT_TRUE (open.processor.isDirty());
    EXPECT_TRUE (open.processor.canUndo());
}

TEST (TransformerEditor, showsTheSourceWhenTheLastEngineGoes)
{
    OpenEditor open (Edition::instrument);
    open.processor.addEngine (0, "phaser");
    auto& layers = *open.find<LayerContentComponent>();
    // Rebuilds at once instead of waiting for messages, so that the new engine can be given the
    // focus.
    layers.rebuildLayerStrips();
    layers.setFocus (0, { .engine = 0 });
    layers.onFocusChanged();

    open.processor.removeEngine (0, 0);
    layers.rebuildLayerStrips();
    // The focus was on engine 0, which has gone, so rebuilding must move it to the source.
    EXPECT_TRUE (layers.getFocus().source);
}

TEST (TransformerEditor, opensItsDialogsAtTheHostsScaleOverItsMiddle)
{
    HALCYNE_REQUIRE_DISPLAY()

    OpenEditor open (Edition::effect);
    open.editor->addToDesktop (0);
    open.editor->setVisible (true);
    // Stands in for a host that shows its plug-ins at twice the size.
    open.editor->getPeer()->setCustomPlatformScaleFactor (2.0);
    open.editor->setSize (800, 600);
    runMessagesFor (200);
    open.find<CogButton>()->onClick();

    // The dialog has to be modal as soon as the click returns, since the pointer is used at once.
    const auto& dialog = *juce::Component::getCurrentlyModalComponent();
    const auto findMiddle = [] (const juce::Component& window) { return window.localPointToGlobal (window.getLocalBounds().getCentre()); };
    // Screen bounds include the scale and the component's own width does not, so a dialog at the
    // host's scale is twice as wide on the screen.
    EXPECT_EQ (dialog.getScreenBounds().getWidth(), 2 * dialog.getWidth());
    // Two pixels of room for rounding when the middles are halved and scaled.
    EXPECT_LE (findMiddle (dialog).getDistanceFrom (findMiddle (*open.editor)), 2);
}
