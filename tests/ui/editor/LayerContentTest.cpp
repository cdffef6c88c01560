// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/LayerContentComponent.h"

#include "state/PresetLibrary.h"
#include "tests/state/PresetFixture.h"
#include "tests/support/Children.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/Mouse.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"
#include "theme/DesignSystem.h"

using namespace halcyne;

namespace
{
// Holds a processor with two layers, three engines in the first and one in the second, and the
// component that shows them as rows. The tests change the patch either through the processor,
// followed by a call to rebuildLayerStrips, or through a control's callback, after which
// runPostedCalls lets the posted rebuild happen. They then compare rows, focus and undo history
// with the patch.
struct LayerContentTest : testing::Test
{
    LayerContentTest()
    {
        processor->addLayer();
        processor.setEngines (0, { "test_engine", "test_modifier_engine", "test_engine" });
        processor.setEngines (1, { "test_engine" });
        content = std::make_unique<LayerContentComponent> (*processor, theme, nullptr);
        content->setSize (900, content->getTotalHeight());
    }

    // Looks the strip up afresh each time, because a rebuild can replace the row. A reference kept
    // across one may dangle.
    EngineStripContainer& strip (int layer) { return content->getRows()[(size_t) layer]->getStrip(); }

    /** The rows are rebuilt after the click that changed the patch. */
    static void runPostedCalls() { runMessagesFor (1); }

    // The content is declared last and so destroyed first, while the processor and theme it refers
    // to still exist.
    PlayingProcessor processor;
    DesignSystem theme;
    std::unique_ptr<LayerContentComponent> content;
};
} // namespace

TEST_F (LayerContentTest, keepsCollapsedRowsAndTheMovedEnginesFocus)
{
    const int expanded = content->getTotalHeight();
    content->getRows()[0]->onCollapseToggled();
    EXPECT_EQ (content->getTotalHeight(), expanded - EngineStripEntry::height - 8);

    content->setFocus (0, { .engine = 2 });
    // The pointer identifies the engine itself, so finding it at index 0 later shows that it was
    // moved and not made anew.
    auto* focused = processor->getEngine (0, 2);
    strip (0).onMoveEngine (2, 0);
    runPostedCalls();
    // The row may have been rebuilt by the move, yet must still be collapsed.
    EXPECT_TRUE (content->getRows()[0]->isCollapsed());
    EXPECT_EQ (processor->getEngine (0, 0), focused);
    EXPECT_TRUE (processor->canUndo());
}

TEST_F (LayerContentTest, focusesAnEngineWhoseTitleIsClicked)
{
    processor.setEngines (0, { "lpf", "parametriceq" });
    content->rebuildLayerStrips();
    content->setFocus (0, { .engine = 0 });

    Mouse mouse (*strip (0).getEntries()[1]->getPanel());
    mouse.press();
    mouse.release();
    EXPECT_EQ (content->getFocus().engine, 1);
}

TEST_F (LayerContentTest, showsWhatThePatchAllows)
{
    EXPECT_TRUE (strip (0).addEngineButton.isVisible());

    // The first layer starts with three engines and is filled to the limit, at which point the add
    // button has to disappear.
    for (int i = processor->getNumEngines (0); i < maxEnginesPerLayer; ++i)
        processor->addEngine (0, "test_engine");

    content->rebuildLayerStrips();
    EXPECT_FALSE (strip (0).addEngineButton.isVisible());
    EXPECT_EQ (strip (0).getEntries().size(), 8u);

    content->getRows()[0]->onRemove();
    runPostedCalls();
    EXPECT_EQ (content->getRows().size(), 1u);
    EXPECT_TRUE (processor->undo());
}

