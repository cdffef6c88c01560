// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/WaveTerrain.h"
#include "ui/synth/panel/display/ModeDisplay.h"
#include "ui/synth/panel/display/WaveShape.h"
#include "ui/synth/panel/display/WaveView.h"

namespace halcyne
{

/** A wavetable oscillator, or the sum of all three: one cycle, or in 3-D all frames with the one that plays in white.

    The frames are rendered anew only when something that they depend on has changed, which the position is not.
*/
class WavetableDisplay final : public ModeDisplay
{
public:
    WavetableDisplay (const SynthPanelContext&, int oscillator, const WaveView&);

    bool update (double elapsedMilliseconds) override;
    void paint (juce::Graphics&, const DisplayScreen&) override;
    bool isAnimating() const override { return view.isMoving() || isGliding; }

private:
    /** What is heard of one oscillator; one that is not shown has no gain. */
    struct Part
    {
        WaveShape shape;
        float gain = 0.0f;

        bool operator== (const Part&) const = default;
    };

    struct WaveImageKey
    {
        PerOscillator<Part> parts;
        juce::Range<float> phases;
        bool isSum = false, is3D = false;

        bool operator== (const WaveImageKey&) const = default;
    };

    WaveImageKey buildWaveImageKey() const;
    void renderFoldCycles();
    bool glidePositions (double elapsedMilliseconds);

    void render (std::span<float> curve, const PerOscillator<float>& positions) const;
    int countFrames (bool isLarge) const;
    void paintWave2D (juce::Graphics&, juce::Rectangle<float> area, std::span<float> curve) const;
    void paintWave3D (juce::Graphics&, juce::Rectangle<float> area, std::span<float> curve, bool isLarge);

    const WaveView& view;
    WaveImageKey key;
    PerOscillator<std::optional<OscCycle>> foldCycles;
    PerOscillator<float> shownWavePositions {};
    juce::Point<float> shownAngles;
    bool isGliding = false;

    std::vector<float> terrainSamples; // frame after frame; empty while they are out of date
    int terrainVersion = 0;
    TerrainImageCache terrainImage;
};

} // namespace halcyne
