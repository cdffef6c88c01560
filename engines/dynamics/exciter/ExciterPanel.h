// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/exciter/ExciterActivity.h"
#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

class ExciterTransformer;

/** The controls of the exciter, a column for each section, on a picture of its own. */
class ExciterPanel final : public EnginePanel
{
public:
    ExciterPanel (const Context&, const ExciterTransformer&);

    void paint (juce::Graphics&) override;
    int getExtraHeight() const override { return -7; }

private:
    void placeControls() override;

    const std::vector<std::vector<Knob>> columns;
    juce::TextButton &autoGain, &listen;
    juce::Label &autoGainLabel, &listenLabel;
    ExciterActivity activity;

    const juce::Image picture;
    juce::Image scaledPicture; // the activity has a part of it painted again with every frame
};

} // namespace halcyne
