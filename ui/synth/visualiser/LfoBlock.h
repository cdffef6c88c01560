// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthDisplay.h"
#include "ui/synth/visualiser/VisualiserBlock.h"

namespace halcyne
{

/** A second of one LFO, or half a cycle of a slow one, with a dot that runs at its rate. */
class LfoBlock final : public VisualiserBlock
{
public:
    explicit LfoBlock (const SynthSource&);

    /** Shows this LFO, 0..3, as it is now, so many cycles after its start. */
    void update (int lfo, double phase);

    /** In the parent's coordinates. */
    void addDots (std::vector<Dot>&) const;

    void paint (juce::Graphics&) override;
    void resized() override { sampleWave(); }

private:
    float getNumCycles() const { return juce::jmax (0.5f, state.rateHz); }
    juce::Point<float> getPoint (int index) const;
    void sampleWave();

    size_t lfo = 0;
    double phase = 0.0;
    LfoDisplayState state {};
    ShownValues shown;
    std::vector<float> samples;
};

} // namespace halcyne
