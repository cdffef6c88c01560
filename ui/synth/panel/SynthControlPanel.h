// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/display/DisplayCorner.h"
#include "ui/synth/panel/display/WaveDisplay.h"
#include "ui/synth/panel/edits/SampleDropLayer.h"
#include "ui/synth/panel/edits/SectionClipboard.h"
#include "ui/synth/panel/overlays/SynthOverlays.h"
#include "ui/synth/panel/pages/SynthPageArea.h"
#include "ui/synth/panel/sections/FilterSection.h"
#include "ui/synth/panel/sections/LevelLamps.h"
#include "ui/synth/panel/sections/OscillatorRow.h"
#include "ui/synth/panel/sections/PanelBackdrop.h"
#include "ui/synth/panel/sections/PanelLettering.h"

namespace halcyne
{

/** All controls of one layer's synthesiser.

    It only joins its parts, which own one concern each, and brings them in step with the synthesiser 24 times a second.
*/
class SynthControlPanel final : public juce::Component,
                                public juce::FileDragAndDropTarget,
                                public SourcePanelHooks,
                                private juce::Timer
{
public:
    explicit SynthControlPanel (const SourceViewContext&);
    ~SynthControlPanel() override;

    /** The synthesiser, its parameters, and what the panel shows of them. */
    const SynthPanelContext& getContext() const noexcept { return context; }

    void selectOscillator (int oscillator) { pages.selectOscillator (oscillator); }
    void showTab (SynthPageId page) { pages.showTab (page); }

    /** The section whose background a point is on. */
    std::optional<SynthSection> findSectionAt (juce::Point<float>) const;

    //==============================================================================
    /** The editor shows the wave display large in its visualiser's place, or no longer does. */
    void setWaveTakeoverActive (bool);

    /** What that large view paints, turns and zooms. */
    WaveDisplay& getWaveDisplay() noexcept { return waveDisplay; }

    /** The part of its sample, 0..1, that the selected oscillator plays. */
    juce::Range<float> getSelectedOscTrimRange() const;

    /** In one gesture: (1, "_offset", 25) sets "synth_osc2_offset" to 25 %. */
    void setOscParameter (int oscillator, const juce::String& suffix, float value) const
    {
        context.parameters.ofOscillator (oscillator, suffix).set (value);
    }

    //==============================================================================
    /** One step of its timer. */
    void tick();

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;

    bool isInterestedInFileDrag (const juce::StringArray& paths) override { return SampleDropLayer::canImport (paths); }
    void fileDragEnter (const juce::StringArray& paths, int x, int y) override { fileDragMove (paths, x, y); }
    void fileDragMove (const juce::StringArray&, int x, int y) override { dropLayer.hover (juce::Point (x, y)); }
    void fileDragExit (const juce::StringArray&) override { dropLayer.hover ({}); }
    void filesDropped (const juce::StringArray& paths, int x, int y) override;

private:
    void timerCallback() override { tick(); }
    void refresh();
    void tickLamps();

    SynthPanelContext context;
    const SynthPanelLayout layout = SynthPanelLayout::load();

    PanelBackdrop backdrop { layout };
    PanelLettering lettering { context, layout, *this };
    WaveDisplay waveDisplay { context };

    SynthControlSet controls { context, *this };
    LayoutControls layoutControls { context, layout, controls };
    PerOscillator<OscillatorRow> oscillators;
    FilterSection filters { context, controls, layoutControls };
    LevelLamps lamps { layoutControls, *this };
    SynthPageArea pages { context, controls, layoutControls, *this };
    DisplayCorner corner { context, controls };

    SampleDropLayer dropLayer { context, layout };
    SynthOverlays overlays { context, *this, corner.modRoutesButton, corner.cogButton }; // the first to go, with its dialog

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SynthControlPanel)
};

} // namespace halcyne
