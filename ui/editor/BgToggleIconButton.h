// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/IconButton.h"

namespace halcyne
{

/** Switches the animated backdrop: a star while it is on, an empty disc otherwise. */
class BgToggleIconButton final : public IconButton
{
private:
    void drawIcon (juce::Graphics&, juce::Rectangle<float> area) const override;
};

} // namespace halcyne
