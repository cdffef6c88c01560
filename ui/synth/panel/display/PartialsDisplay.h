// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/display/SampleDisplay.h"

namespace halcyne
{

/** An oscillator that plays a sample's partials: the gains of its eight bands and its two sweeps, over the sample. */
class PartialsDisplay final : public SampleDisplay
{
public:
    PartialsDisplay (const SynthPanelContext& c, int index) : SampleDisplay (c, index) {}

    bool update (double) override;
    void paint (juce::Graphics&, const DisplayScreen&) override;

private:
    void paintBands (juce::Graphics&, juce::Rectangle<float> bars, float fontHeight) const;
    void paintSweeps (juce::Graphics&, juce::Rectangle<float> bars) const;

    std::array<float, numPartialBands> bandGains {}; // 0..2
    std::array<float, 2> sweeps {};
};

} // namespace halcyne
