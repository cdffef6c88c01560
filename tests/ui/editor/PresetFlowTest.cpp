// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/state/PresetFixture.h"
#include "tests/support/Display.h"
#include "tests/support/OpenEditor.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Works the preset keys and the browser of an open editor, and checks the name in the header, the
// questions that are asked and the files that result. Saving writes real files into the preset
// manager's user folder, which the destructor empties of presets while the processor still exists.
// Within a test the order of steps matters, since each one starts from the current preset and the
// unsaved changes that the last one left. Where the editor or the window system may answer later,
// the tests wait with comesTrue().
struct PresetFlowTest : testing::Test
{
    ~PresetFlowTest() override
    {
        for (const auto& file : findPresetFiles (open.processor.getPresetManager().getUserFolder()))
            file.deleteFile();
    }

    /** Fills in the browser's form and sends it off. */
    void save (const juce::String& name)
    {
        // Opens the form, whose own key is SAVE PRESET; the text field can be found once the form
        // is there.
        open.click ("SAVE");
        open.find<juce::TextEditor>()->setText (name);
        open.click ("SAVE PRESET");
    }

    // The text carries " *" after the name while there are unsaved changes, so a comparison checks
    // both.
    juce::String getShownName() const { return open.find<EditorHeader>()->presetNameButton.getButtonText(); }
    juce::File fileOf (const juce::String& name) { return open.processor.getPresetManager().getFileForName (name); }
    bool browserIsOpen() const { return open.find<PresetBrowserComponent>() != nullptr; }

    OpenEditor open { Edition::effect };
};
} // namespace

TEST_F (PresetFlowTest, savesAndStepsAndAsksBeforeWorkIsLost)
{
    HALCYNE_REQUIRE_DISPLAY()

    auto& processor = open.processor;
    save ("First");
    EXPECT_EQ (getShownName(), "First");
    EXPECT_FALSE (browserIsOpen());

    processor.addEngine (0, "phaser");
    EXPECT_EQ (getShownName(), "First *");
    save ("Second");
    // The tooltip names the preset that a click would load. Second is the last in the list, so the
    // next one wraps round to First.
    EXPECT_EQ (open.findKey (">")->getTooltip(), "First") << "after the last comes the first";

    processor.addEngine (0, "chorus");
    open.click ("<");
    open.click ("CANCEL");
    // One engine at the start, then the phaser and the chorus make three. CANCEL must leave them
    // as they are.
    EXPECT_EQ (processor.getNumEngines (0), 3);

    open.click ("<");
    open.click ("DISCARD AND CONTINUE");
    EXPECT_EQ (getShownName(), "First");
    // First was saved before the phaser was added, so loading it brings back the single engine.
    EXPECT_EQ (processor.getNumEngines (0), 1);

    // First has no unsaved changes here, so no question comes and no answer is clicked.
    open.click ("INIT");
    EXPECT_EQ (getShownName(), "Init");
    EXPECT_TRUE (processor.canUndo());

    open.click ("Init");
    open.find<PresetBrowserComponent>()->onCurrentPresetDeleted();
    // With its preset deleted, the patch exists nowhere but in the editor and counts as unsaved.
    EXPECT_EQ (getShownName(), "Init *");
    open.find<PresetBrowserComponent>()->onPresetChosen (0);
    open.click ("DISCARD AND CONTINUE");
    EXPECT_EQ (getShownName(), "First");

    fileOf ("First").deleteFile(); // as another instance may
    open.click (">");
    // That there is a CANCEL to click shows that the missing file made the patch count as unsaved,
    // though nobody edited it.
    open.click ("CANCEL");
    EXPECT_EQ (getShownName(), "First *");
}

TEST_F (PresetFlowTest, showsTheNameOfAPresetThatTheHostRestores)
{
    HALCYNE_REQUIRE_DISPLAY()

    save ("First");
    juce::MemoryBlock state;
    // Taken while First is current; saving Second then gives the header another name to change
    // back from.
    open.processor.getStateInformation (state);
    save ("Second");
    open.processor.setStateInformation (state.getData(), (int) state.getSize());
    EXPECT_TRUE (comesTrue ([this] { return getShownName() == "First"; })) << getShownName();
}

