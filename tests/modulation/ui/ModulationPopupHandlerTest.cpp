// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationPopupHandler.h"

#include "plugin/panels/TransformerPanel.h"
#include "tests/support/Children.h"
#include "tests/support/Display.h"
#include "tests/support/MessageLoop.h"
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
    // The panel has to be a child before attachToSliders is called, because the handler looks for
    // sliders below the window.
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

    // Looks a knob up by the parameter slot stored in its properties. The id must belong to a knob
    // of this panel.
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

    // Returns the route's index, which editRoute and setRouteVia take. It goes straight to the
    // engine and so doesn't count in numEdits.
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

    // Runs the button's handler directly, without a mouse, and then refreshes, so that the
    // components match the routes before the test looks at them.
    void click (const juce::String& buttonText)
    {
        findButton (*this, buttonText)->onClick();
        handler.refreshModBadges();
    }

    // The audio is processed first, so that the refresh sees the values of this frame.
    void playFrame()
    {
        processor.play();
        handler.refreshModBadges();
    }

    int numEdits = 0;
    // The order of the members matters. modulation refers into the processor, and the handler,
    // being last, is destroyed first, while the panel and its knobs still exist.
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

    // Sets the first macro to 0.5, which at depth 0.8 gives the offset of 0.4. The second route is
    // muted: it counts on the badge but adds nothing.
    window.processor.set (window.modulation.getBinding (8).allocation.start, 0.5f);
    window.addRoute (ModulationKind::macro, 0, "cutoff", 0.8f);
    const int second = window.addRoute (ModulationKind::macro, 1, "cutoff", 0.5f);
    window.modulation.editRoute (second, [] (auto& route) { route.muted = true; });
    window.playFrame();

    // A SafePointer becomes null when its component is deleted, which is how the end of the test
    // tells a removed badge from a hidden one.
    const juce::Component::SafePointer badge (window.get<ModBadge>());
    ASSERT_NE (badge, nullptr);
    EXPECT_EQ (badge->getBounds(), juce::Rectangle (knob.getRight() - 5, knob.getY() - 5, 14, 14));
    EXPECT_EQ ((int) knob.getProperties()["ds_modCount"], 2);
    EXPECT_NEAR (offset(), 0.4f, 1.0e-6f);

    // A click treats the routes as a group: while one is still active all get muted, and the next
    // click wakes them all, also the one that was muted before.
    for (const bool muted : { true, false })
    {
        Mouse (*badge).press();
        window.playFrame();

        for (const auto& route : window.modulation.copyRoutes())
            EXPECT_EQ (route.muted, muted);

        EXPECT_NEAR (offset(), muted ? 0.0f : 0.4f, 1.0e-6f);
    }

    // One edit for each click, not one for each route.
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

// The interface works out the offset that it shows, and this must agree with the engine's for each
// kind of shaping: polarity, via, steps, scale and muting.
TEST (ModulationPopupHandler, showsTheOffsetThatTheParameterGets)
{
    using Kind = ModulationKind;
    const std::vector<ModulationRoute> routes {
        { .sourceKind = Kind::lfo, .depth = 0.5f, .bipolar = true },
        { .sourceKind = Kind::lfo, .depth = -0.5f },
        { .sourceKind = Kind::macro, .depth = 0.5f, .viaKind = Kind::lfo, .viaIndex = 1, .viaAmount = 0.7f },
        { .sourceKind = Kind::macro, .depth = 0.5f, .viaKind = Kind::slow, .viaAmount = 0.3f },
        { .sourceKind = Kind::macro, .depth = 1.0f, .quantiseSteps = 4 },
        { .sourceKind = Kind::macro, .depth = 1.0f, .scale = 2 },
        { .sourceKind = Kind::macro, .depth = 1.0f, .muted = true },
    };

    PictureSheet sheet ("modulation-badges");

    for (size_t i = 0; i < routes.size(); ++i)
    {
        FilterWindow window;
        const int slot = window.processor.slotOf (0, 0, "cutoff");
        auto route = routes[i];
        // The slot is known only once a window exists, so the table leaves it open.
        route.targetSlot = slot;
        window.modulation.addRoute (route);
        window.processor.set (slot, 0.3f);
        // 0.6 lies between two of the four steps and snaps to 0.5, so leaving out the snapping
        // would show.
        window.processor.set (window.modulation.getBinding (8).allocation.start, 0.6f);

        // A slewed via carries its state from frame to frame, so a single frame wouldn't show
        // whether both sides keep in step.
        for (int frame = 0; frame < 10; ++frame)
            window.playFrame();

        EXPECT_NEAR ((float) window.knob ("cutoff").getProperties()["ds_modOffset"], window.modulation.getOffset (slot), 0.001f)
            << "route " << i;
        sheet.add (*window.panel, window.panel->getWidth(), window.panel->getHeight());
    }
}

