// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetBrowserComponent.h"

#include "state/PresetCatalogue.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/Display.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/Pictures.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Drives the preset browser through its own child components, which find looks up depth first by
// class and a condition. Each test writes its presets as files, opens a browser on them, and then
// clicks, types or presses keys. The callbacks of the browser only add to one list of events,
// which the tests read and empty. The preset manager outlives each browser, so the filter and the
// current preset carry over to the next open(). Searches and choices take effect after a delay, so
// wait() has to come before their results are checked.
template <typename ComponentType>
ComponentType* find (juce::Component& parent, const std::function<bool (const ComponentType&)>& isWanted)
{
    for (auto* child : parent.getChildren())
    {
        if (auto* candidate = dynamic_cast<ComponentType*> (child); candidate != nullptr && isWanted (*candidate))
            return candidate;

        if (auto* found = find (*child, isWanted))
            return found;
    }

    return nullptr;
}

/** An editor that notes what the browser asks for. */
class BrowserTest : public testing::Test
{
protected:
    // The name serves as attribute and as file name. The other attributes are appended as they
    // stand, so they need their own quotes.
    void add (const juce::String& name, const juce::String& attributes = {}, const juce::String& layers = {})
    {
        const auto description = "mode=\"instrument\" name=\"" + name + "\" " + attributes;
        fixture.write (fixture.folders.user, name + ".hcpreset", description, layers);
    }

    PresetBrowserComponent& open (int width = 1300, int height = 964)
    {
        // The sort mode is static and could be left over from another test, while listed() is
        // compared in the order of names.
        PresetManager::presetSortMode = PresetOrder::nameAscending;

        // Made only once. A test that needs a current preset before the browser opens makes the
        // manager itself.
        if (presets == nullptr)
            presets = std::make_unique<PresetManager> (Edition::instrument, fixture.folders);

        browser = std::make_unique<PresetBrowserComponent> (*presets, theme);
        // The browser hands over an index into all entries, not a row of the filtered list.
        browser->onPresetChosen = [this] (int entry) { events.add ("load " + presets->getEntries()[(size_t) entry].name); };
        // The reset destroys the browser and this function with it, so it comes last. After a
        // close, a test needs open() before it uses the browser again.
        browser->onClose = [this] {
            events.add ("close");
            browser.reset();
        };
        // Every field keeps its place, so an empty one shows as two bars:
        // "Bass|Utility|Brontex||SUB" has no notes.
        browser->onSave = [this] (const PresetDescription& preset) {
            const auto tags = preset.tags.joinIntoString (",");
            const juce::StringArray texts { preset.name, preset.category, preset.author, preset.notes, tags };
            events.add (texts.joinIntoString ("|"));
        };
        editor.setSize (width, height);
        editor.addAndMakeVisible (*browser);
        browser->setBounds (editor.getLocalBounds());
        return *browser;
    }

    // Calls the handler directly, without a mouse event. Only visible buttons count, as one that
    // is hidden may have the same text. A missing button ends this method but not the test.
    void click (const juce::String& text)
    {
        const auto isWanted = [&] (const auto& button) { return button.isVisible() && button.getButtonText() == text; };
        auto* button = find<juce::TextButton> (*browser, isWanted);
        ASSERT_NE (button, nullptr) << text;
        button->onClick();
    }

    // The hint must belong to a field of the open browser, as the result is not checked for null.
    juce::TextEditor& findField (const juce::String& hint)
    {
        return *find<juce::TextEditor> (*browser, [&] (const auto& field) { return field.getTextToShowWhenEmpty() == hint; });
    }

    // The tags come in the order of allPresetTags, whatever the order in which they were clicked.
    juce::String getLitTags()
    {
        juce::StringArray lit;

        for (const auto& tag : allPresetTags (Edition::instrument))
            if (find<juce::TextButton> (*browser, [&] (const auto& key) { return key.getButtonText() == tag; })->getToggleState())
                lit.add (tag);

        return lit.joinIntoString (" ");
    }

    juce::ListBox& findList()
    {
        return *find<juce::ListBox> (*browser, [] (const auto&) { return true; });
    }

    // Asks the model instead of the row components, so rows that are scrolled out of view are
    // included.
    juce::String listed()
    {
        auto& rows = *findList().getListBoxModel();
        juce::StringArray names;

        for (int row = 0; row < rows.getNumRows(); ++row)
            names.add (rows.getNameForRow (row));

        return names.joinIntoString (" ");
    }

    // Goes straight to the browser, which has to report each key as used. For a key that it must
    // pass on, tests call keyPressed themselves.
    void press (int key, int times = 1)
    {
        for (int i = 0; i < times; ++i)
            EXPECT_TRUE (browser->keyPressed (juce::KeyPress (key)));
    }

