// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/IconButton.h"

namespace halcyne
{

/** Four corner brackets, for whatever can fill the window. */
class FullscreenIconButton final : public IconButton
{
private:
    void drawIcon (juce::Graphics&, juce::Rectangle<float> area) const override;
};

} // namespace halcyne
