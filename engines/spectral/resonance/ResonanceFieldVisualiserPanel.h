// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EngineVisualiser.h"

#include <deque>

namespace halcyne
{

class ResonanceFieldTransformer;

/** The resonators' spectrum with its past behind it, over the filter's shape; ticks mark the partials and dots the voices. */
class ResonanceFieldVisualiserPanel final : public EngineVisualiser
{
public:
    ResonanceFieldVisualiserPanel (DesignSystem&, const ResonanceFieldTransformer&);

    void paint (juce::Graphics&) override;

private:
    static constexpr int numBands = 120, numRows = 60;
    using Row = std::array<float, numBands>; // levels, 0..1
    using Area = juce::Rectangle<float>;

    bool advanceFrame() override;
    Row capture();

    void paintFrame (juce::Graphics&, Area plot) const;
    void paintFilter (juce::Graphics&, Area plot) const;
    void paintHistory (juce::Graphics&, Area plot) const;
    void paintSpectrum (juce::Graphics&, Area plot) const;
    void paintVoices (juce::Graphics&, Area plot) const;
    void paintTexts (juce::Graphics&, Area plot) const;

    const ResonanceFieldTransformer& engine;
    std::deque<Row> spectrumHistory; // the newest first
    unsigned lastFrameCount = 0;
    int idleTicks = 0;
    bool isRinging = false;
};

} // namespace halcyne
