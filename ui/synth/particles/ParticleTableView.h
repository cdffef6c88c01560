// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/ShownValues.h"
#include "ui/synth/particles/ParticlePanelContext.h"
#include "ui/synth/particles/ParticleWaveCanvas.h"

namespace halcyne
{

/** The screen that shows the particles' table above a line of what the source is doing. Dragging turns it, the wheel zooms and
    scrolls, a double click puts it straight. */
class ParticleTableView final : public juce::Component
{
public:
    explicit ParticleTableView (ParticlePanelContext&);

    /** One tick: paints anew what has changed. */
    void update();

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    static constexpr int statusHeight = 16;

    juce::Rectangle<float> getWaveArea() const;
    void switchView();
    void drawWave (juce::Graphics&);
    void drawStatus (juce::Graphics&) const;

    ParticlePanelContext& context;
    const ParticleDisplay& display;
    ParticleEngine::View& view;
    ParticleEngine::View viewAtPress;
    ParticleWaveCanvas canvas;
    juce::TextButton viewKey;
    ShownValues shownWave, shownStatus;
};

} // namespace halcyne
