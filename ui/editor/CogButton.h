// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/ControlStyles.h"

namespace halcyne
{

/** A bare cog wheel that opens settings. */
class CogButton final : public juce::Button
{
public:
    CogButton() : Button ("config") { leaveKeysToHost (*this); }

private:
    void paintButton (juce::Graphics&, bool highlighted, bool down) override;
};

} // namespace halcyne
