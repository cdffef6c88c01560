// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthSource.h"
#include "ui/synth/panel/SynthPanelContext.h"

namespace halcyne
{

/** Where the wave display is being painted: on the panel, or large in the visualiser's place. */
struct DisplayScreen
{
    juce::Rectangle<float> bounds;
    synthPanel::Scale panelScale;

    /** The part of the sample, 0..1, that the large view has zoomed to. The panel's own display has none. */
    std::optional<juce::Range<float>> largeWindow {};

    bool isLarge() const noexcept { return largeWindow.has_value(); }
    juce::Rectangle<float> getInner() const { return bounds.reduced (10.0f); }
};

/** What the newest voice has made of a knob of an oscillator, or without a voice the knob's own value. */
inline float readLive (const SynthSource& synth, int oscillator, SynthDisplay::Value SynthDisplay::LiveOscillator::*modulated, float knob)
{
    const float value = synth.hasLiveValues ? (float) (synth.liveOscillators[(size_t) oscillator].*modulated) : knob;
    return std::isfinite (value) ? value : knob;
}

/** The picture of one oscillator in one of its modes. */
class ModeDisplay
{
public:
    virtual ~ModeDisplay() = default;

    /** Reads the synthesiser. True when the picture is another one now. */
    virtual bool update (double elapsedMilliseconds) = 0;

    /** Paints what was read last. */
    virtual void paint (juce::Graphics&, const DisplayScreen&) = 0;

    /** True while something glides, which needs more frames a second. */
    virtual bool isAnimating() const { return false; }

protected:
    ModeDisplay (const SynthPanelContext& c, int index)
        : context (c), oscillator (index), colour (synthPanel::oscillatorColours[(size_t) index])
    {}

    BoundSynthParam parameter (const char* suffix) const { return context.parameters.ofOscillator (oscillator, suffix); }

    float readPosition (int index) const
    {
        const float knob = context.parameters.ofOscillator (index, "_pos").getFraction();
        return synthMath::clamp01 (readLive (context.synth, index, &SynthDisplay::LiveOscillator::position, knob));
    }

    /** Keeps the value, and says whether it is another than before. */
    template <typename Value>
    static bool renew (Value& shown, Value now)
    {
        const bool differs = ! (shown == now);
        shown = std::move (now);
        return differs;
    }

    static void drawCentreLine (juce::Graphics& g, juce::Rectangle<float> area, float alpha = 0.12f)
    {
        g.setColour (synthColours::caption.withAlpha (alpha));
        g.drawHorizontalLine ((int) area.getCentreY(), area.getX(), area.getRight());
    }

    /** Of the area's height, for a sample of 1. */
    static constexpr float fullScale = 0.42f;

    const SynthPanelContext& context;
    const int oscillator;
    const juce::Colour colour;
};

} // namespace halcyne
