// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/PanelControls.h"
#include "tests/support/PatchParameters.h"
#include "theme/DesignSystem.h"

using namespace halcyne;

namespace
{
class PanelControlsTest : public testing::Test
{
protected:
    PoolParameter& parameterOf (int index) { return patch.parameters.pool (index); }

    // The order of these members matters. The controls are built from the four before them, so
    // they come last and are destroyed first.
    PatchParameters patch;
    DesignSystem theme;
    juce::Component panel;
    // The first three belong to pool slots 0 to 2, the same numbers that parameterOf() takes.
    // "level" is bound to a parameter outside the pool, so both kinds are covered.
    const ParameterBindings bindings {
        { "sync", "P000", true, { .id = "sync", .interval = 1.0f } },
        { "mode", "P001", true, { .id = "mode", .minValue = 1.0f, .maxValue = 4.0f, .interval = 1.0f } },
        { "beatdiv", "P002", true, { .id = "beatdiv", .maxValue = 22.0f, .defaultValue = 11.0f, .interval = 1.0f } },
        { "level", layerInputLevelId (0), false, {} },
    };
    PanelControls controls { panel, theme, patch.tree, bindings, PanelControls::Colours {} };
};
} // namespace

TEST_F (PanelControlsTest, buttonsAndBoxesFollowTheHost)
{
    // Set before the controls exist, so they have to take up the current value when they are made.
    // A full 1.0 is mode 4, the last key.
    parameterOf (1).setValueNotifyingHost (1.0f);
    auto& sync = controls.addToggle ("sync", "SYNC");
    const auto modes = controls.addRadioRow ("mode", { "12dB", "24dB", "36dB", "48dB" });
    auto& division = controls.addDivisionBox ("beatdiv");
    float seen = -1.0f;
    // The watcher is called at once with the present value, which moves seen from -1 to 0 before
    // the host changes anything.
    controls.watch ("sync", [&] (float value) { seen = value; });

    EXPECT_FALSE (sync.getToggleState());
    EXPECT_TRUE (modes[3]->getToggleState());
    EXPECT_EQ (division.getText(), "8 bars");
    EXPECT_EQ (seen, 0.0f);

    parameterOf (0).setValueNotifyingHost (1.0f);
    // The mode runs from 1 to 4, so a third of the way is 1 + 3 / 3 = 2, the second key. For the
    // division, 12 / 22 is entry 12 counted from zero.
    parameterOf (1).setValueNotifyingHost (1.0f / 3.0f);
    parameterOf (2).setValueNotifyingHost (12.0f / 22.0f);

    EXPECT_TRUE (sync.getToggleState());
    EXPECT_TRUE (modes[1]->getToggleState());
    EXPECT_FALSE (modes[3]->getToggleState());
    EXPECT_EQ (division.getText(), "1/4D");
    EXPECT_EQ (seen, 1.0f);
}

TEST_F (PanelControlsTest, aClickWritesOneGesture)
{
    const auto modes = controls.addRadioRow ("mode", { "12dB", "24dB", "36dB", "48dB" });
    const auto levels = controls.addRadioRow ("level", { "0", "1", "2" });
    auto& division = controls.addDivisionBox ("beatdiv");
    // The records start after the controls are built, so they hold what the clicks write and
    // nothing from the setup. Square brackets mark where a gesture begins and ends.
    const HostRecord mode (parameterOf (1)), beatdiv (parameterOf (2)), level (*patch.tree.getParameter (layerInputLevelId (0)));

    modes[3]->setToggleState (true, juce::sendNotificationSync);
    // Box IDs start at one, so ID 23 is value 22, the top of the range and therefore 1.000.
    division.setSelectedId (23, juce::sendNotificationSync);
    levels[1]->setToggleState (true, juce::sendNotificationSync);

    EXPECT_EQ (mode.text, "[1.000]");
    EXPECT_EQ (beatdiv.text, "[1.000]");
    // The level has a range of its own, so the expected number is read from the parameter. What is
    // tested is that one gesture surrounds it.
    EXPECT_EQ (level.text, "[" + juce::String (patch.tree.getParameter (layerInputLevelId (0))->getValue(), 3) + "]");
}

TEST_F (PanelControlsTest, aClickOnTheLitKeyChoosesOff)
{
    // The last argument is the index of the off value. It has no key, and later keys skip it: off
    // is mode 2, HP is 3 and BP is 4.
    const auto keys = controls.addRadioRowWithOff ("mode", { "LP", "HP", "BP" }, 1);
    // Flips the key's state as a mouse click would, so a lit key is switched off and not pressed
    // again.
    const auto click = [&] (size_t key) { keys[key]->setToggleState (! keys[key]->getToggleState(), juce::sendNotificationSync); };
    const auto lit = [&] { return std::vector { keys[0]->getToggleState(), keys[1]->getToggleState(), keys[2]->getToggleState() }; };
    const HostRecord mode (parameterOf (1));

    click (2);
    EXPECT_EQ (lit(), (std::vector { false, false, true }));
    click (2);
    EXPECT_EQ (lit(), (std::vector { false, false, false }));
    // BP is mode 4, written as 1.000. Clicking it again writes off, mode 2, as (2 - 1) / 3 =
    // 0.333.
    EXPECT_EQ (mode.text, "[1.000][0.333]");

    // Two thirds is mode 3, so a change from the host lights HP after the row was dark.
    parameterOf (1).setValueNotifyingHost (2.0f / 3.0f);
    EXPECT_EQ (lit(), (std::vector { false, true, false }));
}

TEST_F (PanelControlsTest, aKnobReadsAsItsUnitSays)
{
    // Hertz have two decimals at 0.5 but none at 1500, and a value without a unit gets no space
    // after it.
    for (const auto& [unit, value, text] : { std::tuple { "Hz", 0.5, "0.50 Hz" },
                                             { "Hz", 1500.0, "1500 Hz" },
                                             { "%", 12.34, "12.3 %" },
                                             { "dB", 6.0, "6.0 dB" },
                                             { "s", 1.5, "1.50 s" },
                                             { "", 0.707, "0.71" } })
    {
        const ParameterBindings own { { "value", "P003", true, { .id = "value", .maxValue = 2000.0f, .unit = unit } } };
        // Every unit needs its own bindings, hence a second set of controls on the same panel. The
        // bindings are declared before it and so outlive it.
        PanelControls others (panel, theme, patch.tree, own, PanelControls::Colours {});
        EXPECT_EQ (others.addKnob ("value", "VALUE").slider.getTextFromValue (value), text);
    }
}
