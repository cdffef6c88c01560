// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/GlobalSettings.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/Display.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/PatchParameters.h"
#include "tests/support/Pictures.h"
#include "tests/ui/synth/panel/OpenSynthPanel.h"
#include "ui/synth/panel/overlays/DropChoiceOverlay.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Drives an open synth panel as a player would, through clicks on keys, changes to controls and
// mouse or keyboard events, then checks the parameters, the modulation routes or what is visible.
// The fixture inherits the open panel together with its processor, so the tests and the panel act
// on the same live objects. The order of steps within a test therefore matters: an oscillator's
// mode is set before the keys of its pages are clicked, and routes are added before their table is
// opened. Several tests also hand snapshots to picture sheets, which no expectation here compares.
struct SynthPagesTest : testing::Test, OpenSynthPanel
{
    // Skips hidden components and those of the same type outside a SynthPage, so a test gets the
    // control of the page in front. With no match it throws, which ends the test with a message
    // instead of a null dereference.
    template <typename Type>
    Type& onPage() const
    {
        for (auto* found : findChildren<Type> (*panel))
            if (isShown (*found) && found->template findParentComponentOfClass<SynthPage>() != nullptr)
                return *found;

        throw std::runtime_error ("Not on this page");
    }

    // The fixed depth of 0.3 is what a later check compares against to see that a route was left
    // alone. The id has to name a known parameter, as the route stores its slot rather than its
    // name.
    void addVoiceRoute (const juce::String& id, ModulationKind via = ModulationKind::none)
    {
        processor->getModulation().addRoute ({ .sourceKind = ModulationKind::voice,
                                               .targetSlot = context().parameters[id].getSlot(),
                                               .depth = 0.3f,
                                               .viaKind = via });
    }

    // Add the routes before this call: the tests count the table's sliders right after it, two for
    // a voice route. The button's handler is called directly, so no mouse position is involved.
    ModRoutesPanel& openRoutes() const
    {
        findChildren<ModIconButton> (*panel)[0]->onClick();
        return *findChildren<ModRoutesPanel> (*panel)[0];
    }
};
} // namespace

// Oscillator 2 is the one being edited, so the choices are two built-in shapes and the other
// oscillators. The list shrinks when an oscillator leaves wavetable mode, except for the one
// already chosen.
TEST_F (SynthPagesTest, onlyWavetablesAreOfferedToFoldThroughButTheChoiceStays)
{
    panel->selectOscillator (1);
    click ("WARP");
    auto& type = onPage<SynthSelectorBox>();
    type.setIndex (1);
    // Index 3 is OSC 3 while both other oscillators are on offer. Choosing it sets the source to 2
    // and leaves the fold type at the 1 that Triangle gave it.
    type.setIndex (3);
    EXPECT_EQ (std::pair (get ("synth_osc2_foldtype"), get ("synth_osc2_foldsrc")), std::pair (1.0f, 2.0f));

    // Both other oscillators leave wavetable mode. OSC 1 drops out of the list, while OSC 3
    // remains because it is the current source, so the box still has a text to show.
    set ("synth_osc1_mode", 1);
    set ("synth_osc3_mode", 3);
    EXPECT_EQ (type.getItems().joinIntoString (","), "Sine,Triangle,OSC 3");
    EXPECT_EQ (type.getText(), "OSC 3");

    // Going back to Sine has to clear the source as well as the type, or the oscillator would
    // still be folded through OSC 3.
    type.setIndex (0);
    EXPECT_EQ (std::pair (get ("synth_osc2_foldtype"), get ("synth_osc2_foldsrc")), std::pair (0.0f, 0.0f));
}

