// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/echo/StereoEchoTransformer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** The echoes that the settings make, the left ones above the middle and the right ones below, with a playhead that sweeps
    across them. It shows no audio. */
class StereoEchoVisualiser final : public EngineVisualiser
{
public:
    StereoEchoVisualiser (DesignSystem&, const StereoEchoTransformer&);

    void paint (juce::Graphics&) override;

    /** Such as "1/2", "2 beats", "1 bar" or "1+2". */
    static juce::String describeBeats (double beats);

private:
    bool advanceFrame() override;
    void paintEchoes (juce::Graphics&, juce::Rectangle<float> area, const StereoEchoCore::Settings&, double span) const;
    void paintEcho (juce::Graphics&, juce::Rectangle<float> area, size_t side, float x, float level) const;
    void paintGrid (juce::Graphics&, juce::Rectangle<float> area, double span) const;

    const StereoEchoTransformer& engine;
    int frame = 0; // of the sweep
};

} // namespace halcyne
