// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/ShownValues.h"
#include "theme/synth/SynthStyle.h"

namespace halcyne
{

class SynthSource;

/** One framed picture of the synthesiser's visualiser. */
class VisualiserBlock : public juce::Component
{
public:
    /** A light that travels along a curve. The panel paints it over the block, whose picture can be kept meanwhile. */
    struct Dot
    {
        juce::Rectangle<float> getHalo() const { return juce::Rectangle (10.0f, 10.0f).withCentre (centre); }
        void paint (juce::Graphics&) const;

        bool operator== (const Dot&) const = default;

        juce::Point<float> centre;
        juce::Colour colour;
        float size;
        juce::uint8 haloAlpha;
    };

protected:
    explicit VisualiserBlock (const SynthSource&);

    /** The frame, with a title in its left corner and a remark in its right. */
    void paintFrame (juce::Graphics&, const juce::String& title, juce::Colour, const juce::String& remark = {}) const;

    /** What the frame and the title leave. */
    juce::Rectangle<float> getPlot() const;

    /** In a low window the plot stands between the title and the remark instead of below them. */
    bool isLow() const { return getHeight() < 72; }
    bool hasRoom() const { return getPlot().getWidth() >= 24.0f && getPlot().getHeight() >= 16.0f; }

    static void stroke (juce::Graphics&, const juce::Path&, float thickness, juce::Colour);
    static void drawText (juce::Graphics&, const juce::String&, juce::Rectangle<float>, juce::Justification);
    static juce::Colour withAlpha (juce::Colour colour, juce::uint8 alpha) { return colour.withAlpha (alpha); }

    static inline const juce::Colour ground { 0xff0d0f14 }, gridColour { 0xff2a2f3a };

    const SynthSource& synth;
};

} // namespace halcyne