// The panel counts oscillators from 0 and the parameter ids from 1, so index 2 goes with the osc3
// ids throughout.
TEST_F (SynthPagesTest, keysActOnTheSelectedOscillator)
{
    panel->selectOscillator (2);
    set ("synth_osc3_mode", 1);
    // One bit for a semitone, with C lowest: bits 0, 4 and 7 are C, E and G. Clicking E clears bit
    // 4 and clicking B sets bit 11, which leaves bits 0, 7 and 11.
    set ("synth_osc3_grain_scale", 0b000010010001);
    click ("GRAINS");
    click ("E");
    click ("B");
    EXPECT_EQ (context().parameters["synth_osc3_grain_scale"].getIndex(), 0b100010000001);
    EXPECT_TRUE (findKey ("B")->getToggleState());

    click ("PROCESS");
    // Marked clean after the page change, so the dirty check further down answers for the process
    // keys and the tempo alone.
    processor->markClean();

    for (const auto* key : { "TAPE", "TONE", "TIMESTRETCH" })
        click (key);

    // The notification makes the label act as if the text had been typed. The unit may stay in the
    // text: 97.5 is read from it.
    onPage<juce::Label>().setText ("97.5 bpm", juce::sendNotificationSync);
    const auto slot = synth().getOscSlot (2);
    EXPECT_EQ (std::tuple (slot.pitchShift, slot.pitchShiftAlgo, slot.stretchRequested, slot.sourceBpm), std::tuple (true, 1, true, 97.5f));
    EXPECT_TRUE (processor->isDirty() && findKey ("P.SHIFT") != nullptr);

    // The process page stays open across the mode change but swaps its contents: the tilt control
    // appears and the DRUM key is gone.
    set ("synth_osc3_mode", 2);
    EXPECT_TRUE (shows ("synth_osc3_proc_tilt") && findKey ("DRUM") == nullptr);
    click ("PARTIALS");
    click ("R1");
    // Comparing with oscillator 1 shows that the key reached the selected oscillator's band and
    // left the same band of another at 1.
    EXPECT_EQ (std::pair (get ("synth_osc3_partial_band7"), get ("synth_osc1_partial_band7")), std::pair (2.0f, 1.0f));
}

// The exciter decides which envelope controls are shown: LOOP has a release, HAMMER has the pluck
// decay in its place. Both directions are checked, so that the two controls can't be visible
// together.
TEST_F (SynthPagesTest, pluckSwapsTheEnvelopeForOneDecay)
{
    set ("synth_osc1_mode", 3);
    click ("EXCITER");
    click ("LOOP");
    EXPECT_TRUE (shows ("synth_osc1_modal_release") && ! shows ("synth_osc1_modal_pluckdec"));

    click ("HAMMER");
    EXPECT_TRUE (! shows ("synth_osc1_modal_release") && shows ("synth_osc1_modal_pluckdec"));
    // With HAMMER the noise and wave controls stay on the page but are disabled, unlike the
    // release, which is hidden.
    EXPECT_FALSE (control ("synth_osc1_modal_noise").isEnabled() || control ("synth_osc1_modal_wave").isEnabled());
    EXPECT_FALSE (control ("synth_osc3_modal_excsrc").isEnabled());

    // Six is where the key goes round: it reads 6 MODES, and one more click makes it 1 MODE.
    set ("synth_osc1_modal_modes", 6);
    click ("RES");
    click ("6 MODES");
    EXPECT_NE (findKey ("1 MODE"), nullptr);
}

// Covers the arrows with an empty folder, then with three presets, where they wrap at both ends.
TEST_F (SynthPagesTest, theArrowsGoRoundThePresets)
{
    const auto folder = processor->getPresetManager().getUserFolder();
    // The folder is declared before the guard, which captures it by reference and clears it even
    // if an expectation throws.
    const juce::ScopeGuard tidy ([&] { tidyUp (folder); });
    click ("PRESETS");
    click ("<");
    // With no presets to step to, the arrow must leave the patch alone, so there is nothing to
    // undo.
    EXPECT_FALSE (processor->canUndo());

    for (const juce::String bend : { "3", "4", "5" })
        PresetFixture::write (folder,
                              bend + ".hcpreset",
                              "name=\"Bend " + bend + "\" mode=\"instrument\"",
                              "{\"source\": 5, \"sourceSynthParams\": {\"synth_bend\": " + bend + "}}");

    // The files were written behind the manager's back, so the list is read again before the page
    // is opened to show it.
    processor->getPresetManager().refreshPresetList();
    click ("PRESETS");

    // Each key starts from where the one before it left off. Back from no preset gives the last,
    // Bend 5; forward from there wraps to Bend 3; a name loads directly; INIT returns the bend to
    // 2.
    for (const auto& [key, bend] : { std::pair ("<", 5.0f), std::pair (">", 3.0f), std::pair ("Bend 4", 4.0f), std::pair ("INIT", 2.0f) })
    {
        click (key);
        EXPECT_NEAR (get ("synth_bend"), bend, 0.001f) << key;
    }

    PictureSheet ("synth-presets").add (panel->createComponentSnapshot ({ 1110, 300, 464, 291 }));
}