    // Empties the list too, so each check sees only what has happened since the one before.
    juce::String takeEvents()
    {
        const auto text = events.joinIntoString (", ");
        events.clear();
        return text;
    }

    /** Longer than any delay of the browser. */
    static void wait() { runFrames (13); }

    // The order of these members matters. The framework starts before any component exists and
    // ends after the last one, and the browser goes before the manager, the theme and the editor
    // that it uses.
    const juce::ScopedJuceInitialiser_GUI gui;
    const PresetFixture fixture;
    DesignSystem theme;
    juce::Component editor;
    std::unique_ptr<PresetManager> presets;
    std::unique_ptr<PresetBrowserComponent> browser;
    juce::StringArray events;
};

using PresetBrowser = BrowserTest;

TEST_F (PresetBrowser, filtersAndRemembersHow)
{
    // The word "pad" is in the tags of Arp and Bell, in Bell's author and in Choir's notes, there
    // with odd capitals. Drum has it nowhere.
    add ("Arp", "tags=\"PAD,WARM\" category=\"FX\"", "{\"source\": 5, \"engines\": [{\"type\": \"delay\"}, {\"type\": \"vcf\"}]}");
    add ("Bell", "tags=\"PAD\" author=\"Padma\"", "{\"source\": 5, \"engines\": [{\"type\": \"delay\"}]}");
    add ("Choir", "notes=\"a soft pAd\"", "{\"source\": 2}");
    add ("Drum");
    open();

    // The text is set without a notification, so the handler is called by hand, once.
    const auto search = [&] (const char* text) {
        auto& field = findField ("Search presets, notes and tags...");
        field.setText (text, false);
        field.onTextChange();
        wait();
    };

    // Drum is still listed, so two letters between spaces do not filter yet.
    search (" pa ");
    EXPECT_EQ (listed(), "Arp Bell Choir Drum");
    search ("pad");
    EXPECT_EQ (listed(), "Arp Bell Choir");
    // The source drops Choir, and both others have a delay. Each of the next three keys fits Arp
    // alone.
    click ("SYNTH");
    click ("Delay");
    EXPECT_EQ (listed(), "Arp Bell");
    click ("VCF");
    click ("WARM");
    click ("FX");
    EXPECT_EQ (listed(), "Arp");

    open();
    EXPECT_EQ (listed(), "Arp") << "the next browser starts with the same filter";
    // The text fits only Bell and the keys fit only Arp, so nothing is left until CLEAR releases
    // the engines, the tags and the category.
    search ("bell");
    EXPECT_EQ (listed(), "");
    click ("CLEAR");
    EXPECT_EQ (listed(), "Bell") << "the text and the source stay";
    EXPECT_EQ (presets->getFilter().source, PresetFilter::synthesiser);
}

TEST_F (PresetBrowser, loadsTheLatestChoiceAfterAPause)
{
    bool isOver = false;
    for (const auto* name : { "A", "B", "C", "D" })
        add (name);

    open();
    press (juce::KeyPress::upKey);
    wait();
    EXPECT_EQ (takeEvents(), "load D") << "up starts at the end";

    // The choice stops at the first row: nine steps up from D end at A, and one down gives B. If
    // it went round, this would end at D. The second wait shows that only one load follows.
    press (juce::KeyPress::upKey, 9);
    press (juce::KeyPress::downKey);
    EXPECT_EQ (takeEvents(), "");
    wait();
    wait();
    EXPECT_EQ (takeEvents(), "load B");

    // Nine steps down stop at D. The return key does not wait for the pause, but its close comes
    // through the message loop, so the browser can still be used on the next line.
    press (juce::KeyPress::downKey, 9);
    press (juce::KeyPress::returnKey);
    EXPECT_FALSE (browser->keyPressed (juce::KeyPress (juce::KeyPress::upKey, juce::ModifierKeys::shiftModifier, 0)));
    // This message queues behind those that the return key has posted, so they are handled before
    // the loop ends.
    juce::MessageManager::callAsync ([&] { isOver = true; });
    runMessagesUntil (isOver);
    EXPECT_EQ (takeEvents(), "close, load D");
}

