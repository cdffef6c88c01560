// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetFiles.h"
#include "tests/support/Display.h"
#include "tests/support/OpenEditor.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** All that V and R can change. */
std::vector<int> fingerprint (TransformerProcessor& processor)
{
    std::vector<int> numbers;

    // Scaling and rounding make values comparable as integers, so differences well below a
    // thousandth do not count as a change.
    for (int slot = 0; slot < numPoolSlots; ++slot)
        numbers.push_back (juce::roundToInt (997.0f * processor.getHostParameters().poolValue (slot)));

    // Routes add one number each, so a route that is added or removed changes the length as well.
    for (const auto& route : processor.getModulation().copyRoutes())
        numbers.push_back (route.targetSlot);

    return numbers;
}

// Goes through the editor's own dialog: the first click opens it, the name is typed, and the
// second confirms.
void save (OpenEditor& open, const juce::String& name)
{
    open.click ("SAVE");
    open.find<juce::TextEditor>()->setText (name);
    open.click ("SAVE PRESET");
}

bool asks()
{
    // A question stays open as a modal component, so counting those tells whether the editor waits
    // for an answer.
    return juce::ModalComponentManager::getInstance()->getNumModalComponents() > 0;
}
} // namespace

TEST (ChanceKeysTest, aVariantIsOneUndoStepAndAsksOnlyBeforeItOverwritesWork)
{
    HALCYNE_REQUIRE_DISPLAY()

    OpenEditor open (Edition::instrument);
    auto& processor = open.processor;
    EXPECT_TRUE (open.findKey ("V")->getTooltip().startsWith ("Variant: Synth\n"));
    const auto start = fingerprint (processor);

    open.click ("V");
    const auto first = fingerprint (processor);
    EXPECT_NE (first, start);
    EXPECT_TRUE (processor.isDirty());

    // The patch is dirty by now, but only from the first variant, so nothing the user made would
    // be lost and no question comes.
    open.click ("V");
    EXPECT_FALSE (asks());
    EXPECT_NE (fingerprint (processor), first);

    // Each variant is undone by a single step, however many parameters and routes it changed.
    processor.undo();
    EXPECT_EQ (fingerprint (processor), first);
    processor.undo();
    EXPECT_EQ (fingerprint (processor), start);

    // This stands for the user's own work, so the next V has to ask. Cancelling leaves the patch
    // as it was.
    processor.markDirty();
    open.click ("V");
    open.click ("CANCEL");
    EXPECT_EQ (fingerprint (processor), start);

    open.click ("V");
    open.click ("DISCARD AND CONTINUE");
    EXPECT_NE (fingerprint (processor), start);

    processor.setLayerSource (0, { SourceType::noise });
    // The editor learns of the new source through messages, so they have to run before the key is
    // checked.
    runMessagesFor (100);
    EXPECT_FALSE (open.findKey ("V")->isEnabled());
}

TEST (ChanceKeysTest, aRightClickOnVOffersToVaryEverything)
{
    HALCYNE_REQUIRE_DISPLAY()

    OpenEditor open (Edition::instrument);
    auto& processor = open.processor;
    processor.addEngine (0, "phaser");
    // Adding the engine must not count as unsaved work, or a question could come up in place of
    // the menu.
    processor.markClean();
    // Mouse events are sent through the window's peer, which exists only once the editor is on the
    // desktop.
    open.editor->addToDesktop (0);
    open.editor->setVisible (true);
    runMessagesFor (100);

    const auto start = fingerprint (processor);
    const auto place = open.editor->getLocalPoint (open.findKey ("V"), juce::Point (5.0f, 5.0f));

    // The pointer first arrives without a button, then presses the right one and releases it.
    for (const int buttons : { 0, (int) juce::ModifierKeys::rightButtonModifier, 0 })
        open.editor->getPeer()->handleMouseEvent (
            juce::MouseInputSource::mouse, place, buttons, 0.0f, 0.0f, juce::Time::currentTimeMillis());

    auto* menu = juce::Component::getCurrentlyModalComponent();
    ASSERT_NE (menu, nullptr);
    // Opening the menu must not change the patch yet.
    EXPECT_EQ (fingerprint (processor), start);

    // The down key moves to the first item and return chooses it.
    for (const int key : { juce::KeyPress::downKey, juce::KeyPress::returnKey })
        menu->keyPressed (juce::KeyPress (key));

    runMessagesFor (100);
    const auto routes = processor.getModulation().copyRoutes();

    // Routes now lead to the source as well as to the phaser, each of which owns a range of slots.
    for (const auto& allocation : { processor.getPatch().getLayer (0).source.allocation, processor.getEngineParamRun (0, 0) })
        EXPECT_TRUE (std::ranges::any_of (routes, [&] (const auto& route) { return allocation.contains (route.targetSlot); }))
            << allocation.owner;
}

