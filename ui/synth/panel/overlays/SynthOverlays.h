// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/EditorAlerts.h"
#include "ui/synth/panel/overlays/ModRoutesPanel.h"
#include "ui/synth/panel/overlays/SynthConfigPanel.h"

namespace halcyne
{

/** What opens over the synthesiser's panel from the keys in the display's corner: its routes and its configuration. */
class SynthOverlays
{
public:
    SynthOverlays (SynthPanelContext&, juce::Component& panel, juce::Button& routesKey, juce::Button& cogKey);

    /** The panel has another size. */
    void place();

private:
    void showRoutes (bool);
    void showConfiguration();

    SynthPanelContext& context;
    juce::Component& panel;
    juce::Button& routesKey;
    ModRoutesPanel modRoutesPanel { context, routesKey };
    std::unique_ptr<SynthConfigPanel> configPanel;
    EditorAlerts alerts { panel, context.theme }; // the dialog goes before what it shows

    JUCE_DECLARE_NON_COPYABLE (SynthOverlays)
};

} // namespace halcyne
