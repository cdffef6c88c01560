// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/delay/DelayTransformer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** The taps of the delay on a time axis, each in its lane: they flash when an echo passes, and leave a trail that drifts off. */
class DelayVisualiserPanel final : public EngineVisualiser
{
public:
    DelayVisualiserPanel (DesignSystem&, const DelayTransformer&);

    void paint (juce::Graphics&) override;

private:
    struct Tap
    {
        float seconds = 0.0f, flash = 0.0f;
        unsigned numHits = 0;
    };

    struct Particle
    {
        size_t tap = 0;
        float place = 0.0f, speed = 0.0f; // in shares of the span
        float brightness = 0.0f;          // 0 when it is gone
    };

    bool advanceFrame() override;
    void readTimes();
    void flash (size_t tap);
    bool moveParticles();

    juce::Rectangle<float> laneOf (size_t tap, juce::Rectangle<float> plot) const;
    void paintGrid (juce::Graphics&, juce::Rectangle<float> area) const;
    void paintParticle (juce::Graphics&, juce::Rectangle<float> plot, const Particle&) const;
    void paintMarker (juce::Graphics&, juce::Rectangle<float> plot, size_t tap) const;
    juce::String getCaption() const;

    const DelayTransformer& engine;
    size_t numTaps = 1;
    float longest = 0.0f, span = 0.5f; // seconds
    std::array<Tap, DelayCore::maxTaps> taps;
    std::array<Particle, 128> particles;
    ShownValues shown;
};

} // namespace halcyne