TEST_F (LayerContentTest, rebuildsOnlyTheRowThatChanged)
{
    // A SafePointer turns null when its component is deleted, which is how the test tells a kept
    // row from a rebuilt one.
    const juce::Component::SafePointer<LayerRow> first (content->getRows()[0].get()), second (content->getRows()[1].get());
    const int numSources = first->sourceBox.getNumItems();

    processor->replaceEngine (1, 0, "test_engine");
    processor->addLayer();
    content->rebuildLayerStrips();

    EXPECT_EQ (second, nullptr);
    ASSERT_NE (first, nullptr);
    // The kept row is still brought up to date: the new layer adds one entry to its list of
    // sources.
    EXPECT_EQ (first->sourceBox.getNumItems(), numSources + 1);

    // Restoring a state makes new engines even if nothing in it differs, so a row that kept its
    // old panels would refer to engines that no longer exist.
    processor->restoreStateTree (processor->buildStateTree());
    content->rebuildLayerStrips();
    EXPECT_EQ (first, nullptr) << "its engines are gone";
}

TEST_F (LayerContentTest, takesTheChoiceOfASourceBackInOneStep)
{
    content->getRows()[1]->sourceBox.onSourceChosen ({ SourceType::sidechain });
    runPostedCalls();
    EXPECT_EQ (content->getRows()[1]->sourceBox.getText(), "Sidechain");

    ASSERT_TRUE (processor->undo());
    EXPECT_EQ (processor->getLayerSource (1).type, SourceType::pluginInput);
    // Still two layers, so the undo took back the source alone and not the adding of the layer.
    EXPECT_EQ (processor->getNumLayers(), 2);
}

TEST_F (LayerContentTest, takesTheChoiceOfAModifierBackInOneStep)
{
    processor->setEngineModifierSource (0, 1, ModifierType::sample);
    // A value away from the start of the modifier's own slots, to be found again after the undo.
    processor.set (processor->getPatch().findSlot (0, 1)->modifier.allocation.start, 0.7f);
    content->rebuildLayerStrips();

    auto& box = *findChildren<DynamicModSourceCombo> (strip (0)).at (0);
    EXPECT_EQ (box.getText(), "Sample");
    box.setText ("Layer Output 2", juce::sendNotificationSync);
    // Layers count from 0 here and from 1 in the box, so "Layer Output 2" is layer 1.
    EXPECT_EQ (processor->getEngineModifierSourceLayer (0, 1), 1);

    ASSERT_TRUE (processor->undo());
    EXPECT_EQ (processor->getHostParameters().poolValue (processor->getPatch().findSlot (0, 1)->modifier.allocation.start), 0.7f);
    // One undo empties the history: the choice made a single step, and the direct processor calls
    // before it made none.
    EXPECT_FALSE (processor->canUndo());
}

TEST_F (LayerContentTest, keepsShowingASubPresetThatChangesTheModifier)
{
    const PresetFixture presets;
    presets.write (presets.folders.user,
                   "a.hcpreset",
                   "name=\"Bells\"",
                   R"({"engines": [{"type": "test_modifier_engine", "modifierSource": 2}]})");
    PresetManager manager (Edition::effect, presets.folders);
    PresetLibrary library;
    library.listPresetFiles (manager);
    // Replaces the fixture's content, which had no preset library, with one that can list the file
    // written above.
    content = std::make_unique<LayerContentComponent> (*processor, theme, &library);

    // The sub-preset box is recognised by "---", the text it shows while nothing is chosen.
    for (auto* box : findChildren<juce::ComboBox> (*strip (0).getEntries()[1]))
        if (box->getText() == "---")
            box->setText ("Bells", juce::sendNotificationSync);

    EXPECT_EQ (processor->getEngineModifierSourceType (0, 1), ModifierType::sidechain);
    // Removing the first engine moves the one with the preset from index 1 to 0. Its name must
    // move with it, and the engine now behind it must still show none.
    processor->removeEngine (0, 0);
    content->rebuildLayerStrips();
    EXPECT_EQ (strip (0).getEntries()[0]->getSubPreset(), "Bells");
    EXPECT_EQ (strip (0).getEntries()[1]->getSubPreset(), "---");
}

