// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/pitch/PitchShifterTransformer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** Traces of the pitch shifter's output behind a wheel of the twelve intervals, which shows the scale and the shift. */
class PitchShifterVisualiser final : public EngineVisualiser
{
public:
    PitchShifterVisualiser (DesignSystem&, const PitchShifterTransformer&);

    void paint (juce::Graphics&) override;

    /** Such as "Minor 3rd", "2 Octaves" or "Perfect 5th -1oct". */
    static juce::String describeInterval (int semitones);

private:
    static constexpr int traceLength = 512, longestLag = 60; // samples

    bool advanceFrame() override;
    void paintTrace (juce::Graphics&, juce::Rectangle<float> area, int lag, float height, juce::Colour) const;
    void paintWheel (juce::Graphics&, juce::Point<float> centre, float radius, int shift, int scale) const;
    void paintReadout (juce::Graphics&, juce::Point<float> centre, float radius, int shift, const PitchShifterCore::Settings&) const;

    const PitchShifterTransformer& engine;
    std::array<float, traceLength + longestLag> samples {};
    float level = 0.0f;
    ShownValues shownSamples, shown;
};

} // namespace halcyne
