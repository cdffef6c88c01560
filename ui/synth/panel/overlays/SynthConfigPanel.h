// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/editor/FieldFocus.h"
#include "ui/synth/panel/binding/SynthControlSet.h"
#include "ui/synth/panel/overlays/VelocityCurveEditor.h"

namespace halcyne
{

/** What the dialog "Configuration" holds: how a synthesiser is played, and what its patch asks of the editor. Every
    change holds at once. */
class SynthConfigPanel final : public juce::Component
{
public:
    explicit SynthConfigPanel (SynthPanelContext&);

    void refreshFromParameters() { controls.refresh(); }

    void paint (juce::Graphics&) override;
    std::unique_ptr<juce::ComponentTraverser> createKeyboardFocusTraverser() override { return std::make_unique<FieldFocus::Traverser>(); }

private:
    void addBendRangeField();
    void addGlobalVoicesBox();
    void addBackgroundBox();
    void addChoiceBox (const juce::String& id, juce::Rectangle<int> place, const char* tooltip);
    void addBox (const juce::StringArray& items,
                 juce::Rectangle<int> place,
                 const char* tooltip,
                 std::function<int()> read,
                 std::function<void (int)> write);

    SynthPanelContext& context;
    FieldFocus fieldFocus { *this };
    SynthControlSet controls { context, *this };
    juce::TooltipWindow tooltips { this, 600 }; // the editor's can't reach into a window of its own
};

} // namespace halcyne
