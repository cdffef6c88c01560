// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/ModStripComponent.h"

#include "tests/support/Children.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
constexpr int width = 1380, height = ModStripComponent::expandedHeight;

struct RunningStrip
{
    RunningStrip() { strip.setSize (width, height); }

    /** The parameter of one of the twelve modulators. */
    PoolParameter& parameter (int modulator, const juce::String& id) const
    {
        return processor->getHostParameters().pool (processor->getModulation().getBinding (modulator).run.slotOf (id));
    }

    const juce::Component& block (int index) const { return *strip.getChildComponent (index); }

    /** Clicks a button in one of the blocks as the user does. */
    void click (int blockIndex, const juce::String& text) const
    {
        auto& button = *findButton (block (blockIndex), text);
        button.setToggleState (! button.getToggleState(), juce::sendNotificationSync);
    }

    PlayingProcessor processor { Edition::instrument };
    DesignSystem theme;
    ModStripComponent strip { theme, processor->getModulation(), processor->getParameterTree() };
};

enum Block
{
    lfo,
    macro,
    envelopeFollower
};
} // namespace

TEST (ModStripComponent, collapses)
{
    RunningStrip running;
    auto& strip = running.strip;
    juce::String heard;
    strip.onCollapseChanged = [&] (bool isCollapsed) { heard << (isCollapsed ? "collapsed " : "expanded "); };

    for (const auto* text : { "HIDE", "SHOW" })
    {
        auto* button = findButton (strip, text);
        ASSERT_NE (button, nullptr);
        EXPECT_EQ (button->getBounds(), juce::Rectangle (width - 56, 2, 50, 17));
        button->onClick();
        EXPECT_EQ (running.block (macro).isVisible(), ! strip.isCollapsed());
    }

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
    EXPECT_FALSE (isOn ("R"));
    EXPECT_FALSE (isOn ("SYNC"));

    running.click (lfo, "2");
    EXPECT_TRUE (isOn ("R"));
    EXPECT_TRUE (isOn ("SYNC"));

    running.click (lfo, "R");
    EXPECT_EQ (running.parameter (1, "retrig").get(), 0.0f);
    EXPECT_EQ (running.parameter (0, "retrig").get(), 0.0f);
}
