// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/modulators/ModStripComponent.h"

#include "tests/support/Children.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Checks the modulator strip against a processor of its own, without an editor around it.
// Parameters are written as a host writes them and then read back from the strip's buttons and
// boxes, or the controls are worked and the parameters read. Blocks are found by their index among
// the strip's children, so that order is part of what the tests rely on. The last test makes no
// assertions but paints the strip while a decaying signal plays.
constexpr int width = 1380, height = ModStripComponent::expandedHeight;

struct RunningStrip
{
    explicit RunningStrip (Edition edition = Edition::instrument) : processor (edition) { strip.setSize (width, height); }

    /** The parameter of one of the twelve modulators. */
    PoolParameter& parameter (int modulator, const juce::String& id) const
    {
        // Two steps lead to the parameter: the modulator's allocation turns the id into a slot,
        // and the slot picks the parameter from the pool.
        return processor->getHostParameters().pool (processor->getModulation().getBinding (modulator).allocation.slotOf (id));
    }

    const juce::Component& block (int index) const { return *strip.getChildComponent (index); }

    /** Clicks a button in one of the blocks as the user does. */
    void click (int blockIndex, const juce::String& text) const
    {
        // The text must match a button in the block, as the result is used without a check.
        auto& button = *findButton (block (blockIndex), text);
        // It flips the state, so a key that is on goes off. The synchronous notification lets a
        // test look at the result on its next line.
        button.setToggleState (! button.getToggleState(), juce::sendNotificationSync);
    }

    PlayingProcessor processor;
    DesignSystem theme;
    // Built from the theme and the processor, so it has to stay declared after both; it is then
    // also destroyed before them.
    ModStripComponent strip { theme, processor->getModulation(), processor->getParameterTree() };
};

// The values are child indices for block(): 0, 1 and 2. They have to follow the order of the
// strip's children.
enum Block
{
    lfo,
    macro,
    envelopeFollower
};
} // namespace

TEST (ModStripComponent, keepsItsKeysApartInALowWindow)
{
    RunningStrip running;
    // 718 is also the least width that the editor's own test expects of the effect edition.
    running.strip.setSize (718, 108);
    juce::RectangleList<int> taken;

    for (const auto* key : findChildren<juce::TextButton> (running.block (lfo)))
    {
        // Keys may have different parents, so their bounds are compared in the strip's
        // coordinates.
        const auto area = running.strip.getLocalArea (key->getParentComponent(), key->getBounds());
        // Tested before it is added, or each key would collide with itself.
        EXPECT_FALSE (taken.intersectsRectangle (area)) << key->getButtonText();
        taken.add (area);
    }
}

TEST (ModStripComponent, collapses)
{
    RunningStrip running;
    auto& strip = running.strip;
    juce::String heard;
    strip.onCollapseChanged = [&] (bool isCollapsed) { heard << (isCollapsed ? "collapsed " : "expanded "); };

    for (const auto* text : { "HIDE", "SHOW" })
    {
        // Looked up again in each round, because the text changes from HIDE to SHOW while the
        // place stays the same.
        auto* button = findButton (strip, text);
        ASSERT_NE (button, nullptr);
        EXPECT_EQ (button->getBounds(), juce::Rectangle (width - 56, 2, 50, 17));
        button->onClick();
        EXPECT_EQ (running.block (macro).isVisible(), ! strip.isCollapsed());
    }

    // The strip is already expanded after SHOW, so this call must not be heard: two messages, not
    // three.
    strip.setCollapsed (false);
    EXPECT_EQ (heard, "collapsed expanded ");
}

