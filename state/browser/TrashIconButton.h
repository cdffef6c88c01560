// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A small key with a dustbin, which warns in red. */
class TrashIconButton final : public juce::Button
{
public:
    TrashIconButton() : Button ("Delete preset") {}

private:
    void paintButton (juce::Graphics&, bool highlighted, bool down) override;
};

} // namespace halcyne