TEST_F (PresetBrowser, answersTheMouse)
{
    // The clicks go through the window's peer, so this test needs a display. The check comes first
    // because it may return and leave the test to another process.
    bool isOver = false;
    HALCYNE_REQUIRE_DISPLAY()

    for (const auto* name : { "A", "B", "C", "D" })
        add (name);

    open().onFavouritesChanged = [this] { events.add ("mark"); };
    browser->onCurrentPresetDeleted = [this] { events.add ("lost"); };
    editor.addToDesktop (0);
    editor.setVisible (true);

    // The events carry a time of their own, 20 ms apart, so that double clicks do not depend on
    // the speed of the machine.
    auto time = juce::Time::currentTimeMillis();
    const auto click = [&] (int row, int fromRight) {
        auto& list = findList();
        // A point 10 pixels below the top of the row and the given distance from its right edge,
        // then converted to the editor, whose window receives the event.
        const auto place = list.getRowPosition (row, true).getTopRight().translated (-fromRight, 10);
        const auto position = editor.getLocalPoint (&list, place).toFloat();
        constexpr auto mouse = juce::MouseInputSource::InputSourceType::mouse;

        // Move there, press, release.
        for (const auto buttons : { 0, (int) juce::ModifierKeys::leftButtonModifier, 0 })
            editor.getPeer()->handleMouseEvent (mouse, position, buttons, 0.0f, 0.0f, time += 20);
    };
    // Distances in pixels from the right edge of a row.
    constexpr int onName = 150, onStar = 24, onDustbin = 46;

    click (1, onStar);
    EXPECT_EQ (takeEvents(), "mark");
    EXPECT_TRUE (presets->getEntries()[1].favourite);

    click (2, onName);
    wait();
    EXPECT_EQ (takeEvents(), "load C");

    // D has to be the current preset, or its deletion would not be reported as "lost".
    presets->selectPresetByName ("D");
    click (3, onDustbin);
    wait();
    EXPECT_EQ (takeEvents(), "");
    ASSERT_EQ (juce::ModalComponentManager::getInstance()->getNumModalComponents(), 1) << "it asks first";
    // Answers the question with 1, the result that confirms.
    juce::ModalComponentManager::getInstance()->getModalComponent (0)->exitModalState (1);

    // The answer is delivered through the message loop, so the checks have to run from there as
    // well.
    juce::MessageManager::callAsync (
        [&] {
            EXPECT_EQ (takeEvents(), "lost");
            EXPECT_EQ (listed(), "A B C");
            EXPECT_FALSE (fixture.folders.user.getChildFile ("D.hcpreset").exists());
            // The gap keeps the earlier clicks apart from the next two. Those are 60 ms apart and
            // count as a double click, which loads and closes.
            time += 1000;
            click (0, onName);
            click (0, onName);
            juce::MessageManager::callAsync ([&] { isOver = true; });
        });
    runMessagesUntil (isOver);
    EXPECT_EQ (takeEvents(), "close, load A");
}

TEST_F (PresetBrowser, savesWhatTheFormSays)
{
    add ("Bass", "category=\"melodic\" notes=\"Low\" author=\"Mira\" tags=\"SUB\"");
    open().rememberedAuthor = "Noor";
    // This choice is still waiting for its pause when the form opens. The form drops it, as the
    // empty list of events below shows.
    press (juce::KeyPress::downKey);
    browser->setSaveMode();
    // In the form these keys belong to the text fields, so the browser must not use them.
    EXPECT_FALSE (browser->keyPressed (juce::KeyPress (juce::KeyPress::returnKey)));
    EXPECT_FALSE (browser->keyPressed (juce::KeyPress (juce::KeyPress::downKey)));
    wait();

    // A name of spaces only is not saved.
    findField ("Preset name").setText ("  ");
    click ("SAVE PRESET");
    EXPECT_EQ (takeEvents(), "");

    // The name is trimmed first and cut to 31 characters afterwards, so the space behind
    // "thirty-one" stays as the 31st.
    findField ("Preset name").setText (" A name of more than thirty-one characters");
    click ("FX");
    // The second click on PAD takes the tag off again, so only WARM is saved.
    click ("PAD");
    click ("WARM");
    click ("PAD");
    click ("SAVE PRESET");
    EXPECT_EQ (takeEvents(), "A name of more than thirty-one |FX|Noor||WARM");
    // The same keys set the filter while browsing. In the form they must leave it alone.
    EXPECT_EQ (presets->getFilter().category, PresetFilter::everyCategory);
    EXPECT_TRUE (presets->getFilter().tags.isEmpty());

    presets->selectPresetByName ("Bass");
    // With a current preset the form starts from its values, and "melodic" comes back in the
    // spelling of the key.
    open().setSaveMode();
    click ("SAVE PRESET");
    EXPECT_EQ (takeEvents(), "Bass|Melodic|Mira|Low|SUB");
}

