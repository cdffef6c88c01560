// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/TransformerPanel.h"
#include "tests/support/PlayingProcessor.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** An engine's panel in a patch, whose controls are found by their class and text. */
struct ShownEngine
{
    explicit ShownEngine (const juce::String& id)
    {
        // The engine must be in the patch before its panel can be made. Setting the size lays the
        // children out, and the rate knob below is found by the place this gives it.
        processor.setEngines (0, { id });
        panel = processor->createEnginePanel (0, 0, theme);
        panel->setSize (processor->getEngine (0, 0)->getPanelWidth(), 226);
    }

    template <typename Control>
    Control& find (std::function<bool (Control&)> isWanted)
    {
        // Searches the direct children in order and takes the first that fits. A miss throws, so
        // the test ends there instead of going on with a null control.
        for (auto* child : panel->getChildren())
            if (auto* control = dynamic_cast<Control*> (child); control != nullptr && isWanted (*control))
                return *control;

        throw std::runtime_error ("no such control");
    }

    juce::TextButton& button (const juce::String& text)
    {
        return find<juce::TextButton> ([&] (auto& b) { return b.getButtonText() == text; });
    }

    // Members are destroyed in reverse order, so the panel goes before the theme and the processor
    // it was made with.
    PlayingProcessor processor;
    DesignSystem theme;
    std::unique_ptr<TransformerPanel> panel;
};
} // namespace

TEST (VCFPanel, hasNoSlopeForAComb)
{
    ShownEngine vcf ("vcf");
    // Mode 4 is the comb, which greys the slope button out; mode 3 has to bring it back.
    vcf.processor.setEngineParameter (0, 0, "mode", 4.0f);
    EXPECT_TRUE (vcf.button ("COMB").getToggleState());
    EXPECT_FALSE (vcf.button ("12dB").isEnabled());

    vcf.processor.setEngineParameter (0, 0, "mode", 3.0f);
    EXPECT_TRUE (vcf.button ("12dB").isEnabled());
}

TEST (SyncedRateKnob, showsDivisionsWhileItFollowsTheHost)
{
    for (const char* id : { "phaser", "chorus", "flanger" })
    {
        ShownEngine engine (id);
        // The knob is told from the panel's other sliders by its corner, so moving it in the
        // layout breaks this search.
        auto& rate = engine.find<juce::Slider> ([] (auto& slider) { return slider.getX() == 21 && slider.getY() == 48; });
        auto& division = engine.find<juce::ComboBox> ([] (auto&) { return true; });
        EXPECT_TRUE (rate.isVisible() && ! division.isVisible()) << id;

        engine.processor.setEngineParameter (0, 0, "sync", 1.0f);
        engine.processor.setEngineParameter (0, 0, "beatdiv", 13.0f);
        EXPECT_TRUE (! rate.isVisible() && division.isVisible()) << id;
        EXPECT_EQ (division.getText(), "1/4T") << id;
    }
}
