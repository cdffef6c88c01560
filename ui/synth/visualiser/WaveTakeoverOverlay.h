// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/ParameterDrag.h"

namespace halcyne
{

class SynthControlPanel;

/** The wave display of a synthesiser's panel, large, in the visualiser's place.

    A wavetable is zoomed and turned as on the panel. In the other modes the wheel zooms into the sample, and the ends of
    the part that is played can be dragged.
*/
class WaveTakeoverOverlay final : public juce::Component,
                                  private juce::Timer
{
public:
    WaveTakeoverOverlay();
    ~WaveTakeoverOverlay() override;

    /** Takes over this panel's display and gives back the one it had; nullptr for none. */
    void setTarget (SynthControlPanel*);
    SynthControlPanel* getTarget() const;

    /** The part of the sample, 0..1, that fills the width. */
    juce::Range<float> getVisibleWindow() const;

    void paint (juce::Graphics&) override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    enum class Handle
    {
        none,
        start,
        end
    };

    void timerCallback() override;

    bool showsWavetable() const;
    juce::Rectangle<float> getScreen() const { return getLocalBounds().toFloat().reduced (2.0f); }

    /** 0..1 across the sample's picture. */
    float placeOf (float x) const;
    Handle hitTestHandle (juce::Point<float>) const;
    void dragHandle (float x);

    SafePointer<juce::Component> target;
    float zoom = 1.0f, scroll = 0.0f; // within the part that is played

    Handle draggedHandle = Handle::none;
    juce::Range<float> windowAtDragStart;
    std::optional<ParameterDrag> drag;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (WaveTakeoverOverlay)
};

} // namespace halcyne