// The table lists voice routes while the patch holds other routes too, so a row's number differs
// from the route's index in the patch.
TEST_F (SynthPagesTest, theRoutesTableEditsThePatchsOwnRoutesWhileTheyAreThere)
{
    auto& modulation = processor->getModulation();
    // This route has no voice source and takes index 0, so the table's first row belongs to route
    // 1.
    modulation.addRoute ({ .targetSlot = context().parameters["synth_glide"].getSlot() });
    addVoiceRoute ("synth_f1_cutoff", ModulationKind::macro);
    addVoiceRoute ("synth_osc1_pos");

    auto& table = openRoutes();
    const auto sliders = findChildren<juce::Slider> (table);
    // Two rows with two sliders: depth first, then the amount of the via source.
    ASSERT_EQ (sliders.size(), 4u);
    processor->markClean();
    sliders[0]->setValue (-0.5, juce::sendNotificationSync);
    sliders[1]->setValue (0.75, juce::sendNotificationSync);

    const auto edited = modulation.copyRoutes()[1];
    EXPECT_EQ (std::tuple (edited.depth, edited.viaAmount, edited.viaKind), std::tuple (-0.5f, 0.75f, ModulationKind::macro));
    // The second voice route has no via source, so its amount slider, number 3, is disabled.
    EXPECT_TRUE (processor->isDirty() && ! sliders[3]->isEnabled());

    // Removing route 0 moves the others down: the route at index 1 is now the second voice route.
    // The slider still belongs to the former route 1, and if it wrote by that index it would turn
    // the wrong route's 0.3 into 1.
    modulation.removeRoute (0);
    sliders[0]->setValue (1.0, juce::sendNotificationSync);
    EXPECT_EQ (modulation.copyRoutes()[1].depth, 0.3f);

    // A press inside the table keeps it open, and one on the panel behind it closes it.
    Mouse (*sliders[0], table).press();
    EXPECT_TRUE (table.isVisible());
    Mouse (*panel, table).press();
    EXPECT_FALSE (table.isVisible());
}

TEST_F (SynthPagesTest, theLastOfManyRoutesCanBeReachedInALowWindow)
{
    juce::Component window;
    // The window is much lower than the rows need, which forces the table to scroll. It is just a
    // parent for the fixture's panel: JUCE detaches children without deleting them.
    window.setSize (panel->getWidth(), 300);
    window.addAndMakeVisible (*panel);

    for (int oscillator = 0; oscillator < numSynthOscillators; ++oscillator)
        for (const auto* suffix : { "_freq", "_fine", "_pos", "_pd", "_fold", "_foldsym", "_harm", "_pmdepth" })
            addVoiceRoute (SynthPanelParameters::oscillatorId (oscillator, suffix));

    auto& table = openRoutes();
    const auto sliders = findChildren<juce::Slider> (table);
    // Eight parameters on three oscillators make 24 routes, with two sliders for each.
    ASSERT_EQ (sliders.size(), 48u);
    findChildren<juce::Viewport> (table)[0]->setViewPositionProportionately (0.0, 1.0);

    EXPECT_TRUE (window.getLocalBounds().contains (table.getBounds()));
    // The slider's area is converted to the table's coordinates, as it lies inside the scrolled
    // content. It has to fit completely, so a half hidden last row fails.
    EXPECT_TRUE (table.getLocalBounds().contains (table.getLocalArea (sliders.back(), sliders.back()->getLocalBounds())));
    PictureSheet ("synth-many-routes").add (table, table.getWidth(), table.getHeight());
}

// A host should see one begin and one end around the whole drag, however many values lie between.
TEST_F (SynthPagesTest, aDragOfTheVelocityCurveIsOneGesture)
{
    VelocityCurveEditor curve (context().parameters);
    // The record has to exist before the press, or it would miss the start of the gesture.
    const HostRecord record (processor->getHostParameters().pool (context().parameters["synth_vel_curve"].getSlot()));
    Mouse mouse (curve);
    mouse.press();
    mouse.drag (0.0f, -200.0f);
    mouse.release();

    // Dropping all but the brackets leaves the gesture marks, so a second gesture would read [][].
    EXPECT_EQ (record.text.retainCharacters ("[]"), "[]");
    // The 200 pixels downwards go past the end of the range, and the value stops at -100.
    EXPECT_EQ (get ("synth_vel_curve"), -100.0f);
}

