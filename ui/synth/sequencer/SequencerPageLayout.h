// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/sequencer/SequencerState.h"
#include "ui/synth/sequencer/SequencerLayout.h"

namespace halcyne
{

/** The controls of the sequencer page's column, from the top. */
enum SequencerRow
{
    enabledRow,
    rateRow,
    swingRow,
    gateRow,
    directionRow,
    linkRow,
    retriggerRow,
    arpStyleRow,
    arpOctavesRow,
    latchRow,
    quantiseInRow
};

/** Where everything lies on the sequencer page. */
struct SequencerPageLayout : SequencerLayout
{
    using SequencerLayout::SequencerLayout;

    /** The five cells of a step, from the top. */
    struct Column
    {
        Area whole, toggle, value, label, extra, chance; // extra: the octave or the repeats
    };

    /** In a narrow window the tabs give way to the keys beside them. */
    Area laneTab (size_t lane) const noexcept
    {
        const float pitch = std::clamp ((sequencerTab().getX() - pad) / (float) numSequencerLanes, 4.0f, 68.0f);
        return { pad + (float) lane * pitch, pad, pitch - 4.0f, barHeight };
    }

    Area sequencerTab() const noexcept { return barKey (245.0f, 48.0f); }
    Area muteKey() const noexcept { return barKey (112.0f, 36.0f); }
    Area quantiseBox() const noexcept { return barKey (72.0f, 72.0f); }

    Area bottomRow() const noexcept { return content().removeFromBottom (std::max (0.06f * height, 10.0f)); }
    Area linkSquare() const noexcept { return bottomRow().withWidth (bottomRow().getHeight()); }
    Area lengthBar() const noexcept { return bottomRow().withLeft (linkSquare().getRight() + 4.0f); }

    Area grid() const noexcept { return lengthBar().withY (barHeight + 1.5f * pad).withBottom (bottomRow().getY() - 0.5f * pad); }
    float columnPitch() const noexcept { return std::max (grid().getWidth() / (float) SequencerLane::numSteps, columnGap); }

    Column column (int step) const noexcept
    {
        Column cells;
        auto rest = cells.whole = grid().translated ((float) step * columnPitch(), 0.0f).withWidth (columnPitch() - columnGap);
        cells.toggle = rest.removeFromTop (std::max (0.11f * cells.whole.getHeight(), 12.0f));

        for (auto* cell : { &cells.chance, &cells.extra, &cells.label })
            *cell = rest.removeFromBottom (std::max (0.1f * cells.whole.getHeight(), 10.0f));

        cells.value = rest;
        return cells;
    }

    /** The step whose middle is closest. */
    int nearestStep (float x) const noexcept
    {
        return std::clamp ((int) std::ceil ((x - column (0).whole.getCentreX()) / columnPitch() - 0.5f), 0, SequencerLane::numSteps - 1);
    }

private:
    static constexpr float columnGap = 3.0f;
};

} // namespace halcyne