TEST (ModStripComponent, showsTheChosenModulator)
{
    RunningStrip running;
    running.parameter (1, "retrig").setValueNotifyingHost (1.0f);
    running.parameter (1, "sync").setValueNotifyingHost (1.0f);

    const auto& lfos = running.block (lfo);
    const auto isOn = [&] (const juce::String& text) { return findButton (lfos, text)->getToggleState(); };
    // Modulator 0 is shown at first, so what was set on modulator 1 must not appear yet.
    EXPECT_FALSE (isOn ("R"));
    EXPECT_FALSE (isOn ("SYNC"));

    running.click (lfo, "2");
    EXPECT_TRUE (isOn ("R"));
    EXPECT_TRUE (isOn ("SYNC"));

    // R is on by now, so the click turns it off and has to write 0 to modulator 1, the one that is
    // shown.
    running.click (lfo, "R");
    EXPECT_EQ (running.parameter (1, "retrig").get(), 0.0f);
    EXPECT_EQ (running.parameter (0, "retrig").get(), 0.0f);
}

TEST (ModStripComponent, followsTheHost)
{
    RunningStrip running;
    auto* division = findChildren<juce::ComboBox> (running.block (lfo))[1];
    EXPECT_FALSE (division->isVisible());
    running.parameter (0, "sync").setValueNotifyingHost (1.0f);
    // No messages run in between, so the box has to appear within the parameter change itself.
    EXPECT_TRUE (division->isVisible());
    EXPECT_EQ (division->getText(), "1/4");
}

TEST (ModStripComponent, offersOnlySourcesThatExist)
{
    RunningStrip running;
    // Modulators are numbered in another order than the blocks: the first envelope follower is 4,
    // while the macros start at 8.
    auto& source = running.parameter (4, "source");
    auto& box = *findChildren<juce::ComboBox> (running.block (envelopeFollower)).front();

    running.processor->addLayer();
    running.strip.refreshSources();
    EXPECT_EQ (box.getNumItems(), 3);
    box.setSelectedId (3, juce::sendNotificationSync);
    // Id 3 is the third item, index 2, and 2/9 is its place in a range whose last index is 9.
    EXPECT_NEAR (source.get(), 2.0f / 9.0f, 1.0e-6f);

    running.processor->removeLayer (1);
    running.strip.refreshSources();
    EXPECT_EQ (box.getNumItems(), 2);
    EXPECT_EQ (box.getText(), "Input");
    // The chosen layer is gone, so box and parameter both fall back to the first item.
    EXPECT_EQ (source.get(), 0.0f);
}

TEST (ModStripComponent, looksRightInEveryTab)
{
    constexpr int numFrames = 20, blocksPerFrame = 3, blocksPerNote = 20;
    RunningStrip running (Edition::effect);
    PictureSheet sheet ("modulation-strip");
    sheet.add (running.strip, width, height);
    int block = 0;

    for (int tab = 0; tab < numModulatorsOfAKind; ++tab)
    {
        // The first tab shows already, and click() would flip its key instead of choosing it
        // again.
        if (tab > 0)
            for (const auto which : { lfo, envelopeFollower })
                running.click (which, juce::String (tab + 1));

        constexpr std::array shapes { LFOModulator::sine, LFOModulator::square, LFOModulator::sampleAndHold, LFOModulator::random };
        // Dividing by 7 brings the shape's number into the 0 to 1 range of a host's values.
        running.parameter (tab, "shape").setValueNotifyingHost ((float) shapes[(size_t) tab] / 7.0f);
        running.parameter (tab, "rate").setValueNotifyingHost (0.3f);
        running.parameter (tab, "sync").setValueNotifyingHost (tab == 1 ? 1.0f : 0.0f);
        running.parameter (8 + tab, "value").setValueNotifyingHost (0.3f * (float) tab);

        for (int i = 0; i < numFrames * blocksPerFrame; ++i)
        {
            // The level falls from 0.5 to about 0.002 over 20 blocks and then starts again. Each
            // tab plays 60 blocks, so it gets three whole notes.
            running.processor.play (0.5f * std::exp (-0.3f * (float) (block++ % blocksPerNote)));

            if (i % blocksPerFrame == 0)
                runFrames (1);
        }

        sheet.add (running.strip, width, height);
    }
}
