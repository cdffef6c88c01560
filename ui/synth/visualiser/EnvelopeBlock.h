// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthDisplay.h"
#include "ui/synth/visualiser/VisualiserBlock.h"

namespace halcyne
{

/** One envelope's curve with its times, a handle for each bend, and a dot for each voice on its way. */
class EnvelopeBlock final : public VisualiserBlock
{
public:
    struct HandleRegion
    {
        juce::Rectangle<float> area; // where the mouse takes it
        juce::Point<float> centre;
        juce::String parameterId;
    };

    explicit EnvelopeBlock (const SynthSource&);

    /** Shows this envelope, 0..3, as it is now. */
    void update (int envelope);

    /** Both in the parent's coordinates. */
    void addDots (std::vector<Dot>&) const;
    std::vector<HandleRegion> getHandles() const;

    void paint (juce::Graphics&) override;

private:
    struct Shape;

    Shape makeShape (juce::Point<int> origin) const;
    void paintCurve (juce::Graphics&, const Shape&) const;
    void paintTimes (juce::Graphics&, const Shape&) const;
    void paintStageLetters (juce::Graphics&, const Shape&) const;
    void paintHandles (juce::Graphics&) const;

    size_t envelope = 0;
    EnvelopeDisplayState state {};
    ShownValues shown;
};

} // namespace halcyne