TEST_F (SynthPagesTest, theConfigurationHoldsAtOnce)
{
    auto& settings = GlobalSettings::instance (Edition::instrument);
    // The voice cap is a global setting that outlives the test. The guard's capture reads the old
    // value now, before the boxes change it, and puts it back at the end.
    const juce::ScopeGuard tidy ([&, cap = settings.getVoiceCap()] { settings.setVoiceCap (cap); });
    SynthConfigPanel config (const_cast<SynthPanelContext&> (context()));
    const auto boxes = findChildren<juce::ComboBox> (config);
    auto& field = *findChildren<juce::TextEditor> (config)[0];

    // The fourth box gets index 2 and the others index 4.
    for (auto* box : boxes)
        box->setSelectedItemIndex (box == boxes[3] ? 2 : 4, juce::sendNotificationSync);

    field.setText ("99");
    field.onReturnKey();
    Mouse (*findChildren<VelocityCurveEditor> (config)[0]).press();
    // Reads the texts back from what was stored, so the check below doesn't just see what was
    // typed.
    config.refreshFromParameters();

    EXPECT_EQ (settings.getVoiceCap(), 8);
    // The texts are 48, 8 and Space joined together: the 99 typed into the field was limited to
    // 48.
    EXPECT_EQ (field.getText() + boxes[0]->getText() + boxes[1]->getText(), "488Space");
    EXPECT_NEAR (get ("synth_vel_curve"), 85.07f, 0.01f);

    // These are choice indices, not the values shown: a voice cap index of 4 stands for the 8 in
    // the global settings.
    for (const auto& [id, value] : { std::pair ("synth_bg_mode", 2),
                                     std::pair ("synth_bg_photoset", 2),
                                     std::pair ("synth_voice_cap", 4),
                                     std::pair ("synth_mod_panel", 2) })
        EXPECT_EQ (context().parameters[id].getIndex(), value) << id;

    PictureSheet ("synth-configuration").add (config, config.getWidth(), config.getHeight());
}

TEST_F (SynthPagesTest, returnAndEscapeCloseTheConfigurationAfterAnyClick)
{
    HALCYNE_REQUIRE_DISPLAY();

    // Four rounds, each with its own dialog: either key, after a click on the text field or on the
    // curve. A text field is the harder case, as it handles keys itself.
    for (const int key : { juce::KeyPress::returnKey, juce::KeyPress::escapeKey })
        for (const bool clicksField : { false, true })
        {
            findChildren<CogButton> (*panel)[0]->onClick();
            auto& dialog = *juce::Component::getCurrentlyModalComponent();
            auto& window = *dialog.getPeer();
            // The window system may grant the keyboard late, so the request is repeated until the
            // dialog or a child of it has the focus.
            ASSERT_TRUE (comesTrue ([&] {
                dialog.grabKeyboardFocus();
                return dialog.hasKeyboardFocus (true);
            }));
            juce::Component& clicked = clicksField ? (juce::Component&) *findChildren<juce::TextEditor> (dialog)[0]
                                                   : *findChildren<VelocityCurveEditor> (dialog)[0];
            const auto place = dialog.getLocalPoint (&clicked, clicked.getLocalBounds().getCentre()).toFloat();

            // A move, a press and a release go through the window itself, so JUCE moves the focus
            // as it does for a real click. The place is in the dialog's coordinates for that
            // reason.
            for (const auto buttons : { juce::ModifierKeys(), juce::ModifierKeys (juce::ModifierKeys::leftButtonModifier), juce::ModifierKeys() })
                window.handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse, place, buttons, 0.0f, 0.0f, 0);

            const auto* focused = juce::Component::getCurrentlyFocusedComponent();
            EXPECT_EQ (dynamic_cast<const juce::TextEditor*> (focused) != nullptr, clicksField);
            window.handleKeyPress (juce::KeyPress (key));
            // Waiting for the dialog to go also keeps it from being taken for the next round's.
            EXPECT_TRUE (comesTrue ([] { return juce::Component::getCurrentlyModalComponent() == nullptr; }));
        }
}