TEST_F (PresetBrowser, completesTypedTagsAndKeepsThemInStepWithTheKeys)
{
    add ("Bass", "tags=\"SUB,Mine\"");
    presets = std::make_unique<PresetManager> (Edition::instrument, fixture.folders);
    presets->selectPresetByName ("Bass");
    open().setSaveMode();
    auto& field = findField ({});
    // Stands for one keystroke or a piece of text: "\b" is backspace, ">" is the right arrow. No
    // message loop runs between the steps, so the handler is called here.
    const auto type = [&] (const juce::String& text) {
        if (text == "\b")
            field.keyPressed (juce::KeyPress (juce::KeyPress::backspaceKey));
        else if (text == ">")
            field.keyPressed (juce::KeyPress (juce::KeyPress::rightKey));
        else
            field.insertTextAtCaret (text);

        field.onTextChange();
    };
    const auto shows = [&] (const juce::String& hint) {
        return find<juce::Label> (*browser, [&] (const auto& label) { return label.getText() == hint; }) != nullptr;
    };

    // "SUB, Mine" loses its last letter and gets it back, then "pa" is completed to PAD. When
    // saved, the tags that have keys come first and "Mine" follows.
    for (const auto* text : { "\b", "e", ", pa" })
        type (text);

    EXPECT_EQ (field.getText(), "SUB, Mine, PAD");
    click ("SAVE PRESET");
    EXPECT_EQ (takeEvents(), "Bass|Utility|Brontex||SUB,PAD,Mine") << "what came with the preset stays";

    // The steps build on one another, so their order matters. After "p" the field shows PAD with
    // "AD" selected, and the right arrow accepts it. Backspace must not complete again, or nobody
    // could delete past "PA". A comma accepts the completion as well: typed while "CK" is selected
    // it gives "PLUCK," and not "PLU,".
    const struct
    {
        // The first is the input, the others are what the field, its selection, the hint and the
        // keys must show afterwards.
        const char *typed, *text, *completed, *hint, *lit;
    } cases[] { { "", "", "", "", "" },
                { "p", "PAD", "AD", "PAD  PLUCK  PERCUSSION", "PAD" },
                { ">", "PAD", "", "PAD  PLUCK  PERCUSSION", "PAD" },
                { "\b", "PA", "", "PAD", "" },
                { "\b", "P", "", "PAD  PLUCK  PERCUSSION", "" },
                { "l", "PLUCK", "UCK", "PLUCK", "PLUCK" },
                { "\b", "PL", "", "PLUCK", "" },
                { "u", "PLUCK", "CK", "PLUCK", "PLUCK" },
                { ",", "PLUCK,", "", "", "PLUCK" },
                { " x", "PLUCK, x", "", "no tag starts with X", "PLUCK" },
                { "\b", "PLUCK, ", "", "", "PLUCK" },
                { "wa", "PLUCK, WARM", "RM", "WARM", "PLUCK WARM" } };

    // The first step inserts nothing in place of this selection, which empties the field.
    field.selectAll();

    for (const auto& step : cases)
    {
        type (step.typed);
        EXPECT_EQ (field.getText(), step.text);
        EXPECT_EQ (field.getHighlightedText(), step.completed);
        EXPECT_TRUE (shows (step.hint)) << step.hint;
        EXPECT_EQ (getLitTags(), step.lit);
    }

    // The first click removes PLUCK from the text, the second appends DARK at the end.
    click ("PLUCK");
    click ("DARK");
    EXPECT_EQ (field.getText(), "WARM, DARK");

    field.setText ("dark, warm, mine", false);
    field.setCaretPosition (2);
    field.onTextChange();
    EXPECT_EQ (field.getText(), "dark, warm, mine") << "it completes at the end only";

    field.setText ("dark, warm,", false);
    // Position 10 is between "warm" and the comma that is already there.
    field.setCaretPosition (10);
    field.onTextChange();
    type (",");
    EXPECT_EQ (field.getCaretPosition(), 11) << "a comma before another leaves the caret behind it";

    auto& notes = findField ("Description - what it is and how to play it");

    // 1000 characters are the last length in the normal colour.
    for (const auto& [length, colour] : { std::pair (1000, 0xff808080), { 1001, 0xffff4500 } })
    {
        notes.setText (juce::String::repeatedString ("n", length), false);
        notes.onTextChange();
        const auto text = juce::String (length) + " / 1000";
        const auto* counter = find<juce::Label> (*browser, [&] (const auto& label) { return label.getText() == text; });
        ASSERT_NE (counter, nullptr) << text;
        EXPECT_EQ (counter->findColour (juce::Label::textColourId), juce::Colour (colour));
    }

    notes.setText ({}, false);
    findField ("Preset name").setText ("Bass");
    // The empty places between the commas give no tags, and the lower-case words are saved in the
    // spelling of the keys.
    click ("SAVE PRESET");
    EXPECT_EQ (takeEvents(), "Bass|Utility|Brontex||DARK,WARM");
}

