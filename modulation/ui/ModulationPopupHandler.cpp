// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationPopupHandler.h"

#include "modulation/ui/LiveRoute.h"

namespace halcyne
{

namespace
{
// Ties sliders to the modulation engine through their properties and their mouse events.
// attachToSliders() fills the list of knobs; after that refreshModBadges() copies the engine's
// routes, sums them by slot, and passes each sum to a badge beside the slider and to properties on
// it. The two popups are owned here but live as children of the window, and no summary opens while
// the inspector is open. Edits go to the engine and are then announced through onRoutesChanged.
const juce::Identifier slotProperty ("poolSlot"), countProperty ("ds_modCount"), offsetProperty ("ds_modOffset");

// A slider without the property gives -1, which attachToSliders() takes to mean that it isn't a
// knob for a slot.
int getSlot (const juce::Slider& slider)
{
    const auto* slot = slider.getProperties().getVarPointer (slotProperty);
    return slot != nullptr ? (int) *slot : -1;
}

/** Calls the function with every slider below the component. */
template <typename Function>
void forEachSlider (juce::Component& component, Function&& function)
{
    // This walks the live list of children, so the function must not add or remove components.
    for (auto* child : component.getChildren())
    {
        if (auto* slider = dynamic_cast<juce::Slider*> (child))
            function (*slider);

        forEachSlider (*child, function);
    }
}

/** The editor that the knob is in, or whatever is outermost. */
juce::Component& findWindow (juce::Component& knob)
{
    auto* editor = knob.findParentComponentOfClass<juce::AudioProcessorEditor>();
    return editor != nullptr ? *editor : *knob.getTopLevelComponent();
}

/** Puts a popup over or under a knob, in front of everything and within the window. */
void showAt (juce::Component& popup, juce::Component& knob, bool above)
{
    constexpr int gap = 4;
    auto& window = findWindow (knob);
    // The popup becomes a child of the window, so the knob's area is needed in the window's
    // coordinates.
    const auto anchor = window.getLocalArea (&knob, knob.getLocalBounds());
    const int x = anchor.getCentreX() - popup.getWidth() / 2;
    const int y = above ? anchor.getY() - popup.getHeight() - gap : anchor.getBottom() + gap;

    // A popup that would stick out is pushed back in, even over its knob: with the knob's top at
    // 20 and a height of 42, y is 20 - 42 - 4 = -26 and becomes 4.
    popup.setBounds (popup.getBounds().withPosition (x, y).constrainedWithin (window.getLocalBounds().reduced (gap)));
    popup.setAlwaysOnTop (true);
    window.addAndMakeVisible (popup);
}
} // namespace

ModulationPopupHandler::ModulationPopupHandler (ModulationEngine& e, DesignSystem& t) : engine (e), theme (t) {}

ModulationPopupHandler::~ModulationPopupHandler()
{
    // The sliders may live longer than this listener and must not keep a pointer to it.
    detachAll();
}

//==============================================================================
void ModulationPopupHandler::attachToSliders (juce::Component& root)
{
    forEachSlider (root,
                   [this] (juce::Slider& slider) {
                       // Lets the same root be attached again after knobs were added to it,
                       // without a second entry and badge for the old ones.
                       const bool isKnown = std::any_of (
                           knobs.begin(), knobs.end(), [&] (const auto& knob) { return knob.slider == &slider; });

                       // Negative slots must stay out, because refreshModBadges() uses the slot as
                       // an array index.
                       if (isKnown || getSlot (slider) < 0 || engine.isModulatorParameterSlot (getSlot (slider)))
                           return;

                       slider.addMouseListener (this, false);
                       knobs.push_back ({ &slider, getSlot (slider), nullptr });
                   });
}

// Only knobs that are still below the component are found, so call this before they are taken out
// of it.
void ModulationPopupHandler::detachFromSliders (juce::Component& root)
{
    detachIf ([&] (const juce::Slider& slider) { return root.isParentOf (&slider); });
}

void ModulationPopupHandler::detachAll()
{
    detachIf ([] (const juce::Slider&) { return true; });
}

void ModulationPopupHandler::detachIf (const std::function<bool (const juce::Slider&)>& shouldGo)
{
    // The summary closes whichever knob it belongs to; the mouse brings it back.
    summary.reset();

    // The pointer is null once the inspected slider has been deleted, and then the inspector has
    // nothing left to belong to.
    if (inspectedKnob == nullptr || shouldGo (*inspectedKnob))
        inspector.reset();

    // Entries whose slider was deleted go too, whatever the caller asked for. Erasing an entry
    // destroys its badge, which thereby leaves its parent.
    std::erase_if (knobs,
                   [&] (const Knob& knob) {
                       if (knob.slider != nullptr && ! shouldGo (*knob.slider))
                           return false;

                       if (knob.slider != nullptr)
                           knob.slider->removeMouseListener (this);

                       return true;
                   });
}

//==============================================================================
void ModulationPopupHandler::mouseEnter (const juce::MouseEvent& event)
{
    auto* slider = dynamic_cast<juce::Slider*> (event.eventComponent);

    if (slider == nullptr || inspector != nullptr)
        return;

    // Muted routes stay in the list; only those into other slots are dropped.
    auto routes = engine.copyRoutes();
    std::erase_if (routes, [slot = getSlot (*slider)] (const auto& route) { return route.targetSlot != slot; });

    if (routes.empty())
        return;

    summary = std::make_unique<ModulationTooltipComponent> (theme, slider->getProperties()["paramDisplayName"], routes);
    showAt (*summary, *slider, true);
}

void ModulationPopupHandler::mouseExit (const juce::MouseEvent&)
{
    summary.reset();
}

void ModulationPopupHandler::mouseDown (const juce::MouseEvent& event)
{
    auto* slider = dynamic_cast<juce::Slider*> (event.eventComponent);

    if (slider != nullptr && event.mods.isRightButtonDown())
        openInspector (*slider, getSlot (*slider));
}

void ModulationPopupHandler::openInspector (juce::Slider& slider, int slot)
{
    const auto& properties = slider.getProperties();
    const bool takesVoiceSources = properties["synthModTarget"].toString().isNotEmpty();

    summary.reset();
    // Set along with the inspector, so that detachIf() can tell whether the inspector's knob is
    // leaving.
    inspectedKnob = &slider;
    inspector = std::make_unique<ModulationInspectorComponent> (
        engine, theme, ModulationInspectorComponent::Target { slot, properties["paramDisplayName"], takesVoiceSources });
    // This destroys the inspector from within its own callback, so it must not touch its members
    // after calling onClose.
    inspector->onClose = [this] { inspector.reset(); };
    inspector->onRoutesChanged = [this] { juce::NullCheckedInvocation::invoke (onRoutesChanged); };
    showAt (*inspector, slider, false);

    if (inspector->isShowing())
        inspector->grabKeyboardFocus(); // for Escape
}

void ModulationPopupHandler::dismissPopupsIfMouseOutside()
{
    // An open menu counts as use, since the mouse is then over the menu and not over the
    // inspector.
    const bool isInUse =
        inspector != nullptr && (ModulationInspectorComponent::isMenuOpen() || inspector->isMouseOver (true));

    if (isInUse)
        return;

    inspector.reset();
    summary.reset();
}

//==============================================================================
void ModulationPopupHandler::refreshModBadges()
{
    // Read before the copy: if a route changes in between, the number is older than the routes,
    // not newer.
    const auto version = engine.getRouteChangeCounter();
    const auto routes = engine.copyRoutes();
    std::array<SlotModulation, numPoolSlots> slots;

    for (int i = 0; i < (int) routes.size(); ++i)
    {
        const auto& route = routes[(size_t) i];

        if (! juce::isPositiveAndBelow (route.targetSlot, numPoolSlots))
            continue;

        // The index i stays the route's place in the whole list, also after skipped routes,
        // because getLiveOffset() is given it.
        auto& slot = slots[(size_t) route.targetSlot];
        ++slot.numRoutes;
        // Starts as true, so one sounding route is enough to make it false for good.
        slot.allMuted = slot.allMuted && route.muted;
        slot.offset += getLiveOffset (engine, route, i);
    }

    // A knob that has lost its last route still has its badge and is shown once more, which clears
    // the badge and the offset.
    for (auto& knob : knobs)
        if (const auto& slot = slots[(size_t) knob.slot]; knob.slider != nullptr && (slot.numRoutes > 0 || knob.badge != nullptr))
            show (knob, slot);

    if (inspector != nullptr)
        inspector->showRoutes (routes, version);
}

void ModulationPopupHandler::show (Knob& knob, const SlotModulation& modulation)
{
    constexpr int badgeSize = 14, overlap = 5;
    constexpr float smallestMove = 0.0005f;
    auto& slider = *knob.slider;
    auto& properties = slider.getProperties();
    properties.set (countProperty, modulation.numRoutes);

    if (modulation.numRoutes == 0)
    {
        knob.badge.reset();
    }
    else if (auto* parent = slider.getParentComponent())
    {
        if (knob.badge == nullptr)
        {
            knob.badge = std::make_unique<ModBadge>();
            // The slot is captured by value, as the Knob itself moves when the vector grows or
            // shrinks.
            knob.badge->onClick = [this, slot = knob.slot] { toggleMute (slot); };
            // The badge is a sibling of the slider, so it can hang over the corner: a right edge
            // at 60 and a top at 20 put it at 55, 15. It stays hidden until it has its bounds.
            parent->addChildComponent (*knob.badge);
        }

        knob.badge->show (modulation.numRoutes, modulation.allMuted);
        knob.badge->setBounds (slider.getRight() - overlap, slider.getY() - overlap, badgeSize, badgeSize);
        knob.badge->setVisible (slider.isVisible());
    }

    // Compares with the offset last stored, not with the last frame's, so slow drift adds up:
    // steps of 0.0002 repaint at the third, with 0.0006. A property not yet set counts as 0.
    if (std::abs (modulation.offset - (float) properties[offsetProperty]) > smallestMove)
    {
        properties.set (offsetProperty, modulation.offset);
        slider.repaint();
    }
}

void ModulationPopupHandler::toggleMute (int slot)
{
    const auto routes = engine.copyRoutes();
    const auto isSounding = [=] (const ModulationRoute& route) { return route.targetSlot == slot && ! route.muted; };
    // If some routes are muted and others not, the first click mutes all of them and the next one
    // brings all back.
    const bool mute = std::any_of (routes.begin(), routes.end(), isSounding);

    // Places in the copy serve as the engine's indices, so the order of its routes must hold
    // throughout the loop.
    for (int i = 0; i < (int) routes.size(); ++i)
        if (routes[(size_t) i].targetSlot == slot)
            engine.editRoute (i, [=] (ModulationRoute& route) { route.muted = mute; });

    juce::NullCheckedInvocation::invoke (onRoutesChanged);
}

} // namespace halcyne