TEST_F (SynthPagesTest, escapeReachesTheCardOfADropWhenTheWindowGetsTheKeyboardLater)
{
    HALCYNE_REQUIRE_DISPLAY();
    juce::Component window;
    window.setSize (panel->getWidth(), panel->getHeight());
    window.setWantsKeyboardFocus (true);
    window.addAndMakeVisible (*panel);
    window.addToDesktop (0);
    window.setVisible (true);
    // Asks for the focus for the window itself: passing false means that a focused child doesn't
    // count.
    const auto takesKeyboard = [&] {
        window.grabKeyboardFocus();
        return window.hasKeyboardFocus (false);
    };
    ASSERT_TRUE (comesTrue (takesKeyboard));

    panel->filesDropped ({ "/sample.wav" }, 780, 100);
    const auto& card = *findChildren<DropChoiceOverlay> (*panel)[0];
    // Takes the focus away from the card, as happens when the window is activated after the drop.
    // The card then has to get it back by itself, or Escape would stay with the window.
    EXPECT_TRUE (takesKeyboard());
    EXPECT_TRUE (comesTrue ([&] { return card.hasKeyboardFocus (false); }));
    window.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::escapeKey));
    EXPECT_FALSE (card.isVisible());
}

TEST_F (SynthPagesTest, theDialogGoesWithThePanel)
{
    HALCYNE_REQUIRE_DISPLAY();
    findChildren<CogButton> (*panel)[0]->onClick();
    ASSERT_NE (juce::Component::getCurrentlyModalComponent(), nullptr);
    // Passing false keeps the picture at 520 by 680 even if the dialog is smaller.
    PictureSheet ("synth-dialog").add (juce::Component::getCurrentlyModalComponent()->createComponentSnapshot ({ 520, 680 }, false));
    // No messages run between this and the check, so the dialog has to close while the panel is
    // being destroyed.
    panel.reset();
    EXPECT_EQ (juce::Component::getCurrentlyModalComponent(), nullptr);
}

TEST_F (SynthPagesTest, everyPageIsPainted)
{
    using enum SynthPageId;
    PictureSheet sheet ("synth-pages");

    // The mode goes first because it decides which pages exist. The process page is listed twice,
    // since modes 1 and 2 fill it differently.
    for (const auto& [mode, page] : { std::pair (0, warp),
                                      { 0, grit },
                                      { 0, keyZone },
                                      { 1, grains },
                                      { 1, process },
                                      { 2, process },
                                      { 2, partials },
                                      { 3, exciter },
                                      { 3, resonator } })
    {
        set ("synth_osc1_mode", (float) mode);
        panel->showTab (page);
        // Catches a page that the mode refuses, which would otherwise put a picture of another
        // page on the sheet.
        EXPECT_EQ (context().currentPage, page);
        sheet.add (panel->createComponentSnapshot ({ 1114, 305, 450, 286 }));
    }
}

TEST_F (SynthPagesTest, thePanelIsPaintedWithAllThatCanLieOverIt)
{
    PictureSheet sheet ("synth-panel");

    for (const auto& [id, value] : { std::pair ("synth_osc1_mode", 1),
                                     { "synth_osc2_mode", 2 },
                                     { "synth_osc3_mode", 3 },
                                     { "synth_f1_model", 5 },
                                     { "synth_f1_cutoff", 2000 },
                                     { "synth_f2_type", 3 },
                                     { "synth_lfo3_sync", 1 } })
        set (id, (float) value);

    click ("3-4");
    sheet.add (panel->createComponentSnapshot (panel->getLocalBounds()));

    addVoiceRoute ("synth_f1_cutoff", ModulationKind::lfo);
    addVoiceRoute ("synth_osc1_pos");
    // The table is moved to the lower left, clear of the drop at 780, 100, so one picture can show
    // both. The drag that follows adds its own marking over the second drop point.
    openRoutes().setTopLeftPosition (10, 400);
    panel->filesDropped ({ "/sample.wav" }, 780, 100);
    panel->fileDragMove ({}, 500, 100);
    sheet.add (panel->createComponentSnapshot (panel->getLocalBounds()));
}
