// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/SynthControlPanel.h"

#include "ui/synth/panel/display/SampleDisplay.h"

namespace halcyne
{

namespace
{
// Keeps a synthesiser's panel in step with its source by means of one timer. Each tick() corrects
// the filter types, refreshes the parts from the parameters and the shared context, feeds the
// lamps and chooses the next interval. The constructor points the parts' callbacks at
// selectOscillator() and refresh(), so a click needn't wait for the timer. Mouse positions are
// matched against design areas scaled to the present size.
constexpr int restingInterval = 99, usualInterval = 41, animatingInterval = 16; // milliseconds

const RegisteredSourcePanel registration (SourceType::synthesiser, makeSourceView<SynthControlPanel>);
} // namespace

SynthControlPanel::SynthControlPanel (const SourceViewContext& view)
    : context (view), oscillators { { { context, controls, layoutControls, 0 },
                                      { context, controls, layoutControls, 1 },
                                      { context, controls, layoutControls, 2 } } }
{
    context.refreshPanel = [this] { refresh(); };
    corner.waveMaxButton.onClick = [this] { juce::NullCheckedInvocation::invoke (onShowVisualiser); };
    dropLayer.onSampleLoaded = [this] (int oscillator) { selectOscillator (oscillator); };

    for (int i = 0; i < numSynthOscillators; ++i)
        oscillators[(size_t) i].onTouched = [this, i] { selectOscillator (i); };

    // Index 0 puts the display behind the controls that the members have added already, and the
    // drop layer then goes in front of them.
    addAndMakeVisible (waveDisplay, 0);
    addAndMakeVisible (dropLayer);
    setLookAndFeel (&context.lookAndFeel);
    setOpaque (true);          // or it would be painted whenever the editor's backdrop moves
    setBufferedToImage (true); // scrolling paints no knob
    // This calls resized(), which places and refreshes the parts, so the callbacks and children
    // must be set up before it.
    setSize (synthPanel::designWidth, synthPanel::designHeight);
    startTimer (usualInterval);
}

SynthControlPanel::~SynthControlPanel()
{
    context.refreshPanel = [] {}; // a field that loses the focus as it goes may still ask
    // The look-and-feel lives in a member, which is destroyed before the Component base, so it has
    // to be let go here.
    setLookAndFeel (nullptr);
}

//==============================================================================
void SynthControlPanel::tick()
{
    filters.correctTypes();
    refresh();
    tickLamps();

    // While the display is taken over, the first test fails and animateWaveView() isn't called, so
    // this timer doesn't advance the view.
    if (! waveDisplay.isTakenOver() && waveDisplay.animateWaveView())
        waveDisplay.repaint();

    const int stillInterval = context.theme.isResting ? restingInterval : usualInterval;

    // Animation wins over rest: 16 ms gives about 60 steps a second, 41 ms about 24 and 99 ms
    // about 10. The timer is restarted just when the interval differs.
    if (const int interval = waveDisplay.isWaveViewAnimating() ? animatingInterval : stillInterval; interval != getTimerInterval())
        startTimer (interval);
}

void SynthControlPanel::refresh()
{
    pages.refresh();
    controls.refresh();

    for (const auto& oscillator : oscillators)
        oscillator.refresh();

    lettering.refresh();

    // The copy goes one way: a flag set on the synthesiser itself is overwritten at the next
    // refresh.
    context.synth.lfoBankSwapped = context.lfoBankSwapped;
    context.synth.envBankSwapped = context.envBankSwapped;
}

void SynthControlPanel::tickLamps()
{
    auto& synth = context.synth;
    std::array<float, 4> peaks;
    std::ranges::copy (synth.channelPeaks, peaks.begin());
    // Reading an overload level also resets it to zero, so each one is handed to the lamps once.
    lamps.tick (peaks, { synth.filterOverloadLevels[0].exchange (0.0f), synth.filterOverloadLevels[1].exchange (0.0f) });
}

void SynthControlPanel::paint (juce::Graphics& g)
{
    backdrop.paint (g, getLocalBounds());
    lamps.paint (g);
    lettering.paint (g);
}

void SynthControlPanel::resized()
{
    const synthPanel::Scale scale (*this);
    layoutControls.place (scale);

    for (const auto& oscillator : oscillators)
        oscillator.place (scale);

    pages.place (scale);
    waveDisplay.setBounds (scale (layout.waveDisplayRegion.value_or (juce::Rectangle<float>())));
    // The corner is laid out from the display's bounds, so those must be set first.
    corner.place (waveDisplay.getBounds(), scale);
    dropLayer.setBounds (getLocalBounds());
    overlays.place();
    refresh();
    tickLamps();
}

//==============================================================================
void SynthControlPanel::setWaveTakeoverActive (bool isActive)
{
    corner.waveMaxButton.setToggleState (isActive, juce::dontSendNotification);
    waveDisplay.setTakenOver (isActive);
}

juce::Range<float> SynthControlPanel::getSelectedOscTrimRange() const
{
    return getTrimRange (context, context.selectedOscillator);
}

std::optional<SynthSection> SynthControlPanel::findSectionAt (juce::Point<float> point) const
{
    using enum SynthSection::Kind;
    // A swapped bank shows indices 2 and 3 instead of 0 and 1, so a point finds the section that
    // is on view.
    const int lfoBank = context.lfoBankSwapped ? 2 : 0, envelopeBank = context.envBankSwapped ? 2 : 0;

    // Where two overlap, the first counts.
    const SynthSection shown[] { { envelope, envelopeBank + 1 }, { envelope, envelopeBank }, { lfo, lfoBank + 1 }, { lfo, lfoBank }, //
                                 { filter, 1 },
                                 { filter, 0 },
                                 { oscillator, 2 },
                                 { oscillator, 1 },
                                 { oscillator, 0 } };

    for (const auto section : shown)
        if (synthPanel::Scale (*this).exact (layout.findSectionArea (section.getParamPrefix())).contains (point))
            return section;

    return {};
}

void SynthControlPanel::mouseDown (const juce::MouseEvent& event)
{
    const auto section = findSectionAt (event.position);

    if (! section.has_value())
        return;

    if (event.mods.isRightButtonDown())
        showMenuFor (*this, makeSectionMenu (context, *section), event.getScreenPosition());
    else if (section->kind == SynthSection::Kind::oscillator)
        selectOscillator (section->index);
}

void SynthControlPanel::filesDropped (const juce::StringArray& paths, int x, int y)
{
    // A drop isn't followed by fileDragExit(), so the hover state must end here.
    dropLayer.hover ({});

    if (juce::File::isAbsolutePath (paths[0]))
        dropLayer.drop (paths[0], { x, y });
}

} // namespace halcyne
