// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/transformer/AudioTransformer.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The control panel of an engine.

    The base gives every panel a header strip by which it is dragged along the chain, the engine's picture
    behind the controls, and labels that can be drawn towards white.
*/
class TransformerPanel : public juce::Component
{
public:
    static constexpr int headerHeight = 22;

    TransformerPanel();
    ~TransformerPanel() override;

    int slotIndex = 0;
    int layerEngineCount = 1; // the header drags only where there are two or more
    std::function<void (int slot, const juce::MouseEvent&)> onHeaderDragStart;
    std::function<void (int slot, const juce::MouseEvent&)> onHeaderDrag;
    std::function<void (int slot)> onHeaderDragEnd;
    std::function<void()> onHeaderDragCancel;
    juce::Colour headerColour { 0xff2a3a4a };

    /** Room that the panel needs beside its engine's panel width; it moves the preset chooser's row. */
    virtual int getExtraHeight() const { return 0; }

    /** What the card is sure to cover: all but its margin and round corners. */
    juce::Rectangle<int> getCardInterior() const { return getLocalBounds().reduced (5); }

    /** Draws the labels towards white, 0..1. */
    void setLabelTint (float);
    float getLabelTint() const noexcept { return labelTint; }
    virtual void recolourLabels();

    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void paintOverChildren (juce::Graphics&) override;

protected:
    /** What distinguishes the card behind one engine's controls from the others'. */
    struct Card
    {
        juce::String title;
        juce::Colour accent {};     // the engine's colour
        float idleTint = 0.15f;     // of the body in the accent
        float hoverTint = 0.4f;     // what full hover adds
        bool titleInAccent = false; // instead of dark, brightening with the labels
        juce::Justification titlePlace = juce::Justification::centred;
        bool titleBrightens = true; // where the labels do
        float margin = 1.0f;        // around the body
        juce::Colour accentEnd {};  // where the tint runs to another colour, down to the right
    };

    /** Paints the card with the engine's picture and the title. */
    void paintCard (juce::Graphics&, DesignSystem&, const Card&) const;

    /** Call in the constructor, with the panel's engine. */
    void loadBackdrop (const AudioTransformer&);

    /** Call in resized(). */
    void renderBackdrop();

    /** The engine's picture alone, for panels that paint a card of their own. */
    void paintBackdrop (juce::Graphics&) const;

    bool labelRecolouring = false;

private:
    bool canBeDragged() const noexcept { return layerEngineCount >= 2; }
    juce::Image makeBackdropImage (float scale) const;
    void paintTitle (juce::Graphics&, DesignSystem&, const Card&) const;
    void setHeaderHovered (bool);
    void recolourLabelsIn (juce::Component&) const;

    bool headerHovered = false;
    bool headerDragging = false;
    float labelTint = 0.0f;
    juce::Image backdropSource;
    mutable juce::Image backdropImage; // for the pixels of the screen that the panel is on
    mutable float backdropImageScale = 0.0f;
    float backdropOpacity = 0.08f;
    float backdropOffsetX = 0.0f;
    float backdropOffsetY = 0.0f;
    float backdropScale = 1.0f;
};

} // namespace halcyne
