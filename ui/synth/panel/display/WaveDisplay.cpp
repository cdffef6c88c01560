// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/WaveDisplay.h"

#include "theme/KeptPicture.h"
#include "ui/synth/panel/display/GrainDisplay.h"
#include "ui/synth/panel/display/ModalDisplay.h"
#include "ui/synth/panel/display/PartialsDisplay.h"
#include "ui/synth/panel/display/ScreenGlass.h"
#include "ui/synth/panel/display/WavetableDisplay.h"

namespace halcyne
{

namespace
{
// Shows the selected oscillator through a picture made for its mode, and replaces that picture
// when the selection or the mode changes. followSelection() does the replacing, and both
// animateWaveView() and getView() go through it, so that view and picture match the selection.
// animateWaveView() then glides the view, updates picture and badge and tells whether anything
// changed, while painting draws what was last updated. The mouse changes only the view, and the
// next animation step carries that into the picture.
std::unique_ptr<ModeDisplay> makeModeDisplay (const SynthPanelContext& context, int oscillator, const WaveView& view)
{
    switch (context.parameters.getMode (oscillator))
    {
        case OscMode::granular:
            return std::make_unique<GrainDisplay> (context, oscillator);
        case OscMode::partials:
            return std::make_unique<PartialsDisplay> (context, oscillator);
        case OscMode::modal:
            return std::make_unique<ModalDisplay> (context, oscillator);
        case OscMode::wavetable:
            break;
    }

    // Outside the switch, so that the wavetable mode and any value without a case of its own still
    // get a picture.
    return std::make_unique<WavetableDisplay> (context, oscillator, view);
}
} // namespace

WaveDisplay::WaveDisplay (const SynthPanelContext& c) : context (c), shows3D (c.parameters["synth_wd_2d3d"])
{
    // The oscillator starts at -1, so this first call makes the view and the picture, which the
    // other methods dereference without a check.
    animateWaveView();
}

WaveDisplay::~WaveDisplay() = default;

bool WaveDisplay::followSelection()
{
    if (oscillator == context.selectedOscillator && mode == context.getSelectedMode())
        return false;

    mode = context.getSelectedMode();

    // A mere change of mode keeps the view, and with it a rotation that is under way.
    if (std::exchange (oscillator, context.selectedOscillator) != context.selectedOscillator)
        view.emplace (context.synth.waveViewStates[(size_t) oscillator]);

    // Comes after the view, because the picture is handed a reference to it.
    picture = makeModeDisplay (context, oscillator, *view);
    return true;
}

bool WaveDisplay::animateWaveView()
{
    const double now = juce::Time::getMillisecondCounterHiRes();
    // The first call counts from 0, so this can be huge. getGlideShare() caps it at 100 ms.
    const double elapsed = now - std::exchange (lastAnimationTime, now);
    const bool isAnother = followSelection();

    // The view glides first, since the wavetable picture reads the shown angles from it in
    // update().
    view->glide (WaveView::getGlideShare (elapsed));
    const bool hasMoved = picture->update (elapsed);
    const auto formerBadge = std::exchange (badge, findOscillatorBadge (context.parameters, oscillator));
    // Both results were taken beforehand, as || would skip the update whenever the selection is
    // new.
    return isAnother || hasMoved || badge != formerBadge;
}

bool WaveDisplay::isWaveViewAnimating() const
{
    return picture->isAnimating();
}

WaveView& WaveDisplay::getView()
{
    if (followSelection())
    {
        // No time has passed, so the glide share is 0: the new picture reads its data but doesn't
        // glide yet.
        picture->update (0.0);
        repaint();
    }

    return *view;
}

void WaveDisplay::setTakenOver (bool shouldBeTakenOver)
{
    takenOver = shouldBeTakenOver;
    repaint();
}

//==============================================================================
void WaveDisplay::paint (juce::Graphics& g)
{
    const auto bounds = getLocalBounds().toFloat();

    // The empty braces mean no window at all, which marks the small screen, and not a window of
    // length 0.
    if (! takenOver)
        paintPicture (g, bounds, {});

    drawKeptPicture (g, bounds, "wave display glass ", [&] (auto& glass) {
        paintScreenGlass (glass, bounds, synthPanel::Scale (*getParentComponent()).y);
    });
}

void WaveDisplay::paintWaveDisplay (juce::Graphics& g, juce::Rectangle<float> bounds, juce::Range<float> sampleWindow)
{
    paintPicture (g, bounds, sampleWindow);
}

void WaveDisplay::paintPicture (juce::Graphics& g, juce::Rectangle<float> bounds, std::optional<juce::Range<float>> largeWindow)
{
    // The scale is the parent's even when the bounds are those of the large view, so this
    // component needs a parent whenever it paints.
    const DisplayScreen screen { bounds, synthPanel::Scale (*getParentComponent()), largeWindow };
    const juce::Graphics::ScopedSaveState state (g);

    g.reduceClipRegion (bounds.getSmallestIntegerContainer());
    picture->paint (g, screen);
    paintOscillatorBadge (g, screen.getInner(), badge, oscillator);
}

//==============================================================================
void WaveDisplay::mouseDown (const juce::MouseEvent& event)
{
    // Without this call dragRotation() does nothing, which is how a drag in 2-D or with the right
    // button is ignored.
    if (isWaveDisplay3D() && ! event.mods.isRightButtonDown())
        getView().beginRotation();
}

void WaveDisplay::mouseDrag (const juce::MouseEvent& event)
{
    getView().dragRotation (event.position - event.mouseDownPosition, getLocalBounds().toFloat());
}

void WaveDisplay::mouseUp (const juce::MouseEvent&)
{
    getView().endRotation();
}

void WaveDisplay::mouseDoubleClick (const juce::MouseEvent&)
{
    getView().reset (isWaveDisplay3D());
}

void WaveDisplay::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    // The anchor is a share of the width: x = 150 on a display of 600 gives 0.25. A width of 0
    // counts as 1, to avoid dividing by it.
    getView().handleWheel (event.position.x / (float) juce::jmax (1, getWidth()), wheel, event.mods.isShiftDown());
}

} // namespace halcyne
