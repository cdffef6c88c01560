// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The number of routes into a knob, at its corner. A click mutes them all or lets them all sound. */
class ModBadge final : public juce::Component
{
public:
    ModBadge();

    void show (int numRoutes, bool allMuted);

    std::function<void()> onClick;

    void mouseDown (const juce::MouseEvent&) override;
    void paint (juce::Graphics&) override;

private:
    int routeCount = 0;
    bool isMuted = false;
};

} // namespace halcyne
