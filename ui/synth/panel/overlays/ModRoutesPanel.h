// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/control/VoiceRoutes.h"
#include "ui/synth/panel/binding/SynthControlSet.h"

namespace halcyne
{

/** A floating table of the routes that a synthesiser's voices have, with their amounts to edit. It scrolls when they are many. */
class ModRoutesPanel final : public juce::Component
{
public:
    static constexpr int width = 560, minHeight = 140;

    /** A press on the opener is left to it. */
    ModRoutesPanel (SynthPanelContext&, const juce::Component& opener);
    ~ModRoutesPanel() override;

    /** "X", Escape or a press anywhere else. */
    std::function<void()> onClose;

    /** Lists the routes as they are now. */
    void rebuildRows();
    int getWantedHeight() const;

    void paint (juce::Graphics&) override;
    void resized() override;
    void visibilityChanged() override;
    void mouseDown (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    struct Row;

    void editRoute (const SynthModRoute&, const std::function<void (const ModulationRoute&)>& edit) const;

    SynthPanelContext& context;
    const juce::Component& opener;
    SynthControlSet controls { context, *this };
    juce::TextButton& closeKey;
    juce::Component list;
    juce::OwnedArray<Row> rows;
    juce::Viewport viewport;
};

} // namespace halcyne
