// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/overlays/SynthOverlays.h"

#include "ui/synth/panel/overlays/InSight.h"

namespace halcyne
{

// Ties the two keys to what they open. Opening and closing the routes always goes through
// showRoutes(), which keeps the key's toggle state and the panel's visibility in step. The routes
// panel is a hidden child from the start, while the configuration is built when first asked for
// and then kept.
SynthOverlays::SynthOverlays (SynthPanelContext& c, juce::Component& p, juce::Button& key, juce::Button& cogKey)
    : context (c), panel (p), routesKey (key)
{
    routesKey.onClick = [this] { showRoutes (! modRoutesPanel.isVisible()); };
    cogKey.onClick = [this] { showConfiguration(); };
    modRoutesPanel.onClose = [this] { showRoutes (false); };
    panel.addChildComponent (modRoutesPanel);
}

void SynthOverlays::place()
{
    constexpr int margin = 20;
    const int room = juce::jmin (panel.getHeight() - 2 * margin, findAreaInSight (panel).getHeight());
    // Ten routes want 336: with room for 300 the table scrolls. An empty one wants 76 and gets
    // 140, the minimum, which also wins over the room.
    const int height = juce::jmax (ModRoutesPanel::minHeight, juce::jmin (modRoutesPanel.getWantedHeight(), room));
    modRoutesPanel.setBounds (moveIntoSight (panel.getLocalBounds().withSizeKeepingCentre (ModRoutesPanel::width, height), panel));
}

void SynthOverlays::showRoutes (bool shouldBeShown)
{
    routesKey.setToggleState (shouldBeShown, juce::dontSendNotification);
    modRoutesPanel.setVisible (shouldBeShown);

    if (! shouldBeShown)
        return;

    // The rows come first, as place() asks for their height.
    modRoutesPanel.rebuildRows();
    place();
    modRoutesPanel.toFront (modRoutesPanel.isShowing());
}

void SynthOverlays::showConfiguration()
{
    if (configPanel == nullptr)
        configPanel = std::make_unique<SynthConfigPanel> (context);

    // The kept panel may be out of date by now.
    configPanel->refreshFromParameters();

    auto dialog = alerts.make ("Configuration", {});
    dialog->addCustomComponent (configPanel.get());
    // Return and Escape both press the only button.
    dialog->addButton ("SAVE", 0, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
    alerts.show (std::move (dialog));
}

} // namespace halcyne
