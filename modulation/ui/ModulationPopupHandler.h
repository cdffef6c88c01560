// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ui/ModBadge.h"
#include "modulation/ui/ModulationInspectorComponent.h"
#include "modulation/ui/ModulationTooltipComponent.h"

namespace halcyne
{

/** Gives every knob that stands for a pool slot its modulation, without the knob knowing of it.

    A badge counts the routes into the knob, the mouse over it shows them, and a right click opens the inspector. The owner
    attaches whatever holds knobs and calls refreshModBadges() for each frame.
*/
class ModulationPopupHandler final : public juce::MouseListener
{
public:
    ModulationPopupHandler (ModulationEngine&, DesignSystem&);
    ~ModulationPopupHandler() override;

    /** The user has edited routes. */
    std::function<void()> onRoutesChanged;

    /** Takes on all knobs below this component. */
    void attachToSliders (juce::Component&);

    /** Leaves the knobs below this component alone; the popups that belong to one of them close. */
    void detachFromSliders (juce::Component&);
    void detachAll();

    /** For when what lies under the popups moves. */
    void dismissPopupsIfMouseOutside();

    void refreshModBadges();

    void mouseEnter (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    /** The sum of what is aimed at a slot. */
    struct SlotModulation
    {
        int numRoutes = 0;
        bool allMuted = true;
        float offset = 0.0f;
    };

    struct Knob
    {
        juce::Component::SafePointer<juce::Slider> slider;
        int slot;
        std::unique_ptr<ModBadge> badge;
    };

    void detachIf (const std::function<bool (const juce::Slider&)>&);
    void openInspector (juce::Slider&, int slot);
    void show (Knob&, const SlotModulation&);
    void toggleMute (int slot);

    ModulationEngine& engine;
    DesignSystem& theme;
    std::vector<Knob> knobs;
    juce::Component::SafePointer<juce::Slider> inspectedKnob;
    std::unique_ptr<ModulationInspectorComponent> inspector;
    std::unique_ptr<ModulationTooltipComponent> summary;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (ModulationPopupHandler)
};

} // namespace halcyne
