// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/TransformerVisualiserPanel.h"
#include "ui/editor/BgToggleIconButton.h"
#include "ui/editor/FullscreenIconButton.h"

#include <memory>
#include <vector>

namespace halcyne
{

class DesignSystem;
class GlobalSettings;
class SignalScope;
class TransformerProcessor;

/** The top of the editor: the live picture of the focused engine or source, the scopes of input and output, and the
    toggles that choose among them.

    With nothing to show it shrinks to the height of its toggles; in fullscreen it is all there is.
*/
class VisualiserArea final : public juce::Component
{
public:
    VisualiserArea (DesignSystem&, TransformerProcessor&, GlobalSettings&);
    ~VisualiserArea() override;

    /** The area wants another height, or the whole window. */
    std::function<void()> onSizeWanted;

    /** The last of IN, OUT and XFM was switched off: an overlay has no place any more. */
    std::function<void()> onAllHidden;

    bool isFullscreen() const { return fullscreenButton.getToggleState(); }
    void toggleFullscreen();

    /** True while neither a scope nor the focused visualiser is to be seen. */
    bool wantsCompactHeader() const;
    int getWantedHeight() const;

    /** Shows a visualiser, or nothing. The one that was there draws no more, and goes at the next tick. */
    void setFocusedVisualiser (std::unique_ptr<TransformerVisualiserPanel>, bool wantsWholeArea);

    /** Lays a view over the visualiser's place, or with nullptr takes it away. It stays its owner's. */
    void setOverlay (juce::Component*);

    /** Shows whether the backdrop is animated, which the patch may decide. */
    void showNebulaState (bool isOn) { nebulaButton.setToggleState (isOn, juce::dontSendNotification); }

    /** One step of the editor's timer. */
    void tick();

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    struct Layout
    {
        juce::Rectangle<int> scopes, visualiser;
    };

    void setUpToggle (juce::Button&, bool isOn, const juce::String& tooltip = {});
    void toggleClicked();
    bool showsScopes() const { return inButton.getToggleState() || outButton.getToggleState(); }
    Layout findLayout() const;
    void layoutVisualiserArea();
    void paintScopes (juce::Graphics&) const;
    void paintScope (juce::Graphics&, const SignalScope&, juce::Rectangle<float> area, juce::Colour) const;

    DesignSystem& theme;
    TransformerProcessor& processor;
    GlobalSettings& settings;

    juce::TextButton inButton { "IN" }, outButton { "OUT" }, xfmButton { "XFM" };
    BgToggleIconButton nebulaButton;
    FullscreenIconButton fullscreenButton;

    std::unique_ptr<TransformerVisualiserPanel> focusedVisualiser;
    std::vector<std::unique_ptr<TransformerVisualiserPanel>> retired; // one of them may be in the middle of a callback
    SafePointer<juce::Component> overlay;
    bool visualiserWantsWholeArea = false;
    bool wasHeard = false;
    Layout layout;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (VisualiserArea)
};

} // namespace halcyne