TEST (ChanceKeysTest, rLoadsAndShowsAStoredSettingInEveryEngine)
{
    HALCYNE_REQUIRE_DISPLAY()

    OpenEditor open (Edition::effect);
    auto& processor = open.processor;
    EXPECT_EQ (open.findKey ("V"), nullptr) << "only the instrument has variants";
    open.find<EditorHeader>()->randomiseButton.onClick();
    // Without a stored preset the click must leave neither an undo step nor a dirty patch.
    EXPECT_FALSE (processor.canUndo() || processor.isDirty()) << "there is nothing to load yet";

    // Looks the slots up anew at each call, because engines are replaced and added in between.
    const auto firstKnobOf = [&](int slot) -> auto&
    {
        return processor.getHostParameters().pool (processor.getEngineParamRun (0, slot).start);
    };
    processor.replaceEngine (0, 0, "bitfold");
    firstKnobOf (0).setValueNotifyingHost (0.75f);
    save (open, "Folded");
    const auto file = processor.getPresetManager().getFileForName ("Folded");

    processor.getPresetManager().setCurrent ({});
    processor.addEngine (0, "bitfold");
    // Both knobs go to 0, so that a value near 0.75 afterwards can come only from the stored
    // preset.
    firstKnobOf (0).setValueNotifyingHost (0.0f);
    firstKnobOf (1).setValueNotifyingHost (0.0f);
    const auto before = fingerprint (processor);
    // The second engine was added behind the editor's back, so the strips are rebuilt to have an
    // entry for it.
    open.find<LayerContentComponent>()->rebuildLayerStrips();
    open.find<EditorHeader>()->randomiseButton.onClick();

    for (const int slot : { 0, 1 })
    {
        EXPECT_NEAR (firstKnobOf (slot).get(), 0.75f, 0.13f);
        EXPECT_EQ (open.find<LayerContentComponent>()->getRows()[0]->getStrip().getEntries()[(size_t) slot]->getSubPreset(), "Folded");
    }

    // One step takes back the loading in both engines.
    processor.undo();
    EXPECT_EQ (fingerprint (processor), before);

    struct Host final : juce::AudioProcessorListener
    {
        explicit Host (TransformerProcessor& p) : processor (p) { processor.addListener (this); }
        ~Host() override { processor.removeListener (this); }
        // Imitates a host that reacts to a parameter change by altering the patch in the middle of
        // the loading. The second engine is removed while R may still be about to load into it.
        void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override { processor.removeEngine (0, 1); }
        void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails&) override {}

        TransformerProcessor& processor;
    };

    // Declared after the editor, so it stops listening before the processor is destroyed.
    const Host host (processor);
    open.find<EditorHeader>()->randomiseButton.onClick();
    EXPECT_EQ (processor.getNumEngines (0), 1) << "the host has changed the patch meanwhile";
    // The preset was saved to the preset folder and would otherwise break the check above that
    // there is nothing to load when the test runs again.
    file.deleteFile();
}
