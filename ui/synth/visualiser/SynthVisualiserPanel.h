// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/ParameterDrag.h"
#include "ui/synth/SourceViews.h"
#include "ui/synth/visualiser/EnvelopeBlock.h"
#include "ui/synth/visualiser/FilterBlock.h"
#include "ui/synth/visualiser/LfoBlock.h"

namespace halcyne
{

/** What shapes a synthesiser's voices: the two envelopes and the two LFOs that its panel shows, and the filters.

    Each block repaints itself when it has changed, and of the dots only the places are painted that they leave and reach.
*/
class SynthVisualiserPanel final : public TransformerVisualiserPanel
{
public:
    explicit SynthVisualiserPanel (const SourceViewContext&);

    const std::vector<VisualiserBlock::Dot>& getDots() const noexcept { return dots; }

    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    bool advanceFrame() override;
    void updateBlocks (double elapsedSeconds);
    void moveDots();

    /** The id of the bend whose handle is there; empty for none. */
    juce::String findHandle (juce::Point<float>) const;
    bool isOnSwitch (const juce::MouseEvent& event) const { return filter.getSwitchBounds().contains (event.position.toInt()); }

    const SynthSource& synth;
    const SynthPanelParameters parameters;

    std::array<EnvelopeBlock, 2> envelopes { EnvelopeBlock (synth), EnvelopeBlock (synth) };
    std::array<LfoBlock, 2> lfos { LfoBlock (synth), LfoBlock (synth) };
    FilterBlock filter { synth };

    std::vector<VisualiserBlock::Dot> dots;
    std::array<double, numSynthLfos> lfoPhases {}; // in cycles
    double lastFrameTime = juce::Time::getMillisecondCounterHiRes();
    int restingFrames = 0;

    std::optional<ParameterDrag> drag;
    float dragStartY = 0.0f;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SynthVisualiserPanel)
};

} // namespace halcyne
