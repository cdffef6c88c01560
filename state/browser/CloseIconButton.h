// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A small key with a cross. It can be hit a little beside its edge. */
class CloseIconButton final : public juce::Button
{
public:
    CloseIconButton() : Button ("Close") {}

private:
    void paintButton (juce::Graphics&, bool highlighted, bool down) override;
};

} // namespace halcyne
