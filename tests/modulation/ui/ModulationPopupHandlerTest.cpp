// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationPopupHandler.h"

#include "plugin/panels/TransformerPanel.h"
#include "tests/support/Children.h"
#include "tests/support/Mouse.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** A window with a filter's panel, whose knobs can be modulated. */
class FilterWindow : public juce::Component
{
public:
    explicit FilterWindow (Edition edition = Edition::instrument) : processor (edition)
    {
        processor.setEngines (0, { "lpf" });
        panel = processor->createEnginePanel (0, 0, theme);
        panel->setBounds (20, 20, processor->getEngine (0, 0)->getPanelWidth(), 226);
        setSize (420, 420);
        addAndMakeVisible (*panel);
        handler.attachToSliders (*this);
        handler.onRoutesChanged = [this] { ++numEdits; };
    }

    void paint (juce::Graphics& g) override { g.fillAll (juce::Colour (0xff10141f)); }

    juce::Slider& knob (const juce::String& id) const
    {
        const auto knobs = findChildren<juce::Slider> (*panel);
        const juce::var slot (processor.slotOf (0, 0, id));
        return **std::find_if (knobs.begin(), knobs.end(), [&] (auto* k) { return k->getProperties()["poolSlot"] == slot; });
    }

    void openInspector (const juce::String& id = "cutoff")
    {
        Mouse (knob (id), handler).press (juce::ModifierKeys::rightButtonModifier);
    }

    int addRoute (ModulationKind kind, int index, const juce::String& id = "cutoff", float depth = 0.5f)
    {
        return modulation.addRoute (
            { .sourceKind = kind, .sourceIndex = index, .targetSlot = processor.slotOf (0, 0, id), .depth = depth });
    }

    /** The only one of this class that the window shows, or nullptr. */
    template <typename Type>
    Type* get() const
    {
        const auto found = findChildren<Type> (*this);
        return found.size() == 1 ? found.front() : nullptr;
    }

    void click (const juce::String& buttonText)
    {
        findButton (*this, buttonText)->onClick();
        handler.refreshModBadges();
    }

    void playFrame()
    {
        processor.play();
        handler.refreshModBadges();
    }

    int numEdits = 0;
    PlayingProcessor processor;
    ModulationEngine& modulation = processor->getModulation();
    DesignSystem theme;
    std::unique_ptr<TransformerPanel> panel;
    ModulationPopupHandler handler { modulation, theme };
};
} // namespace

TEST (ModulationPopupHandler, countsAndMutesTheRoutesOfAKnob)
{
    FilterWindow window;
    auto& knob = window.knob ("cutoff");
    const auto offset = [&] { return (float) knob.getProperties()["ds_modOffset"]; };

    window.processor.set (window.modulation.getBinding (8).run.start, 0.5f);
    window.addRoute (ModulationKind::macro, 0, "cutoff", 0.8f);
    const int second = window.addRoute (ModulationKind::macro, 1, "cutoff", 0.5f);
    window.modulation.editRoute (second, [] (auto& route) { route.muted = true; });
    window.playFrame();

    const juce::Component::SafePointer badge (window.get<ModBadge>());
    ASSERT_NE (badge, nullptr);
    EXPECT_EQ (badge->getBounds(), juce::Rectangle (knob.getRight() - 5, knob.getY() - 5, 14, 14));
    EXPECT_EQ ((int) knob.getProperties()["ds_modCount"], 2);
    EXPECT_NEAR (offset(), 0.4f, 1.0e-6f);

    for (const bool muted : { true, false })
    {
        Mouse (*badge).press();
        window.playFrame();

        for (const auto& route : window.modulation.copyRoutes())
            EXPECT_EQ (route.muted, muted);

        EXPECT_NEAR (offset(), muted ? 0.0f : 0.4f, 1.0e-6f);
    }

    EXPECT_EQ (window.numEdits, 2);

    knob.setVisible (false);
    window.playFrame();
    EXPECT_FALSE (badge->isVisible());

    window.modulation.clearRoutes();
    window.playFrame();
    EXPECT_EQ (badge, nullptr);
    EXPECT_EQ ((int) knob.getProperties()["ds_modCount"], 0);
    EXPECT_EQ (offset(), 0.0f);
}

TEST (ModulationPopupHandler, editsRoutesInTheInspector)
{
    FilterWindow window;
    auto& modulation = window.modulation;
    PictureSheet sheet ("modulation-inspector");

    window.openInspector();
    auto* inspector = window.get<ModulationInspectorComponent>();
    ASSERT_NE (inspector, nullptr);
    EXPECT_EQ (inspector->getHeight(), 116);
    sheet.add (window, 420, 420);

    auto& box = *window.get<juce::ComboBox>();
    box.setSelectedItemIndex (1, juce::sendNotificationSync);
    window.playFrame();
    ASSERT_EQ (modulation.copyRoutes().size(), 1u);
    EXPECT_TRUE (modulation.copyRoutes()[0].bipolar);
    EXPECT_EQ (modulation.copyRoutes()[0].depth, 0.5f);
    EXPECT_EQ (box.getText(), "+ Add source...");
    EXPECT_EQ (box.getItemText (1), "LFO 2");
    sheet.add (window, 420, 420);
}
