// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/sequencer/SequencerSlot.h"
#include "theme/FrameTimer.h"
#include "ui/synth/sequencer/NamedFiles.h"
#include "ui/synth/sequencer/SequencerNumbers.h"
#include "ui/synth/sequencer/SequencerPageLayout.h"
#include "ui/synth/sequencer/SequencerPanel.h"

namespace halcyne
{

/** Edits one of a synthesiser's two step sequencers, a lane at a time. It keeps no settings of its own: what it shows and
    changes are the pending ones of the sequencer's slot. */
class SequencerPage final : public juce::Component
{
public:
    static constexpr NamedFiles::Kind sequenceFiles { ".seq", "Sequence", "Enter sequence name:" };

    explicit SequencerPage (const SequencerPageContext&);

    /** Replaces the sequencer that is shown. False, and nothing changed, for a text that holds none. */
    bool loadSequence (const juce::String& text);

    /** The same for one lane, with the text of the clipboard. */
    void pasteLane (size_t lane, const juce::String& text);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

private:
    using Point = juce::Point<float>;
    using Place = SequencerNumber::Place;

    /** What a press has begun. */
    struct Gesture
    {
        std::function<void (Point)> drag {}, release {};
    };

    int getSequencerNumber() const noexcept;
    SequencerSlot& getSlot() const noexcept;
    SequencerPageLayout getLayout() const noexcept { return SequencerPageLayout (getLocalBounds()); }
    size_t getSelectedLane() const noexcept;
    std::optional<size_t> findLaneTab (Point) const;
    void nextFrame();

    void pressTopBar (Point);
    void pressStep (Point);
    void pressBottomRow (Point);
    void pressRow (SequencerRow, Point);
    void pressFileKey (Point);
    void showLaneMenu (size_t lane);

    void startDrag (const SequencerNumber&, Point, int step = 0, float clickStep = 0.0f);
    void startChoice (const SequencerNumber&, Point, juce::Rectangle<float> box);
    void setStepValueFromY (int step, float y);
    void setLaneLengthFromX (float x);
    void flip (bool SequencerState::*);

    /** Hands a change to the audio thread and marks the patch, unless it changes nothing. */
    void commitEdit (const std::function<void (const Place&)>&, int step = 0);

    const SequencerPageContext& context;
    size_t selectedLane = gateLane;
    Gesture gesture;

    int cursor = -1;
    std::uint32_t shownVersion = 0;
    FrameTimer timer { [this] { nextFrame(); } };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SequencerPage)
};

} // namespace halcyne
