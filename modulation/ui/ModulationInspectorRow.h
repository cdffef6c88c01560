// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"
#include "modulation/ui/ModulationSourceMenu.h"
#include "theme/DesignSystem.h"
#include "theme/HCSlider.h"

namespace halcyne
{

/** One route in the inspector: its depth, which is dragged, with a marker that moves with the source, and the controls that
    shape it. */
class ModulationInspectorRow final : public juce::Component
{
public:
    ModulationInspectorRow (ModulationEngine&, DesignSystem&, const ModulationRoute&);

    /** The route was changed here. */
    std::function<void()> onEdited;

    /** Brings the row in line with its route, which may have changed elsewhere. */
    void showRoute (const ModulationRoute&);
    void showSourceValue (float);

    ModulationSourceId getSource() const noexcept { return { route.sourceKind, route.sourceIndex }; }
    bool hasVia() const noexcept { return route.viaKind != ModulationKind::none; }
    int getPreferredHeight() const noexcept;

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void addButton (juce::TextButton&, std::function<void()> onClick, const juce::String& tooltip = {});
    void addViaControls();
    void refreshControls();

    int findRoute() const;
    void edit (const std::function<void (ModulationRoute&)>&);
    void remove();
    void setVia (const ModulationSourceId&, float amount);
    void chooseVia();
    void chooseScale();

    float getTrackX (float depth) const;
    juce::Rectangle<float> getTrack() const;
    juce::Rectangle<float> getMarker() const;
    void paintDepth (juce::Graphics&) const;
    void paintVia (juce::Graphics&) const;

    ModulationEngine& engine;
    DesignSystem& theme;
    const juce::Colour colour;
    ModulationRoute route;
    float sourceValue = 0.0f;
    bool isDraggingDepth = false;

    juce::TextButton removeButton { "x" }, polarityButton, quantiseButton, scaleButton, octaveButton, viaButton { "VIA" };
    HCSlider viaSlider;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (ModulationInspectorRow)
};

} // namespace halcyne
