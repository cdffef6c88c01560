// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/display/ModeDisplay.h"
#include "ui/synth/panel/display/OscillatorBadges.h"
#include "ui/synth/panel/display/WaveView.h"

namespace halcyne
{

/** The screen that shows the selected oscillator, in whatever mode it is. The wheel zooms, a drag turns the 3-D view.

    A large view in the visualiser's place paints and handles the same picture through the functions here.
*/
class WaveDisplay final : public juce::Component
{
public:
    explicit WaveDisplay (const SynthPanelContext&);
    ~WaveDisplay() override;

    /** Reads the synthesiser and lets things glide. True when the picture has changed since the last call.
        While the picture is taken over it is the large view that calls this. */
    bool animateWaveView();

    /** True while something turns or glides, which takes 60 frames a second. */
    bool isWaveViewAnimating() const;

    /** Paints it large. Of a sample, this part fills the width. */
    void paintWaveDisplay (juce::Graphics&, juce::Rectangle<float> bounds, juce::Range<float> sampleWindow);

    /** While the picture is shown elsewhere, this screen stays empty. */
    void setTakenOver (bool);
    bool isTakenOver() const noexcept { return takenOver; }

    /** That of the selected oscillator. It lasts until another one is selected. */
    WaveView& getView();
    bool isWaveDisplay3D() const { return shows3D.isOn(); }

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    bool followSelection();
    void paintPicture (juce::Graphics&, juce::Rectangle<float> bounds, std::optional<juce::Range<float>> largeWindow);

    const SynthPanelContext& context;
    const BoundSynthParam shows3D;

    int oscillator = -1;
    OscMode mode {};
    std::optional<WaveView> view;
    std::unique_ptr<ModeDisplay> picture;
    OscillatorBadge badge {};
    double lastAnimationTime = 0.0;
    bool takenOver = false;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (WaveDisplay)
};

} // namespace halcyne