TEST (LayerContent, offersOnlySourcesThatFit)
{
    PlayingProcessor processor (Edition::instrument);
    DesignSystem theme;
    processor->addLayer();
    processor->addLayer();
    processor->setLayerSource (1, { SourceType::synthesiser });
    LayerContentComponent content (*processor, theme, nullptr);
    constexpr int synthItem = 5;

    // The first two layers keep the synthesiser on offer, while the third is refused it.
    for (const int layer : { 0, 1, 2 })
        EXPECT_EQ (content.getRows()[(size_t) layer]->sourceBox.isItemEnabled (synthItem), layer < 2) << layer;

    // Leaves one step to redo and none to undo. A refused choice must not touch the history, and
    // recording a step would clear the redo.
    processor->pushUndoState();
    processor->undo();
    // Calls the callback directly, which gets past the disabled item and tests the refusal behind
    // it.
    content.getRows()[2]->sourceBox.onSourceChosen ({ SourceType::synthesiser });
    EXPECT_EQ (processor->getLayerSource (2).type, SourceType::sample);
    EXPECT_TRUE (processor->canRedo() && ! processor->canUndo());
}

TEST_F (LayerContentTest, scrollsToANewLayer)
{
    VScrollViewport list;
    list.setSize (900, 400);
    // The false keeps ownership with the fixture; otherwise the viewport would delete the content
    // a second time.
    list.setViewedComponent (content.get(), false);

    findButton (*content, "+ ADD LAYER")->onClick();
    runPostedCalls();
    ASSERT_EQ (content->getRows().size(), 3u);
    // The visible area is widened to the content's full width, so just the vertical position
    // decides.
    EXPECT_TRUE (list.getViewArea().withWidth (content->getWidth()).contains (content->getRows()[2]->getBounds()));
}

TEST_F (LayerContentTest, drawsItself)
{
    processor.setEngines (0, { "lpf", "parametriceq" });
    content->rebuildLayerStrips();
    // Collapses the second row, so the picture shows one open and one closed.
    content->getRows()[1]->onCollapseToggled();
    processor.play (0.3f);
    PictureSheet sheet ("LayerContent");

    for (const int width : { 718, 1300 })
        sheet.add (*content, width, content->getTotalHeight());
}

TEST (FormatLayerEngineLevel, isOffAtTheBottom)
{
    // -23.755 already reads "OFF", so the text switches slightly above the bottom of -24 and not
    // just at it.
    for (const auto& [value, text] : { std::pair { -24.0, "OFF" }, { -23.755, "OFF" }, { -20.0, "-20.0 dB" }, { 0.0, "0.0 dB" } })
        EXPECT_EQ (formatLayerEngineLevel (value), text);
}

TEST_F (LayerContentTest, scrollsARowWithShiftAndTheWheel)
{
    // Four of these engines are wider than the row at 900 pixels, which gives it something to
    // scroll.
    processor.setEngines (0, { "vcf", "vcf", "vcf", "vcf" });
    content->rebuildLayerStrips();
    auto& panel = *strip (0).getEntries()[0]->getPanel();

    // Without shift the row must stay where it is; the same turn with shift moves it sideways.
    Mouse (panel).turnWheel (-0.5f);
    EXPECT_EQ (content->getRows()[0]->viewport.getViewPositionX(), 0);
    Mouse (panel).turnWheel (-0.5f, juce::ModifierKeys::shiftModifier);
    EXPECT_GT (content->getRows()[0]->viewport.getViewPositionX(), 0);
}

TEST_F (LayerContentTest, keepsASourcesPanelWhileItsEnginesChange)
{
    processor->setLayerSource (1, { SourceType::noise });
    content->rebuildLayerStrips();
    // Becomes null if the rebuild deletes the source's panel, so it shows whether the panel
    // survived.
    const juce::Component::SafePointer<juce::Component> panel (strip (1).getSourcePanel());
    ASSERT_NE (panel, nullptr);

    processor->addEngine (1, "lpf");
    content->rebuildLayerStrips();
    ASSERT_NE (panel, nullptr);
    // The source's panel comes first in the strip, and the engines start at its right edge.
    EXPECT_EQ (strip (1).getEntries().front()->getX(), panel->getWidth());

    processor->setLayerSource (1, { SourceType::sidechain });
    content->rebuildLayerStrips();
    EXPECT_EQ (panel, nullptr);
}
