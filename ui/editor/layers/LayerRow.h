// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/LevelMeter.h"
#include "ui/editor/layers/EngineStripContainer.h"
#include "ui/editor/layers/LayerSourceBox.h"
#include "ui/editor/layers/LayerViewports.h"

namespace halcyne
{

/** One layer: a header with its source, the strip of its engines, and a footer with its levels and meters. */
class LayerRow final : public juce::Component
{
public:
    static constexpr int headerHeight = 24;
    static constexpr int footerHeight = 35;

    LayerRow (TransformerProcessor&, DesignSystem&, std::unique_ptr<EngineStripContainer>, int layer);

    std::function<void()> onCollapseToggled;
    std::function<void()> onRemove;

    /** Draws what shines through behind the strip, in this component's coordinates. */
    std::function<void (juce::Graphics&, juce::Component&, juce::Rectangle<int> area)> paintGlass;

    LayerSourceBox sourceBox;
    HScrollViewport viewport;

    int getLayer() const noexcept { return layer; }
    EngineStripContainer& getStrip() const noexcept { return *strip; }

    bool isCollapsed() const noexcept { return collapsed; }
    void setCollapsed (bool);
    int getPreferredHeight() const;

    /** Shows what depends on the rest of the patch: the sources on offer, solo and mute, what can be added or removed. */
    void followPatch();

    /** One step of the editor's timer. */
    void updateMeters();

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    void setUpKnob (HCSlider&, const juce::String& parameterId, const char* tooltip, const char* unit);
    void setUpFlag (juce::TextButton&, juce::Colour, const char* tooltip);
    void paintFrame (juce::Graphics&);
    void paintFooter (juce::Graphics&);
    juce::Rectangle<int> getFooter() const { return getLocalBounds().removeFromBottom (footerHeight); }

    TransformerProcessor& processor;
    DesignSystem& theme;
    const int layer;
    bool collapsed = false;

    std::unique_ptr<EngineStripContainer> strip;
    HCSlider inputKnob, outputKnob, panKnob;
    LevelMeter inputMeter { false }, outputMeter { false };
    std::vector<std::unique_ptr<HostAttachment>> attachments;
    juce::TextButton removeButton { juce::String::charToString (0xd7) }, soloButton { "S" }, muteButton { "M" };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (LayerRow)
};

} // namespace halcyne
