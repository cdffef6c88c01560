// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

/** The two knobs of a noise layer. */
class NoiseControlPanel final : public juce::Component
{
public:
    explicit NoiseControlPanel (const SourceViewContext&);

    void paint (juce::Graphics&) override;

private:
    DesignSystem& theme;
    PanelControls controls;
};

} // namespace halcyne