TEST (ModulationPopupHandler, listsRoutesWhileTheMouseIsOverAKnob)
{
    FilterWindow window;
    Mouse mouse (window.knob ("cutoff"), window.handler);
    const auto isShown = [&] { return window.get<ModulationTooltipComponent>() != nullptr; };

    mouse.enter();
    EXPECT_FALSE (isShown());

    window.addRoute (ModulationKind::midi, 3, "cutoff", -0.257f);
    window.addRoute (ModulationKind::lfo, 0);
    // The list is made when the mouse enters, so it has to enter again after the routes were
    // added.
    mouse.enter();
    ASSERT_TRUE (isShown());
    EXPECT_EQ (window.get<ModulationTooltipComponent>()->getHeight(), 58);
    PictureSheet ("modulation-summary").add (window, 420, 420);

    mouse.leave();
    EXPECT_FALSE (isShown());
}

//==============================================================================
TEST (ModulationInspector, addsShapesAndRemovesRoutes)
{
    FilterWindow window;
    auto& modulation = window.modulation;
    // Fetches a fresh copy each time, so the checks see the engine's current route and not an
    // earlier one.
    const auto route = [&] (size_t index = 0) { return modulation.copyRoutes()[index]; };
    const auto hasButton = [&] (const juce::String& text) { return findButton (window, text) != nullptr; };
    PictureSheet sheet ("modulation-inspector");

    window.openInspector();
    auto* inspector = window.get<ModulationInspectorComponent>();
    ASSERT_NE (inspector, nullptr);
    EXPECT_EQ (inspector->getHeight(), 116);
    sheet.add (window, 420, 420);

    auto& box = *window.get<juce::ComboBox>();
    // The synchronous notification adds the route before the call returns. The box then goes back
    // to its prompt, ready for another source.
    box.setSelectedId (1, juce::sendNotificationSync);
    window.playFrame();
    EXPECT_TRUE (route().bipolar);
    EXPECT_EQ (route().depth, 0.5f);
    EXPECT_EQ (box.getText(), "+ Add source...");
    EXPECT_EQ (box.getItemText (1), "LFO 2");
    sheet.add (window, 420, 420);

    for (const int steps : { 2, 4, 8, 16, 32, 0 })
    {
        const int before = route().quantiseSteps;
        // The button shows the current number of steps, or Q for none, so its text has to be
        // worked out before each click. After 32 it returns to none.
        window.click (before == 0 ? "Q" : juce::String (before));
        EXPECT_EQ (route().quantiseSteps, steps);
    }

    EXPECT_FALSE (findButton (window, "1 OCT")->isEnabled());
    // Edits the engine behind the inspector's back. Only the refresh can bring the new scale into
    // the row.
    modulation.editRoute (0, [] (auto& edited) { edited.scale = 2; });
    window.handler.refreshModBadges();
    EXPECT_TRUE (hasButton ("Major")) << "edits from elsewhere are shown too";
    window.click ("1 OCT");
    EXPECT_EQ (route().scaleOctaves, 2);
    // Choosing steps clears the scale, so the scale's button goes back from Major to P.
    window.click ("Q");
    EXPECT_TRUE (hasButton ("P")) << "steps and scales exclude each other";

    auto& row = *window.get<ModulationInspectorRow>();
    Mouse mouse (row);
    mouse.press();
    // Aims a quarter of the way along a span of 220 that starts at 90. For a bipolar route that is
    // 2 * 0.25 - 1 = -0.5.
    mouse.drag (90.0f + 0.25f * 220.0f - 20.0f, 0.0f);
    EXPECT_NEAR (route().depth, -0.5f, 0.001f);
    // Changing to unipolar also turns the depth of -0.5 into 0.5.
    window.click ("BIP");
    EXPECT_EQ (route().depth, 0.5f);
    EXPECT_TRUE (hasButton ("UNI"));

    const int macro = window.addRoute (ModulationKind::macro, 1, "cutoff", 0.3f);
    window.addRoute (ModulationKind::midi, 3, "cutoff", 0.8f);
    modulation.setRouteVia (macro, ModulationKind::smooth, 0, 0.6f);
    window.playFrame();
    EXPECT_EQ (inspector->getHeight(), 238);
    // The inspector has grown with its rows and must still fit into the window.
    EXPECT_TRUE (window.getLocalBounds().contains (inspector->getBounds()));
    sheet.add (window, 420, 420);

    // Earlier steps have counted edits too, so only the difference is checked.
    const int numEdits = window.numEdits;
    window.click ("x");
    EXPECT_EQ (modulation.copyRoutes().size(), 2u);
    EXPECT_EQ (inspector->getHeight(), 190);
    EXPECT_EQ (window.numEdits, numEdits + 1);
}

