// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/sequencer/SequencerPageLayout.h"

namespace halcyne
{

inline constexpr std::array<const char*, numSequencerLanes> laneNames { "GATE", "PITCH", "VEL", "SM1", "SM2", "SM3", "SM4" };

/** The second sequencer has no lanes for modulation. */
constexpr size_t numLanesOf (int sequencerNumber) noexcept { return sequencerNumber == 2 ? firstModulationLane : numSequencerLanes; }

/** The arpeggiator has no use for the PITCH lane. */
inline bool isDrivenByArp (const SequencerState& state, size_t lane) noexcept
{
    return lane == pitchLane && state.arpStyle != ArpStyle::off;
}

/** Draws the sequencer page once. */
struct SequencerPagePainter
{
    void paint() const;

    juce::Graphics& g;
    const SequencerPageLayout layout;
    const SequencerState& state;
    const int sequencerNumber;
    const size_t selectedLane;
    const int cursor; // the step that plays, or -1

private:
    void paintLaneTabs() const;
    void paintLaneKeys() const;
    void paintStep (int index) const;
    void paintStepValue (juce::Rectangle<float> cell, const SequencerStep&, float strength) const;
    void paintLengthBar() const;
    void paintSequencerColumn() const;
    void paintArpNotice() const;

    const SequencerLane& lane() const noexcept { return state.lanes[selectedLane]; }
    bool isToPaint (juce::Rectangle<float> area) const
    {
        return g.clipRegionIntersects (area.expanded (1.0f).getSmallestIntegerContainer());
    }
};

/** What stands under a step's bar. */
juce::String describeStepValue (const SequencerStep&, size_t lane, int quantise);

} // namespace halcyne
