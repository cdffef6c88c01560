// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/IconButton.h"

namespace halcyne
{

/** An arrow that turns back, for undo, or forth, for redo. The typeface of the editor has neither. */
class HistoryIconButton final : public IconButton
{
public:
    enum class Direction
    {
        undo,
        redo
    };

    explicit HistoryIconButton (Direction d) : direction (d) {}

private:
    void drawIcon (juce::Graphics&, juce::Rectangle<float> area) const override;

    const Direction direction;
};

} // namespace halcyne
