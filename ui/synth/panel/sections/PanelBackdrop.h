// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/layout/SynthPanelLayout.h"

namespace halcyne
{

/** The panel without its controls and texts: its picture with the edges, recesses and dividers of the sections.

    It is painted once for a size and kept. Panels that look alike share the result.
*/
class PanelBackdrop
{
public:
    explicit PanelBackdrop (const SynthPanelLayout&);

    void paint (juce::Graphics&, juce::Rectangle<int> panelBounds);

private:
    juce::Image render (int width, int height) const;

    const juce::Rectangle<float> displayBox;
    juce::Image backgroundCache;
};

} // namespace halcyne
