// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/chorus/ChorusVoices.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class ChorusTransformer;

/** A sea of wires in perspective, on which every voice makes waves. */
class ChorusVisualiser final : public EngineVisualiser
{
public:
    ChorusVisualiser (DesignSystem&, const ChorusTransformer&);

    void paint (juce::Graphics&) override;

private:
    static constexpr int numColumns = 50, numRows = 28; // the first row is the nearest

    /** Where the waves of one voice come from. */
    struct Source
    {
        float place; // from left to right, 0..1
        float phase; // of the voice's LFO, 0..1
    };

    struct Mesh
    {
        std::array<std::array<juce::Point<float>, numColumns>, numRows> points;
        std::array<float, numRows> meanHeights;
    };

    bool advanceFrame() override;

    float getRate() const;
    std::vector<Source> findSources() const;
    float heightAt (float x, float z, const std::vector<Source>&) const;
    Mesh makeMesh (juce::Rectangle<float> area, const std::vector<Source>&) const;

    void paintMesh (juce::Graphics&, const Mesh&) const;
    void paintSources (juce::Graphics&, const Mesh&, const std::vector<Source>&) const;

    const ChorusTransformer& engine;
    float level = 0.0f, energy = 0.0f; // 0..1
    float phase = 0.0f;                // of the waves, in radians
    double lastFrame = 0.0;            // milliseconds
};

} // namespace halcyne