TEST_F (PresetBrowser, exportsIntoANewFolderThatIsOnlyNamed)
{
    if (juce::FileChooser::isPlatformDialogAvailable())
        GTEST_SKIP() << "The system's chooser is a program of its own.";

    HALCYNE_REQUIRE_DISPLAY();
    add ("Bell");
    open();
    click ("Export");

    const auto isAny = [] (const auto&) { return true; };
    // Export must have opened the chooser by now, as the pointer is not checked.
    auto& chooser = *juce::Component::getCurrentlyModalComponent();
    const auto folder = fixture.folders.user.getChildFile ("New Folder");
    // The folder does not exist yet. Typing its path has to be enough to enable the button.
    find<juce::TextEditor> (chooser, isAny)->setText (folder.getFullPathName());
    auto* choose = find<juce::TextButton> (chooser, [] (const auto& key) { return key.getButtonText() == "Choose"; });
    ASSERT_TRUE (choose != nullptr && choose->isEnabled());
    choose->onClick();
    EXPECT_TRUE (comesTrue ([&] { return folder.getChildFile ("Bell.hcpreset").existsAsFile(); }));
}

TEST_F (PresetBrowser, keepsItsPlaceInTheList)
{
    // Three digits make the order of names the order of numbers, so P100 is in row 100.
    for (int i = 0; i < 200; ++i)
        add ("P" + juce::String (i).paddedLeft ('0', 3), i > 180 ? "category=\"FX\"" : "");

    presets = std::make_unique<PresetManager> (Edition::instrument, fixture.folders);
    presets->selectPresetByName ("P100");
    open();
    auto& view = *findList().getViewport();
    // Rows are 20 pixels high, so row 100 begins at 2000 and has its middle at 2010, which should
    // be halfway down the view.
    const int middle = 100 * 20 + 10 - view.getHeight() / 2;
    EXPECT_EQ (view.getViewPositionY(), middle) << "it opens at the current preset";

    // The same rows again must not move the view, while a changed filter, as below, starts at the
    // top.
    browser->rebuildPresetRows (false);
    EXPECT_EQ (view.getViewPositionY(), middle);
    click ("FX");
    EXPECT_EQ (view.getViewPositionY(), 0);
}

TEST_F (PresetBrowser, looksRightAtAllSizes)
{
    const juce::String notes ("Hold a chord and turn the first macro slowly: the echo opens up and the tape starts to drift. The release "
                              "is long, so leave it room, and it will carry the next bar by itself without any help.");
    const juce::String colours[] { "Amber", "Slow", "Velvet", "Broken", "Glass", "Northern" };
    const juce::String things[] { "Tide", "Cathedral", "Pulse", "Garden", "Machine", "Signal", "Harbour" };

    // Six and seven have no common factor, so the pairs repeat only after 42 presets. From there a
    // number keeps the names apart: preset 42 is "Amber Tide 2".
    for (int i = 0; i < 130; ++i)
        add (colours[i % 6] + " " + things[i % 7] + (i < 42 ? juce::String() : " " + juce::String (i / 42 + 1)),
             juce::String ("author=\"Mira Sol\" tags=\"PAD,EVOLVING,WARM\" category=\"") + (i % 2 == 0 ? "Melodic" : "Ambient")
                 + "\" favourite=\"" + (i % 5 == 1 ? "1" : "0") + "\" notes=\"" + notes + "\"",
             "{\"source\": 5, \"engines\": [{\"type\": \"delay\"}, {\"type\": \"tapesim\"}]}");

    for (const auto& [width, height] : { std::pair (718, 500), std::pair (1300, 964), std::pair (2000, 1200) })
    {
        PictureSheet sheet ("preset_browser_" + juce::String (width));
        // The first open() also makes the manager, so it has to come before the selection and the
        // filter are set.
        sheet.add (open (width, height), width, height);
        presets->selectPresetByName ("Glass Machine");
        // Set before the next open(), because a browser takes its filter from the manager.
        presets->getFilter() = { .category = 2, .engineMask = 1 << 8, .source = PresetFilter::synthesiser, .tags = { "PAD" } };
        sheet.add (open (width, height), width, height);
        browser->setSaveMode();
        sheet.add (*browser, width, height);
        presets->getFilter() = { .category = PresetFilter::favourites, .source = PresetFilter::noise };
        sheet.add (open (width, height), width, height);
    }
}
} // namespace