TEST (ModulationInspector, hasNoViaInTheEffect)
{
    FilterWindow window (Edition::effect);
    const int index = window.addRoute (ModulationKind::lfo, 0);
    // The via is set in the engine on purpose: even then, the effect's row neither offers the
    // button nor makes room for it.
    window.modulation.setRouteVia (index, ModulationKind::macro, 0, 1.0f);
    window.openInspector();
    EXPECT_EQ (findButton (window, "VIA"), nullptr);
    EXPECT_EQ (window.get<ModulationInspectorRow>()->getHeight(), 74);
}

TEST (ModulationInspector, goesWithItsKnob)
{
    FilterWindow window;
    window.openInspector ("resonance");
    // Detaching another knob leaves the inspector open. Detaching the whole panel includes its own
    // knob and closes it.
    window.handler.detachFromSliders (window.knob ("cutoff"));
    EXPECT_NE (window.get<ModulationInspectorComponent>(), nullptr);
    window.handler.detachFromSliders (*window.panel);
    EXPECT_EQ (window.get<ModulationInspectorComponent>(), nullptr);

    window.handler.attachToSliders (window);
    window.openInspector();
    window.handler.dismissPopupsIfMouseOutside();
    EXPECT_EQ (window.get<ModulationInspectorComponent>(), nullptr);
}

TEST (ModulationInspector, opensAtARightClickAndClosesAtAClickOutside)
{
    bool isOver = false;
    HALCYNE_REQUIRE_DISPLAY()

    FilterWindow window;
    // Gives the window a native peer, which the clicks below go through instead of the Mouse
    // helper.
    window.addToDesktop (0);
    window.setVisible (true);

    const auto click = [&] (juce::Point<int> position, int button) {
        // The first event presses the button, and the second, with no buttons, releases it.
        for (const int buttons : { button, 0 })
            window.getPeer()->handleMouseEvent (
                juce::MouseInputSource::InputSourceType::mouse, position.toFloat(), buttons, 0.0f, 0.0f, 0);
    };
    const auto getInspector = [&] { return window.get<ModulationInspectorComponent>(); };
    auto& messages = *juce::MessageManager::getInstance();

    click (window.getLocalPoint (&window.knob ("cutoff"), juce::Point (20, 20)), juce::ModifierKeys::rightButtonModifier);
    ASSERT_NE (getInspector(), nullptr);

    // Each stage is posted as a message, so that whatever the click before it has posted gets its
    // turn first. The lambdas capture by reference, which works because runMessagesUntil keeps
    // this function's variables alive until the last stage.
    messages.callAsync (
        [&] {
            // A click inside must leave the inspector open. Only the later one at 10, 10 is meant
            // to close it.
            click (getInspector()->getBounds().getCentre(), juce::ModifierKeys::leftButtonModifier);
            messages.callAsync (
                [&] {
                    EXPECT_NE (getInspector(), nullptr);
                    click ({ 10, 10 }, juce::ModifierKeys::leftButtonModifier);
                    // One more round through the queue before the wait ends, so that a closing
                    // which was itself posted has taken place.
                    messages.callAsync ([&] { isOver = true; });
                });
        });
    runMessagesUntil (isOver);
    EXPECT_EQ (getInspector(), nullptr);
}