TEST_F (PresetFlowTest, overwritesOnlyAfterAQuestionAndTellsOfFailures)
{
    HALCYNE_REQUIRE_DISPLAY()

    const auto file = fileOf ("Taken");
    // No preset can be loaded from this, yet the name is taken, so saving must still ask.
    file.replaceWithText ("not a preset of this edition");
    save ("Taken");
    open.click ("CANCEL");
    EXPECT_EQ (file.loadFileAsString(), "not a preset of this edition");
    EXPECT_TRUE (browserIsOpen()) << "the form keeps what was typed";

    // Sends the same form again without typing, which works because CANCEL left it open and filled
    // in.
    open.click ("SAVE PRESET");
    open.click ("OVERWRITE");
    EXPECT_FALSE (browserIsOpen());
    EXPECT_EQ (getShownName(), "Taken");

    // Unsaved changes to begin with, so a failed save that cleared the mark would show.
    open.processor.markDirty();
    // Creates a folder at the very path where the preset would go, with a file in it, so the save
    // has to fail.
    fileOf ("Folder").getChildFile ("in the way").create();
    save ("Folder");
    open.click ("OK");
    // The failed save changes neither the name nor the mark.
    EXPECT_EQ (getShownName(), "Taken *");
}

TEST_F (PresetFlowTest, givesTheBrowserTheKeyboardThatTheWindowGetsBackLater)
{
    HALCYNE_REQUIRE_DISPLAY()

    open.editor->addToDesktop (0);
    open.editor->setVisible (true);
    auto& window = *open.editor->getPeer();
    // Asks again on each try, as the window system may grant the keyboard late.
    const auto takesKeyboard = [&] {
        open.editor->grabKeyboardFocus();
        return open.editor->hasKeyboardFocus (false);
    };

    for (const bool saves : { true, false })
    {
        // A host may take it with the click that opens the browser, and give it back.
        ASSERT_TRUE (comesTrue (takesKeyboard));
        // The loss comes before the click and the gain after it, so the browser opens while the
        // window has no keyboard and must receive it afterwards.
        window.handleFocusLoss();
        open.click (saves ? "SAVE" : getShownName());
        window.handleFocusGain();
        EXPECT_TRUE (comesTrue ([&] { return open.find<PresetBrowserComponent>()->hasKeyboardFocus (true); }));
        // SAVE puts the keyboard into the name field; the name's key opens the browser with the
        // keyboard elsewhere in it.
        EXPECT_EQ (open.find<juce::TextEditor>()->hasKeyboardFocus (false), saves);

        // Goes through the window to whatever has the keyboard, so it closes the browser only if
        // the keyboard really got there.
        window.handleKeyPress (juce::KeyPress (juce::KeyPress::escapeKey));
        EXPECT_TRUE (comesTrue ([&] { return ! browserIsOpen(); }));
    }
}

TEST_F (PresetFlowTest, stepsPastPresetsThatDoNotLoad)
{
    HALCYNE_REQUIRE_DISPLAY()

    auto& presets = open.processor.getPresetManager();

    for (const juce::String name : { "Cut", "Gone", "Pad", "pad", "Tide" })
        PresetFixture::write (presets.getUserFolder(), name + ".hcpreset", {}, "{}");

    // The list has to be read before two of its files are spoilt, or they might not be in it to be
    // stepped past.
    presets.refreshPresetList();
    fileOf ("Cut").replaceWithText ("HCPRESET");
    fileOf ("Gone").deleteFile();
    juce::StringArray heard;

    // Three steps forward skip Cut and Gone and reach both pads and Tide. The fourth wraps round
    // past the bad ones to a pad, and the step back wraps to Tide.
    for (const auto* key : { ">", ">", ">", ">", "<" })
    {
        open.click (key);
        heard.add (getShownName());
    }

    // Compared in lower case, so either of Pad and pad may come first; the next check makes sure
    // that they are two presets.
    EXPECT_EQ (heard.joinIntoString (" ").toLowerCase(), "pad pad tide pad tide");
    EXPECT_NE (heard[0], heard[1]);
}

TEST_F (PresetFlowTest, tellsOfAProjectThatWasRefusedAndFitsItsWindowToTheScreen)
{
    HALCYNE_REQUIRE_DISPLAY()

    open.close();
    // The 7 is the length of the text without its terminator. No editor is open, so the message
    // has to wait for the next one.
    open.processor.setStateInformation ("damaged", 7);
    open.processor.getEditorView().width = open.processor.getEditorView().height = 9000;
    open.open();

    const auto screen = juce::Desktop::getInstance().getDisplays().getTotalBounds (true);
    // The editor's local bounds start at 0, 0, so the screen's are moved there too and just the
    // sizes count.
    EXPECT_TRUE (screen.withZeroOrigin().contains (open.editor->getLocalBounds()));
    open.editor->setSize (900, 700);

    // Awaited, since the message may appear after the editor has opened.
    EXPECT_TRUE (comesTrue ([&] { return open.findKey ("OK") != nullptr; }));
    open.click ("OK");
}
