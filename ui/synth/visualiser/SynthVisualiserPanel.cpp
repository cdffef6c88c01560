// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/visualiser/SynthVisualiserPanel.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"

namespace halcyne
{

namespace
{
// Constructing this object is what registers the view, so it has to stay although nothing refers
// to it.
const RegisteredSourceVisualiser registration (SourceType::synthesiser, makeSourceView<SynthVisualiserPanel>);
}

// The cast is to a reference, so a source of another type throws std::bad_cast. The blocks are
// built from synth, which must therefore stay declared before them.
SynthVisualiserPanel::SynthVisualiserPanel (const SourceViewContext& view)
    : synth (dynamic_cast<SynthSource&> (view.source)), parameters (view.processor.getParameterTree(), view.bindings)
{
    for (auto* block : std::initializer_list<juce::Component*> { &envelopes[0], &envelopes[1], &lfos[0], &lfos[1], &filter })
        addAndMakeVisible (block);

    // No time has passed, so this fills the blocks without moving the phases.
    updateBlocks (0.0);
}

void SynthVisualiserPanel::resized()
{
    constexpr int margin = 10, columnGap = 12, rowGap = 10;
    auto area = getLocalBounds().reduced (margin);

    // Too small for anything: every block gets an empty area instead of a sliver.
    if (area.getWidth() < 30 || area.getHeight() < 20)
        area = {};

    // Takes columns off the left of area, so the order of the calls is the order on screen. A
    // panel 624 wide leaves 580 without margins and gaps: 174 for the envelopes, 139 for the LFOs
    // and the remaining 267 for the filter.
    const auto placeColumn = [&, width = (float) juce::jmax (0, area.getWidth() - 2 * columnGap)] (auto& blocks, float share) {
        auto column = area.removeFromLeft (juce::roundToInt (width * share));
        area.removeFromLeft (columnGap);
        blocks[0].setBounds (column.removeFromTop (juce::jmax (0, column.getHeight() - rowGap) / 2));
        blocks[1].setBounds (column.withTrimmedTop (rowGap));
    };

    placeColumn (envelopes, 0.3f);
    placeColumn (lfos, 0.24f);
    filter.setBounds (area);
    // The dots are kept in the panel's coordinates, so they are out of date once the blocks have
    // moved.
    moveDots();
}

//==============================================================================
bool SynthVisualiserPanel::advanceFrame()
{
    constexpr double longestStep = 0.2;
    // Awake, the count stays at 0 and each frame passes the test below; at rest one in
    // framesPerRestingPicture does.
    restingFrames = isResting ? restingFrames + 1 : 0;

    if (restingFrames % FrameTimer::framesPerRestingPicture == 0)
    {
        const double now = juce::Time::getMillisecondCounterHiRes();
        // Measured from the last frame that was worked on, so skipped ones are included. The limit
        // keeps a long stall from flinging the phases ahead.
        updateBlocks (juce::jlimit (0.0, longestStep, 0.001 * (now - std::exchange (lastFrameTime, now))));
        moveDots();
    }

    return false; // never as a whole
}

void SynthVisualiserPanel::updateBlocks (double elapsedSeconds)
{
    const size_t firstEnvelope = synth.envBankSwapped ? 2 : 0, firstLfo = synth.lfoBankSwapped ? 2 : 0;

    // Advances the LFOs of both banks, so that those out of view have kept running when the banks
    // are swapped. It comes before the blocks are updated, which are handed these phases. At 2 Hz,
    // 0.1 seconds add 0.2 cycles.
    for (size_t i = 0; i < lfoPhases.size(); ++i)
        lfoPhases[i] += synth.getLfoDisplayState ((int) i).rateHz * elapsedSeconds;

    for (size_t row = 0; row < envelopes.size(); ++row)
    {
        envelopes[row].update ((int) (firstEnvelope + row));
        lfos[row].update ((int) (firstLfo + row), lfoPhases[firstLfo + row]);
    }

    filter.update ((float) elapsedSeconds);
}

void SynthVisualiserPanel::moveDots()
{
    // Takes the old dots for comparison and leaves the list empty for the new ones.
    const auto before = std::exchange (dots, {});

    for (size_t row = 0; row < envelopes.size(); ++row)
    {
        envelopes[row].addDots (dots);
        lfos[row].addDots (dots);
    }

    const auto repaintMissing = [this] (const auto& these, const auto& amongThose) {
        for (const auto& dot : these)
            if (std::ranges::count (amongThose, dot) == 0)
                repaint (dot.getHalo().getSmallestIntegerContainer());
    };

    // First the places that dots have left, then those they have reached; a dot that stands still
    // is in both lists and costs no repaint.
    repaintMissing (before, dots);
    repaintMissing (dots, before);
}

void SynthVisualiserPanel::paintOverChildren (juce::Graphics& g)
{
    for (const auto& dot : dots)
        dot.paint (g);
}

//==============================================================================
juce::String SynthVisualiserPanel::findHandle (juce::Point<float> position) const
{
    // The blocks let the mouse through, so positions arrive in the panel's coordinates. Where
    // handles overlap, the first one found wins.
    for (const auto& envelope : envelopes)
        for (const auto& handle : envelope.getHandles())
            if (handle.area.contains (position))
                return handle.parameterId;

    return {};
}

void SynthVisualiserPanel::mouseMove (const juce::MouseEvent& event)
{
    setMouseCursor (findHandle (event.position).isNotEmpty() ? juce::MouseCursor::UpDownResizeCursor : juce::MouseCursor::NormalCursor);
}

void SynthVisualiserPanel::mouseDown (const juce::MouseEvent& event)
{
    // Emptied first, so that after a press beside the handles mouseDrag() has nothing to move.
    drag.reset();
    dragStartY = event.position.y;

    if (isOnSwitch (event))
        filter.flipSwitch();
    else if (const auto id = findHandle (event.position); id.isNotEmpty())
        drag.emplace (parameters, id);
}

void SynthVisualiserPanel::mouseDrag (const juce::MouseEvent& event)
{
    constexpr float percentPerPixel = 0.7f;

    // Reckoned from the start of the drag and not from the last event, so errors don't add up: 50
    // pixels upwards are 35 more than the starting value.
    if (drag.has_value())
        drag->set (drag->getStartValue() + percentPerPixel * (dragStartY - event.position.y));
}

void SynthVisualiserPanel::mouseUp (const juce::MouseEvent& event)
{
    drag.reset();
    // The pointer may have left the handle during the drag, so the cursor is chosen anew.
    mouseMove (event);
}

void SynthVisualiserPanel::mouseDoubleClick (const juce::MouseEvent& event)
{
    if (! isOnSwitch (event)) // comparing PRE with POST is no call for fullscreen
        TransformerVisualiserPanel::mouseDoubleClick (event);
}

} // namespace halcyne
